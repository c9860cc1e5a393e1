/**
 * Values whose name says that they are secret, in every way such a pair gets written: `apiKey: x`, `token=x`,
 * `"password": "x"`, `{ secret: 'x' }`, an address inside an address (`token%3Dx`), and JSON inside a JSON text, where
 * each quote carries backslashes.
 */
export const filtered = '[Filtered]'

const secretWords = '(?:key|token|secret|authorization|cookie|password|passwd)s?'
const secretName = new RegExp(`^[\\w.-]*${secretWords}$`, 'i')

export function isSecretKeyName(name: string): boolean {
  return secretName.test(name)
}

/**
 * The name is a maximal run of name characters, tried from its first one only; what it ends in is looked up backwards
 * from its end. So the work stays in proportion to the text, whatever stands in it.
 */
const pairHead = new RegExp(
  `(?<![\\w.-])[\\w.-]+(?<=${secretWords})(?![\\w.-])(\\\\*["'])?[ \\t]*([:=]|%3[AD])[ \\t]*(\\\\*["'])?`,
  'gi',
)
const bareValue = /[^\s"'&,;<>?#]+/y

export function filterSecretPairs(text: string): string {
  let result = ''
  let done = 0
  let lineEnd = -1
  pairHead.lastIndex = 0
  for (let head = pairHead.exec(text); head; head = pairHead.exec(text)) {
    const start = pairHead.lastIndex
    if (lineEnd < start) lineEnd = endOfLine(text, start)
    const end = endOfValue(text, start, lineEnd, head)
    if (end > start) {
      result += text.slice(done, start) + filtered
      done = end
    }
    pairHead.lastIndex = end
  }
  return result + text.slice(done)
}

function endOfValue(text: string, start: number, lineEnd: number, head: RegExpExecArray): number {
  const [, nameQuote, separator, valueQuote] = head
  if (valueQuote) return endOfQuoted(text, start, lineEnd, valueQuote)
  // After a quoted name stands a number, true, null or a whole record.
  if (nameQuote) return start
  return endOfBare(text, start, separator !== ':' && separator !== '=')
}

/** A value without quotes counts only when it holds a letter: sizes, counts and times stay readable. */
function endOfBare(text: string, start: number, insideAddress: boolean): number {
  bareValue.lastIndex = start
  const run = bareValue.exec(text)?.[0] ?? ''
  // There the next parameter begins after an encoded "&".
  const value = insideAddress ? (run.split('%26', 1)[0] ?? run) : run
  return /[a-z]/i.test(value) ? start + value.length : start
}

/** Where the value's own closing quote stands, or the line's end when a cut took it away. */
function endOfQuoted(text: string, start: number, lineEnd: number, opening: string): number {
  const quote = opening.slice(-1)
  const backslashes = opening.length - 1
  for (let at = text.indexOf(quote, start); at !== -1 && at < lineEnd; at = text.indexOf(quote, at + 1)) {
    let before = at
    while (before > start && text[before - 1] === '\\') before -= 1
    // Each level of nesting doubles the backslashes of what is inside the value and adds the delimiter's own.
    if ((at - before) % (2 * (backslashes + 1)) === backslashes) return at - backslashes
  }
  return lineEnd
}

function endOfLine(text: string, start: number): number {
  const end = text.indexOf('\n', start)
  return end === -1 ? text.length : end
}

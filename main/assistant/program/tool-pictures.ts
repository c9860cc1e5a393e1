const quotationMark = 0x22
const longLine = 256 * 1024
const longText = 64 * 1024
const dataKey = '"data":"'
const base64Key = '"base64":"'

/**
 * A tool that shows the agent a picture reports it to us as text of many megabytes, up to twice. We only say that there was
 * one, so the text is left out before anybody reads the line. Other messages stay whole: some are sent back as they came.
 */
export function withoutPictures(line: string): string {
  if (line.length < longLine || !isToolReport(line)) return line
  return [dataKey, base64Key].reduce(withoutLongTexts, line)
}

const isToolReport = (line: string): boolean => /^\{[^{[]{0,200}"type":"user"/.test(line)

/**
 * Whether a piece of a line holds nothing but a picture: joining and reading tens of megabytes would hold up everything
 * else. A piece without a quotation mark belongs whole to the text that the piece before it has opened.
 */
export function isPictureData(piece: Uint8Array, before: readonly Uint8Array[]): boolean {
  const [first, last] = [before[0], before.at(-1)]
  if (!first || !last || piece.includes(quotationMark)) return false
  const opening = last.lastIndexOf(quotationMark) + 1
  const key = asText(last.subarray(Math.max(0, opening - base64Key.length), opening))
  if (!key.endsWith(dataKey) && !key.endsWith(base64Key)) return false
  return isToolReport(asText(first.subarray(0, 300))) && isBase64(asText(piece.subarray(0, 1_000)), 0)
}

const asText = (bytes: Uint8Array): string => Buffer.from(bytes).toString('latin1')

/** Pictures are written in letters and digits, so the next quotation mark ends them. */
function withoutLongTexts(line: string, key: string): string {
  const kept: string[] = []
  let from = 0
  for (let found = line.indexOf(key); found >= 0; found = line.indexOf(key, from)) {
    const start = found + key.length
    const end = line.indexOf('"', start)
    if (end < 0) break
    kept.push(line.slice(from, end - start > longText && isBase64(line, start) ? start : end))
    from = end
  }
  return kept.length === 0 ? line : kept.join('') + line.slice(from)
}

function isBase64(line: string, start: number): boolean {
  return /^[A-Za-z0-9+/]+$/.test(line.slice(start, start + 1_000))
}

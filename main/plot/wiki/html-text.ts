/** Reads the words out of a wiki page. Pages are as large as megabytes and written by anybody, so each step is one pass. */

interface Tag {
  readonly start: number
  readonly end: number
  /** In lower case. */
  readonly name: string
  readonly isClosing: boolean
  readonly text: string
}

/** Every tag in order. Quoted attribute values may hold a ">". */
export function* tagsOf(html: string): Generator<Tag> {
  const last = { '>': html.lastIndexOf('>'), '"': html.lastIndexOf('"'), "'": html.lastIndexOf("'") }
  for (let start = html.indexOf('<'); start >= 0 && start < last['>']; ) {
    if (!/[a-z!/]/i.test(html[start + 1] ?? '')) {
      start = html.indexOf('<', start + 1)
      continue
    }
    let at = start + 1
    let isWhole = false
    while (at <= last['>']) {
      const character = html[at]
      if (character === '>') {
        isWhole = true
        break
      }
      if (character === '"' || character === "'") {
        if (at >= last[character]) break
        at = html.indexOf(character, at + 1)
      }
      at += 1
    }
    const end = at + 1
    if (isWhole) {
      const text = html.slice(start, end)
      const [, slash, name = ''] = /^<(\/?)([a-z0-9]*)/i.exec(text) ?? []
      yield { start, end, name: name.toLowerCase(), isClosing: slash === '/', text }
    }
    // What lies between an open quote and here can't be a tag either.
    start = html.indexOf('<', end)
  }
}

/** What isn't closed hides the rest of the page, as in a browser; looking for its end again and again would take minutes. */
const hidden = /<!--[\s\S]*?(?:-->|$)|<(script|style|noscript)\b[^<>]*>[\s\S]*?(?:<\/\1\s*>|$)/gi

/** What a page holds for programs only. */
export const withoutHidden = (html: string) => html.replaceAll(hidden, '')

const blocks = 'div p li ul ol tr table blockquote dd dt dl h1 h2 h3 h4 h5 h6'.split(' ')

export function wikiHtmlToText(html: string): string {
  const visible = withoutHidden(html)
  const pieces: string[] = []
  let at = 0
  /** A link to an editor or a footnote goes with its words. */
  let skipsLink = false
  for (const tag of tagsOf(visible)) {
    if (!skipsLink) pieces.push(visible.slice(at, tag.start))
    at = tag.end
    if (tag.name === 'a') {
      const href = /\shref\s*=\s*["']?([^"'\s>]*)/i.exec(tag.text)?.[1] ?? ''
      skipsLink = !tag.isClosing && (href.startsWith('/edit/') || href.startsWith('#fn-'))
    }
    if (skipsLink) continue
    if (tag.name === 'br' || blocks.includes(tag.name)) pieces.push('\n')
    else if (tag.isClosing && (tag.name === 'td' || tag.name === 'th')) pieces.push(' ')
  }
  pieces.push(visible.slice(at))
  return decodeHtmlEntities(pieces.join(''))
    .split('\n')
    .map((line) => line.replaceAll(/[\s\u00a0\u200b\ufeff]+/g, ' ').trim())
    .filter((line) => line !== '')
    .join('\n')
}

const named: Readonly<Record<string, string>> = { nbsp: ' ', amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }

function decodeHtmlEntities(text: string): string {
  return text.replaceAll(/&(?:#(\d{1,9})|#x([0-9a-f]{1,8})|([a-z]+));/gi, (entity, decimal, hexadecimal, name) => {
    if (name) return named[String(name).toLowerCase()] ?? entity
    const code = decimal ? Number(decimal) : Number.parseInt(hexadecimal, 16)
    if (code < 1 || code > 0x10ffff) return entity
    return code === 160 ? ' ' : String.fromCodePoint(code)
  })
}

/** Null for a page without a title. */
export function wikiDocTitle(html: string): string | null {
  const [, title = ''] = /<title[^<>]*>([^<]*)<\/title\s*>/i.exec(html) ?? []
  return (
    decodeHtmlEntities(title)
      .replaceAll(/\s+/g, ' ')
      .replace(/\s*-\s*나무위키\s*$/, '')
      .trim() || null
  )
}

/*
 * Turns the HTML of a wiki page into numbered sections of plain text, and joins those useful for a
 * plot into one capped source text. Headings are found by pattern, and each section's body reaches
 * from its heading to the next one. Joining sorts the sections by title, with subsections
 * following their parent, so they have to arrive in page order. The pattern searches and
 * conversions are synchronous, which is why splitting gives way to the event loop between its
 * steps.
 */
import { setImmediate as rest } from 'node:timers/promises'
import { wikiHtmlToText, withoutHidden } from './html-text.ts'

export interface WikiSection {
  readonly level: number
  /** As the article numbers it: "3", "3.1". */
  readonly num: string
  readonly title: string
  readonly text: string
}

interface Heading {
  readonly level: number
  readonly num: string
  readonly title: string
  readonly start: number
  readonly bodyStart: number
  /** Marks which component of the page drew it. */
  readonly component: string | null
}

/**
 * For example `data-v-1a2b3c4d`; null when the tag carries no such attribute.
 */
const componentOf = (tag: string) => /\s(data-v-[0-9a-f]{6,})/.exec(tag)?.[1] ?? null

/** The article's numbered sections. Long pages are read in steps, so that the application stays awake beside them. */
export async function splitWikiSections(page: string): Promise<readonly WikiSection[]> {
  const html = withoutHidden(page)
  await rest()
  const headings = headingsOf(html)
  const sections: WikiSection[] = []
  for (const [index, heading] of headings.entries()) {
    await rest()
    const next = headings[index + 1]
    const body = html.slice(heading.bodyStart, next?.start)
    // Only the last section has no following heading to end it, so its slice runs to the end of
    // the page and needs another limit.
    const article = next ? body : withinComponent(body, heading.component)
    await rest()
    // Text from the first span whose id begins with `fn-` is left out; -1 means that there is
    // none.
    const notes = article.search(/<span\b[^<>]*\sid\s*=\s*["']?fn-/i)
    const text = await longTextOf(notes < 0 ? article : article.slice(0, notes))
    const { level, num, title } = heading
    sections.push({ level, num, title, text: next ? text : trimWikiFooter(text) })
  }
  await rest()
  return sections
}

const stepLength = 100_000

/** A section of megabytes is read piece by piece, cut where a block begins. */
async function longTextOf(html: string): Promise<string> {
  const texts: string[] = []
  for (let start = 0; start < html.length; ) {
    // Cutting at a fixed length could split a tag, so a piece runs on to the first `<div` at or
    // after 100,000 characters. Without one, all the rest becomes one piece. A cut lies at least
    // one step ahead, so the loop always advances.
    const cut = html.length - start <= stepLength ? -1 : html.indexOf('<div', start + stepLength)
    const end = cut < 0 ? html.length : cut
    texts.push(wikiHtmlToText(html.slice(start, end)))
    start = end
    await rest()
  }
  return texts.filter((text) => text !== '').join('\n')
}

function headingsOf(html: string): readonly Heading[] {
  const headings: Heading[] = []
  // Only headings that start with an anchor such as `id="s-3.1"` count. The match ends at that id,
  // so the end of the heading is looked up separately.
  for (const open of html.matchAll(/<h([2-6])\b[^<>]*>\s*<a\b[^<>]*\sid\s*=\s*["']s-(\d+(?:\.\d+)*)["']/gi)) {
    const [tag, level = '2', num = ''] = open
    const contentStart = html.indexOf('>', open.index) + 1
    const close = html.indexOf(`</h${level}>`, contentStart)
    // A heading that is never closed is left out, and what follows it stays in the section before.
    if (close < 0) continue
    // Takes the number off the front: "3.1. 결말" becomes "결말". A title like "1987" stays whole,
    // because the pattern wants a dot after the number.
    const title = wikiHtmlToText(html.slice(contentStart, close))
      .replaceAll('\n', ' ')
      .trim()
      .replace(/^\d+(?:\.\d+)*\.\s*/, '')
      .trim()
    headings.push({
      level: Number(level),
      num,
      title,
      start: open.index,
      bodyStart: close + `</h${level}>`.length,
      component: componentOf(tag.slice(0, tag.indexOf('>'))),
    })
  }
  return headings
}

/** The last section ends where another part of the page begins. */
function withinComponent(body: string, component: string | null): string {
  if (component === null) return body
  for (const mark of body.matchAll(/\s(data-v-[0-9a-f]{6,})/g)) {
    // The mark lies inside a tag, so the cut goes back to the `<` that opens it.
    if (mark[1] !== component) return body.slice(0, body.lastIndexOf('<', mark.index))
  }
  return body
}

const footerLine = /^(?:이 문서의 내용 중 전체 또는 일부는|이 저작물은 CC BY|\[\d+\])/
const addressLine = /^[A-Za-z0-9-]+(?:\.[A-Za-z0-9-]+)+(?:\/\S*)?$/

function trimWikiFooter(text: string): string {
  const lines = text.split('\n')
  const footer = lines.findIndex((line) => footerLine.test(line))
  const address = lines.findIndex((line, index) => index > 0 && addressLine.test(line))
  const isBefore = address > 0 && (footer < 0 || address < footer)
  const end = isBefore ? address - 1 : footer < 0 ? lines.length : footer
  return lines.slice(0, end).join('\n').trim()
}

type SectionKind = 'skip' | 'plot' | 'overview' | 'cast' | 'none'

const skipped = /평가|흥행|기타|OST|사운드트랙|예고편|포스터|제작|수상|논란|프로모션|마케팅|반응|옥에티/i

function classifyWikiSection(title: string): SectionKind {
  const name = title.replaceAll(/\s/g, '')
  // Comes first because titles can match both patterns: "결말에 대한 평가" is skipped, not taken as plot.
  if (skipped.test(name)) return 'skip'
  if (/시놉시스|줄거리|결말/.test(name)) return 'plot'
  if (name === '개요') return 'overview'
  return /등장인물|출연/.test(name) ? 'cast' : 'none'
}

export interface JoinedSections {
  readonly text: string
  /** How much of the text tells the plot. */
  readonly plotChars: number
  /**
   * Only the titles of sections taken into the text.
   */
  readonly sectionTitles: readonly string[]
}

const castTextBudget = 6_000

/** Plot, overview and cast of an article; of a document that is all plot, everything. */
export function joinWikiSections(sections: readonly WikiSection[], wholeDocument: boolean): JoinedSections {
  const kinds = new Map<string, SectionKind>()
  const chosen: WikiSection[] = []
  let plotChars = 0
  let castLeft = castTextBudget
  for (const section of sections) {
    // "3.1" looks up "3", and "3" looks up an empty number that no section has. A subsection thus
    // shares its parent's fate, even if its own title says otherwise; only under a parent of kind
    // `none` does its own title decide.
    const inherited = kinds.get(section.num.replace(/\.?\d+$/, '')) ?? 'none'
    const kind = inherited === 'none' ? classifyWikiSection(section.title) : inherited
    kinds.set(section.num, kind)
    if (wholeDocument || kind === 'plot') plotChars += section.text.length
    if (wholeDocument || kind === 'plot' || kind === 'overview') chosen.push(section)
    if (wholeDocument || kind !== 'cast' || castLeft <= 0) continue
    // With cast sections of 4,000 and 3,000 characters, the second is cut to 2,000 and the rest
    // falls to -1,000, so later ones are left out.
    const isLong = section.text.length > castLeft
    chosen.push(isLong ? { ...section, text: `${section.text.slice(0, castLeft).trimEnd()}…` } : section)
    castLeft -= section.text.length
  }
  // A section without text still shows its heading.
  const blocks = chosen.map(({ num, title, text }) => [`■ ${num}. ${title}`, ...(text ? [text] : [])].join('\n'))
  return { text: capSourceText(blocks.join('\n\n')), plotChars, sectionTitles: chosen.map(({ title }) => title) }
}

export const wikiTextCap = 80_000
const endKept = 20_000
const omission = '\n\n(… 중간 생략 …)\n\n'

/** Keeps the beginning, and the end with the story's outcome. */
function capSourceText(text: string): string {
  if (text.length <= wikiTextCap) return text
  // The omission mark is taken off the beginning's share, so the result never exceeds
  // `wikiTextCap`.
  const beginning = text.slice(0, wikiTextCap - endKept - omission.length).trimEnd()
  return beginning + omission + text.slice(-endKept).trimStart()
}

/** The document to which a plot section refers its readers. */
export function findPlotSubdocLink(sections: readonly WikiSection[]): string | null {
  for (const { title, text } of sections) {
    if (classifyWikiSection(title) !== 'plot') continue
    // "자세한 내용은 괴물(영화)/줄거리 문서" gives "괴물(영화)/줄거리". The name has to stay on one line.
    const link = /(?:자세한|상세한?) 내용은\s+(\S(?:[^\n]{0,200}?\S)?\/줄거리)\s*문서/.exec(text)?.[1]
    if (link) return link.trim()
  }
  return null
}

/*
 * Looks for the plot of a film or drama by asking a wiki for likely page names, one at a time,
 * until a page yields a plot section. Each page received is split into sections and joined again
 * into source text, and a plot section that refers to a document of its own leads to one more
 * request. The stop flag, the set of requested names and the list of attempts belong to a single
 * call and are shared by its inner functions. The outcome is logged with all attempts, whether or
 * not a plot was found.
 */
import { messageOf } from '../../../common/error-message.ts'
import type { PlotWork } from '../../../common/plot/plot-records.ts'
import { sleep, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { wikiDocTitle } from './html-text.ts'
import { findPlotSubdocLink, joinWikiSections, splitWikiSections } from './wiki-sections.ts'

export interface WikiPage {
  readonly status: number
  /** Empty for every status but 200. */
  readonly html: string
}

/** What the wiki tells of a work. */
export interface WikiPlotText {
  readonly text: string
  readonly docTitle: string
  readonly url: string
  /**
   * Counted before the text is capped and without overview or cast, so it can differ from the
   * length of `text` either way.
   */
  readonly plotChars: number
}

export interface WikiParts {
  /** Address of the wiki, without a trailing slash. */
  readonly address: string
  readonly timers: Timers
  readonly log: Logger
  readonly fetchPage?: (url: string) => Promise<WikiPage>
}

const wikiRequestGapMs = 300
const wikiTimeBudgetMs = 30_000
const wikiFetchTimeoutMs = 15_000
const wikiMaxBytes = 4 * 1024 * 1024
const plotDocument = '/줄거리'

/**
 * Goes from the most specific name to the bare title: the film "괴물" of 2006 gives seven names,
 * from "괴물(영화)/줄거리" to "괴물(2006년 영화)" and "괴물".
 */
export function wikiCandidateNames({
  title,
  year,
  kind,
}: Pick<PlotWork, 'title' | 'year' | 'kind'>): readonly string[] {
  const name = title.replaceAll(/\s+/g, ' ').trim()
  // With no title the endings alone would be asked for; an empty list ends the lookup without a
  // request.
  if (name === '') return []
  const word = kind === 'drama' ? '드라마' : '영화'
  const ofYear = kind === 'movie' && /^\d{4}$/.test(year.trim()) ? [`(${year.trim()}년 영화)`] : []
  const endings = [
    `(${word})${plotDocument}`,
    `(한국 ${word})${plotDocument}`,
    plotDocument,
    `(${word})`,
    `(한국 ${word})`,
    ...ofYear,
    '',
  ]
  return endings.map((ending) => name + ending)
}

const headers = {
  'user-agent':
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36',
  'accept-language': 'ko-KR,ko',
  accept: 'text/html',
}

/** Reads no more of a page than its beginning of a few megabytes. */
async function fetchWikiHtml(url: string): Promise<WikiPage> {
  // The time limit also covers reading the body, and running into it rejects, which `request`
  // catches.
  const response = await fetch(url, { headers, signal: AbortSignal.timeout(wikiFetchTimeoutMs) })
  if (response.status !== 200 || !response.body) {
    // An unread body could keep its connection busy.
    await response.body?.cancel()
    return { status: response.status, html: '' }
  }
  const decoder = new TextDecoder()
  let html = ''
  let left = wikiMaxBytes
  for await (const chunk of response.body) {
    // With 10 bytes left, a chunk of 16 gives only its first 10 and `left` becomes -6, which ends
    // the loop. Streaming mode holds back a character split between two chunks; one split by the
    // limit itself is dropped.
    html += decoder.decode(chunk.subarray(0, left), { stream: true })
    left -= chunk.byteLength
    if (left <= 0) break
  }
  return { status: 200, html }
}

/** Finds the work's plot in the wiki, one page after the other. Never fails: the planner also works without it. */
export async function fetchWikiPlot(work: PlotWork, parts: WikiParts): Promise<WikiPlotText | null> {
  const { timers, log, fetchPage = fetchWikiHtml } = parts
  const startedAt = timers.now()
  const tried: string[] = []
  const requested = new Set<string>()
  let stopped = false
  // Slashes stay separators of the path; only the parts between them are encoded.
  const addressOf = (name: string) => `${parts.address}/w/${name.split('/').map(encodeURIComponent).join('/')}`

  // An empty string means that there is no page, for whatever reason; `stopped` tells the callers
  // whether asking on makes sense.
  const request = async (name: string): Promise<string> => {
    if (stopped) return ''
    // Checked only before a request, so one that starts just within the budget may still end after
    // it.
    if (timers.now() - startedAt > wikiTimeBudgetMs) {
      tried.push(`시간 예산(30초) 초과 — ${name} 부터 생략`)
      stopped = true
      return ''
    }
    if (requested.size > 0) await sleep(wikiRequestGapMs, timers)
    requested.add(name)
    try {
      const { status, html } = await fetchPage(addressOf(name))
      // A 404 only rules out this name, so the next one is tried.
      tried.push(`${name} → ${status}`)
      // Whatever is wrong with the wiki, asking on would only make it worse.
      stopped = status !== 200 && status !== 404
      return status === 200 ? html : ''
    } catch (error) {
      tried.push(`${name} → 실패(${messageOf(error).slice(0, 80)})`)
      stopped = true
      return ''
    }
  }
  const found = (name: string, html: string, text: string, plotChars: number): WikiPlotText => {
    // The address follows the title that the page gives itself, which need not be the name asked
    // for.
    const docTitle = wikiDocTitle(html) ?? name
    return { text, docTitle, url: addressOf(docTitle), plotChars }
  }
  const readPlotDocument = async (name: string): Promise<WikiPlotText | null> => {
    const html = await request(name)
    const { text, plotChars } = joinWikiSections(await splitWikiSections(html), true)
    return text.trim() === '' ? null : found(name, html, text, plotChars)
  }

  const look = async (): Promise<WikiPlotText | null> => {
    for (const name of wikiCandidateNames(work)) {
      if (stopped) return null
      if (requested.has(name)) continue
      if (name.endsWith(plotDocument)) {
        const plot = await readPlotDocument(name)
        if (plot) return plot
        continue
      }
      const html = await request(name)
      const sections = await splitWikiSections(html)
      const joined = joinWikiSections(sections, false)
      // An article with only an overview or a cast list is passed over, and the next name is
      // tried.
      if (!joined.sectionTitles.some((title) => /줄거리|시놉시스/.test(title.replaceAll(/\s/g, '')))) continue
      const link = findPlotSubdocLink(sections)
      // A linked document that was requested before had no text to offer, or the loop would have
      // ended there. The article's own sections then serve instead.
      const linked = link && !requested.has(link) ? await readPlotDocument(link) : null
      return linked ?? found(name, html, joined.text, joined.plotChars)
    }
    return null
  }
  // Failed requests are caught earlier; this takes what goes wrong while a page is being read.
  const plot = await look().catch((error: unknown) => {
    tried.push(`예외(${messageOf(error).slice(0, 80)})`)
    return null
  })
  const { title, year, kind } = work
  const data = {
    query: { title, year, kind },
    tried,
    found: plot && { doc: plot.docTitle, chars: plot.text.length, plotChars: plot.plotChars },
  }
  if (plot) log.info('main', '[plotpd] 나무위키 줄거리 원문', data)
  else log.warn('main', '[plotpd] 나무위키에서 줄거리를 못 찾음 — Google 검색으로 간다', data)
  return plot
}

/*
 * Follows the planner from wiki page to finished answer: reading and splitting pages, looking a
 * work up, checking requests, parsing what the model says, and stopping when the account changes.
 * Pages are built by small helpers in the wiki's markup, and lookups run on a clock that the test
 * moves by hand, so no waiting is real. Expected numbers are mostly lengths or counts that follow
 * from the strings beside them.
 */
import { describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { callForTests, silentLog as log } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { parseEpisodeNarration, parseEpisodePlan } from './plot-answers.ts'
import { checkNarrationRequest, checkPlotRequest, checkScenesRequest } from './plot-requests.ts'
import { plotOperations } from './plot-research.ts'
import { wikiHtmlToText } from './wiki/html-text.ts'
import { fetchWikiPlot, type WikiPage, wikiCandidateNames } from './wiki/wiki-lookup.ts'
import { findPlotSubdocLink, joinWikiSections, splitWikiSections } from './wiki/wiki-sections.ts'

/**
 * Carries the edit link that real headings have, so the tests notice if its words slip into a
 * title.
 */
const section = (num: string, title: string, body: string) =>
  `<h2 data-v-abcdef><a id='s-${num}' href='#toc'>${num}.</a> <span>${title}<span><a href="/edit/x">[편집]</a></span></span></h2><div data-v-abcdef>${body}</div>`
/**
 * The footer follows the last section directly, so a splitter that runs to the end of the page
 * would add its words to that section.
 */
const page = (title: string, ...sections: readonly string[]): WikiPage => ({
  status: 200,
  html: `<title>${title} - 나무위키</title><body>${sections.join('')}<footer data-v-123456>이용 약관</footer></body>`,
})

describe('a page of the wiki', () => {
  it('becomes plain text', () => {
    // One sample for many rules: a ">" inside quotes ends no tag, &#50504; is 안, the footnote's
    // words go with its link, comment and script vanish, and a cell's end becomes a blank. &#0;
    // names no usable character and stays as written.
    const html =
      '<p title="a > b">「첫 줄」&amp;&#50504;녕<a href="#fn-1">[1]</a></p><!-- 숨은 --><script>x</script><td>칸</td><td>&nbsp;둘&#0;</td><a href="/w/x">링크</a>'
    expect(wikiHtmlToText(html)).toBe('「첫 줄」&안녕\n칸 둘&#0; 링크')
  })

  it('gives its plot, overview and a little of its cast', async () => {
    const { html } = page(
      '영화',
      section('1', '개요', '짧은 소개'),
      section('2', '흥행', '천만'),
      section('2.1', '줄거리 논쟁', '빠진다'),
      section('3', '등장인물', '가'.repeat(5_000)),
      section('4', '출연', '나'.repeat(5_000)),
      section('5', '줄거리', '결말까지'),
    )
    const sections = await splitWikiSections(html)
    expect(sections.at(-1)?.text).toBe('결말까지')
    const { text, plotChars, sectionTitles } = joinWikiSections(sections, false)
    // 흥행 is left out, and so is 줄거리 논쟁, though its title starts with the word for plot.
    expect(sectionTitles).toEqual(['개요', '등장인물', '출연', '줄거리'])
    // Only the plot section counts, and 결말까지 has four characters.
    expect(plotChars).toBe(4)
    // The cast section is cut from 5,000 characters to 1,000 and an ellipsis, while the plot after
    // it stays whole.
    expect(text).toContain(`■ 4. 출연\n${'나'.repeat(1_000)}…\n\n■ 5. 줄거리\n결말까지`)
  })

  it('of several megabytes holds nothing up', async () => {
    const { html } = page(
      '긴 글',
      section('1', '줄거리', '<div>한 줄 <b>굵게</b> <a href="/w/x">링크</a></div>'.repeat(80_000)),
    )
    let longest = 0
    const start = performance.now()
    let last = start
    const beat = setInterval(() => {
      longest = Math.max(longest, performance.now() - last)
      last = performance.now()
    }, 1)
    const [found] = await splitWikiSections(html)
    clearInterval(beat)
    const whole = performance.now() - start
    // Each div gives nine characters and a line break, so 80,000 of them come to about 800,000.
    expect(found?.text.length).toBeGreaterThan(700_000)
    // In one go the longest pause would be the whole time. A busy computer stretches both.
    expect(longest).toBeLessThan(whole / 2)
    // Without a single ">", tagsOf stops before its first step and the input comes back as text.
    // Looking for an end from each "<" would take time that grows with the square of the length.
    expect(wikiHtmlToText(`${'<a '.repeat(200_000)}"`)).not.toBe('')
    // Here the pattern for hidden parts is tried at each "<script" but gives up at the next "<",
    // so every try stays short.
    expect(wikiHtmlToText('<script'.repeat(250_000))).not.toBe('')
    // The opening words of a reference, over and over, with no document ever named.
    const text = '상세 내용은 '.repeat(400_000)
    expect(findPlotSubdocLink([{ level: 2, num: '1', title: '줄거리', text }])).toBeNull()
  })
})

describe('looking a work up', () => {
  const movie = { title: ' 가  나 ', year: '2013', kind: 'movie', episode: null } as const

  it('asks for the likely documents in order', () => {
    // Documents that hold only the plot come before the articles, and the blanks in the title are
    // tidied first.
    expect(wikiCandidateNames(movie)).toEqual([
      '가 나(영화)/줄거리',
      '가 나(한국 영화)/줄거리',
      '가 나/줄거리',
      '가 나(영화)',
      '가 나(한국 영화)',
      '가 나(2013년 영화)',
      '가 나',
    ])
    expect(wikiCandidateNames({ ...movie, kind: 'drama' })).toHaveLength(6)
  })

  // Runs a lookup against a made-up wiki and returns its result with the names asked for, in
  // order.
  const look = async (answer: (name: string) => WikiPage | Error) => {
    const timers = createHandDrivenTimers()
    const asked: string[] = []
    const looking = fetchWikiPlot(movie, {
      address: 'https://wiki',
      timers,
      log,
      fetchPage: async (url) => {
        const name = decodeURIComponent(url.replace('https://wiki/w/', ''))
        asked.push(name)
        const found = answer(name)
        if (found instanceof Error) throw found
        return found
      },
    })
    // Stays undefined until the lookup ends. Null is a result too, so the loop below must not take
    // it for "still running".
    let plot: Awaited<typeof looking> | undefined
    looking.then((found) => {
      plot = found
    })
    // Each turn moves the clock by 300 ms, then lets waiting promises run, which may set the next
    // timer. The limit of 400 turns makes a lookup that never ends fail the test instead of
    // hanging it.
    for (let turn = 0; turn < 400 && plot === undefined; turn += 1) {
      await timers.advance(300)
      await new Promise(setImmediate)
    }
    return { plot, asked }
  }
  const missing = { status: 404, html: '' }

  it('follows an article to its own plot document', async () => {
    const { plot, asked } = await look((name) => {
      if (name === '가 나(한국 영화)') {
        return page('가 나', section('1', '줄거리', '자세한 내용은 가 나(다른)/줄거리 문서를 참고하십시오.'))
      }
      return name === '가 나(다른)/줄거리' ? page('가 나/줄거리', section('1', '시작', '모두 적힌 글')) : missing
    })
    // In a document of its own every section is plot, even one called 시작: 모두 적힌 글 has seven
    // characters. The title comes from the page, not from the name asked for.
    expect(plot).toMatchObject({ docTitle: '가 나/줄거리', text: '■ 1. 시작\n모두 적힌 글', plotChars: 7 })
    // Four names are missing, the fifth is the article, and the sixth is the document it points
    // to.
    expect(asked).toHaveLength(6)
  })

  it('gives up at once when the wiki refuses or is out of reach', async () => {
    // A 404 moves on to the next name, but these two end the lookup after one request, with null
    // and no error.
    for (const trouble of [{ status: 429, html: '' }, new Error('offline')]) {
      const { plot, asked } = await look(() => trouble)
      expect([plot, asked.length]).toEqual([null, 1])
    }
  })
})

describe('the planner’s requests', () => {
  // Valid as it stands, so each case below fails for the one field it changes.
  const work = { title: 'X', year: '', kind: 'movie' }
  it.each([
    [{ ...work, title: ' ' }, '작품 이름을 넣어 주세요.'],
    [{ ...work, title: 'x'.repeat(101) }, '작품 이름이 너무 길어요 — 100자까지 넣을 수 있어요.'],
    [{ ...work, year: '24' }, '연도는 4자리 숫자로 넣어 주세요(예: 2024).'],
    [{ ...work, kind: 'book' }, '영화인지 드라마인지 골라 주세요.'],
    [{ ...work, episode: 0 }, '회차는 1~500 사이 숫자로 넣어 주세요(비우면 작품 전체).'],
  ])('%j: %s', (request, message) => {
    expect(() => checkPlotRequest(request)).toThrow(message)
  })

  it('keep what fits', () => {
    // The number is valid, but a movie has no episodes.
    expect(checkPlotRequest({ ...work, episode: 3 }).episode).toBeNull()
    expect(() => checkScenesRequest({ ...work, plot: '짧다' })).toThrow('줄거리가 너무 짧아요')
    // One past the last number allowed; the same episode with 20 passes below.
    const episode = { no: 21, gi: '1', seung: '2', jeon: '3', gyeol: '4' }
    const request = { title: 'X', narration_type: 'story' }
    expect(() => checkNarrationRequest({ ...request, episode })).toThrow('편 번호가')
    expect(checkNarrationRequest({ ...request, episode: { ...episode, no: 20 } }).episode.no).toBe(20)
  })
})

describe('the model’s answers', () => {
  it('give at most eight whole episodes, numbered anew', () => {
    const whole = {
      theme: ' 「돌아온 사람」 ',
      gi: '1',
      seung: '2',
      jeon: '3',
      gyeol: '4',
      titles: ['a', 'a', 'b', 'c', 'd', 'e', 'f'],
    }
    // The first two entries are unusable, one for a blank part and one for being null. Of the ten
    // whole ones eight are kept, and the third entry becomes number 1.
    const episodes = [{ ...whole, jeon: ' ' }, null, ...Array.from({ length: 10 }, () => whole)]
    const plan = parseEpisodePlan(`여기요:\n\`\`\`json\n${JSON.stringify({ episodes })}\n\`\`\``)
    expect(plan.map(({ no }) => no)).toEqual([1, 2, 3, 4, 5, 6, 7, 8])
    expect(plan[0]).toMatchObject({ theme: '돌아온 사람', titles: ['a', 'b', 'c', 'd', 'e'] })
    // Valid JSON, but without braces there is no object to cut out.
    expect(() => parseEpisodePlan('[]')).toThrow('읽지 못했어요')
  })

  it('label the beats and dress the jokes', () => {
    // ㅋㅋ and (ㅋㅋ) become one joke and 셋 falls to the limit of two. The second beat holds only a
    // lone bracket, so it disappears and the caption b moves up to the label 승.
    const beats = [
      { narration: 'a', drips: ['ㅋㅋ', '(ㅋㅋ)', '（헐）', '셋'] },
      { drips: ['('] },
      { main_caption: 'b' },
      { narration: 'c' },
    ]
    expect(parseEpisodeNarration(JSON.stringify({ beats }), 'highlight')).toEqual({
      type: 'highlight',
      beats: [
        { beat: '기', narration: 'a', main_caption: '', drips: ['(ㅋㅋ)', '（헐）'] },
        { beat: '승', narration: '', main_caption: 'b', drips: [] },
        { beat: '전', narration: 'c', main_caption: '', drips: [] },
      ],
    })
    expect(() => parseEpisodeNarration('{"narration":" "}', 'story')).toThrow('비어서 왔어요')
  })
})

/**
 * Read anew at each call of session, so changing it signs in somebody else in the middle of a
 * lookup.
 */
let email = 'one@tallowin.example'
const session = () => ({ email })

it('has the next account pay for no plot that the one before had looked up', async () => {
  let paid = 0
  const runAiTask = async () => {
    paid += 1
    throw new Error('not to be asked')
  }
  // Points the lookup at this computer instead of the real wiki.
  const nowhere = (name: string) => (name === 'KESTRELBY_WIKI_URL' ? 'http://127.0.0.1:1' : undefined)
  const parts = { platform: createRecordedPlatform(), log, devEnv: nowhere, account: { session } }
  const { plotpdPlot } = plotOperations(parts, { runAiTask })
  // Not awaited yet: the call runs up to its first wait and has noted the first email by then. The
  // change on the next line therefore falls in the middle of the lookup.
  const plot = plotpdPlot(callForTests, { title: '괴물', year: '', kind: 'movie', episode: null })
  email = 'two@tallowin.example'
  await expect(plot).rejects.toThrow('계정이 바뀌어')
  // The rejection alone wouldn't show that the task was never started; the count does.
  expect(paid).toBe(0)
})

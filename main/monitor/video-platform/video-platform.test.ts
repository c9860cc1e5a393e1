/*
 * Runs the video platform against a local account service, and tests the pacer and the readers of
 * text and values directly. One service serves the whole run, so its request log and published
 * videos carry over from test to test, and request counts are compared as differences. Each call
 * of `open` gives a new platform with its own hit counter and a clock that moves only by hand.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { type RunningAccountService, startAccountService } from '../../../stand-ins/account-service/account-service.ts'
import { creditedWorkTitle } from './credited-work.ts'
import { Pacer } from './pacer.ts'
import { isQuotaError, isThrottledError, RssFetchError } from './platform-errors.ts'
import { countryNameLanguage, parseIsoDuration } from './platform-values.ts'
import { createVideoPlatform } from './video-platform.ts'

let service: RunningAccountService
beforeAll(async () => {
  service = await startAccountService()
})
afterAll(() => service.close())

function open(key = 'my-key') {
  let hits = 0
  const platform = createVideoPlatform({
    timers: createHandDrivenTimers(Date.now()),
    random: Math.random,
    readKey: () => key,
    countHit: () => {
      hits += 1
    },
    address: service.url,
  })
  // A function, because a plain number would stay at the 0 it had here.
  return { platform, hits: () => hits }
}

it('finds a channel by whatever names it', async () => {
  const { platform } = open()
  const { id } = await platform.resolveChannel('@골목한컷', 'k')
  const [video] = await platform.fetchChannelVideos(id)
  // The escaped @ shows that decoding comes before the address is matched; the last name leads to
  // the channel through one of its videos.
  const names = [id, `https://www.youtube.com/channel/${id}`, 'https://www.youtube.com/%40골목한컷', String(video?.url)]
  for (const name of names) expect((await platform.resolveChannel(name, 'k')).id).toBe(id)
  // Letters of any script, also as a Mac writes them.
  for (const name of ['https://www.youtube.com/@tokyoグルメ', '@tokyoグルメ', '@골목한컷'.normalize('NFD')]) {
    const { title } = await platform.resolveChannel(name, 'k')
    expect(['tokyoグルメ', '골목 한 컷']).toContain(title)
  }
  await expect(platform.resolveChannel('@none', 'k')).rejects.toThrow('채널을 찾지 못했습니다: @none')
  await expect(platform.resolveChannel(' ', 'k')).rejects.toThrow('채널 입력이 비어 있습니다.')
})

it('tells shorts from long videos by their pages, and asks nothing for what is no id', async () => {
  const { platform, hits } = open()
  const channelId = 'UCabcdefghijklmnopqrstuv'
  const short = service.videoPlatform.publish({ channelId, durationSec: 60 })
  const long = service.videoPlatform.publish({ channelId, durationSec: 600 })
  const feed = await platform.fetchChannelFeed(channelId)
  expect(
    feed.ok &&
      feed.entries
        .slice(0, 2)
        .map(({ videoId }) => videoId)
        .sort(),
  ).toEqual([short, long].sort())
  // A short's upright picture settles the matter before any web page is asked, and pictures aren't
  // counted as hits.
  expect([await platform.probeVideoForm(short), hits()]).toEqual(['shorts', 0])
  // Without such a picture both pages are asked, first the short's and then the video's: two hits.
  expect([await platform.probeVideoForm(long), hits()]).toEqual(['long', 2])
  expect([await platform.probeVideoForm('../watch?v='), hits()]).toEqual([null, 2])
})

it('asks for figures once in three hours', async () => {
  const { platform } = open()
  const id = service.videoPlatform.publish({ channelId: 'UCabcdefghijklmnopqrstuv', views: 7 })
  const count = () => service.requests.filter(({ path }) => path === '/youtube/v3/videos').length
  const before = count()
  const ids = [id, 'AAAAAAAAAAA', 'no id']
  expect(await platform.fetchVideoStats(ids)).toMatchObject([{ videoId: id, viewCount: 7 }])
  expect(await platform.fetchVideoStats(ids)).toHaveLength(1)
  // Both calls together cost one question, so the unknown but well-formed id didn't cause a second
  // one either.
  expect(count() - before).toBe(1)
  await platform.fetchVideoStats(ids, { force: true })
  expect(count() - before).toBe(2)
})

it('knows a spent key and a plea for a slower pace, and nothing else as them', async () => {
  const refusal = await open('spent')
    .platform.fetchTrendingVideos('KR')
    .catch((error: unknown) => error)
  expect(isQuotaError(refusal)).toBe(true)
  expect(String(refusal)).toContain('You have exceeded your quota.')
  expect(isThrottledError(refusal)).toBe(false)
  // The digits 429 run through the id, and so through the error's message, without making it a
  // plea for a slower pace: a number as status decides alone, and with null the words need 429
  // standing by itself.
  const channel = 'UC4294294294294294294429'
  expect([404, 429, 503, null].map((status) => isThrottledError(new RssFetchError(channel, status)))).toEqual([
    false,
    true,
    true,
    false,
  ])
  expect(isThrottledError(new Error('Too Many Requests'))).toBe(true)
})

it('spaces requests, and lets those go by that nobody wants any more', async () => {
  const timers = createHandDrivenTimers(0)
  const pacer = new Pacer(timers, () => 10_000)
  const starts: number[] = []
  const ask = (isWanted: boolean) =>
    pacer.run(async () => starts.push(timers.now()), { isWanted: () => isWanted, fallback: -1 })
  // The unwanted request gives its fallback without waiting or moving the next start, so the third
  // request starts at 10,000 and the fourth at 20,000. The other answers are 1, 2 and 3 because
  // `push` returns the new length.
  const answers = [ask(true), ask(false), ask(true), ask(true)]
  await timers.advance(30_000)
  expect(await Promise.all(answers)).toEqual([1, -1, 2, 3])
  expect(starts).toEqual([0, 10_000, 20_000])
})

// In the first row the year in brackets goes before the quotes do, since quotes are removed only
// from both ends of what is left. "© 2021 Studio" gives nothing because that pattern needs a
// bracketed year after the title.
it.each([
  ['안녕\n출처: 『바다의 집』 (2019)', '바다의 집'],
  ['credits: 구독 부탁해요', ''],
  ['© 2021 Studio', ''],
  ['ⓒ 바다의 집 [2021]', '바다의 집'],
  ['Movie title： "The House"', 'The House'],
  ['영화: https://example.com', ''],
  // The patterns would be busy with this until the test's time is up.
  [`©${' '.repeat(10_000)}`, ''],
])('reads the credited work of %j', (description, title) => {
  expect(creditedWorkTitle(description)).toBe(title)
})

it('reads the platform’s own values', () => {
  // 3,600 + 120 + 3 makes 3,723. In "P1DT1H" the day parts P from T, so the pattern finds no "PT"
  // and the hour doesn't count.
  expect(['PT1H2M3S', 'P1DT1H', undefined].map(parseIsoDuration)).toEqual([3_723, 0, 0])
  expect([' 일본 ', '기타', ' '].map(countryNameLanguage)).toEqual(['일본어', '기타', null])
})

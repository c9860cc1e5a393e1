/*
 * Runs the feeds against a local account service and a recorded platform with a temporary folder
 * and a clock that the tests move. Each test opens one or more desks over the same folder; a
 * second desk starts with empty memory and sees what the first left on the disk, as after a
 * restart. Faults set on the service make it fail, stall or answer with something else, and its
 * recorded requests show what was really asked. Signing in changes the account under desks that
 * are already open.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, readlinkSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { type RunningAccountService, startAccountService } from '../../../stand-ins/account-service/account-service.ts'
import { createAccountService } from '../../account/account-service.ts'
import { silentLog } from '../../app-core/core-for-tests.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../../platform/recorded-platform.ts'
import { createVideoPlatform } from '../video-platform/video-platform.ts'
import { readDeletionRecord } from './deletion-pages.ts'
import { createFeeds } from './feeds.ts'
import { parseChannelLinks } from './hotclips/channel-links.ts'
import { withoutOldData } from './hotclips/pool-file.ts'
import { normalizeScoutFeed, normalizeScoutTopic } from './scout-feed.ts'

/**
 * Passed as the first argument of the operations, which need nothing from it here.
 */
const call = {} as never
const me = 'haneul@tallowin.example'
const other = 'bada@tallowin.example'
const minute = 60_000

/**
 * Made anew before each test, so neither faults nor files reach the next one.
 */
let service: RunningAccountService
let platform: RecordedPlatform
let folder: string
let signedIn: { email: string; credential: string }
/** Whether the account service has said so at its last check. */
let isConfirmed: boolean
let ocrText: string

beforeEach(async () => {
  // Failing and partial lists warn on the console, which these tests provoke on purpose.
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  service = await startAccountService()
  folder = mkdtempSync(join(tmpdir(), 'tallowin-feeds-'))
  platform = createRecordedPlatform({ folder })
  signIn(me)
  isConfirmed = true
  ocrText = ''
})
afterEach(() => service.close())

/**
 * The account in open() reads signedIn at each call, so a desk opened earlier sees the new account
 * too, though it keeps its memory until it is reset.
 */
const signIn = (email: string) => {
  signedIn = { email, credential: service.signIn(email) }
}

/**
 * Builds new feeds over the same service and folder. Call it again where a test needs a restart.
 */
function open() {
  const { timers } = platform
  const readKey = () => 'my-key'
  const videoPlatform = createVideoPlatform({
    timers,
    random: Math.random,
    readKey,
    countHit: () => undefined,
    address: service.url,
  })
  const feeds = createFeeds(
    {
      platform,
      log: silentLog,
      account: {
        session: () => ({ status: 'valid', email: signedIn.email, device_id: 'd' }) as AccountSession,
        // Fails while the account is unconfirmed, whereas requireAccountCredential still answers.
        // Lists that were kept must remain visible in that state.
        deviceCredential: async () => {
          if (isConfirmed) return signedIn.credential
          throw new Error('unconfirmed')
        },
        requireAccountCredential: async () => signedIn.credential,
        service: createAccountService(service.url),
        requireCurrentAppVersion: () => {},
      },
      devEnv: () => service.url,
    },
    {
      gateway: { runAiTask: async () => ({ text: ocrText }) as never },
      videoPlatform,
      readKey,
      // Makes every reading of the own records fail, which createFeeds turns into null.
      ownLifespans: async () => Promise.reject(new Error('not connected')),
    },
  )
  return { ...feeds.operations, feeds }
}

/**
 * Counts requests by the name in their body, to tell a list from memory from one that was fetched.
 */
const asked = (fn: string) => service.requests.filter(({ body }) => body.fn === fn).length

it('shows the pool, again for a minute, and the last list when the server fails', async () => {
  const desk = open()
  // The second call demands a new list while the first is still under way; the count below shows
  // that both shared one request.
  const [first, same] = await Promise.all([desk.hotclipPool(call), desk.hotclipPool(call, true)])
  expect(first.videos.length).toBeGreaterThan(50)
  expect(same).toEqual(first)
  await desk.hotclipPool(call)
  expect(asked('hotclip_feed')).toBe(1)

  // Neither the missing confirmation nor the server's failure may take away the list that is
  // already here.
  isConfirmed = false
  service.faults.set('hotclip_feed', { fail: { status: 500, message: '잠시 쉬어요' } })
  expect(await desk.hotclipPool(call, true)).toMatchObject({ lastError: '[500] 잠시 쉬어요', channels: first.channels })
  // After a restart the file stands in.
  expect((await open().hotclipPool(call)).videos).toHaveLength(first.videos.length)
  // The file on the disk belongs to the first account, so the second gets the server's error and
  // not somebody else's list.
  signIn(other)
  await expect(open().hotclipPool(call)).rejects.toThrow('잠시 쉬어요')
  // The status says what to do where the server has only a word of its own.
  service.faults.set('*', { fail: { status: 401, reason: 'device_revoked' } })
  await expect(open().hotclipPool(call)).rejects.toThrow('401')
  await expect(desk.scoutFeed(call, true, 'KR')).rejects.toThrow('401')
})

// Each of these lacks the list that was asked for, though it comes as an answer and not as a
// failure. Taking it for an empty list would wipe what is kept.
it.each([{}, { data: {} }, '<html>점검 중입니다</html>'])(
  'keeps its lists when %j comes in their place',
  async (answer) => {
    const desk = open()
    const pool = await desk.hotclipPool(call)
    const scout = await desk.scoutFeed(call, false, 'KR')
    const gone = await desk.deletionFeedGet(call, 90)
    service.faults.set('*', { instead: answer })
    expect(await desk.hotclipPool(call, true)).toMatchObject({ videos: pool.videos, lastError: expect.any(String) })
    expect((await open().hotclipPool(call)).videos).toEqual(pool.videos)
    expect(await desk.scoutFeed(call, true, 'KR')).toMatchObject({
      videos: scout.videos,
      lastError: expect.any(String),
    })
    // 25 hours is past the 24 for which a deletion list is served without waiting, so the feed has
    // to ask, fails, and falls back on the old records with failed set.
    await platform.timers.advance(25 * 60 * minute)
    expect(await desk.deletionFeedGet(call, 90)).toMatchObject({ records: gone.records, feed: { failed: true } })
    // This desk has not asked for these two before, so there is no earlier answer to show and the
    // failure comes through.
    await expect(desk.hotclipPoolChannels(call)).rejects.toThrow()
    await expect(desk.trendingActorsGet(call)).rejects.toThrow()
  },
)

it('takes a list that the server names and leaves null for an empty one', async () => {
  const desk = open()
  // Null under the expected name means no rows, unlike the missing field in the test above.
  service.faults.set('*', { instead: { ok: true, data: { videos: null, channels: null, folders: null } } })
  expect(await desk.hotclipPoolChannels(call)).toEqual([])
  expect(await desk.hotclipFolders(call)).toEqual([])
  expect(await desk.scoutFeed(call, true, 'KR')).toMatchObject({ videos: [] })
})

it('hides channels for one account on this computer, and loses none when another signs in', async () => {
  const desk = open()
  const { videos, channels } = await desk.hotclipPool(call)
  const hidden = String(videos[0]?.channelId)
  // Hiding and restoring both return the number of channels that are then visible.
  expect(await desk.hotclipPoolRemove(call, hidden)).toBe(channels - 1)
  // The account changes before the reset, so what is loaded next is looked up for the new one.
  signIn(other)
  desk.feeds.reset()
  expect((await desk.hotclipPool(call)).channels).toBe(channels)
  signIn(me)
  desk.feeds.reset()
  // The hidden channel is still hidden after the other account was here, so the choice was kept
  // and not merely held in memory.
  expect((await desk.hotclipPool(call)).channels).toBe(channels - 1)
  expect((await desk.hotclipPoolChannels(call)).find(({ channelId }) => channelId === hidden)?.removed).toBe(true)
  expect(await desk.hotclipPoolRestore(call, hidden)).toBe(channels)
})

// Creating symbolic links on Windows can need special rights.
it.skipIf(process.platform === 'win32')('leaves a file alone that can’t be read for now', async () => {
  const { userData } = platform.system.folders
  const file = join(userData, 'hotclip-pool.json')
  mkdirSync(userData, { recursive: true })
  // Leads nowhere: there, but unreadable, as a file that another program holds.
  symlinkSync('hotclip-pool.json', file)
  const { videos } = await open().hotclipPool(call)
  await open().hotclipPoolRemove(call, String(videos[0]?.channelId))
  // The link is still in place, so neither loading nor hiding a channel wrote a new file over it.
  expect(readlinkSync(file)).toBe('hotclip-pool.json')
})

it('adds the channels that a pasted text leads to', async () => {
  const desk = open()
  const { videos } = await desk.hotclipPool(call)
  // 61 characters with spaces around them are trimmed and cut to 60.
  const { id, folders } = await desk.hotclipFolderSave(call, '', ` ${'가'.repeat(61)} `)
  expect(folders.find((entry) => entry.id === id)?.title).toHaveLength(60)
  const video = String(videos[0]?.videoId)
  const text = `https://youtu.be/${video}, (@새채널). @none1 https://www.youtube.com/c/old https://youtu.be/AAAAAAAAAAA`
  const result = await desk.hotclipPoolAddBulk(call, text, id)
  expect(result).toMatchObject({ added: 1, already: 1, units: 3, unknown: ['https://www.youtube.com/c/old'] })
  expect(result.failed).toEqual(['영상 AAAAAAAAAAA', '@none1'])
  await expect(desk.hotclipPoolAddBulk(call, 'https://www.youtube.com/user/old', '')).rejects.toThrow('옛날 주소')
  await expect(desk.hotclipPoolAddBulk(call, '안녕', '')).rejects.toThrow('못 찾았어요')
  // The channel id comes first in the result although the handle stands first in the picture; the
  // word around them is dropped.
  ocrText = '구독 @새채널 UCabcdefghijklmnopqrstuv'
  expect(await desk.hotclipReadImageText(call, 'data:image/png;base64,AAAA')).toBe('UCabcdefghijklmnopqrstuv\n@새채널')
})

it('takes what earlier versions had filed on this computer to the server, once', async () => {
  const { userData } = platform.system.folders
  const file = join(userData, 'hotclip-pool.json')
  const desk = open()
  await desk.hotclipPool(call)
  // The file is written by the first desk and then extended with channels and a folder, so
  // everything else in it stays as the feeds themselves store it.
  const stored = JSON.parse(readFileSync(file, 'utf8'))
  const at = platform.timers.now()
  const added = { UCabcdefghijklmnopqrstuv: { title: '옛 채널', folderId: 'x', at }, UCzzzzzzzzzzzzzzzzzzzzzz: { at } }
  writeFileSync(file, JSON.stringify({ ...stored, added, folders: [{ id: 'x', title: '옛 폴더' }] }))
  // A new desk is needed, since the first one already has the file's content in memory.
  await open().hotclipPool(call, true)
  // The import goes on after the pool was returned, so the mark in the file has to be waited for.
  await vi.waitFor(() => expect(JSON.parse(readFileSync(file, 'utf8')).serverMigratedAt).toBeGreaterThan(0))
  signIn(other)
  await open().hotclipPool(call, true)
  // Still one import after the second account has loaded the pool, and the next line shows that
  // the old folder did not land there.
  expect(asked('hotclip_import_local')).toBe(1)
  expect((await open().hotclipFolders(call)).some(({ title }) => title === '옛 폴더')).toBe(false)
})

it('keeps the rising videos and the scouts’ finds of one account from the next', async () => {
  const desk = open()
  expect((await desk.hotclipSurge(call)).videos[0]?.surgeRatio).toBeGreaterThan(1)
  expect(await desk.scoutFeed(call, false, 'jp')).toMatchObject({ topic: 'JP', minDurationSec: 180 })
  // The delay keeps the answer away long enough for the reset to fall between request and reply.
  service.faults.set('/api/runner/scout', { delayMs: 50 })
  const late = desk.scoutFeed(call, true, 'JP')
  // Without this wait the reset could come before the request was sent, which would test something
  // else.
  await vi.waitFor(() => expect(service.requests.at(-1)?.path).toBe('/api/runner/scout'))
  desk.feeds.reset()
  await expect(late).rejects.toThrow('계정이 변경되어 요청을 취소했어요.')
  // With the server failing, a list left over from before the reset would show up here instead of
  // the error.
  service.faults.set('/api/runner/scout', { fail: { status: 503, message: '점검 중' } })
  await expect(desk.scoutFeed(call, false, 'JP')).rejects.toThrow('점검 중')
})

it('shows what was taken down, older when it must, and forgets it with the account', async () => {
  const desk = open()
  const feed = await desk.deletionFeedGet(call, 90)
  expect(feed.records.length).toBeGreaterThan(100)
  expect(feed.feed).toMatchObject({ failed: false, partial: false })
  // The shared list is still shown when the own records can't be read; only localFailed tells of
  // it.
  expect((await desk.monitorGetVideoLifespans(call, me, 30)).feed.localFailed).toBe(true)
  const file = join(platform.system.folders.userData, 'deletion-feed', 'feed.json')
  // The list is returned before it is on the disk, and the next desk depends on the file.
  await vi.waitFor(() => expect(existsSync(file)).toBe(true))

  service.faults.set('/api/public/deletion/videos', { fail: { status: 500 } })
  // Older than a day, so the new desk tries the service first and returns the file's records once
  // that has failed.
  await platform.timers.advance(25 * 60 * minute)
  expect((await open().deletionFeedGet(call, 90)).feed).toMatchObject({ got: feed.records.length, failed: true })
  desk.feeds.reset()
  // The removal waits its turn in the queue of writes. After it neither memory nor disk can hide
  // the failure, so the next call rejects.
  await vi.waitFor(() => expect(existsSync(file)).toBe(false))
  await expect(desk.deletionFeedGet(call, 90)).rejects.toThrow('삭제감지 서버 응답 500')
  expect((await desk.trendingActorsGet(call)).korean.length).toBeGreaterThan(0)
})

it('reads rows as they should have been', () => {
  // 180 seconds still counts as a short, and without episodes the row becomes its own first one.
  const row = { videoId: 'v', first: '2026-01-01', last: '2026-01-05', durationSec: 180 }
  expect(readDeletionRecord(row)).toMatchObject({ form: 'shorts', episodes: [{ episode: 1, gone: null }] })
  // Gone a day before it was last seen, so the row is refused.
  expect(readDeletionRecord({ ...row, gone: '2026-01-04' })).toBeNull()
  expect([' jp ', 'JPN', undefined].map(normalizeScoutTopic)).toEqual(['JP', 'KR', 'KR'])
  // The same video twice becomes one entry, its id is escaped in the address, and a missing
  // language group gets a label of its own.
  const twice = { videoId: 'a&b', languageGroup: null }
  const scout = normalizeScoutFeed({ topic: 'jp', videos: [twice, twice] }, 'JP', 5)
  expect(scout).toMatchObject({ topic: 'JP', languages: [{ key: null, label: '기타' }], fetchedAt: 5 })
  expect(scout.videos.map(({ url }) => url)).toEqual(['https://www.youtube.com/watch?v=a%26b'])
  // An encoded address, mixed scripts and decomposed Korean letters must all give plain handles;
  // the trailing underscore is dropped.
  const links = `https://www.youtube.com/%40%EA%B3%A8%EB%AA%A9%EA%B8%B8_ @tokyoグルメ ${'@한컷채널'.normalize('NFD')}`
  expect(parseChannelLinks(links).handles).toEqual(['골목길', 'tokyoグルメ', '한컷채널'])
  // A picture that was pasted as text.
  expect(parseChannelLinks(`data:image/png;base64,${'A'.repeat(600_000)}`).handles).toEqual([])
  // The videos are one millisecond past 28 days and go, while the titles saved just now stay.
  const now = Date.parse('2026-03-01')
  const kept = { titles: { UC1: 'x' }, titlesSavedAt: now, videos: [{}], videosSavedAt: now - 28 * 86_400_000 - 1 }
  expect(withoutOldData(kept, null, now).kept).toMatchObject({ titles: { UC1: 'x' }, videos: [] })
})

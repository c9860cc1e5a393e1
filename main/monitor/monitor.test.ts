/*
 * Runs the channel monitor against simulated services, through the same operations that the
 * screens call. Computers made in one test share a clock, an account service and a video platform,
 * so a change on one can be looked for on another. Nothing in the background happens until a test
 * lets time go by with `services.pass`, which takes milliseconds. Results are read from three
 * places: the replies of operations, the latest event sent to a computer's screens (`newest`), and
 * the logs of requests, `services.asked` for the platform and `services.calls` for the account
 * service.
 */
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { normalizeHubState } from '../../common/monitor/hub-state.ts'
import { MatchCopy } from '../../common/monitor/match-copy.ts'
import type { MonitorUpdate } from '../../common/monitor/monitor-records.ts'
import { Refusal } from '../../stand-ins/account-service/exchange.ts'
import { call, simulateServices } from '../../stand-ins/simulated-monitors.ts'

const me = 'haneul@tallowin.example'
const other = 'bada@tallowin.example'
const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/**
 * Replaced before each test, so that clock, accounts and request logs start anew. `started` reads
 * it when it is called and therefore belongs inside a test.
 */
let services: ReturnType<typeof simulateServices>
beforeEach(() => {
  services = simulateServices()
})

/**
 * Each call makes a further computer; two calls with the same address give two computers of one
 * account. `start` also resolves when the connection fails, so a started computer isn't
 * necessarily a connected one.
 */
async function started(email = me) {
  const computer = services.computer(email)
  await computer.monitor.start()
  return computer
}

describe('collecting', () => {
  it('finds the new videos of a registered channel and shows them on every computer', async () => {
    const here = await started()
    const there = await started()
    // The address comes in capitals and with spaces around it, and must still be taken for the
    // signed-in account.
    const { status, channel } = await here.monitorAddChannel(call, '@골목한컷', ` ${me.toUpperCase()} `)
    expect([status, channel.title, channel.country]).toEqual(['added', '골목 한 컷', '한국어'])
    // Now the channel is named by its id instead of its handle. Both lead to the same channel, so
    // it must not be registered twice.
    expect(await here.monitorAddChannel(call, `https://www.youtube.com/channel/${channel.id}`, me)).toMatchObject({
      status: 'already_exists',
    })
    await services.pass(5 * minute)
    const found = await here.monitorGetMatches(call, me)
    expect(found.matches.length).toBeGreaterThan(10)
    expect(found.matches[0]).toMatchObject({ form: 'shorts', status: 'discovered', channelTitle: '골목 한 컷' })
    // The count pushed to the screens and the one in the requested list must agree, or a badge
    // would differ from the list below it.
    expect(here.newest('onMonitorUpdate').newCount).toBe(found.newCount)
    expect((await there.monitorGetMatches(call, me)).matches).toHaveLength(found.matches.length)

    // A film goes to the makers, another one away; both hold on all computers.
    const [first, second] = found.matches.map(({ videoId }) => videoId)
    await here.monitorSetMatchStatus(call, [String(first)], 'todo', me)
    await here.monitorDismissMatch(call, String(second), me)
    await here.monitorMarkSeen(call, me)
    // Time for the other computer to fetch the three changes made here.
    await services.pass(2 * minute)
    const elsewhere = await there.monitorGetMatches(call, me)
    expect(elsewhere.newCount).toBe(0)
    expect(elsewhere.matches.find(({ videoId }) => videoId === first)?.status).toBe('todo')
    // A dismissed video leaves the list altogether; it doesn't stay there with a status of its
    // own.
    expect(elsewhere.matches.some(({ videoId }) => videoId === second)).toBe(false)
  })

  it('sweeps at seven, nine and eighteen, each once, and keeps its pace', async () => {
    const here = await started()
    for (const name of ['one', 'two', 'three']) await here.monitorAddChannel(call, `@${name}`, me)
    await services.pass(4 * day)
    const feeds = services.asked.filter(({ path }) => path.startsWith('/feeds/'))
    // Four days pass but only the last three are counted, which leaves out the first checks right
    // after the channels were added.
    const since = services.timers.now() - 3 * day
    // Groups the requests by the local hour in which they were made. The keys are sorted with a
    // comparison of numbers, because the default order compares text and would put 18 before 7.
    const hours = Map.groupBy(
      feeds.filter(({ at }) => at >= since),
      ({ at }) => new Date(at).getHours(),
    )
    // Three channels on three days, and now and then the channel that tells whether the platform works.
    expect([...hours.keys()].sort((a, b) => a - b)).toEqual([7, 9, 18])
    // Three channels on three days make nine requests in each of the hours; the limit of twelve
    // leaves room for one extra request a day.
    for (const asked of hours.values()) expect(asked.length).toBeLessThanOrEqual(3 * 4)
    const starts = feeds.map(({ at }) => at)
    // `slice(1)` shifts the list by one, so `index` points at the request before. Starts at 0,
    // 8,000 and 17,000 give gaps of 8,000 and 9,000, and the smallest must be at least eight
    // seconds. This covers all four days, the first checks included.
    expect(Math.min(...starts.slice(1).map((at, index) => at - (starts[index] ?? 0)))).toBeGreaterThanOrEqual(8_000)
    // The data interface is counted apart from the feeds: fewer than 36 requests in three days, so
    // under twelve a day on average.
    const api = services.asked.filter(({ path, at }) => path.startsWith('/youtube/') && at >= since)
    expect(api.length).toBeLessThan(3 * 12)
  })

  it('catches up once after the computer slept', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    await services.pass(day)
    // Marks the place in the log, so that only requests made after the sleep are counted below.
    const before = services.asked.length
    const slept = services.timers.now() + 2 * day
    // The old `now` is taken out before it is replaced. If the new function called
    // `services.timers.now()` instead, it would call itself without end.
    const { now } = services.timers
    // Timers stand still in a sleep; the clock doesn't.
    Object.assign(services.timers, { now: () => now() + 2 * day })
    expect(services.timers.now()).toBe(slept)
    await services.pass(5 * minute)
    const feeds = services.asked.slice(before).filter(({ path }) => path.startsWith('/feeds/'))
    // Two days asleep hold six missed sweeps for the one channel. At most three requests show that
    // they aren't made up for one by one.
    expect(feeds.length).toBeLessThanOrEqual(3)
    expect(feeds.length).toBeGreaterThan(0)
  })

  it('rests when the platform serves no feeds, longer each time, and says why', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    // Set only after the channel was added, so that the trouble meets the background check and not
    // the registration.
    services.state.platformStatus = 500
    await services.pass(5 * minute)
    const first = here.newest('onMonitorCollectorStatus')
    expect(first).toMatchObject({ phase: 'paused', pauseReason: 'youtube' })
    await services.pass(70 * minute)
    const second = here.newest('onMonitorCollectorStatus')
    // Both values are moments in milliseconds. If the first rest ends at 10:00, the second must
    // end later than 11:59.
    expect(Number(second.pausedUntil) - Number(first.pausedUntil)).toBeGreaterThan(119 * minute)
    services.state.platformStatus = null
    // Has to outlast the second rest, as nothing here asks for a check by hand.
    await services.pass(3 * hour)
    expect(here.newest('onMonitorCollectorStatus')).toMatchObject({ phase: 'idle', pauseReason: null })
    expect((await here.monitorGetMatches(call, me)).matches.length).toBeGreaterThan(0)
  })

  it('asks again in a minute as long as there is no answer at all, and blames nobody', async () => {
    const here = await started()
    for (const name of ['one', 'two', 'three']) await here.monitorAddChannel(call, `@${name}`, me)
    services.state.platformStatus = 'silent'
    await services.pass(5 * minute)
    // Without an answer there is no end of the rest to show, so `pausedUntil` is null, unlike in
    // the rest after a status of 500.
    expect(here.newest('onMonitorCollectorStatus')).toMatchObject({ pauseReason: 'offline', pausedUntil: null })
    services.state.platformStatus = null
    await services.pass(12 * minute)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBeNull()
    // Counts the different channels among the finds. All three must be there: a check that got no
    // answer may be late but must not be lost.
    const channels = new Set((await here.monitorGetMatches(call, me)).matches.map(({ channelId }) => channelId))
    expect(channels.size).toBe(3)
  })

  it('keeps the oldest finds beyond the cap away, also when the server still has them', async () => {
    const first = await started()
    await first.monitorAddChannel(call, '@one', me)
    await services.pass(5 * minute)
    // The account service's own record, changed directly below, as if these finds had been on the
    // server for long.
    const monitor = services.accounts.find(me)?.monitor
    const [sample] = Object.values(monitor?.matches ?? {})
    // With a real find as the pattern, each copy has every field and differs only in id and date.
    // The dates run a minute apart from 1 January 1970 over about seven days, so all copies are
    // older than the real finds. 10,100 of them alone exceed the cap of 10,000 by a hundred.
    for (let index = 0; monitor && index < 10_100; index += 1) {
      const video_id = `old${index}`
      monitor.matches[video_id] = { ...sample, video_id, matched_at: new Date(index * minute).toISOString() }
    }
    await services.pass(minute)
    // Gathers the length of the list at each update. A single entry of 10,000 at the end means
    // that no update in between showed a longer or shorter list.
    const sizes = new Set<number>()
    first.onEvent((name) => {
      if (name === 'onMonitorUpdate')
        void first.monitorGetMatches(call, me).then((list) => sizes.add(list.matches.length))
    })
    services.videos.publish({ channelId: Object.keys(monitor?.channels ?? {})[0], title: '새 영상', views: 9 })
    await first.monitorCheckNow(call, me)
    await services.pass(3 * minute)
    expect([...sizes]).toEqual([10_000])
    // A full list still takes a new video; it is an old one that has to go.
    expect((await first.monitorGetMatches(call, me)).matches.some(({ title }) => title === '새 영상')).toBe(true)
  })

  it('asks the platform less and less while the server takes no finds, though it answers everything else', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    // `trouble` is asked for each call to the account service, and null lets the call through.
    // Here only the reporting of finds fails, so the connection itself looks healthy.
    services.state.trouble = ({ fn }) => (fn.startsWith('monitor_matches_discover') ? { status: 500 } : null)
    await services.pass(6 * hour)
    const feeds = services.asked.filter(({ path }) => path.startsWith('/feeds/'))
    // Six hours are 360 minutes. More than three requests show that it keeps trying, fewer than
    // forty that it doesn't do so every few minutes.
    expect(feeds.length).toBeGreaterThan(3)
    expect(feeds.length).toBeLessThan(40)
  })

  it('says when the key is missing, refused or has asked enough', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    // The key is spoiled after the channel was added, because adding needs a working key too, as
    // the refused second channel further down shows.
    here.signedIn.key = 'wrong'
    await services.pass(5 * minute)
    // A refused key and a missing one give the same reason, `no_key`; only a used-up one has its
    // own.
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('no_key')
    await here.monitorCheckNow(call, me)
    here.signedIn.key = 'spent'
    await services.pass(5 * minute)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('quota')
    here.signedIn.key = null
    await here.monitorNudgeNow(call, me)
    await services.pass(minute)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('no_key')
    await expect(here.monitorAddChannel(call, '@two', me)).rejects.toThrow('키가 설정되지 않았습니다')
    // A screen that opens after the key was registered isn't told the old reason.
    here.signedIn.key = 'my-key'
    await here.monitorGetConfig(call, me)
    // No time has passed since the key changed, so it must be the request for the settings that
    // clears the reason.
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBeNull()

    // Nor is a key blamed that was registered while the old one was being refused.
    here.signedIn.key = 'wrong'
    let refusals = 0
    // Every question to the platform first stores the good key and then refuses. The refusal thus
    // belongs to `wrong`, while a look at the saved key already finds `my-key`.
    services.videos.ask = () => {
      refusals += 1
      here.signedIn.key = 'my-key'
      throw new Refusal(400, 'badRequest', '', { error: { message: 'API key not valid.' } })
    }
    await here.monitorCheckNow(call, me)
    await services.pass(minute)
    // Without this, the test would also pass if the platform had never been asked.
    expect(refusals).toBeGreaterThan(0)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBeNull()
  })
})

describe('folders', () => {
  const folder = { id: 'f1', name: '바이럴', form: 'long' }

  it('settles changes of two computers and reads a channel anew when its folder takes more', async () => {
    const here = await started()
    const there = await started()
    const { channel } = await here.monitorAddChannel(call, '@골목한컷', me)
    const state = normalizeHubState({ folders: [folder], channelFolder: { [channel.id]: 'f1' } })
    const created = await here.monitorBootstrapHubState(call, state, me)
    expect(created).toMatchObject({ created: true, revision: 1 })
    await services.pass(5 * minute)
    // The folder takes long videos; the channel only makes shorts.
    expect((await here.monitorGetMatches(call, me)).matches).toEqual([])

    // Takes videos of either form from the last seven days, whatever their views, so the channel's
    // shorts now fit the folder.
    const wider = {
      ...state,
      folderCriteria: { f1: [{ withinDays: 7, minViews: 0 }] },
      folders: [{ ...folder, form: 'mixed' }],
    }
    // An update names the revision that it was built on. Both computers build on 1: the first is
    // applied and makes it 2, the second is turned down and told the current revision, so it can't
    // overwrite what it hasn't seen.
    expect(await there.monitorUpdateHubState(call, wider, 1, me)).toMatchObject({ applied: true, revision: 2 })
    expect(await here.monitorUpdateHubState(call, state, 1, me)).toMatchObject({ applied: false, revision: 2 })
    await services.pass(5 * minute)
    // The first reading kept nothing, so these finds can only come from reading the channel again
    // under the new rules.
    expect((await here.monitorGetMatches(call, me)).matches.length).toBeGreaterThan(3)
  })

  it('reserves a folder for one computer', async () => {
    const here = await started()
    const there = await started()
    await here.monitorBootstrapHubState(call, normalizeHubState({ folders: [folder] }), me)
    // The length is given in seconds, the moments in milliseconds: 43,200 seconds are twelve
    // hours, which is why `nextAllowedAt` below is `reservedAt` plus `12 * hour`.
    const claim = await here.monitorClaimHubTrack(call, 'f1', 43_200, me)
    expect(claim.applied).toBe(true)
    expect(await there.monitorClaimHubTrack(call, 'f1', 43_200, me)).toMatchObject({
      applied: false,
      nextAllowedAt: Number(claim.reservedAt) + 12 * hour,
    })
    // The release names the moment of the reservation it gives back. Afterwards the other computer
    // gets the folder at once, although the twelve hours aren't over.
    await here.monitorReleaseHubTrack(call, 'f1', Number(claim.reservedAt), me)
    expect((await there.monitorClaimHubTrack(call, 'f1', 43_200, me)).applied).toBe(true)
  })
})

describe('the session', () => {
  it('tells the screens nothing as long as a refresh brings nothing new', async () => {
    const here = await started()
    const there = await started()
    const { channel } = await here.monitorAddChannel(call, '@one', me)
    // Lets the first finds arrive before listening, or their updates would be counted as news.
    await services.pass(10 * minute)
    const heard: string[] = []
    there.onEvent((name) => void heard.push(name))
    await services.pass(10 * minute)
    expect(heard.filter((name) => name === 'onMonitorUpdate')).toEqual([])
    await here.monitorSetChannelMemo(call, channel.id, '편집 톤', me)
    await services.pass(2 * minute)
    // One change elsewhere makes exactly one update here; the refreshes around it stay silent.
    expect(heard.filter((name) => name === 'onMonitorUpdate')).toHaveLength(1)
    expect(there.newest('onMonitorUpdate').config.channels[0]?.memo).toBe('편집 톤')
  })

  it('tells the screens, and writes, only what has changed', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    const copy = new MatchCopy()
    // The listener is in place before the whole list is fetched, so no change can fall between the
    // two.
    here.onEvent((name, payload) => {
      if (name === 'onMonitorUpdate') copy.takeNews((payload as MonitorUpdate).matches)
    })
    copy.takeList(await here.monitorGetMatches(call, me))
    await services.pass(10 * minute)
    const { matches } = await here.monitorGetMatches(call, me)
    const [first, second] = matches
    await here.monitorMarkRemade(call, String(first?.url), me)
    // An update carries only the difference: the one match that changed in full, and nothing under
    // `gone`. A dismissal below does the reverse and sends just the id.
    expect(here.newest('onMonitorUpdate').matches).toMatchObject({ changed: [{ status: 'done' }], gone: [] })
    await here.monitorDismissMatch(call, String(second?.videoId), me)
    expect(here.newest('onMonitorUpdate').matches).toMatchObject({ changed: [], gone: [second?.videoId] })
    const whole = await here.monitorGetMatches(call, me)
    // The copy, kept up by differences alone, must hold the same matches as the whole list. Sets
    // are compared because the order doesn't matter here.
    expect(new Set(copy.matches)).toEqual(new Set(whole.matches))

    const file = join(here.folder, 'data', 'Tallowin', 'monitor.json')
    const written = async () => (await stat(file)).mtimeMs
    // The file is written some time after the operation has answered. Only when the dismissed
    // video is out of it does its time of change serve as a starting point; taken earlier, the
    // pending write would fail the check below.
    await vi.waitFor(async () => expect(await readFile(file, 'utf8')).not.toContain(String(second?.videoId)))
    const before = await written()
    await services.pass(10 * minute)
    expect(await written()).toBe(before)
  })

  it('rests while the server is in trouble, keeps what it has and heals by itself', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    services.state.trouble = () => 'offline'
    await services.pass(2 * minute)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('offline')
    const { matches, ...rest } = here.newest('onMonitorUpdate')
    expect([matches.gone, rest]).toMatchObject([[], { owner: me, available: false, config: { channels: [] } }])
    await expect(here.monitorGetConfig(call, me)).rejects.toThrow('아직 못 받았어요')
    // No operation follows this but the passing of time, so the connection has to come back
    // without the user.
    services.state.trouble = () => null
    await services.pass(2 * minute)
    expect((await here.monitorGetConfig(call, me)).channels).toHaveLength(1)
  })

  it('connects later when there was no connection at the start', async () => {
    // Must be set before the start, which makes the first attempt to connect. The start still
    // resolves, and a later attempt has to succeed by itself.
    services.state.trouble = () => ({ status: 503 })
    const here = await started()
    services.state.trouble = () => null
    await services.pass(2 * minute)
    expect((await here.monitorGetConfig(call, me)).schedules).toHaveLength(1)
  })

  it('ends with a refused account until the user asks for a connection or signs in', async () => {
    const here = await started()
    await here.monitorBootstrapHubState(call, normalizeHubState({}), me)
    services.state.trouble = () => ({ status: 401, reason: 'session_invalid' })
    await services.pass(minute)
    // The service would answer again from here on, so the silent hour that follows is the
    // monitor's own doing and not the effect of the trouble.
    services.state.trouble = () => null
    here.becomes('invalid')
    const calls = services.calls.length
    await services.pass(hour)
    expect(services.calls).toHaveLength(calls)
    await expect(here.monitorGetHubState(call, me)).rejects.toThrow('아직 못 받았어요')
    // The account turning valid is what the monitor listens for after its start: it connects anew
    // if its session has ended. The minute gives that connection time.
    here.becomes('valid')
    await services.pass(minute)
    expect(await here.monitorGetHubState(call, me)).toMatchObject({ initialized: true })
    await here.switchTo(me)
    expect((await here.monitorGetConfig(call, me)).channels).toEqual([])
  })

  it('learns of a video that was made while it couldn’t be told', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    await services.pass(5 * minute)
    const [made] = (await here.monitorGetMatches(call, me)).matches
    services.state.trouble = () => 'offline'
    // The user is told that it failed, yet the computer has to remember the finished video and
    // report it once the service is back.
    await expect(here.monitorMarkRemade(call, String(made?.url), me)).rejects.toThrow()
    await services.pass(10 * minute)
    services.state.trouble = () => null
    await services.pass(10 * minute)
    const { matches } = await here.monitorGetMatches(call, me)
    expect(matches.find(({ videoId }) => videoId === made?.videoId)?.status).toBe('done')
    // Counted after the report has arrived. A further hour must add no call, or the same report
    // would be sent again and again.
    const calls = services.calls.filter(({ fn }) => fn === 'monitor_match_status_set').length
    await services.pass(hour)
    expect(services.calls.filter(({ fn }) => fn === 'monitor_match_status_set')).toHaveLength(calls)
  })

  it('connects again by itself, and sparingly, while the account stays valid', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    // The same refusal as for an ended account, but the account's status isn't changed here, so
    // the monitor has to go on trying by itself.
    services.state.trouble = () => ({ status: 401, reason: 'session_invalid' })
    await services.pass(minute)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('offline')
    const calls = services.calls.length
    await services.pass(hour)
    // Twelve calls in an hour are one in five minutes on average.
    expect(services.calls.length - calls).toBeLessThanOrEqual(12)
    services.state.trouble = () => null
    await services.pass(12 * hour)
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBeNull()
    expect((await here.monitorGetMatches(call, me)).matches.length).toBeGreaterThan(0)
  })

  it('takes nothing out of a reply that breaks a rule', async () => {
    const here = await started()
    await here.monitorBootstrapHubState(call, normalizeHubState({ folders: [{ id: 'f1', name: '영화' }] }), me)
    const account = services.accounts.find(me)
    // Kept so that the very same state can be put back below, which shows that the computer
    // recovers once the reply is right again.
    const whole = account?.monitor.hub.state
    if (account) Object.assign(account.monitor.hub, { state: 'broken' })
    await services.pass(2 * minute)
    await expect(here.monitorGetHubState(call, me)).rejects.toThrow()
    // To the screens, a reply that can't be used looks the same as no connection.
    expect(here.newest('onMonitorCollectorStatus').pauseReason).toBe('offline')
    if (account) Object.assign(account.monitor.hub, { state: whole })
    await services.pass(2 * minute)
    expect((await here.monitorGetHubState(call, me)).state.folders).toHaveLength(1)
  })

  it('lets nothing of one account reach the next', async () => {
    const here = await started()
    await here.monitorAddChannel(call, '@one', me)
    await services.pass(5 * minute)
    // Deliberately not awaited: the change is still under way when the account is switched.
    const late = here.monitorSetMatchStatus(call, ['x'], 'todo', me)
    await here.switchTo(other)
    // Whether the late change itself fails or the request after it, the old account's address must
    // be refused with the message that the account has changed.
    await expect(late.then(() => here.monitorGetMatches(call, me))).rejects.toThrow('계정이 바뀌어')
    expect((await here.monitorGetConfig(call, other)).channels).toEqual([])
    expect(services.accounts.find(other)?.monitor.channels).toEqual({})
    // A full day includes all the sweeps, so a channel left over from the first account would have
    // brought finds by now.
    await services.pass(day)
    expect((await here.monitorGetMatches(call, other)).matches).toEqual([])
  })
})

it('records the day’s figures once for all computers', async () => {
  const here = await started()
  const there = await started()
  const { channel } = await here.monitorAddChannel(call, '@골목한컷', me)
  await services.pass(3 * day)
  const rows = await there.monitorGetChannelSnapshots(call, channel.id, me)
  expect(rows.length).toBeGreaterThanOrEqual(3)
  expect(rows.at(-1)).toMatchObject({ subs: 182_000, country: '한국어' })
  const [match] = (await here.monitorGetMatches(call, me)).matches
  const views = await here.monitorGetVideoSnapshots(call, [String(match?.videoId)], me)
  expect(Object.values(views)[0]?.length).toBeGreaterThan(0)
  const commits = services.calls.filter(({ fn }) => fn === 'monitor_channel_snapshots_commit')
  // Two computers that each recorded every day would send at least six in three days. Four leaves
  // room for the three days touching four dates.
  expect(commits.length).toBeLessThanOrEqual(4)
})

it('goes on after a restart where it was', async () => {
  const here = await started()
  await here.monitorAddChannel(call, '@one', me)
  await services.pass(10 * minute)
  here.monitor.stop()
  // Taken after the stop, which also writes the file, so only requests of the second computer are
  // counted.
  const asked = services.asked.length
  // The same folder hands the new computer the file of the stopped one. From it, it must know that
  // the channel was already checked and ask for no feed.
  const again = services.computer(me, here.folder)
  await again.monitor.start()
  await services.pass(10 * minute)
  expect(services.asked.slice(asked).filter(({ path }) => path.startsWith('/feeds/'))).toEqual([])
})

// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest'
import type { AccountStatus } from '../../../common/account/account-session.ts'
import { defaultFolderFilter } from '../../../common/monitor/hub-state.ts'
import { patchStore } from '../../../common/store.ts'
import { call, simulateServices } from '../../../stand-ins/simulated-monitors.ts'
import { preferences } from '../../kit/saving/preferences.ts'
import { createHubFolder, moveManyChannels, setFolderAssignee } from './folders/folder-actions.ts'
import { selectedFolder } from './folders/folder-choice.ts'
import { changeFilter, shownFilter } from './folders/folder-filter.ts'
import { everywhere, hubServicesForTests, me, sitDownAtHub } from './hub-for-tests.ts'
import { setHubSession } from './state/hub.ts'
import type { HubPlace } from './state/hub-record.ts'

/** The hub's desks without any picture, on computers that share an account. */

const minute = 60_000
const variety: HubPlace = { ...everywhere, category: { id: 'variety', hubFolder: '예능' } }

const given = hubServicesForTests(simulateServices)

const sitDown = (place = everywhere, isStarted = true) => sitDownAtHub(given, { place, isStarted })

const updates = () => given.services.calls.filter(({ fn }) => fn === 'monitor_hub_state_update').length

describe('folders', () => {
  it('come again by themselves once the service is ready, and nothing is written before', async () => {
    const desk = await sitDown(everywhere, false)
    expect(desk.record().sync).toBe('offline')
    await desk.computer.monitor.start()
    await given.services.pass(15_000)
    expect(desk.record().sync).toBe('ready')
    expect(given.services.calls.some(({ fn }) => /hub_state_(update|bootstrap)/.test(fn))).toBe(false)
  })

  it('stay on the screen while the account can’t be reached, and go when it is signed out', async () => {
    const desk = await sitDown(variety)
    await createHubFolder(desk.hub, '예능')
    const session = desk.hub.office.session()
    const look = async (status: AccountStatus) => {
      setHubSession(desk.hub, { ...session, status })
      await given.services.pass(minute)
      const { sync, hub } = desk.record()
      return [sync, hub.folders.length]
    }
    expect(await look('unvalidated')).toEqual(['offline', 1])
    expect(await createHubFolder(desk.hub, '둘째')).toBeNull()
    expect(await look('valid')).toEqual(['ready', 1])
    expect(await look('none')).toEqual(['offline', 0])
  })

  it('take the changes of two computers at once, and show both on both', async () => {
    const here = await sitDown()
    await createHubFolder(here.hub, '첫 폴더')
    const there = await sitDown()
    await Promise.all([createHubFolder(here.hub, '여기'), createHubFolder(there.hub, '저기')])
    await given.services.pass(minute)
    const names = [here, there].map(({ record }) =>
      record()
        .hub.folders.map(({ name }) => name)
        .sort(),
    )
    expect(names).toEqual([
      ['여기', '저기', '첫 폴더'],
      ['여기', '저기', '첫 폴더'],
    ])
    // Each still has its own new folder open.
    expect(here.record().hub.folders.find(({ id }) => id === selectedFolder(here.record()))?.name).toBe('여기')
  })

  it('wait for the user’s word on those from before accounts', async () => {
    preferences.write('kivra.chFolders.v1', JSON.stringify([{ id: 'old', name: '예전 폴더', form: 'long' }]))
    const desk = await sitDown()
    expect(desk.record().sync).toBe('awaiting-legacy')
    await desk.computer.monitorAddChannel(call, '@one', me)
    await given.services.pass(2 * minute)
    expect(await createHubFolder(desk.hub, '새 폴더')).toBeNull()
    expect(given.services.calls.some(({ fn }) => /hub_state_(update|bootstrap)/.test(fn))).toBe(false)

    await desk.hub.folders.answerLegacy(true)
    expect(desk.record().hub.folders).toMatchObject([{ id: 'old', name: '예전 폴더' }])
    const there = await sitDown()
    expect(there.record().sync).toBe('ready')
    expect(there.record().hub.folders).toHaveLength(1)
  })

  it('stay on screen with the videos while the server can’t be reached', async () => {
    const desk = await sitDown()
    await createHubFolder(desk.hub, '폴더')
    await desk.computer.monitorAddChannel(call, '@골목한컷', me)
    await given.services.pass(5 * minute)
    const { items, channels, hub } = desk.record()
    expect(items.length).toBeGreaterThan(10)
    given.services.state.trouble = () => 'offline'
    await given.services.pass(3 * minute)
    expect(desk.record().syncProblem).toContain('서버')
    const shown = () => [desk.record().items.length, desk.record().channels, desk.record().hub]
    expect(shown()).toEqual([items.length, channels, hub])
    const session = desk.hub.office.session()
    setHubSession(desk.hub, { ...session, status: 'unvalidated' })
    await given.services.pass(1_000)
    expect([desk.record().sync, ...shown()]).toEqual(['offline', items.length, channels, hub])
    given.services.state.trouble = () => null
    setHubSession(desk.hub, session)
    await given.services.pass(3 * minute)
    expect(desk.record().syncProblem).toBeNull()
  })

  it('tell where a channel stays when it can’t be moved', async () => {
    const desk = await sitDown()
    const id = await createHubFolder(desk.hub, '폴더')
    const { channel } = await desk.computer.monitorAddChannel(call, '@one', me)
    await given.services.pass(minute)
    given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_state_update' ? { status: 400 } : null)
    const { channelFolder } = desk.record().hub
    expect(await moveManyChannels(desk.hub, [channel.id], channelFolder[channel.id] ? null : id)).toBe(false)
    expect(desk.record().hub.channelFolder).toEqual(channelFolder)
    await setFolderAssignee(desk.hub, id ?? '', 'merrit')
    expect(given.toasts).toEqual([desk.record().syncProblem, desk.record().syncProblem])
  })

  it('keep the selected one through an opening without a connection', async () => {
    const desk = await sitDown()
    const id = await createHubFolder(desk.hub, '고른 폴더')
    await given.services.pass(1_000)
    desk.close()
    given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_state_get' ? { status: 500 } : null)
    const close = desk.open()
    await given.services.pass(minute)
    expect(desk.record().sync).toBe('offline')
    close()
    given.services.state.trouble = () => null
    desk.open()
    await given.services.pass(minute)
    expect(selectedFolder(desk.record())).toBe(id)
  })
})

it('an account that leaves takes what it was changing along', async () => {
  const other = 'bada@tallowin.example'
  const desk = await sitDown()
  await createHubFolder(desk.hub, '내 폴더')
  await given.services.pass(1_000)
  const kept = JSON.stringify(preferences.keys())
  const changes = ['늦은 폴더', '더 늦은 폴더'].map((name) => createHubFolder(desk.hub, name))
  const switching = desk.computer.switchTo(other)
  // The office closes with the account.
  for (const leave of given.leavers.splice(0).reverse()) leave()
  await given.services.pass(minute)
  await Promise.all([switching, ...changes])
  expect(JSON.stringify(preferences.keys())).toBe(kept)
  expect(given.services.accounts.find(other)?.monitor.hub.revision).toBe(0)
})

describe('a folder’s view filter', () => {
  it('is sent once when the typing pauses, and once more when the desk or the window is left', async () => {
    const desk = await sitDown()
    await createHubFolder(desk.hub, '폴더')
    await given.services.pass(1_000)
    const before = updates()
    for (const viewMin of [1, 12, 120, 1_200]) {
      changeFilter(desk.hub, { viewMin })
      await given.services.pass(100, 100)
    }
    expect(shownFilter(desk.record()).viewMin).toBe(1_200)
    await given.services.pass(2_000)
    expect(updates() - before).toBe(1)

    changeFilter(desk.hub, { sort: 'recent' })
    desk.close()
    desk.open()
    await given.services.pass(1_000)
    expect(updates() - before).toBe(2)
    expect(shownFilter(desk.record())).toEqual({ ...defaultFolderFilter, viewMin: 1_200, sort: 'recent' })
    expect(desk.record().filterEdits).toEqual({})

    changeFilter(desk.hub, { popX: 3 })
    window.dispatchEvent(new Event('pagehide'))
    await given.services.pass(100, 100)
    expect(updates() - before).toBe(3)
  })

  it('joins what two computers changed, and goes back when it can’t be stored', async () => {
    const here = await sitDown()
    const id = await createHubFolder(here.hub, '폴더')
    const there = await sitDown()
    expect(selectedFolder(there.record())).toBe(id)
    changeFilter(here.hub, { popX: 3 })
    changeFilter(there.hub, { withinH: 24 })
    await given.services.pass(minute)
    for (const { record } of [here, there]) expect(shownFilter(record())).toMatchObject({ popX: 3, withinH: 24 })

    given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_state_update' ? { status: 500 } : null)
    changeFilter(here.hub, { popX: 15 })
    await given.services.pass(2_000)
    expect(shownFilter(here.record()).popX).toBe(3)
    expect(given.toasts).toEqual(['보기 필터를 서버에 저장하지 못해 마지막 서버 값으로 되돌렸어요.'])
  })
})

describe('channels', () => {
  it('that belong nowhere go to the viral shorts’ home folder, and move only within a tab', async () => {
    const desk = await sitDown()
    await createHubFolder(desk.hub, '바이럴')
    const { channel } = await desk.computer.monitorAddChannel(call, '@one', me)
    await given.services.pass(minute)
    const [home] = desk.record().hub.folders
    expect(home?.category).toBe('viral')
    expect(desk.record().hub.channelFolder).toEqual({ [channel.id]: home?.id })
    desk.close()
    desk.open(variety)
    await given.services.pass(minute)
    await createHubFolder(desk.hub, '', { ensureCategoryHome: true })
    expect(await moveManyChannels(desk.hub, [channel.id], selectedFolder(desk.record()))).toBe(false)
    expect(given.toasts.at(-1)).toBe('채널 위치가 다른 PC에서 바뀌어 이동을 취소했습니다.')
  })
})

it('a channel whose folder couldn’t be made when it was registered gets one on the next look', async () => {
  const desk = await sitDown(variety)
  const { channel } = await desk.computer.monitorAddChannel(call, '@one', me)
  await given.services.pass(minute)
  const { folders, channelFolder } = desk.record().hub
  expect(folders).toMatchObject([{ name: '바이럴', category: 'viral' }])
  expect(channelFolder).toEqual({ [channel.id]: folders[0]?.id })
})

describe('new videos', () => {
  it('raise one alert for those that take off while the user is away', async () => {
    const alerts: (readonly [string, string | undefined])[] = []
    vi.stubGlobal(
      'Notification',
      class {
        static readonly permission = 'granted'
        constructor(title: string, { body }: NotificationOptions) {
          alerts.push([title, body])
        }
      },
    )
    given.leavers.push(() => vi.unstubAllGlobals())
    const desk = await sitDown()
    const { channel } = await desk.computer.monitorAddChannel(call, '@골목한컷', me)
    await given.services.pass(5 * minute)
    alerts.length = 0
    for (const title of ['하나', '둘', '셋']) {
      given.services.videos.publish({ channelId: channel.id, title, views: 900_000 })
    }
    await given.services.pass(60 * minute)
    expect(alerts).toEqual([['새 영상 3개 올라왔어요', expect.stringMatching(/^골목 한 컷 · .+\n외 2개$/)]])
  })

  it('count as seen once the user has looked at the list, and at once when they leave', async () => {
    const desk = await sitDown()
    await desk.computer.monitorAddChannel(call, '@골목한컷', me)
    await given.services.pass(5 * minute)
    const marks = () => desk.calls.filter(([name]) => name === 'monitorMarkSeen').length
    expect(desk.record().newCount).toBeGreaterThan(0)
    patchStore(desk.hub.store, { subTab: 'track' })
    expect(desk.record().newCount).toBe(0)
    await given.services.pass(2_000)
    expect(marks()).toBe(0)
    desk.close()
    expect(marks()).toBe(1)
  })
})

// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { AccountSession } from '../../../../common/account/account-session.ts'
import {
  emptyHubState,
  type HubDocument,
  type HubState,
  normalizeHubState,
} from '../../../../common/monitor/hub-state.ts'
import { builtinCategories } from '../../../../common/staff/production-categories.ts'
import { simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { hubServicesForTests, me, sitDownAtHub } from '../../hub/hub-for-tests.ts'
import { saveHotClipChannel } from './save-hot-clip-channel.ts'

const given = hubServicesForTests(simulateServices)

/** An account's folders on the server. */
function accountWith(state: HubState, initialized = true) {
  const document: HubDocument = {
    initialized,
    revision: initialized ? 1 : 0,
    state,
    updatedAt: null,
    created: false,
    criteriaUpdated: false,
    rescanRevisions: {},
  }
  const saved: HubState[] = []
  const save = (given: unknown) => {
    const next = normalizeHubState(given)
    saved.push(next)
    return { ...document, initialized: true, revision: 2, state: next, created: !initialized, applied: true }
  }
  const { desktop } = createDesktopDouble({
    monitorGetHubState: () => document,
    monitorAddChannel: (id) => ({ status: 'added', channel: { id } }),
    monitorBootstrapHubState: save,
    monitorUpdateHubState: save,
  })
  const showMonitor = vi.fn()
  const [viral = null] = builtinCategories
  const session = { status: 'valid', email: 'me@example.com' } as AccountSession
  const saveChannel = () =>
    saveHotClipChannel('UCdog', { desktop, session, owner: session.email, category: viral, showMonitor })
  return { saveChannel, saved, showMonitor }
}

const filedIn = (name: string, category?: string): HubState => ({
  ...emptyHubState,
  folders: [{ id: 'f', name, form: 'shorts', ...(category && { category }) }],
  channelFolder: { UCdog: 'f' },
})

test.each([true, false])(
  'a channel that is filed nowhere goes to the tab’s folder (folders exist: %s)',
  async (exist) => {
    const { saveChannel, saved } = accountWith(emptyHubState, exist)
    expect(await saveChannel()).toBeNull()
    const [folder] = saved[0]?.folders ?? []
    expect(folder).toMatchObject({ category: 'viral' })
    expect(saved[0]?.channelFolder).toEqual({ UCdog: folder?.id })
  },
)

test.each([
  [filedIn('바이럴', 'viral'), '이 채널은 이미 이 탭 Kivra한테 저장돼 있어요.'],
  [filedIn('영화', 'movie'), '이 채널은 이미 「영화·드라마」 탭 Kivra한테 저장돼 있어요 — 거기 그대로 뒀어요.'],
  [filedIn('참고용'), '이 채널은 이미 「참고용」 폴더에 저장돼 있어요 — 그대로 뒀어요.'],
])('a channel that has a folder stays there', async (state, note) => {
  const { saveChannel, saved } = accountWith(state)
  expect(await saveChannel()).toBe(note)
  expect(saved).toEqual([])
})

test('folders from before accounts are asked about first', async () => {
  preferences.write('kivra.chFolders.v1', JSON.stringify([{ id: 'old', name: '옛 폴더' }]))
  const { saveChannel, saved, showMonitor } = accountWith(emptyHubState, false)
  await expect(saveChannel()).rejects.toThrow('기존 폴더를 가져올지 먼저 선택해 주세요.')
  expect(showMonitor).toHaveBeenCalled()
  expect(saved).toEqual([])
})

test('a hub that is opened while the channel is being saved leaves that alone', async () => {
  const [category = null] = builtinCategories
  const answer = Promise.withResolvers<never>()
  const desk = await sitDownAtHub(given, { answers: { monitorAddChannel: () => answer.promise } })
  desk.close()
  const { bridge: desktop, session } = desk.hub.office
  const saving = { desktop, session: session(), owner: me, category, showMonitor: () => {} }
  const saved = saveHotClipChannel('UCdog', saving)
  await given.services.pass(1_000)
  desk.open()
  await given.services.pass(1_000)
  expect(desk.calls.filter(([name]) => name === 'monitorAddChannel')).toHaveLength(1)
  answer.reject(new Error('끊겼어요'))
  await expect(saved).rejects.toThrow('끊겼어요')
})

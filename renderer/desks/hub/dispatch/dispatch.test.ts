// @vitest-environment happy-dom
import { expect, it, test } from 'vitest'
import { call, simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { createHubFolder, moveManyChannels } from '../folders/folder-actions.ts'
import { hubServicesForTests, me, sitDownAtHub } from '../hub-for-tests.ts'
import { cooldownLeft, cooldownText } from './dispatch-cooldown.ts'
import { dispatchFolder, stopDispatch } from './dispatch-folder.ts'

const minute = 60_000
const hour = 60 * minute

test.each([
  [12 * hour, '12시간 0분 뒤 가능'],
  [12 * hour - 1, '12시간 0분 뒤 가능'],
  [12 * hour - minute, '11시간 59분 뒤 가능'],
  [hour, '1시간 0분 뒤 가능'],
  [minute / 2, '1분 뒤 가능'],
])('%i ms are left: %s', (left, text) => {
  expect(cooldownText(left)).toBe(text)
})

const given = hubServicesForTests(simulateServices)

/** Two computers, and a folder with three channels. */
async function folderOfThree() {
  const here = await sitDownAtHub(given)
  const folderId = (await createHubFolder(here.hub, '폴더')) ?? ''
  for (const name of ['@one', '@two', '@three']) await here.computer.monitorAddChannel(call, name, me)
  await given.services.pass(minute)
  const ids = here.record().channels.map(({ id }) => id)
  await moveManyChannels(here.hub, ids, folderId)
  const there = await sitDownAtHub(given)
  const left = () => cooldownLeft(here.record(), folderId, given.services.timers.now())
  return { here, there, folderId, ids, left }
}

it('a folder is sent for once in twelve hours, whichever computer asks', async () => {
  const { here, there, folderId, ids, left } = await folderOfThree()
  await dispatchFolder(here.hub, folderId, [...ids, ...ids], '「폴더」')
  expect(given.toasts.at(-1)).toMatch(/^Kivra 출동! 「폴더」 3개 채널을/)
  expect(left()).toBeGreaterThan(11.9 * hour)
  await dispatchFolder(there.hub, folderId, ids, '「폴더」')
  expect(given.toasts.at(-1)).toBe('다른 PC에서 이미 이 폴더를 출동시켰어요. 약 720분 뒤 다시 부를 수 있어요.')
  await stopDispatch(there.hub, folderId)
  expect(given.toasts.at(-1)).toBe('이 출동은 다른 PC에서 시작했거나 이미 바뀌어 이 PC에서는 중단할 수 없어요.')
})

it('all of it can be taken back before a channel was looked at, also after a look at another desk', async () => {
  const { here, folderId, ids, left } = await folderOfThree()
  await dispatchFolder(here.hub, folderId, ids, '「폴더」')
  here.close()
  here.open()
  await given.services.pass(1_000)
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_track_release' ? { status: 500 } : null)
  await stopDispatch(here.hub, folderId)
  expect(given.toasts.at(-1)).toBe('출동을 중단하지 못했어요. 잠시 후 다시 시도해 주세요.')
  given.services.state.trouble = () => null
  await given.services.pass(60_000)
  await stopDispatch(here.hub, folderId)
  expect(given.toasts.at(-1)).toBe('출동 중단 — 대기 중이던 3개 채널을 모두 되돌렸어요.')
  expect(left()).toBe(0)
})

it('nobody is sent for while nothing can be collected, and the user hears why', async () => {
  const { here, folderId, ids, left } = await folderOfThree()
  here.computer.signedIn.key = null
  await dispatchFolder(here.hub, folderId, ids, '「폴더」')
  expect(given.toasts.at(-1)).toBe('⚠ 채널 자동 수집엔 유튜브 API 키가 필요해요 → 설정')
  expect([left(), here.hub.dispatches.get().busy]).toEqual([0, null])
})

it('a start that fails gives the folder back, and says why where the service does', async () => {
  const { here, folderId, ids, left } = await folderOfThree()
  const message = '출동은 하루 열 번까지예요.'
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_track_claim' ? { status: 422, message } : null)
  await dispatchFolder(here.hub, folderId, ids, '「폴더」')
  expect(given.toasts.at(-1)).toBe(message)
  given.services.state.trouble = () => null
  await dispatchFolder(here.hub, folderId, ['nobody'], '「폴더」')
  expect(given.toasts.at(-1)).toBe('채널 수집을 시작하지 못했어요. 잠시 후 다시 시도해 주세요.')
  expect(left()).toBe(0)
  expect(here.hub.dispatches.get()).toEqual({ busy: null, byFolder: new Map() })
})

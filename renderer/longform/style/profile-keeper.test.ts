// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { defaultLongformProfile } from '../../../common/longform/longform-profile.ts'
import { unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { ProfileKeeper } from './profile-keeper.ts'

/** The stored profile, behind a keychain that may be locked. */
function storage(stored: JsonRecord | null) {
  const state = { stored, isLocked: false }
  const unlessLocked = async <T>(work: () => T): Promise<T> => {
    if (state.isLocked) throw new Error('locked')
    return work()
  }
  return {
    state,
    getLongformProfile: () => unlessLocked(() => state.stored),
    setLongformProfile: (profile: JsonRecord | null) =>
      unlessLocked(() => {
        state.stored = profile
      }),
  }
}
const open = () => new ProfileKeeper('marlo', defaultLongformProfile)
const channel = { channelName: '사랑방', contactEmail: 'me@example.com', madeByNewerVersion: 1 }

it('never writes defaults over a profile that could not be read', async () => {
  const bridge = storage(channel)
  const keeper = open()
  bridge.state.isLocked = true
  await keeper.load(bridge)
  expect(keeper.store.get()).toMatchObject({ loaded: true, saved: false })
  await expect(keeper.save(bridge, { bgm: true })).rejects.toThrow('locked')
  expect([bridge.state.stored, keeper.store.get().profile.bgm]).toEqual([channel, true])
  // The user is told, and it is sent again by itself.
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: 'Marlo PD의 스타일' }])
  bridge.state.isLocked = false
  for (const { retry } of unsavedWork.get().values()) retry()
  await expect.poll(() => unsavedWork.get().size).toBe(0)
  expect(bridge.state.stored).toMatchObject({ ...channel, bgm: true })
  await keeper.save(bridge, { zoomPct: 110 })
  expect(bridge.state.stored).toMatchObject({ ...channel, bgm: true, zoomPct: 110 })
})

it('counts a channel as set up only once it is stored', async () => {
  const bridge = storage(null)
  const keeper = open()
  await keeper.load(bridge)
  bridge.state.isLocked = true
  await expect(keeper.save(bridge, { channelName: '새 채널' })).rejects.toThrow('locked')
  expect(keeper.store.get().saved).toBe(false)
  bridge.state.isLocked = false
  await keeper.save(bridge, {})
  expect([keeper.store.get().saved, bridge.state.stored]).toMatchObject([true, { channelName: '새 채널' }])
})

it('keeps what is changed while the stored profile is still being read', async () => {
  const bridge = storage(channel)
  const keeper = open()
  await Promise.all([keeper.load(bridge), keeper.save(bridge, { bgm: true }), keeper.load(bridge)])
  expect([bridge.state.stored, keeper.store.get().profile]).toMatchObject([{ ...channel, bgm: true }, { bgm: true }])
})

it('stores on the next page what the service process never took, and once', async () => {
  const bridge = storage(channel)
  const hangs = { ...bridge, setLongformProfile: () => new Promise<void>(() => {}) }
  const keeper = open()
  await keeper.load(hangs)
  void keeper.save(hangs, { channelName: '새 이름' })
  void keeper.save(hangs, { zoomPct: 110 })
  await open().load(bridge)
  await expect.poll(() => bridge.state.stored).toMatchObject({ ...channel, channelName: '새 이름', zoomPct: 110 })
  bridge.state.stored = channel
  await open().load(bridge)
  expect(bridge.state.stored).toBe(channel)
})

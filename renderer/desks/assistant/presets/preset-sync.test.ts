// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { PresetDocument } from '../../../../common/assistant/assistant-calls.ts'
import { recordOf } from '../../../../common/json-fields.ts'
import { accountScope, enterAccount, runAccountResets } from '../../../kit/account/account-resets.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import {
  createPreset,
  deletePresetEdit,
  renamePreset,
  reorderPresets,
  restorePreset,
  selectPreset,
  trashPreset,
} from './preset-actions.ts'
import { presetsStore, readPresetSync } from './preset-store.ts'
import { loadPresets, type PresetsContext } from './preset-sync.ts'

/** What the maker's service keeps for each account, and who is signed in. */
interface Accounts {
  signedIn: string | null
  readonly docs: Map<string, { readonly doc: PresetDocument; readonly updatedAt: string }>
}

let accounts: Accounts
let now = 1_000
/** Runs once before the service answers. */
let meanwhile: () => void = () => undefined

function open(): PresetsContext {
  const offline = { ok: false, code: null, reason: 'presets_offline', message: '' }
  const answered = (result: unknown) => {
    const before = meanwhile
    meanwhile = () => undefined
    before()
    return { ok: true, result }
  }
  const { desktop } = createDesktopDouble({
    getLongformProfile: () => ({ channelName: ' 사랑방 ', editor: 'premiere' }),
    pobbinView: () => {
      const { signedIn } = accounts
      if (signedIn === null) return offline
      const stored = accounts.docs.get(signedIn)
      return answered({ account: signedIn, doc: stored?.doc ?? null, updatedAt: stored?.updatedAt ?? null })
    },
    pobbinWork: (_method, params) => {
      const { account, base, doc } = recordOf(params)
      if (typeof account !== 'string' || account !== accounts.signedIn) return offline
      const stored = accounts.docs.get(account)
      if (stored && stored.updatedAt !== base) return answered({ saved: false, ...stored })
      const updatedAt = `${base ?? ''}+`
      accounts.docs.set(account, { doc: structuredClone(doc) as PresetDocument, updatedAt })
      return answered({ saved: true, updatedAt })
    },
  })
  return { bridge: desktop, timers: { now: () => ++now } }
}

const names = () => presetsStore.get().presets.map(({ name }) => name)
const storedNames = (account = 'me') => accounts.docs.get(account)?.doc.presets.map(({ name }) => name)
const idOf = (name: string) => presetsStore.get().presets.find((preset) => preset.name === name)?.id ?? ''
const synced = () => expect.poll(() => presetsStore.get().presetSync).toBe('synced')

beforeEach(() => {
  presetsStore.reset()
  accounts = { signedIn: 'me', docs: new Map() }
})
afterEach(async () => {
  // The next test's page hears nothing of this one's account.
  accounts.signedIn = null
  runAccountResets()
  await expect.poll(() => presetsStore.get().presetSync).toBe('local')
})

describe('production presets', () => {
  it('begin with the channel’s own, on this computer until there is an account', async () => {
    accounts.signedIn = null
    const context = open()
    await loadPresets(context)
    expect(presetsStore.get()).toMatchObject({ presets: [{ name: '사랑방', editor: 'premiere' }], presetSync: 'local' })
    expect(readPresetSync()).toEqual({ account: null, base: null, pending: false })
    accounts.signedIn = 'me'
    await loadPresets(context)
    await synced()
    expect(storedNames()).toEqual(['사랑방'])
  })

  it('keep what was changed while the account was asked', async () => {
    const context = open()
    await loadPresets(context)
    await synced()
    const other = { id: 'x', name: '다른 컴퓨터', updatedAt: now }
    accounts.docs.set('me', { doc: { presets: [other], trash: [] }, updatedAt: 'later' })
    meanwhile = () => renamePreset(context, idOf('사랑방'), '새 이름')
    await loadPresets(context)
    await synced()
    expect([names(), storedNames()]).toEqual(Array(2).fill(['다른 컴퓨터', '새 이름']))
  })

  it('are sent again when they change on their way, or another computer was faster', async () => {
    const context = open()
    await loadPresets(context)
    await synced()
    const stored = accounts.docs.get('me')?.doc.presets ?? []
    const other = { id: 'x', name: '다른 컴퓨터', updatedAt: now }
    accounts.docs.set('me', { doc: { presets: [other, ...stored], trash: [] }, updatedAt: 'later' })
    meanwhile = () => renamePreset(context, idOf('둘째'), '셋째')
    createPreset(context, { name: '둘째' })
    await synced()
    expect([names(), storedNames()]).toEqual(Array(2).fill(['다른 컴퓨터', '사랑방', '셋째']))
  })

  it('belong to their account, and wait for it with their last changes', async () => {
    const context = open()
    await loadPresets(context)
    await synced()
    accounts.signedIn = null
    createPreset(context, { name: '못 올린 것' })
    await expect.poll(() => presetsStore.get().presetSync).toBe('local')
    accounts.signedIn = 'other'
    runAccountResets()
    await synced()
    expect([names(), storedNames('other')]).toEqual([['사랑방'], ['사랑방']])
    accounts.signedIn = 'me'
    runAccountResets()
    await expect.poll(() => storedNames()).toEqual(['사랑방', '못 올린 것'])
    await synced()
    expect(names()).toEqual(['사랑방', '못 올린 것'])
  })

  it('are seen by no other account, also while nobody can be asked for its own', async () => {
    const context = open()
    const first = accountScope()
    enterAccount('user-me')
    await loadPresets(context)
    await synced()
    accounts.signedIn = null
    createPreset(context, { name: '내 것' })
    enterAccount('user-other')
    expect(names()).toEqual([])
    await expect.poll(names).toEqual(['사랑방'])
    accounts.signedIn = 'me'
    enterAccount('user-me')
    await expect.poll(() => storedNames()).toEqual(['사랑방', '내 것'])
    enterAccount(first)
  })

  it('go to the trash and come back, but never the last one', async () => {
    const context = open()
    await loadPresets(context)
    const first = idOf('사랑방')
    expect(trashPreset(context, first)).toContain('최소 하나는 있어야 해요')
    const second = createPreset(context, { channelName: '둘째 채널' })
    expect(second.name).toBe('둘째 채널')
    expect(trashPreset(context, second.id)).toBeNull()
    expect(presetsStore.get()).toMatchObject({ activePresetId: first, trash: [{ preset: { id: second.id } }] })
    restorePreset(context, second.id)
    reorderPresets(context, second.id, first)
    expect(presetsStore.get()).toMatchObject({ activePresetId: second.id, trash: [] })
    expect(names()).toEqual(['둘째 채널', '사랑방'])
    selectPreset(first)
    const edit = { id: 'e', at: 1, why: '', changes: [{ old: 'a', new: 'b' }] }
    const taught = createPreset(context, { name: '배운 것', edits: [edit] })
    selectPreset(first)
    deletePresetEdit(context, taught.id, 'e')
    expect(presetsStore.get()).toMatchObject({ activePresetId: first, presets: [{}, {}, { edits: [] }] })
    await synced()
    expect(storedNames()).toEqual(names())
  })
})

import {
  type AgentCallResult,
  type AssistantOperations,
  assistantCaller,
} from '../../../../common/assistant/assistant-calls.ts'
import { recordOf } from '../../../../common/json-fields.ts'
import { type LongformProfile, longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import { SerialQueue, type Timers } from '../../../../common/races.ts'
import { patchStore } from '../../../../common/store.ts'
import { accountScope, registerAccountReset } from '../../../kit/account/account-resets.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { type HeldPresets, takeAccountPresets, takeFasterPresets } from './preset-merge.ts'
import {
  adoptPresetDoc,
  type PresetSyncStatus,
  presetsStore,
  readPresetSync,
  readStoredPresets,
  readWaitingPresets,
  writePresetSync,
  writeWaitingPresets,
} from './preset-store.ts'
import { makeProductionPreset, type ProductionPreset, readPresetDoc, unnamedChannel } from './production-preset.ts'

/** What everything that changes presets works with. */
export interface PresetsContext {
  readonly bridge: AssistantOperations & Pick<Desktop, 'getLongformProfile'>
  readonly timers: Pick<Timers, 'now'>
}

/** Everything between this computer and the account, one after the other. */
const exchange = new SerialQueue()
const uploadTries = 3

const showSync = (presetSync: PresetSyncStatus) => patchStore(presetsStore, { presetSync })

/** Shows what lies here, then brings it together with what the account has; again whenever the account changes. */
export function loadPresets(context: PresetsContext): Promise<void> {
  registerAccountReset('assistant-presets', () => {
    presetsStore.reset()
    // Once the next account is there.
    queueMicrotask(() => void loadPresets(context))
  })
  const now = context.timers.now()
  if (presetsStore.get().presets.length === 0) {
    const stored = readStoredPresets(now)
    if (stored.presets.length > 0) adoptPresetDoc(stored, now)
  }
  return exchange.run(() => askAccount(context))
}

async function askAccount(context: PresetsContext): Promise<void> {
  const asking = accountScope()
  const [answer, profile] = await Promise.all([
    callAssistant(() => assistantCaller(context.bridge)('view', 'pobbin/presets/get', {})),
    readChannel(context),
  ])
  if (accountScope() !== asking) return
  // Whatever was changed in the meantime is here now.
  const now = context.timers.now()
  const held = heldPresets(now)
  const make = () => defaultPreset(profile, now)
  if (!answer) {
    if (held.doc.presets.length === 0) adoptPresetDoc({ ...held.doc, presets: [make()] }, now)
    return showSync('local')
  }
  const { account } = answer
  const { mark } = held
  const waiting = readWaitingPresets(account)
  const taken = takeAccountPresets(
    held,
    { ...answer, doc: answer.doc && readPresetDoc(answer.doc), waiting },
    make,
    now,
  )
  if (mark.account !== null && mark.account !== account && mark.pending) writeWaitingPresets(mark.account, held.doc)
  hold(taken, now)
  if (waiting) writeWaitingPresets(account, null)
  if (taken.mark.pending) queuePresetUpload(context)
  else showSync('synced')
}

/** For every change of the presets or their trash. */
export function queuePresetUpload(context: PresetsContext): void {
  const mark = readPresetSync()
  writePresetSync({ ...mark, pending: true })
  if (mark.account === null) showSync('local')
  else exchange.run(() => uploadPresets(context)).catch(() => showSync('local'))
}

/** Sends what lies here, together with what other computers have sent in the meantime. */
async function uploadPresets(context: PresetsContext): Promise<void> {
  const { account, pending } = readPresetSync()
  // An earlier upload has sent everything already.
  if (account === null || !pending) return
  const sending = accountScope()
  showSync('syncing')
  for (let turn = 0; turn < uploadTries; turn += 1) {
    const { presets, trash } = presetsStore.get()
    const { base } = readPresetSync()
    const doc = { presets: presets.map(recordOf), trash: trash.map(recordOf) }
    const answer = await callAssistant(() =>
      assistantCaller(context.bridge)('work', 'pobbin/presets/put', { doc, base, account }),
    )
    // What has not arrived goes out when this account is back.
    if (accountScope() !== sending) return
    if (!answer) break
    const now = context.timers.now()
    const held = heldPresets(now)
    if (answer.saved) {
      const changed = held.doc.presets !== presets || held.doc.trash !== trash
      writePresetSync({ account, base: answer.updatedAt, pending: changed })
      // The change has queued an upload of its own.
      return showSync(changed ? 'syncing' : 'synced')
    }
    const server = { ...answer, doc: answer.doc && readPresetDoc(answer.doc) }
    hold(
      takeFasterPresets(held, server, () => defaultPreset(null, now), now),
      now,
    )
  }
  showSync('local')
}

function heldPresets(now: number): HeldPresets {
  const { presets, trash } = presetsStore.get()
  return { doc: presets.length > 0 ? { presets, trash } : readStoredPresets(now), mark: readPresetSync() }
}

function hold({ doc, mark }: HeldPresets, now: number): void {
  adoptPresetDoc(doc, now)
  writePresetSync(mark)
}

/** Null for every failure: the presets then stay on this computer. */
async function callAssistant<Result>(call: () => Promise<AgentCallResult<Result>>): Promise<Result | null> {
  const answer = await call().catch(() => null)
  return answer?.ok ? answer.result : null
}

async function readChannel({ bridge }: PresetsContext): Promise<LongformProfile | null> {
  return longformProfileOf(await bridge.getLongformProfile('marlo').catch(() => null))
}

function defaultPreset(profile: LongformProfile | null, now: number): ProductionPreset {
  const { channelName = '', personaName = '', contactEmail = '', editor } = profile ?? {}
  const name = channelName.trim() || unnamedChannel
  return makeProductionPreset({ name, channelName, personaName, contactEmail, editor: editor ?? 'capcut' }, now)
}

import {
  type PresetDoc,
  type PresetTrashEntry,
  type ProductionPreset,
  touchPreset,
  upsertPreset,
} from './production-preset.ts'

/** How the presets of this computer and those of the account become the same again. */

/** Where this computer stands with the account. */
export interface PresetSyncMark {
  /** Whose presets lie here; null when no account has ever seen them. */
  readonly account: string | null
  /** The account's revision that they rest on. */
  readonly base: string | null
  /** Changes wait to be sent. */
  readonly pending: boolean
}

export interface HeldPresets {
  readonly doc: PresetDoc
  readonly mark: PresetSyncMark
}

/** The account's answer: its own document, null when it has none. */
export interface AccountPresets {
  readonly doc: PresetDoc | null
  readonly updatedAt: string | null
}

const nothing: PresetDoc = { presets: [], trash: [] }

interface FirstAnswer extends AccountPresets {
  readonly account: string
  /** Changes for this account that had to wait while another one was signed in here. */
  readonly waiting: PresetDoc | null
}

/** What lies here once the account has said what it has. A mark that is pending asks for an upload. */
export function takeAccountPresets(
  held: HeldPresets,
  answer: FirstAnswer,
  make: MakeDefault,
  now: number,
): HeldPresets {
  const isOurs = held.mark.account === null || held.mark.account === answer.account
  const here = isOurs ? held.doc : (answer.waiting ?? nothing)
  const waits = isOurs ? held.mark.pending : answer.waiting !== null
  const { account, updatedAt } = answer
  if (!answer.doc) return keepOne({ doc: here, mark: { account, base: null, pending: true } }, make, now)
  const merges = waits && here.presets.length > 0
  const doc = merges ? mergePresetDocs(here, answer.doc) : answer.doc
  return keepOne({ doc, mark: { account, base: updatedAt, pending: merges } }, make, now)
}

/** What lies here, and goes out again, when another computer was faster. */
export function takeFasterPresets(
  held: HeldPresets,
  answer: AccountPresets,
  make: MakeDefault,
  now: number,
): HeldPresets {
  const doc = mergePresetDocs(held.doc, answer.doc ?? nothing)
  return keepOne({ doc, mark: { ...held.mark, base: answer.updatedAt, pending: true } }, make, now)
}

type MakeDefault = () => ProductionPreset

/** Two computers may each have deleted what the other kept; the assistant can't work without any preset. */
function keepOne({ doc, mark }: HeldPresets, make: MakeDefault, now: number): HeldPresets {
  if (doc.presets.length > 0) return { doc, mark }
  const [last] = doc.trash
  const kept = last ? restorePresetIn(doc, last, now) : { ...doc, presets: [make()] }
  return { doc: kept, mark: { ...mark, pending: true } }
}

/** Out of the trash, and newer than its deletion, whatever clock that went by. */
export function restorePresetIn({ presets, trash }: PresetDoc, entry: PresetTrashEntry, now: number): PresetDoc {
  const preset = touchPreset(entry.preset, Math.max(now, entry.deletedAt + 1))
  return { presets: upsertPreset(presets, preset), trash: trash.filter((other) => other !== entry) }
}

/** For each preset the newer copy, or its deletion when nothing has happened to it since. The account's order leads. */
export function mergePresetDocs(local: PresetDoc, server: PresetDoc): PresetDoc {
  const presets = newestById([...server.presets, ...local.presets], (preset) => preset.id, changedAt)
  const trash = newestById(
    [...server.trash, ...local.trash],
    ({ preset }) => preset.id,
    ({ deletedAt }) => deletedAt,
  )
  const isAlive = (preset: ProductionPreset) => {
    const deletion = trash.get(preset.id)
    return !deletion || changedAt(preset) > deletion.deletedAt
  }
  return {
    presets: [...presets.values()].filter(isAlive),
    trash: [...trash.values()]
      .filter((entry) => {
        const preset = presets.get(entry.preset.id)
        return !preset || !isAlive(preset)
      })
      .sort((first, second) => second.deletedAt - first.deletedAt),
  }
}

const changedAt = ({ updatedAt }: ProductionPreset) => updatedAt

/** In the order in which the ids were first met. */
function newestById<T>(
  entries: readonly T[],
  idOf: (entry: T) => string,
  timeOf: (entry: T) => number,
): ReadonlyMap<string, T> {
  const newest = new Map<string, T>()
  for (const entry of entries) {
    const known = newest.get(idOf(entry))
    if (!known || timeOf(entry) > timeOf(known)) newest.set(idOf(entry), entry)
  }
  return newest
}

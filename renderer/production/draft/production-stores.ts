import type { StillImage } from '../../../common/production/cut-analysis.ts'
import type { FrameLayout } from '../../../common/production/remake-export.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import { createStore } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { useStore } from '../../kit/use-store.ts'
import type { ScriptOverride, UndoHistory, WorkspaceDraft } from './working-draft.ts'

/**
 * What the production desks keep beside the members' records, and how it is changed. Most of it is kept by the extract
 * of a reference short: a new extract begins with nothing, and what belongs to one that nobody holds any more goes with
 * it.
 */

export const draftCache = new WeakMap<ReferenceExtract, WorkspaceDraft>()
export const historyCache = new WeakMap<ReferenceExtract, UndoHistory>()
/** Scripts that are being written. */
const draftPending = createStore<ReadonlyMap<ReferenceExtract, Promise<ScriptVariants>>>(new Map())
/** References whose script went into an editor, or need not: none is sent twice without being asked. */
export const sentReferences = new WeakSet<ReferenceExtract>()
export const prodScriptOverrides = new Map<string, ScriptOverride>()
export const remakeSrtByMember = new Map<string, string | null>()
export const remakeSrtWindowsByMember = new Map<string, readonly (readonly [number, number])[]>()
/** The export's picture layout, the first one that was made for the reference, and the template it came from. */
export const decorCache = new WeakMap<ReferenceExtract, FrameLayout>()
export const defaultDecorCache = new WeakMap<ReferenceExtract, FrameLayout>()
export const decorTplCache = new WeakMap<ReferenceExtract, string>()
const draftListeners = new Set<(extract: ReferenceExtract) => void>()
/** Address of a reference to one picture of it. */
const frameCache = new Map<string, Promise<string>>()

registerAccountReset('prod-editor', () => {
  draftPending.reset()
  remakeSrtByMember.clear()
  remakeSrtWindowsByMember.clear()
  prodScriptOverrides.clear()
})

/** Returns the function that ends the subscription. */
export function onDraftChange(listener: (extract: ReferenceExtract) => void): () => void {
  draftListeners.add(listener)
  return () => {
    draftListeners.delete(listener)
  }
}

/** To be called after each change of a working draft. */
export function notifyDraftListeners(extract: ReferenceExtract): void {
  for (const listener of [...draftListeners]) {
    try {
      listener(extract)
    } catch (error) {
      // The others still have to save.
      console.warn('[draft] a listener failed', error)
    }
  }
}

/** Scripts are being written for the reference, until `endDraft`. */
export function beginDraft(extract: ReferenceExtract, writing: Promise<ScriptVariants>): void {
  draftPending.update((pending) => new Map(pending).set(extract, writing))
}

/** Leaves alone what was begun since. */
export function endDraft(writing: Promise<ScriptVariants>): void {
  draftPending.update((pending) => new Map([...pending].filter(([, other]) => other !== writing)))
}

export function isDraftGenerating(extract: ReferenceExtract): boolean {
  return draftPending.get().has(extract)
}

export function useDraftGenerating(extract: ReferenceExtract | null): boolean {
  return useStore(draftPending, (pending) => extract !== null && pending.has(extract))
}

export function pendingDraft(extract: ReferenceExtract): Promise<ScriptVariants> | null {
  return draftPending.get().get(extract) ?? null
}

export function setScriptOverride(member: string, override: ScriptOverride | null): void {
  if (override) prodScriptOverrides.set(member, override)
  else prodScriptOverrides.delete(member)
}

/** The subtitle file of the original, for the part of it that was already matched. */
export function storeRemakeSrt(member: string, path: string | null): void {
  remakeSrtByMember.set(member, path)
}

/** The subtitle file of the original for a new run, which has matched nothing yet. */
export function resetRemakeSrt(member: string, path: string | null): void {
  remakeSrtByMember.set(member, path)
  remakeSrtWindowsByMember.delete(member)
}

export function clearRemakeSrt(member: string): void {
  remakeSrtByMember.delete(member)
  remakeSrtWindowsByMember.delete(member)
}

/** Keeps where in the original the matched pieces lie; a match without pieces says nothing new. */
export function rememberSrtWindows(
  member: string,
  match: SearchResult<Pick<MatchSegment, 'original_range'>> | null,
): void {
  if (match?.segments.length) {
    remakeSrtWindowsByMember.set(
      member,
      match.segments.map((segment) => segment.original_range),
    )
  }
}

/** Offers single pictures out of videos behind a link. */
export interface FrameSource {
  modeCRemakeExtractFrame(request: { readonly url: string; readonly time_sec: number }): Promise<StillImage>
}

const firstFrameSec = 3

/** One picture of a reference short, as an address; fetched once, and again only after a failure. */
export function referenceFirstFrame(source: FrameSource, url: string): Promise<string> {
  const known = frameCache.get(url)
  if (known) return known
  const frame = source
    .modeCRemakeExtractFrame({ url, time_sec: firstFrameSec })
    .then((image) => `data:${image.mime_type};base64,${image.image_b64}`)
  frameCache.set(url, frame)
  frame.catch(() => frameCache.delete(url))
  return frame
}

import type { FrameLayout } from '../../../common/production/remake-export.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import type { Store } from '../../../common/store.ts'
import type { ScriptOverride, UndoHistory, WorkspaceDraft } from './working-draft.ts'

/**
 * Stores that outlive the screens and live as long as the window. Most are keyed by the extract of a reference short: a
 * new extract begins with nothing, and what belongs to one that nobody holds any more goes with it. A module with a
 * store of its own adds it to this interface from where it stands.
 */
export interface KeptStores {
  draftCache: WeakMap<ReferenceExtract, WorkspaceDraft>
  draftListeners: Set<(extract: ReferenceExtract) => void>
  historyCache: WeakMap<ReferenceExtract, UndoHistory>
  /** Scripts that are being written. */
  draftPending: Store<ReadonlyMap<ReferenceExtract, Promise<ScriptVariants>>>
  /** References whose script went into an editor, or need not: none is sent twice without being asked. */
  sentReferences: WeakSet<ReferenceExtract>
  prodScriptOverrides: Map<string, ScriptOverride>
  remakeSrtByMember: Map<string, string | null>
  remakeSrtWindowsByMember: Map<string, readonly (readonly [number, number])[]>
  /** The export's picture layout, the first one that was made for the reference, and the template it came from. */
  decorCache: WeakMap<ReferenceExtract, FrameLayout>
  defaultDecorCache: WeakMap<ReferenceExtract, FrameLayout>
  decorTplCache: WeakMap<ReferenceExtract, string>
  /** Address of a reference to one picture of it. */
  frameCache: Map<string, Promise<string>>
}

declare global {
  /** On the page itself, so that a module which is loaded a second time finds the stores that are in use. */
  var __tlwProdEditorKeep: Partial<KeptStores> | undefined
}

/** The store of that name; made on first use and never replaced. */
export function keepAlive<Name extends keyof KeptStores>(name: Name, make: () => KeptStores[Name]): KeptStores[Name] {
  globalThis.__tlwProdEditorKeep ??= {}
  const stores: Partial<KeptStores> = globalThis.__tlwProdEditorKeep
  const kept = stores[name] ?? make()
  stores[name] = kept
  return kept
}

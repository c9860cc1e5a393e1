import { createContext, useContext } from 'react'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import { createStore, type Store, when } from '../../common/store.ts'
import { useStore } from '../kit/use-store.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { ScriptDraft } from './draft/script-draft.ts'
import { noProductionWork, type ProductionWork } from './production-work.ts'
import { type ScriptRules, scriptRules } from './script-rules.ts'
import type { HostStore } from './workspace-host.ts'
import { noWriting, type ScriptWriting } from './writing/script-writing.ts'

/**
 * The work on one reference, from its first script to its export. It lives as long as the reference lies on the desk,
 * also while nobody looks at it. Components follow the part of a store that they draw; what the user does is a function
 * whose first argument is this.
 */
export interface ScriptSession extends ScriptSessionParts, Pick<DeskContext, 'bridge' | 'runs' | 'timers'> {
  readonly rules: ScriptRules
  readonly draft: ScriptDraft
  readonly view: Store<WorkspaceView>
  readonly writing: Store<ScriptWriting>
  readonly production: Store<ProductionWork>
}

export interface ScriptSessionParts {
  readonly member: string
  /** What the reference says and shows. The record itself is the key of all the work on it: never a copy. */
  readonly extract: ReferenceExtract
  /** What the desk says; for what is awaited, ask again afterwards. */
  readonly host: HostStore
  /** To be called when work begins. Returns a function that tells whether nobody waits for it any more. */
  readonly beginWork: () => () => boolean
  readonly context: DeskContext
}

/** What the user looks at. */
export interface WorkspaceView {
  /** The proposed script that shows, by its place. */
  readonly variant: number
  /** The slot that takes the next line. */
  readonly armedSlot: number | null
  readonly landed: Landed | null
  readonly request: RowRequest | null
}

/** What has just come into the final script, which is shown for a moment. */
export interface Landed {
  readonly slot?: number
  /** By their times. */
  readonly screenTexts?: readonly string[]
  readonly topText?: true
}

/** A row that is to be shown as soon as it has been drawn. */
export interface RowRequest {
  readonly column: 'reference' | 'final'
  readonly row: { readonly line: number } | { readonly screenText: string }
  /** The final script scrolls alone, and the other columns stay where the user reads. */
  readonly solo?: true
  /** Where in the row's text the user goes on typing. */
  readonly caret?: number
}

const landedMs = 1_200

export function showLanded(
  { view, timers }: Pick<ScriptSession, 'view' | 'timers'>,
  landed: Landed,
  request: RowRequest | null,
): void {
  view.update((current) => ({
    ...current,
    armedSlot: landed.slot === undefined ? current.armedSlot : null,
    landed,
    request: request ?? current.request,
  }))
  timers.after(landedMs, () =>
    view.update((current) => (current.landed === landed ? { ...current, landed: null } : current)),
  )
}

export function createScriptSession(parts: ScriptSessionParts): ScriptSession {
  const rules = scriptRules(parts.member, parts.extract)
  const { bridge, runs, timers } = parts.context
  return {
    ...parts,
    bridge,
    runs,
    timers,
    rules,
    draft: new ScriptDraft(parts.extract, rules),
    view: createStore<WorkspaceView>({ variant: 0, armedSlot: null, landed: null, request: null }),
    writing: createStore<ScriptWriting>(noWriting),
    production: createStore<ProductionWork>(noProductionWork),
  }
}

/** The script that each member works on, whoever looks at it. */
const deskScripts = createStore<ReadonlyMap<string, ScriptSession>>(new Map())

/** The member's work on a script, as long as its reference lies on their desk. */
export const deskScript = (member: string): ScriptSession | null => deskScripts.get().get(member) ?? null

export const useDeskScript = (member: string): ScriptSession | null =>
  useStore(deskScripts, (all) => all.get(member) ?? null)

/** Some desks put their script there only once somebody looks at it. */
export async function comingDeskScript(member: string): Promise<ScriptSession | null> {
  await when(deskScripts, (all) => all.has(member))
  return deskScript(member)
}

/** Returns the function that takes it away, unless another one lies there by then. */
export function putOnDesk(session: ScriptSession): () => void {
  deskScripts.update((all) => new Map(all).set(session.member, session))
  return () => deskScripts.update((all) => new Map([...all].filter(([, other]) => other !== session)))
}

export const ScriptSessionContext = createContext<ScriptSession | null>(null)

export function useScriptSession(): ScriptSession {
  const session = useContext(ScriptSessionContext)
  if (!session) throw new Error('useScriptSession needs a script workspace around it')
  return session
}

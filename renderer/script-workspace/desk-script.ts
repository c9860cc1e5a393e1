import { endAll } from '../../common/end-all.ts'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import { createStore } from '../../common/store.ts'
import { useStore } from '../kit/use-store.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { carryOn } from './autopilot/carry-on.ts'
import { createScriptSession, type ScriptSession } from './script-session.ts'
import type { HostStore } from './workspace-host.ts'

/** The script that each member works on, whoever looks at it. */
const deskScripts = createStore<ReadonlyMap<string, ScriptSession>>(new Map())

/** The member's work on a script, as long as its reference lies on their desk. */
export function useDeskScript(member: string): ScriptSession | null {
  return useStore(deskScripts, (all) => all.get(member) ?? null)
}

interface DeskReference {
  readonly member: string
  readonly extract: ReferenceExtract
  readonly host: HostStore
  /** Whether the reference still lies there; asked after each change of the desk. */
  readonly isOnDesk: () => boolean
  readonly subscribe: (listener: () => void) => () => void
}

/** Begins the work on a reference that was put on a desk. It ends by itself once something else lies there. */
export function beginDeskScript(
  context: DeskContext,
  { member, extract, host, isOnDesk, subscribe }: DeskReference,
): void {
  if (deskScripts.get().get(member)?.extract === extract) return
  let hasEnded = false
  const session = createScriptSession({
    member,
    extract,
    host,
    beginWork: () => {
      const request = context.latestRequest(member)
      return () => hasEnded || context.isStaleRequest(member, request)
    },
    bridge: context.bridge,
    runs: context.runs,
    timers: context.timers,
  })
  deskScripts.update((all) => new Map(all).set(member, session))
  const endWork = carryOn(session)
  const end = () => {
    if (hasEnded) return
    hasEnded = true
    endAll(leaves)
    endWork()
    deskScripts.update((all) => new Map([...all].filter(([, other]) => other !== session)))
  }
  const leaves = [
    context.onClose(end),
    subscribe(() => {
      if (!isOnDesk()) end()
    }),
  ]
}

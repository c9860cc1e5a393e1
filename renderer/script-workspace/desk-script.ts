import { endAll } from '../../common/end-all.ts'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { carryOn } from './autopilot/carry-on.ts'
import { createScriptSession, deskScript, putOnDesk } from './script-session.ts'
import type { HostStore } from './workspace-host.ts'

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
  if (deskScript(member)?.extract === extract) return
  let hasEnded = false
  const session = createScriptSession({
    member,
    extract,
    host,
    beginWork: () => {
      const request = context.latestRequest(member)
      return () => hasEnded || context.isStaleRequest(member, request)
    },
    context,
  })
  const takeAway = putOnDesk(session)
  const endWork = carryOn(session)
  const end = () => {
    if (hasEnded) return
    hasEnded = true
    endAll(leaves)
    endWork()
    takeAway()
  }
  const leaves = [
    context.onClose(end),
    subscribe(() => {
      if (!isOnDesk()) end()
    }),
  ]
}

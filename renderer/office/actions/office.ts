import { isSignedIn } from '../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { endAll } from '../../../common/end-all.ts'
import { officeConfigStore } from '../../../common/staff/office-config.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { FrameStore, type NextFrame } from '../../kit/frame-store.ts'
import { openProjectAgain } from '../projects/project-actions.ts'
import {
  closeRooms,
  initialWorkspaceState,
  keepValidPlace,
  openClassDesk,
  openStudio,
} from '../state/workspace-state.ts'
import type { WorkspaceStore } from '../state/workspace-store.ts'
import { createDeskActions, type DeskActions } from './desk-actions.ts'
import { createDeskContext, type DeskContext, type DeskContextParts } from './desk-context.ts'
import { followOrders } from './orders.ts'

export interface OfficeParts
  extends Pick<
    DeskContextParts,
    'desks' | 'orders' | 'saving' | 'bridge' | 'choose' | 'dismissChoice' | 'confirm' | 'timers'
  > {
  readonly nextFrame: NextFrame
  readonly session: AccountSession
}

/** The staff at work for one account, without any screen. */
export interface Office {
  readonly store: WorkspaceStore
  readonly context: DeskContext
  readonly actions: DeskActions
  /** Takes over what is newly known of the account. Whoever is no longer signed in is shown the desk again. */
  readonly setSession: (session: AccountSession) => void
  /** Follows the news from outside. Returns the function that ends it, with all work of the staff. */
  readonly open: () => () => void
}

export function createOffice({ nextFrame, session, ...parts }: OfficeParts): Office {
  let currentSession = session
  const store = new FrameStore(nextFrame, initialWorkspaceState())
  const context = createDeskContext({
    ...parts,
    store,
    session: () => currentSession,
  })
  const { bridge } = parts
  // Work of one account must not be seen by the next.
  registerAccountReset('office-runs', () => {
    for (const member of context.runs.leave()) context.tokens.leaveOpen(member)
  })
  return {
    store,
    context,
    actions: createDeskActions(context),
    setSession: (next) => {
      // An outage must not take anybody out of the recording studio.
      const leaves = isSignedIn(currentSession) && !isSignedIn(next)
      currentSession = next
      if (leaves) store.change(closeRooms)
    },
    open: () => {
      const ends = [
        bridge.onProgress((news) => context.runs.tell(news)),
        followOrders(context, openProjectAgain),
        ...Object.values(parts.desks).flatMap((desk) => desk.follow?.(context) ?? []),
        onAppEvent(appEvents.openStudio, () => store.change(openStudio)),
        onAppEvent(appEvents.openClass, () => store.change(openClassDesk)),
        officeConfigStore.subscribe(() => store.change(keepValidPlace)),
        context.saving.follow(context),
      ]
      return () => {
        endAll(ends)
        context.close()
      }
    },
  }
}

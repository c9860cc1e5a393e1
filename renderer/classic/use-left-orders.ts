import { useEffect } from 'react'
import type { AccountSession } from '../../common/account/account-session.ts'
import { useDesktop } from '../kit/desktop-context.ts'
import { pageTimers } from '../kit/page-timers.ts'

/** What the shorts wizard had ordered before the page was loaded anew reaches the history, whatever shows. */
export function useLeftOrders(session: AccountSession | null): void {
  const desktop = useDesktop()
  // Orders are kept by account, and nobody knows whose they are before there is a session.
  const owner = session && (session.status === 'valid' ? session.email.trim().toLowerCase() : '')
  useEffect(() => {
    if (owner === null) return
    void import('./wizard/engine/left-orders.ts').then(({ takeUpLeftOrders }) =>
      takeUpLeftOrders({ bridge: desktop, timers: pageTimers, owner: () => owner }),
    )
  }, [desktop, owner])
}

import { useCallback, useEffect, useRef, useState } from 'react'
import { pageTimers } from '../../kit/page-timers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'

const unreadPollLongMs = 600_000
/** Whoever comes back to the window has perhaps just read the mail about an answer. */
const unreadPollShortMs = 60_000

export interface UnreadInquiries {
  /** Inquiries with new answers; null until somebody has said. */
  readonly count: number | null
  readonly refresh: () => void
}

export function useUnreadInquiries(): UnreadInquiries {
  const desktop = useDesktop()
  const [count, setCount] = useState<number | null>(null)
  const askedAt = useRef(0)
  const refresh = useCallback(() => {
    askedAt.current = pageTimers.now()
    desktop.supportUnread().then(
      (answer) => {
        // Without an answer the last one stands.
        if (answer !== null) setCount(answer)
      },
      () => undefined,
    )
  }, [desktop])
  useEffect(() => {
    refresh()
    const clock = pageTimers.every(unreadPollLongMs, refresh)
    const onFocus = () => {
      if (pageTimers.now() - askedAt.current >= unreadPollShortMs) refresh()
    }
    window.addEventListener('focus', onFocus)
    return () => {
      clock.cancel()
      window.removeEventListener('focus', onFocus)
    }
  }, [refresh])
  return { count, refresh }
}

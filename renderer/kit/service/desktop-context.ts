import { createContext, useContext } from 'react'
import type { Desktop } from '../../../bridge/desktop.ts'

export type { Desktop }

/** The page's way to the service process. Handed in at the root, so that a screen can run against a small double. */
export const DesktopContext = createContext<Desktop | null>(null)

export function useDesktop(): Desktop {
  const desktop = useContext(DesktopContext)
  if (!desktop) throw new Error('useDesktop needs a DesktopContext above it')
  return desktop
}

/** For requests made only for display or by the way: the screen stays as it is when they fail. */
export function ignoreFailure(request: Promise<unknown>): void {
  request.catch(() => {
    // The caller has nothing to show for it, and the service process has logged it.
  })
}

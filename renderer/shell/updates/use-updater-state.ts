import { useEffect, useState } from 'react'
import type { UpdaterState } from '../../../common/updater/updater-state.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'

/** Where the application's own update stands; null until somebody has said. */
export function useUpdaterState(): UpdaterState | null {
  const desktop = useDesktop()
  const [state, setState] = useState<UpdaterState | null>(null)
  useEffect(() => {
    let wanted = true
    const unsubscribe = desktop.onUpdaterState((next) => {
      // News are newer than the answer that is still on its way.
      wanted = false
      setState(next)
    })
    desktop.updaterGetState().then(
      (answer) => {
        if (wanted) setState(answer)
      },
      () => {
        // The next change tells.
      },
    )
    return () => {
      wanted = false
      unsubscribe()
    }
  }, [desktop])
  return state
}

import { useState } from 'react'
import { Button } from '../../kit/button.tsx'
import { useWorkspaceHost } from '../workspace-host.ts'

/** Stands beside a running export, which ends after its current step. */
export function StopExportButton() {
  const { onStopExport, isStoppingExport } = useWorkspaceHost()
  // Whoever comes back finds a stop that was asked for earlier.
  const [isStopping, setStopping] = useState(isStoppingExport?.() ?? false)
  const stop = () => {
    setStopping(true)
    onStopExport?.()
  }
  return (
    <Button look="bannerQuiet" disabled={isStopping} onClick={stop}>
      {isStopping ? '멈추는 중…' : '멈추기'}
    </Button>
  )
}

import { useState } from 'react'
import { useDesktop } from '../../../kit/desktop-context.ts'
import { TeamButton } from '../../../kit/team-button.tsx'

/** Stands beside a running export of the member, which ends after its current step. */
export function StopExportButton({ member }: { readonly member: string }) {
  const { modeCRemakeCancel } = useDesktop()
  const [isStopping, setStopping] = useState(false)
  const stop = async () => {
    setStopping(true)
    const answer = await modeCRemakeCancel({ agentId: member }).catch(() => null)
    // An export that has only just begun may not be known yet.
    setStopping(answer?.requested ?? false)
  }
  return (
    <TeamButton look="bannerQuiet" disabled={isStopping} onClick={() => void stop()}>
      {isStopping ? '멈추는 중…' : '멈추기'}
    </TeamButton>
  )
}

import { foundOriginal } from '../original/found-original.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { FoundOriginal } from './found-original.tsx'
import { MissingOriginal } from './missing-original.tsx'

/** Tells whoever composes the script how the film stands that the reference was cut from. */
export function OriginalPanels() {
  const { rules } = useScriptSession()
  const found = foundOriginal(rules, useWorkspaceHost())
  const { isMissing, isHeld } = useMissingOriginal()
  if (found) return <FoundOriginal match={found} />
  return isMissing ? <MissingOriginal canGoOn={isHeld} /> : null
}

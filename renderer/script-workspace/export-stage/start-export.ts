import { withinLimit } from '../../../common/races.ts'
import { patchStore } from '../../../common/store.ts'
import { sentReferences } from '../../production/draft/production-stores.ts'
import type { ScriptSession } from '../script-session.ts'
import { exportPayload } from './export-payload.ts'
import { exportTarget } from './export-target.ts'
import { hasNarration, loadVoices, planNarration } from './narration-voice.ts'

/** Whether the script was sent without being asked, or need not be: that happens only once for a reference. */
export const hasBeenSent = ({ extract }: Pick<ScriptSession, 'extract'>): boolean => sentReferences.has(extract)

const voicesLimitMs = 2_000

/** Sends the final script to the member's editor. A running CapCut may not take it, so then the user is asked first. */
export async function startExport(session: ScriptSession, askAboutCapcut = true): Promise<void> {
  const { member, bridge, production, host } = session
  if (production.get().isStarting) return
  const isStale = session.beginWork()
  patchStore(production, { isStarting: true, capcutInTheWay: false })
  const target = exportTarget(member)
  const mayBeHeld = askAboutCapcut && target === 'install'
  const isHeld = mayBeHeld && (await bridge.isCapcutRunning().catch(() => false))
  // They may have been out of reach when the work began.
  if (!isHeld && hasNarration(session)) await withinLimit(loadVoices(session), voicesLimitMs, null, session.timers)
  if (!isHeld && !isStale()) {
    sentReferences.add(session.extract)
    host.get().onExport?.(target, exportPayload(session, planNarration(session)))
  }
  patchStore(production, { isStarting: false, capcutInTheWay: isHeld && !isStale() })
}

/** The user would rather close CapCut first, or not export at all. */
export function declineExport(session: ScriptSession): void {
  sentReferences.add(session.extract)
  patchStore(session.production, { capcutInTheWay: false })
}

/** The user wants to see the script again, and confirms it anew. */
export function backToScript(session: ScriptSession): void {
  const { onAutoPilotOff, onTo } = session.host.get()
  if (session.rules.exports === 'eachTime') sentReferences.delete(session.extract)
  onAutoPilotOff?.()
  onTo('compose')
}

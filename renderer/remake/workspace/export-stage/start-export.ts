import { patchStore } from '../../../../common/store.ts'
import { sentReferences } from '../../../production/draft/production-stores.ts'
import type { ScriptSession } from '../script-session.ts'
import { exportPayload } from './export-payload.ts'
import { exportTarget } from './export-target.ts'
import { planNarration } from './narration-voice.ts'

/** Whether the script was sent without being asked, or need not be: that happens only once for a reference. */
export const hasBeenSent = ({ extract }: Pick<ScriptSession, 'extract'>): boolean => sentReferences.has(extract)

/** Sends the final script to the member's editor. A running CapCut may not take it, so then the user is asked first. */
export async function startExport(session: ScriptSession, askAboutCapcut = true): Promise<void> {
  const { member, bridge, production } = session
  // It also ends when the workspace goes, and then there is nothing to export from any more.
  const isStarting = () => production.get().isStarting
  if (isStarting()) return
  patchStore(production, { isStarting: true, capcutInTheWay: false })
  const target = exportTarget(member)
  const mayBeHeld = askAboutCapcut && target === 'install'
  const isHeld = mayBeHeld && (await bridge.isCapcutRunning().catch(() => false))
  const tts = isHeld ? null : await planNarration(session)
  if (!isStarting()) return
  if (!isHeld) {
    sentReferences.add(session.extract)
    session.host().onExport?.(target, exportPayload(session, tts))
  }
  patchStore(production, { isStarting: false, capcutInTheWay: isHeld })
}

/** The user would rather close CapCut first, or not export at all. */
export function declineExport(session: ScriptSession): void {
  sentReferences.add(session.extract)
  patchStore(session.production, { capcutInTheWay: false })
}

/** The user wants to see the script again, and confirms it anew. */
export function backToScript(session: ScriptSession): void {
  const { onAutoPilotOff, onTo } = session.host()
  // The variety desk sends each confirmed script; the others send a reference only once by themselves.
  if (session.member === 'vadivuv') sentReferences.delete(session.extract)
  onAutoPilotOff?.()
  onTo('compose')
}

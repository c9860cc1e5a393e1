import type { AccountSession } from '../../common/account/account-session.ts'

/** Whether the local voice model lets the user in. */
export interface LocalVoiceGate {
  readonly decision: 'pass' | 'block' | 'checking'
  /** The check takes so long that a blank window would look broken. */
  readonly slowCheck: boolean
}

export type RootScreen = 'blank' | 'update-required' | 'voice-gate' | 'classic' | 'team'

/** Which screen fills the window. */
export function rootScreen(session: AccountSession | null, gate: LocalVoiceGate, classicOn: boolean): RootScreen {
  if (!session) return 'blank'
  if (session.status === 'update_required') return 'update-required'
  if (gate.decision === 'checking' && !gate.slowCheck) return 'blank'
  if (gate.decision !== 'pass') return 'voice-gate'
  return classicOn ? 'classic' : 'team'
}

import type { AccountSession } from '../../common/account/account-session.ts'
import type { VoiceGateState } from './voice-gate/local-voice-gate.ts'

export type RootScreen = 'blank' | 'update-required' | 'voice-gate' | 'classic' | 'team'

/** Which screen fills the window. */
export function rootScreen(
  session: AccountSession | null,
  gate: Pick<VoiceGateState, 'decision' | 'slowCheck'>,
  classicOn: boolean,
): RootScreen {
  if (!session) return 'blank'
  if (session.status === 'update_required') return 'update-required'
  if (gate.decision === 'checking' && !gate.slowCheck) return 'blank'
  if (gate.decision !== 'pass') return 'voice-gate'
  return classicOn ? 'classic' : 'team'
}

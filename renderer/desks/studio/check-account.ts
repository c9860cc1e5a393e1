import type { SpeechAccount, SpeechAnswer } from '../../../common/speech/narration.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { unknownTtsError } from '../../voice/speech-refusal.ts'

export type AccountAnswer = SpeechAnswer<SpeechAccount>

/** What a service says of the account whose key is stored. A failure is an answer too. */
export async function checkAccount(
  desktop: Pick<Desktop, 'ttsCheckAccount'>,
  provider: string,
  region: string | null = null,
): Promise<AccountAnswer> {
  try {
    return await desktop.ttsCheckAccount({ provider, ...(region && { options: { region } }) })
  } catch (failure) {
    return { ok: false, error: unknownTtsError(failure, provider) }
  }
}

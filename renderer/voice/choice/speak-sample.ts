import { speechFailureSentence } from '../speech-refusal.ts'
import type { SpokenSamples } from './spoken-samples.ts'
import type { TtsChoice } from './use-tts-choice.ts'

/** The text in the chosen voice, at its usual speed. A failure says that it was the voice's. */
export async function speakSample(
  samples: SpokenSamples,
  text: string,
  { provider, voice, apiKey }: Pick<TtsChoice, 'provider' | 'voice' | 'apiKey'>,
): Promise<string> {
  try {
    return await samples.address({ text, provider, voice, api_key: apiKey, speed: 1 })
  } catch (failure) {
    throw new Error(['음성 생성 실패', speechFailureSentence(failure)].filter(Boolean).join(': '))
  }
}

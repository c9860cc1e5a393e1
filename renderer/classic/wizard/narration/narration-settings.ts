import type { ChosenVoice } from '../../../voice/choice/use-tts-choice.ts'

/** Whether and how a script's narration is spoken, as the user wants it. */
export interface NarrationSettings {
  readonly include: boolean
  /** Null until the user has chosen. */
  readonly chosen: ChosenVoice | null
  /** 1 is normal. */
  readonly speed: number
}

/** The voice that this comes down to, with a saved-key handle where its service needs one. */
export interface SpeakingVoice extends ChosenVoice {
  readonly apiKey: string
}

import type { VoiceRow } from '../catalogue/voice-rows.ts'
import type { VoicePlayer } from '../preview/voice-player.ts'

/** What every row of a voice list is given. */
export interface VoiceRowProps {
  readonly row: VoiceRow
  readonly selected: boolean
  readonly preview: VoicePlayer
  readonly speed: number
  readonly onSelect: (row: VoiceRow) => void
}

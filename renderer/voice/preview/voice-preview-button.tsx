/*
 * Draws the button that plays a voice's sample, and reads from the shared player how far this
 * voice has got. Pressing it calls play in each phase, since the player itself stops a voice that
 * is already active. A player holds one activity at a time, so buttons on the same player fall
 * back to idle when another voice starts.
 */
import { classNames } from '../../kit/class-names.ts'
import { Spinner } from '../../kit/progress.tsx'
import { useStore } from '../../kit/use-store.ts'
import { voiceKey } from '../catalogue/voice-key.ts'
import type { VoiceRow } from '../catalogue/voice-rows.ts'
import { favoriteSpeedOr } from '../favorites/favorite-speed.ts'
import type { VoicePlayer } from './voice-player.ts'
import styles from './voice-preview-button.module.css'

interface VoicePreviewButtonProps {
  readonly preview: VoicePlayer
  readonly row: VoiceRow
  /** For voices that the user has not tuned. */
  readonly speed: number
}

/**
 * Idle has no phase in the player; it stands for null.
 */
const titles = { generating: '생성 취소', playing: '정지', idle: '이 목소리로 들어보기' }

export function VoicePreviewButton({ preview, row, speed }: VoicePreviewButtonProps) {
  const phase = usePreviewPhase(preview, row)
  return (
    <button
      type="button"
      className={classNames(styles.button, phase && styles.active)}
      title={titles[phase ?? 'idle']}
      aria-label={phase ? '미리듣기 정지' : `${row.parsed.title} 들어보기`}
      onClick={() => preview.play(row, favoriteSpeedOr(row.provider, row.id, speed))}
    >
      {phase === 'generating' ? <Spinner small /> : phase === 'playing' ? '■' : '▶'}
    </button>
  )
}

/** What the player does with this voice; null while it does something else. */
export function usePreviewPhase(preview: VoicePlayer, { provider, id }: VoiceRow) {
  const key = voiceKey(provider, id)
  // The activity may belong to another voice or sound, so its phase counts only if the key
  // matches.
  return useStore(preview.activity, (activity) => (activity?.key === key ? activity.phase : null))
}

import { useState } from 'react'
import { useFlashText } from '../../../../kit/notices/flash-text.ts'
import { useStore } from '../../../../kit/use-store.ts'
import type { VoiceRow } from '../../../../voice/catalogue/voice-rows.ts'
import { setFavoriteTune, type VoiceFavorite, voiceFavorites } from '../../../../voice/favorites/voice-favorites.ts'
import { type StarState, starState, starVoice } from './stars.ts'

const knownNoteMs = 5_000
const companyNoteMs = 4_500

/** A voice that is starred with another speed already: the user says what becomes of it. */
export interface SpeedQuestion {
  readonly star: VoiceFavorite
  readonly row: VoiceRow
}

export interface StarDesk {
  readonly note: string | null
  readonly question: SpeedQuestion | null
  stateOf(row: VoiceRow): StarState
  press(row: VoiceRow): void
  answer(choice: 'change' | 'add' | 'cancel'): void
}

/** Keeps voices as stars, with the speed at which the workshop speaks. */
export function useStarDesk(speed: number): StarDesk {
  const favorites = useStore(voiceFavorites)
  const [note, notes] = useFlashText()
  const [question, setQuestion] = useState<SpeedQuestion | null>(null)
  const stateOf = (row: VoiceRow) => starState(favorites, row, speed)
  return {
    note,
    question,
    stateOf,
    press: (row) => {
      const state = stateOf(row)
      setQuestion(state.kind === 'other' ? { star: state.star, row } : null)
      if (state.kind === 'same') {
        notes.flash(
          `이미 이 목소리로 저장되어진 게 있습니다 — ${speed}배. 빠르기를 바꾸면 하나 더 담을 수 있어요.`,
          knownNoteMs,
        )
      }
      if (state.kind === 'none') {
        starVoice(row, speed)
        if (row.cost === 'company' && row.provider === 'fishaudio') {
          notes.flash(
            '⭐ 담았어요 — 쇼츠 작업에서 바로쓰기로 떠요. 목소리는 내 피시오디오 키로 만들어져요.',
            companyNoteMs,
          )
        }
      }
    },
    answer: (choice) => {
      if (question && choice === 'change') setFavoriteTune(question.star.id, { speed })
      if (question && choice === 'add') starVoice(question.row, speed)
      setQuestion(null)
    },
  }
}

import type { VoiceRow } from '../../../../voice/catalogue/voice-rows.ts'
import { addVoiceFavorite, favoritesOfVoice, type VoiceFavorite } from '../../../../voice/favorites/voice-favorites.ts'
import { starredVoiceOf } from '../../../../voice/list/voice-list-content.ts'

/** How the stars of a voice stand to the speed that is set. */
export type StarState =
  | { readonly kind: 'none' }
  /** Starred just so. */
  | { readonly kind: 'same' }
  /** Starred with another speed. */
  | { readonly kind: 'other'; readonly star: VoiceFavorite }

export function starState(favorites: readonly VoiceFavorite[], row: VoiceRow, speed: number): StarState {
  const own = favoritesOfVoice(favorites, starredVoiceOf(row))
  const [star] = own
  if (!star) return { kind: 'none' }
  return own.some(({ tune }) => tune.speed === speed) ? { kind: 'same' } : { kind: 'other', star }
}

export function starVoice(row: VoiceRow, speed: number): void {
  addVoiceFavorite(starredVoiceOf(row), row.parsed.title, { speed })
}

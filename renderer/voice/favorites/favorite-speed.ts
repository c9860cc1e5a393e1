import { voiceKey } from '../catalogue/voice-key.ts'
import { studioSpeed } from './studio-speed.ts'
import { type VoiceFavorite, voiceFavorites } from './voice-favorites.ts'

/** The speed that the user tuned the voice to; screens send it along with every voice. */
export function favoriteSpeed(provider: string, voice: string): number {
  return favoriteSpeedOr(provider, voice, studioSpeed.get())
}

export function favoriteSpeedOr(provider: string, voice: string, fallback: number): number {
  if (!provider || !voice) return fallback
  const key = voiceKey(provider, voice)
  return voiceFavorites.get().find((favorite) => favorite.key === key)?.tune.speed ?? fallback
}

/** "1.0배", "1.25배" */
export function favoriteSpeedLabel({ tune }: VoiceFavorite): string {
  return `${tune.speed.toFixed(2).replace(/0$/, '')}배`
}

import { isRecord, listOf, parseJson, recordOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { setting } from '../../kit/saving/setting.ts'
import { studioSpeed } from './studio-speed.ts'

/**
 * A star: a voice with a name and a speed of the user's own, offered first by every list of voices. One voice may have
 * several. They belong to this computer, whoever is signed in.
 */
export interface VoiceFavorite {
  readonly id: string
  /** The voice's key. */
  readonly key: string
  readonly nick: string
  /** Who paid for the voice where it was starred; for another way to pay it counts as another voice. */
  readonly cost: string
  readonly tune: VoiceTune
}

export interface VoiceTune {
  readonly speed: number
}

export const voiceFavorites = setting<readonly VoiceFavorite[]>('kestrelby:voice-favorites', {
  whose: 'computer',
  read: (stored) => listOf(parseJson(stored ?? '')).flatMap(readFavorite),
  write: JSON.stringify,
})

/** Stars of earlier versions had no id, and no speed of their own. */
function readFavorite(entry: unknown): readonly VoiceFavorite[] {
  if (!isRecord(entry) || typeof entry.key !== 'string' || !entry.key.includes('|')) return []
  if (typeof entry.nick !== 'string') return []
  const { key, nick } = entry
  const cost = typeof entry.cost === 'string' ? entry.cost : 'company'
  const id = (typeof entry.id === 'string' && entry.id) || `${key}#${cost}`
  return [{ id, key, nick, cost, tune: { speed: numberOrNull(recordOf(entry.tune).speed) ?? studioSpeed.get() } }]
}

/** What is starred: a voice, and who pays for it. */
export interface StarredVoice {
  readonly key: string
  readonly cost: string
}

export function favoritesOfVoice(favorites: readonly VoiceFavorite[], voice: StarredVoice): readonly VoiceFavorite[] {
  return favorites.filter(({ key, cost }) => key === voice.key && cost === voice.cost)
}

export function isVoiceFavorite(favorites: readonly VoiceFavorite[], voice: StarredVoice): boolean {
  return favoritesOfVoice(favorites, voice).length > 0
}

export function addVoiceFavorite({ key, cost }: StarredVoice, nick: string, tune?: VoiceTune): VoiceFavorite {
  const speed = tune?.speed ?? studioSpeed.get()
  const favorite = { id: newFavoriteId(), key, nick: nick.trim() || key, cost, tune: { speed } }
  voiceFavorites.set([...voiceFavorites.get(), favorite])
  return favorite
}

const newFavoriteId = () => `fav_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`

/** Takes every star from the voice, or gives it its first. Tells whether it has one now. */
export function toggleVoiceFavorite(voice: StarredVoice, nick: string): boolean {
  const favorites = voiceFavorites.get()
  const own = favoritesOfVoice(favorites, voice)
  if (own.length === 0) addVoiceFavorite(voice, nick)
  else voiceFavorites.set(favorites.filter((favorite) => !own.includes(favorite)))
  return own.length === 0
}

export function removeVoiceFavorite(id: string): void {
  voiceFavorites.set(voiceFavorites.get().filter((favorite) => favorite.id !== id))
}

/** Blanks leave the name as it was. */
export function renameVoiceFavorite(id: string, nick: string): void {
  changeFavorite(id, (favorite) => ({ ...favorite, nick: nick.trim() || favorite.nick }))
}

export function setFavoriteTune(id: string, tune: VoiceTune): void {
  changeFavorite(id, (favorite) => ({ ...favorite, tune }))
}

function changeFavorite(id: string, change: (favorite: VoiceFavorite) => VoiceFavorite): void {
  voiceFavorites.set(voiceFavorites.get().map((favorite) => (favorite.id === id ? change(favorite) : favorite)))
}

import { useLayoutEffect, useState } from 'react'
import { isRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { appEvents, fireAppEvent, onAppEvent } from '../../kit/app-events.ts'
import { preferences } from '../../kit/preferences.ts'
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

export const voiceFavoritesKey = 'kestrelby:voice-favorites'

export function readVoiceFavorites(): readonly VoiceFavorite[] {
  const entries = listOf(preferences.readJson(voiceFavoritesKey)).flatMap(readFavorite)
  const favorites = entries.map(({ favorite }) => favorite)
  if (entries.some(({ repaired }) => repaired)) {
    preferences.writeJson(voiceFavoritesKey, favorites)
    fireAppEvent(appEvents.voiceFavoritesChanged)
  }
  return favorites
}

function readFavorite(entry: unknown): readonly { readonly favorite: VoiceFavorite; readonly repaired: boolean }[] {
  if (!isRecord(entry) || typeof entry.key !== 'string' || !entry.key.includes('|')) return []
  if (typeof entry.nick !== 'string') return []
  const { key, nick } = entry
  const cost = typeof entry.cost === 'string' ? entry.cost : 'company'
  const id = typeof entry.id === 'string' && entry.id
  const speed = numberOrNull(recordOf(entry.tune).speed)
  const favorite = { id: id || `${key}#${cost}`, key, nick, cost, tune: { speed: speed ?? studioSpeed() } }
  return [{ favorite, repaired: !id || speed === null }]
}

function writeVoiceFavorites(favorites: readonly VoiceFavorite[]): readonly VoiceFavorite[] {
  preferences.writeJson(voiceFavoritesKey, favorites)
  fireAppEvent(appEvents.voiceFavoritesChanged)
  return favorites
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
  const speed = tune?.speed ?? studioSpeed()
  const favorite = { id: newFavoriteId(), key, nick: nick.trim() || key, cost, tune: { speed } }
  writeVoiceFavorites([...readVoiceFavorites(), favorite])
  return favorite
}

const newFavoriteId = () => `fav_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`

/** Takes every star from the voice, or gives it its first. Tells whether it has one now. */
export function toggleVoiceFavorite(voice: StarredVoice, nick: string): boolean {
  const favorites = readVoiceFavorites()
  const own = favoritesOfVoice(favorites, voice)
  if (own.length === 0) addVoiceFavorite(voice, nick)
  else writeVoiceFavorites(favorites.filter((favorite) => !own.includes(favorite)))
  return own.length === 0
}

export function removeVoiceFavorite(id: string): void {
  writeVoiceFavorites(readVoiceFavorites().filter((favorite) => favorite.id !== id))
}

/** Blanks leave the name as it was. */
export function renameVoiceFavorite(id: string, nick: string): void {
  changeFavorite(id, (favorite) => ({ ...favorite, nick: nick.trim() || favorite.nick }))
}

export function setFavoriteTune(id: string, tune: VoiceTune): void {
  changeFavorite(id, (favorite) => ({ ...favorite, tune }))
}

function changeFavorite(id: string, change: (favorite: VoiceFavorite) => VoiceFavorite): void {
  writeVoiceFavorites(readVoiceFavorites().map((favorite) => (favorite.id === id ? change(favorite) : favorite)))
}

/** The stars as they are now, wherever in the window they are changed. */
export function useVoiceFavorites(): readonly VoiceFavorite[] {
  const [favorites, setFavorites] = useState<readonly VoiceFavorite[]>([])
  // Before anything is painted, but not while drawing: reading may repair the list, which others want to know.
  useLayoutEffect(() => {
    const read = () => setFavorites(readVoiceFavorites())
    read()
    return onAppEvent(appEvents.voiceFavoritesChanged, read)
  }, [])
  return favorites
}

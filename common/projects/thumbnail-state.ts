import { isRecord, type JsonRecord } from '../json-fields.ts'

/**
 * What the thumbnail editor keeps of a project's thumbnail. What stands inside the parts is the editor's own; only their
 * shape, their size and the paths in them are checked here, in both directions.
 */
export interface ThumbnailState {
  /** The picture under everything: a frame of the film, or a picture that the user brought. */
  readonly base: { readonly frame: string | null; readonly asset: string | null; readonly timeSec: number | null }
  readonly top: JsonRecord
  readonly bottom: JsonRecord
  readonly logo: JsonRecord
  readonly extras: readonly NamedLayer[]
  readonly stickers: readonly (NamedLayer & { readonly asset: string | null })[]
  readonly order: readonly string[]
  readonly hidden: readonly string[]
  readonly locked: readonly string[]
  readonly userFrames: readonly string[]
}

export type NamedLayer = JsonRecord & { readonly id: string }

export const thumbnailStateKeys = [
  'base',
  'top',
  'bottom',
  'logo',
  'extras',
  'stickers',
  'order',
  'hidden',
  'locked',
  'userFrames',
] as const satisfies readonly (keyof ThumbnailState)[]

const longestList = 200
const deepestLevel = 6
const longestId = 64

/** Paths are relative to the project's folder. Frames are taken from the film by the runner. */
export function isThumbFramePath(value: unknown): value is string {
  return typeof value === 'string' && /^thumbframes\/t\d{7}\.jpg$/.test(value)
}

/** Pictures are named after their content. */
export function isThumbAssetPath(value: unknown): value is string {
  return typeof value === 'string' && /^\.tlw\/thumb_assets\/[0-9a-f]{16}\.(png|jpg|jpeg|webp)$/.test(value)
}

export interface NormalizedThumbnail {
  readonly state: ThumbnailState
  /** What had to be repaired or dropped, as paths such as "stickers[3]". */
  readonly degraded: readonly string[]
}

/** Makes a sound state of whatever a file or a page holds, and says what was wrong with it. */
export function normalizeThumbState(value: unknown): NormalizedThumbnail {
  const degraded: string[] = []
  const body = isRecord(value) ? value : {}
  if (!isRecord(value)) degraded.push('body')

  const part = (key: 'top' | 'bottom' | 'logo'): JsonRecord => {
    const found = body[key]
    if (found === undefined) return {}
    if (isRecord(found) && isPlainJsonValue(found)) return found
    degraded.push(key)
    return {}
  }
  const list = <Element>(key: keyof ThumbnailState, read: (element: unknown) => Element | null): readonly Element[] => {
    const found = body[key]
    if (found === undefined) return []
    if (!Array.isArray(found) || found.length > longestList) {
      degraded.push(key)
      return []
    }
    return found.flatMap((element: unknown, index) => {
      const kept = read(element)
      if (kept === null) degraded.push(`${key}[${index}]`)
      return kept === null ? [] : [kept]
    })
  }

  const state = {
    base: normalizeBase(body.base, degraded),
    top: part('top'),
    bottom: part('bottom'),
    logo: part('logo'),
    extras: list('extras', readLayer),
    stickers: list('stickers', readSticker),
    order: list('order', readId),
    hidden: list('hidden', readId),
    locked: list('locked', readId),
    userFrames: list('userFrames', (path) => (isThumbFramePath(path) || isThumbAssetPath(path) ? path : null)),
  }
  return { state, degraded }
}

function normalizeBase(value: unknown, degraded: string[]): ThumbnailState['base'] {
  if (value !== undefined && !isRecord(value)) degraded.push('base')
  const base = isRecord(value) ? value : {}
  const field = <Value>(key: string, isSound: (found: unknown) => found is Value): Value | null => {
    const found = base[key] ?? null
    if (found === null || isSound(found)) return found
    degraded.push(`base.${key}`)
    return null
  }
  return {
    frame: field('frame', isThumbFramePath),
    asset: field('asset', isThumbAssetPath),
    timeSec: field('timeSec', isSecond),
  }
}

const isSecond = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value) && value >= 0

function readLayer(value: unknown): NamedLayer | null {
  if (!isRecord(value) || !isPlainJsonValue(value)) return null
  const id = readId(value.id)
  return id === null ? null : { ...value, id }
}

function readSticker(value: unknown): ThumbnailState['stickers'][number] | null {
  const layer = readLayer(value)
  const asset = layer?.asset ?? null
  return layer !== null && (asset === null || isThumbAssetPath(asset)) ? { ...layer, asset } : null
}

function readId(value: unknown): string | null {
  return typeof value === 'string' && value.length >= 1 && value.length <= longestId ? value : null
}

/** Null, texts, numbers, and lists and objects of them that are neither long nor deep. */
function isPlainJsonValue(value: unknown, level = 0): boolean {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return true
  if (typeof value === 'number') return Number.isFinite(value)
  if (level > deepestLevel || typeof value !== 'object') return false
  if (Array.isArray(value) && value.length > longestList) return false
  return Object.values(value).every((member) => isPlainJsonValue(member, level + 1))
}

export type ThumbnailLoad =
  | {
      readonly status: 'loaded'
      readonly state: ThumbnailState
      readonly degraded: readonly string[]
      readonly savedAt: string | null
      /** The disk has only an older one, and may never take this: whoever goes on with it saves it again. */
      readonly isUnwritten?: true
    }
  | { readonly status: 'absent' }
  /** Made by a newer application: to look at where that is possible, never to save. */
  | { readonly status: 'newer'; readonly state: ThumbnailState | null }
  | { readonly status: 'failed'; readonly reason: 'bad_token' | 'unreadable' | 'corrupt' }

export type ThumbnailTokenRefusal = 'bad_token' | 'bad_kind' | 'read_only' | 'clearing'

export type ThumbnailSaveRefusal =
  ThumbnailTokenRefusal | 'bad_shape' | 'deleted' | 'no_folder' | 'newer' | 'failed' | 'too_large' | 'backup_failed'

export type ThumbnailSave =
  /** willRetry: not on the disk yet, but it will be tried again. */
  | { readonly ok: true; readonly savedAt: string; readonly willRetry?: true }
  | { readonly ok: false; readonly reason: ThumbnailSaveRefusal }

export type AssetPutRefusal =
  | ThumbnailTokenRefusal
  | 'bad_path'
  | 'bad_type'
  | 'missing'
  | 'outside'
  | 'too_large'
  | 'deleted'
  | 'no_folder'
  | 'write_failed'
  | 'verify_failed'

export type AssetPut =
  { readonly ok: true; readonly rel: string } | { readonly ok: false; readonly reason: AssetPutRefusal }

export type AssetGet =
  | { readonly ok: true; readonly dataUrl: string }
  | { readonly ok: false; readonly reason: 'bad_token' | 'bad_rel' | 'missing' | 'too_large' }

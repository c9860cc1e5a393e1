import { listOf, textsOf } from '../../common/json-fields.ts'
import { pathBaseName } from '../../common/path-parts.ts'

/** Sound effects of a production style: files of the user's, and four that come with the application. */

export const builtinSfxPrefix = 'builtin:'

const builtinSfx = [
  { id: 'hook', label: '장면효과 훅', gainDb: -0.5 },
  { id: 'pop', label: '자막효과음 팝', gainDb: 10 },
  { id: 'click', label: '클릭소리', gainDb: 10 },
  { id: 'swoosh', label: '수욱', gainDb: 0 },
] as const

export const defaultSfxFiles: readonly string[] = builtinSfx.map((effect) => builtinSfxPrefix + effect.id)
export const defaultSfxGains: readonly number[] = builtinSfx.map((effect) => effect.gainDb)

export const maxSfxFiles = 4
export const minSfxGainDb = -30
export const maxSfxGainDb = 10

function builtinEffect(entry: string) {
  return builtinSfx.find((effect) => builtinSfxPrefix + effect.id === entry)
}

export function sfxLabel(entry: string): string {
  if (!entry.startsWith(builtinSfxPrefix)) return pathBaseName(entry)
  return `${builtinEffect(entry)?.label ?? entry.slice(builtinSfxPrefix.length)} (기본)`
}

export function isDefaultSfxSet(files: readonly string[], gains: readonly number[]): boolean {
  return (
    files.length === defaultSfxFiles.length &&
    files.every((file, index) => file === defaultSfxFiles[index] && (gains[index] ?? 0) === defaultSfxGains[index])
  )
}

/** Older versions had a field for each of three effects. */
interface StoredEffects {
  readonly sfxFiles?: unknown
  readonly sfxScene?: unknown
  readonly sfxSubtitle?: unknown
  readonly sfxClick?: unknown
}

/** The effects of a stored style. An empty list is a choice; no list at all is none. */
export function sfxFilesOf({ sfxFiles, sfxScene, sfxSubtitle, sfxClick }: StoredEffects): readonly string[] {
  if (Array.isArray(sfxFiles)) return notBlank(sfxFiles).slice(0, maxSfxFiles)
  const older = notBlank([sfxScene, sfxSubtitle, sfxClick])
  return older.length > 0 ? older : defaultSfxFiles
}

/** One gain for each effect. */
export function sfxGainsOf(stored: unknown, files: readonly string[]): readonly number[] {
  const gains = listOf(stored)
  return files.map((file, index) => readGain(gains[index], file))
}

function notBlank(values: readonly unknown[]): readonly string[] {
  return textsOf(values).filter((text) => text.trim() !== '')
}

function readGain(value: unknown, file: string): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return builtinEffect(file)?.gainDb ?? 0
  return Math.min(maxSfxGainDb, Math.max(minSfxGainDb, value))
}

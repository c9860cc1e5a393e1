import { maxSfxFiles, maxSfxGainDb, minSfxGainDb } from '../sound-effects.ts'
import type { StyleProfile } from '../style-profile.ts'

/** The sound effects of a style, one after the other; each file has its gain at the same place. */

type SoundEffects = Pick<StyleProfile, 'sfxFiles' | 'sfxGainDb'>

function withGains({ sfxFiles, sfxGainDb }: SoundEffects) {
  return sfxFiles.map((file, index) => ({ file, gainDb: sfxGainDb[index] ?? 0 }))
}

function asStyle(slots: ReturnType<typeof withGains>): SoundEffects {
  const kept = slots.slice(0, maxSfxFiles)
  return { sfxFiles: kept.map(({ file }) => file), sfxGainDb: kept.map(({ gainDb }) => gainDb) }
}

/** Another file in the slot keeps the slot's gain. */
export function putSfx(effects: SoundEffects, slot: number, file: string): SoundEffects {
  const slots = withGains(effects)
  return asStyle(slots.toSpliced(slot, 1, { file, gainDb: slots[slot]?.gainDb ?? 0 }))
}

export function removeSfx(effects: SoundEffects, slot: number): SoundEffects {
  return asStyle(withGains(effects).toSpliced(slot, 1))
}

/** In steps of half a decibel. */
export function setSfxGain(effects: SoundEffects, slot: number, gainDb: number): SoundEffects {
  const kept = Math.min(maxSfxGainDb, Math.max(minSfxGainDb, Math.round(gainDb * 2) / 2))
  return asStyle(withGains(effects).map((effect, index) => (index === slot ? { ...effect, gainDb: kept } : effect)))
}

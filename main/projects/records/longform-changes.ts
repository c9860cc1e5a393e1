/*
 * Builds the state part of a longform manifest out of partial changes and loosely typed profile
 * values. The functions work on what they are given and return new objects, so a patch callback
 * can use them without touching the manifest it received.
 */
import { type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type {
  EditorKind,
  LongformSource,
  LongformState,
  LongformWriteState,
  PinnedSettings,
} from '../../../common/projects/longform-state.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'

/** The parts of a longform project's state that a record changes; what it does not name stays. */
export interface LongformChanges {
  readonly source?: Partial<LongformSource>
  readonly write?: Partial<LongformWriteState>
  readonly pinned?: PinnedSettings
}

export function withLongformState(manifest: JsonRecord, { source, write, pinned }: LongformChanges): JsonRecord {
  // A missing or malformed state counts as an empty one here.
  const state = recordOf(manifest.state)
  // Source and write are merged field by field, so a change of only write.status keeps the stored
  // startedAt. Pinned settings are replaced as a whole.
  const changed: Partial<Record<keyof LongformState, unknown>> = {
    ...(source && { source: { ...recordOf(state.source), ...source } }),
    ...(write && { write: { ...recordOf(state.write), ...write } }),
    ...(pinned && { pinned }),
  }
  return { ...manifest, state: { ...state, ...changed } }
}

export function editorOf(value: unknown): EditorKind {
  // Anything but 'premiere', a missing value included, counts as 'capcut'.
  return value === 'premiere' ? 'premiere' : 'capcut'
}

/** The settings that a project keeps from the profile it was made with. */
export function pinnedFromProfile(profile: JsonRecord, ttsSpeed: number | null = null): PinnedSettings {
  return {
    voiceId: textOrNull(profile.voiceId) ?? '',
    voiceProvider: profileVoiceProvider(profile),
    ttsSpeed,
    ttsEngine: null,
    editor: editorOf(profile.editor),
    targetMinutes: positiveNumber(profile.targetMinutes),
  }
}

export function positiveNumber(value: unknown): number | null {
  const number = numberOrNull(value)
  // Zero and negative numbers become null: 0 gives null, 12 stays 12.
  return number !== null && number > 0 ? number : null
}

import { recordOf, textOrNull } from '../../common/json-fields.ts'
import { type Preferences, preferences } from '../kit/saving/preferences.ts'

/** A screenshot to copy a layout from. It lies over the preview and reaches no video. */
export interface ReferenceOverlay {
  readonly path: string | null
  /** In per cent. */
  readonly opacity: number
}

const keyOf = (member: string) => `stylecard.ref.${member}`

export function readReferenceOverlay(member: string, storage: Preferences = preferences): ReferenceOverlay {
  const { path, opacity } = recordOf(storage.readJson(keyOf(member)))
  return { path: textOrNull(path) || null, opacity: typeof opacity === 'number' ? opacity : 50 }
}

export function saveReferenceOverlay(
  overlay: ReferenceOverlay,
  member: string,
  storage: Preferences = preferences,
): void {
  storage.writeJson(keyOf(member), overlay)
}

import { textOrNull, textsOf } from '../json-fields.ts'
import { flag, number, oneOf, orNull, shape, text } from '../json-shape.ts'
import type { IssueState } from '../projects/issue-state.ts'

/** What a short out of a link is begun from. */
export interface ShortReadingFacts extends Readonly<IssueState['input']> {
  /** The user knows that the video is longer than usual. */
  readonly allowsLong: boolean
}

export const readShortReading = shape<ShortReadingFacts>({
  url: text,
  addText: text,
  mode: oneOf('reference', 'arlith'),
  tone: oneOf('story', 'news'),
  targetSec: number,
  allowsLong: flag,
})

/** One scene is to show something else. */
export interface SceneChange {
  /** Which scene. */
  readonly unit: number
  /** Its next find, a drawing, or what the user has found. */
  readonly action: 'next' | 'ai' | 'use'
  /** Names what the user has found. */
  readonly key: string | null
}

/** Work on the short that lies on a desk, with all that it is made of. */
export interface ShortWorkFacts {
  /** All that goes with a new script is looked for, pictures alone, or one scene; or the short is made. */
  readonly work: 'research' | 'photos' | 'scene' | 'export'
  readonly scene: SceneChange | null
  /** Files that are no longer there, and that an export does without. */
  readonly gone: readonly string[]
}

export const readShortWork = shape<ShortWorkFacts>({
  work: oneOf('research', 'photos', 'scene', 'export'),
  scene: orNull(shape<SceneChange>({ unit: number, action: oneOf('next', 'ai', 'use'), key: textOrNull })),
  gone: textsOf,
})

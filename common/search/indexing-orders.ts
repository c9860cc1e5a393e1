import { textsOf } from '../json-fields.ts'
import { oneOf, shape, text } from '../json-shape.ts'

/** Films that wait to be analysed. */
export interface IndexingFacts {
  readonly paths: readonly string[]
  /** The library's entry whose place the film takes; empty for films that come new. */
  readonly replaced: string
  /**
   * begun: these are just the films that are missing, the first in work. resumed: the application has ended since, and what came
   * of them isn't known.
   */
  readonly state: 'asked' | 'begun' | 'resumed'
  /** What became of the films before these that could not be analysed, in sentences for the user. */
  readonly failures: readonly string[]
}

export const indexingFacts = shape<IndexingFacts>({
  paths: textsOf,
  replaced: text,
  state: oneOf('asked', 'begun', 'resumed'),
  failures: textsOf,
})

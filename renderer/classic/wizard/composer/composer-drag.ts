import { createStore } from '../../../../common/store.ts'
import type { SourceLine } from './source-boxes.ts'

/** The line that is being dragged out of a source; there is only one pointer. */
export const composerDragPayload = createStore<SourceLine | null>(null)

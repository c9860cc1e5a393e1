import { createStore } from '../../common/store.ts'
import type { LineKind } from '../production/script-lines.ts'

export type ScriptDrag =
  | { readonly source: 'line'; readonly text: string; readonly kind: LineKind }
  | { readonly source: 'slot'; readonly index: number }

/** What is being dragged within a script workspace; there is only one pointer. */
export const scriptDragPayload = createStore<ScriptDrag | null>(null)

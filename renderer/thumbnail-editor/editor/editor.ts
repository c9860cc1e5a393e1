import type { Timers } from '../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import type { SaveState } from '../../kit/saving/unsaved-work.tsx'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { type Guides, noGuides } from '../canvas/snapping.ts'
import {
  applyHistoryEntry,
  type HistoryEntry,
  type NewHistoryEntry,
  pushThumbHistory,
  withCurrentValues,
} from '../document/history.ts'
import { layerElements, normalizeLayerOrder } from '../document/layer-order.ts'
import { type ProposedTexts, type ThumbEdit, untouchedEdit } from '../document/thumb-edit.ts'
import type { ThumbFrame } from '../saving/thumb-assets.ts'
import type { Frame } from '../scene/geometry.ts'
import type { RingStyle } from '../scene/rings.ts'
import type { CropRect, FeatherSides, PictureFrame, Point, ThumbImage } from '../scene/scene.ts'
import type { TextMeasure } from '../scene/text-layout.ts'

/** What the host knows of the finished video. */
export interface ThumbnailInput {
  readonly dir: string | null
  readonly texts: readonly ProposedTexts[]
  readonly logoPath?: string | undefined
  /** As a fraction of the canvas. */
  readonly logoWidth?: number | undefined
  /** Without it nothing is read or saved. */
  readonly openToken: string | null
}

/** Part of a picture is being chosen, or its edges are being softened. One at a time. */
export type PictureMode =
  | {
      readonly kind: 'crop'
      readonly id: string
      /** Where the whole picture would lie. */
      readonly full: Frame
      readonly crop: CropRect
      readonly before: PictureFrame
    }
  | { readonly kind: 'feather'; readonly id: string; readonly feather: FeatherSides; readonly before: FeatherSides }

/** off: nothing is saved at all. newer, failed: what is there is left alone. */
export type LoadState = 'off' | 'loading' | 'loaded' | 'absent' | 'newer' | 'failed'

export interface EditorView {
  readonly edit: ThumbEdit
  /** Null while the scenes are being taken from the video. */
  readonly frames: readonly ThumbFrame[] | null
  /** What the user has put beside the scenes last, to be brought into sight. */
  readonly newFrame: Pick<ThumbFrame, 'path'> | null
  readonly framesWarning: string | null
  readonly loadState: LoadState
  readonly loadMessage: string | null
  /** Null while there is nothing to save, or no right to. */
  readonly saveState: SaveState | null
  readonly selection: string | null
  readonly mode: PictureMode | null
  readonly undo: readonly HistoryEntry[]
  readonly redo: readonly HistoryEntry[]
  readonly stickerError: string | null
  readonly exportPath: string | null
  readonly exportError: string | null
}

/** What follows the pointer. Nothing of it is laid out or saved. */
export interface PointerView {
  readonly drag: 'move' | 'resize' | 'rotate' | 'crop' | 'feather' | null
  readonly hover: string | null
  readonly cursor: string | null
  readonly guides: Guides
  readonly badge: { readonly text: string; readonly at: Point } | null
  /** Where the menu of overlapping elements was asked for, on the canvas and in pixels of the screen. */
  readonly menu: { readonly at: Point; readonly left: number; readonly top: number } | null
}

export const idlePointer: PointerView = {
  drag: null,
  hover: null,
  cursor: null,
  guides: noGuides,
  badge: null,
  menu: null,
}

/** Decoded pictures, each with the text that it was decoded from. */
export type Pictures = ReadonlyMap<string, { readonly dataUrl: string; readonly image: ThumbImage | null }>

export interface ThumbEditorParts {
  readonly desktop: Desktop
  readonly timers: Timers
  readonly measure: TextMeasure
  readonly decode: (dataUrl: string) => Promise<ThumbImage>
  readonly ringImage: (ring: RingStyle) => string
}

/** One thumbnail being worked on. What the user does is a function whose first argument is this. */
export interface ThumbEditor extends ThumbEditorParts {
  readonly input: Store<ThumbnailInput>
  readonly view: Store<EditorView>
  readonly pointer: Store<PointerView>
  readonly pictures: Store<Pictures>
  /** Counts on, also over what was restored, so that no id comes twice. */
  readonly ids: { next: number }
  /** Whether the background was ever made, and whether it stays as it was restored. */
  readonly background: { isMade: boolean; isPinned: boolean }
  /** Files of pictures that the project has not taken yet, with who waits for their place there. */
  readonly unkept: Map<string, (rel: string) => void>
}

export function createThumbEditor(input: ThumbnailInput, parts: ThumbEditorParts): ThumbEditor {
  return {
    ...parts,
    input: createStore(input),
    view: createStore<EditorView>({
      edit: untouchedEdit,
      frames: null,
      newFrame: null,
      framesWarning: null,
      loadState: input.openToken === null ? 'off' : 'loading',
      loadMessage: null,
      saveState: null,
      selection: null,
      mode: null,
      undo: [],
      redo: [],
      stickerError: null,
      exportPath: null,
      exportError: null,
    }),
    pointer: createStore(idlePointer),
    pictures: createStore<Pictures>(new Map()),
    ids: { next: 1 },
    background: { isMade: false, isPinned: false },
    unkept: new Map(),
  }
}

/** While a saved thumbnail is on its way, whatever was done would be lost to it. */
export const isLocked = ({ loadState }: EditorView): boolean => loadState === 'loading'

export const logoKey = 'logo'

/** The order that is drawn: the arranged one, made whole. */
export function effectiveOrder({ view, pictures }: ThumbEditor): readonly string[] {
  const { edit } = view.get()
  return normalizeLayerOrder(edit.order, layerElements(edit, pictures.get().has(logoKey)))
}

/** Changes the thumbnail. What was exported before shows another one now. */
export function changeEdit(editor: ThumbEditor, change: (edit: ThumbEdit) => ThumbEdit): void {
  editor.view.update((view) => ({ ...view, edit: change(view.edit), exportPath: null, exportError: null }))
}

export function select(editor: ThumbEditor, id: string | null): void {
  if (editor.view.get().selection !== id) patchStore(editor.view, { selection: id })
}

/** What comes next can't follow what was undone. */
export function record(editor: ThumbEditor, entry: NewHistoryEntry): void {
  editor.view.update((view) => {
    const undo = pushThumbHistory(view.undo, { ...entry, at: editor.timers.now() })
    return undo === view.undo ? view : { ...view, undo, redo: [] }
  })
}

/** Takes the last step back, or does it again. */
export function goBackOrForth(editor: ThumbEditor, way: 'undo' | 'redo'): void {
  dropMode(editor)
  const { undo, redo, edit, selection } = editor.view.get()
  const from = way === 'undo' ? undo : redo
  const entry = from.at(-1)
  if (!entry) return
  const restored = applyHistoryEntry(edit, entry, way)
  const present = withCurrentValues(entry, edit, way, editor.background.isPinned)
  if (entry.kind === 'look') {
    editor.background.isPinned = entry[way === 'undo' ? 'before' : 'after'].background?.isPinned ?? false
  }
  patchStore(editor.view, {
    edit: restored.edit,
    selection: restored.selection ?? selection,
    undo: way === 'undo' ? undo.slice(0, -1) : [...undo, present],
    redo: way === 'undo' ? [...redo, present] : redo.slice(0, -1),
    exportPath: null,
    exportError: null,
  })
}

/** Ends a mode as if it had never begun. */
export function dropMode(editor: ThumbEditor): void {
  const { mode } = editor.view.get()
  if (!mode) return
  patchStore(editor.view, { mode: null })
  editor.pointer.reset()
}

export function newId(editor: ThumbEditor, prefix = ''): string {
  const id = `${prefix}${Math.round(editor.timers.now()).toString(36)}${editor.ids.next}`
  editor.ids.next += 1
  return id
}

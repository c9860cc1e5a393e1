import type { PictureFrame } from '../canvas/crop.ts'
import { type FeatherSides, sameCrop, sameFeather, samePoint, stickerElementId, textElementId } from '../scene/scene.ts'
import {
  type EditorSticker,
  type ExtraLine,
  type Geometry,
  type LogoEdit,
  noOverrides,
  type TextOverrides,
  type ThumbEdit,
  withGeometry,
  withSticker,
} from './thumb-edit.ts'

/** What choosing a proposal of the script replaces. */
export interface Look {
  readonly cand: number
  readonly pick: number | null
  readonly top: TextOverrides
  readonly bottom: TextOverrides
  readonly logo: Omit<LogoEdit, 'on'>
}

interface Change<Value> {
  readonly before: Value
  readonly after: Value
}

type Entry =
  | ({ readonly kind: 'geom'; readonly id: string; readonly nudge?: boolean } & Change<Geometry>)
  | ({ readonly kind: 'crop'; readonly id: string } & Change<PictureFrame>)
  | ({ readonly kind: 'feather'; readonly id: string } & Change<FeatherSides>)
  | ({ readonly kind: 'order' } & Change<readonly string[]>)
  | ({ readonly kind: 'flag'; readonly id: string; readonly flag: 'hidden' | 'locked' } & Change<boolean>)
  | ({ readonly kind: 'logo' } & Change<boolean>)
  | ({ readonly kind: 'look' } & Change<Look>)
  | { readonly kind: 'add' | 'remove'; readonly sticker: EditorSticker; readonly index: number }
  | { readonly kind: 'addText' | 'removeText'; readonly line: ExtraLine; readonly index: number }

/** A change that can be undone. */
export type HistoryEntry = Entry & {
  /** Milliseconds since the epoch. */
  readonly at: number
}
export type NewHistoryEntry = Entry

const nudgeWindowMs = 900
const historyLength = 100

export const lookOfEdit = ({ cand, pick, top, bottom, logo }: ThumbEdit): Look => ({
  cand,
  pick,
  top,
  bottom,
  logo: { pos: logo.pos, size: logo.size, rotate: logo.rotate },
})

export const plainLook = (cand: number): Look => ({
  cand,
  pick: null,
  top: noOverrides,
  bottom: noOverrides,
  logo: { pos: null, size: null, rotate: 0 },
})

function changesNothing(entry: Entry): boolean {
  switch (entry.kind) {
    case 'geom': {
      const { before, after } = entry
      return samePoint(before.pos, after.pos) && before.size === after.size && before.rotate === after.rotate
    }
    case 'crop': {
      const { before, after } = entry
      return samePoint(before.pos, after.pos) && before.size === after.size && sameCrop(before.crop, after.crop)
    }
    case 'order':
      return entry.before.join('\n') === entry.after.join('\n')
    case 'feather':
      return sameFeather(entry.before, entry.after)
    case 'flag':
      return entry.before === entry.after
    default:
      return false
  }
}

/** Returns the list itself when nothing has changed. A run of arrow keys becomes one step. */
export function pushThumbHistory(history: readonly HistoryEntry[], entry: HistoryEntry): readonly HistoryEntry[] {
  if (changesNothing(entry)) return history
  const last = history.at(-1)
  const continues =
    entry.kind === 'geom' &&
    entry.nudge &&
    last?.kind === 'geom' &&
    last.nudge &&
    last.id === entry.id &&
    entry.at - last.at <= nudgeWindowMs
  if (continues) return [...history.slice(0, -1), { ...last, after: entry.after, at: entry.at }]
  return [...history, entry].slice(-historyLength)
}

export interface Restored {
  readonly edit: ThumbEdit
  /** What is selected afterwards; undefined leaves the selection. */
  readonly selection?: string
}

export function applyHistoryEntry(edit: ThumbEdit, entry: HistoryEntry, way: 'undo' | 'redo'): Restored {
  const side = way === 'undo' ? 'before' : 'after'
  switch (entry.kind) {
    case 'geom': {
      const { before, after } = entry
      const wanted = entry[side]
      const changed: Partial<Geometry> = {
        ...(!samePoint(before.pos, after.pos) && { pos: wanted.pos }),
        ...(before.size !== after.size && { size: wanted.size }),
        ...(before.rotate !== after.rotate && { rotate: wanted.rotate }),
      }
      return { edit: withGeometry(edit, entry.id, changed), selection: entry.id }
    }
    case 'crop':
      return { edit: withSticker(edit, entry.id, entry[side]), selection: stickerElementId(entry.id) }
    case 'feather':
      return {
        edit: withSticker(edit, entry.id, { feather: entry[side] }),
        selection: stickerElementId(entry.id),
      }
    case 'order':
      return { edit: { ...edit, order: entry[side] } }
    case 'flag':
      return { edit: withFlag(edit, entry.flag, entry.id, entry[side]) }
    case 'logo':
      return { edit: { ...edit, logo: { ...edit.logo, on: entry[side] } } }
    case 'look':
      return { edit: withLook(edit, entry[side]) }
    case 'add':
    case 'remove': {
      const inserts = (entry.kind === 'add') === (way === 'redo')
      const { sticker, index } = entry
      return {
        edit: {
          ...edit,
          stickers: inserts ? inserted(edit.stickers, sticker, index) : without(edit.stickers, sticker),
        },
      }
    }
    case 'addText':
    case 'removeText': {
      const inserts = (entry.kind === 'addText') === (way === 'redo')
      const { line, index } = entry
      if (!inserts) return { edit: { ...edit, extras: without(edit.extras, line) } }
      return { edit: { ...edit, extras: inserted(edit.extras, line, index) }, selection: textElementId(line.id) }
    }
  }
}

export function withLook(edit: ThumbEdit, look: Look): ThumbEdit {
  const { cand, pick, top, bottom, logo } = look
  return { ...edit, cand, pick, top, bottom, logo: { ...edit.logo, ...logo } }
}

export function withFlag(edit: ThumbEdit, flag: 'hidden' | 'locked', id: string, on: boolean): ThumbEdit {
  const others = edit[flag].filter((other) => other !== id)
  return { ...edit, [flag]: on ? [...others, id] : others }
}

interface Named {
  readonly id: string
}

const without = <Item extends Named>(items: readonly Item[], { id }: Named) => items.filter((item) => item.id !== id)

const inserted = <Item extends Named>(items: readonly Item[], item: Item, index: number) =>
  items.some(({ id }) => id === item.id) ? items : items.toSpliced(Math.min(index, items.length), 0, item)

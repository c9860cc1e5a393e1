/*
 * Records changes to a thumbnail as entries that can be taken in both directions, and turns an
 * entry back into an edit. pushThumbHistory drops certain changes without effect, joins quick
 * arrow-key moves and limits the length. On an undo or redo, withCurrentValues makes the entry for
 * the opposite stack from the edit as it stands, and applyHistoryEntry then produces the new edit.
 * Neither alters its arguments; the stacks themselves belong to the caller.
 */
import {
  type FeatherSides,
  type PictureFrame,
  sameCrop,
  sameFeather,
  samePoint,
  stickerElementId,
  textElementId,
} from '../scene/scene.ts'
import {
  baseStickerId,
  type EditorSticker,
  type ExtraLine,
  type Geometry,
  geometryOf,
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
  /**
   * Whether the logo shows is left out, so undoing a choice of proposal doesn't switch it on or
   * off.
   */
  readonly logo: Omit<LogoEdit, 'on'>
  /** Null for the scene that goes with the proposal. */
  readonly background: Background | null
}

/** What is shown at the back, with or without what is behind the person in it. */
interface Background {
  readonly picture: Pick<EditorSticker, 'dataUrl' | 'sourcePath' | 'src' | 'cutAsset' | 'cut' | 'unavailable'>
  readonly isPinned: boolean
}

interface Change<Value> {
  readonly before: Value
  readonly after: Value
}

/**
 * The ids differ by kind: "geom" holds the id of an element on the canvas, while "crop" and
 * "feather" hold the bare id of a sticker.
 */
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

export function lookOfEdit({ cand, pick, top, bottom, logo, stickers }: ThumbEdit, isPinned: boolean): Look {
  // A background that was removed gives null here, and withLook then leaves the stickers as they
  // are.
  const base = stickers.find(({ id }) => id === baseStickerId)
  return {
    cand,
    pick,
    top,
    bottom,
    logo: { pos: logo.pos, size: logo.size, rotate: logo.rotate },
    background: base ? { picture: pictureOf(base), isPinned } : null,
  }
}

const pictureOf = ({ dataUrl, sourcePath, src, cutAsset, cut, unavailable }: EditorSticker): Background['picture'] => ({
  dataUrl,
  sourcePath,
  src,
  cutAsset,
  cut,
  unavailable,
})

export const plainLook = (cand: number): Look => ({
  cand,
  pick: null,
  top: noOverrides,
  bottom: noOverrides,
  logo: { pos: null, size: null, rotate: 0 },
  background: null,
})

function changesNothing(entry: Entry): boolean {
  switch (entry.kind) {
    case 'geom':
      // One differing part is enough to make the entry worth keeping.
      return !Object.values(changedGeometry(entry)).includes(true)
    case 'crop': {
      const { before, after } = entry
      return samePoint(before.pos, after.pos) && before.size === after.size && sameCrop(before.crop, after.crop)
    }
    case 'order':
      // Two arrays with the same ids are still different objects, so their contents are compared.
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
  // The first "before" stays, so one undo goes back to the start of the run. The time moves on
  // with each key, so the 900 ms count from the latest key and a run may last longer than that.
  if (continues) return [...history.slice(0, -1), { ...last, after: entry.after, at: entry.at }]
  // A negative start keeps the end of the list: with 101 entries the oldest one goes.
  return [...history, entry].slice(-historyLength)
}

type Way = 'undo' | 'redo'

export interface Restored {
  readonly edit: ThumbEdit
  /** What is selected afterwards; undefined leaves the selection. */
  readonly selection?: string
}

export function applyHistoryEntry(edit: ThumbEdit, entry: HistoryEntry, way: Way): Restored {
  const side = way === 'undo' ? 'before' : 'after'
  switch (entry.kind) {
    case 'geom': {
      const changes = changedGeometry(entry)
      const { pos, size, rotate } = entry[side]
      // Parts that the entry didn't change are left out as keys, not set to undefined. A text
      // takes the changes by spreading, where an undefined value would overwrite what is there.
      const changed: Partial<Geometry> = {
        ...(changes.pos && { pos }),
        ...(changes.size && { size }),
        ...(changes.rotate && { rotate }),
      }
      return { edit: withGeometry(edit, entry.id, changed), selection: entry.id }
    }
    case 'crop':
      // The entry knows the sticker by its bare id, but a selection is the id of an element.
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
      const { sticker, index } = entry
      const stickers = inserts(entry, way) ? inserted(edit.stickers, sticker, index) : without(edit.stickers, sticker)
      return { edit: { ...edit, stickers } }
    }
    case 'addText':
    case 'removeText': {
      const { line, index } = entry
      // A line that is taken away leaves the selection alone; one that comes back is selected.
      if (!inserts(entry, way)) return { edit: { ...edit, extras: without(edit.extras, line) } }
      return { edit: { ...edit, extras: inserted(edit.extras, line, index) }, selection: textElementId(line.id) }
    }
  }
}

/**
 * The entry as the other stack takes it, made before it is applied. Texts, fonts, sizes and cut-outs change without an
 * entry of their own: what the entry takes away goes along as it is now, so that the way back loses none of it.
 */
export function withCurrentValues(entry: HistoryEntry, edit: ThumbEdit, way: Way, isPinned: boolean): HistoryEntry {
  switch (entry.kind) {
    case 'geom': {
      const now = geometryOf(edit, entry.id)
      // The element may be gone by now, and then there is nothing newer to record.
      if (!now) return entry
      const changes = changedGeometry(entry)
      const { before } = entry
      // For a part that the entry didn't change, "before" and "after" are equal, so "before"
      // serves for either side.
      return withPresent(entry, way, {
        pos: changes.pos ? now.pos : before.pos,
        size: changes.size ? now.size : before.size,
        rotate: changes.rotate ? now.rotate : before.rotate,
      })
    }
    case 'crop': {
      const sticker = edit.stickers.find(({ id }) => id === entry.id)
      return sticker ? withPresent(entry, way, { pos: sticker.pos, size: sticker.size, crop: sticker.crop }) : entry
    }
    case 'logo':
      return withPresent(entry, way, edit.logo.on)
    case 'look':
      return withPresent(entry, way, lookOfEdit(edit, isPinned))
    case 'add':
    case 'remove': {
      const index = edit.stickers.findIndex(({ id }) => id === entry.sticker.id)
      // A missing sticker gives index -1, which reads as undefined, and the entry stays as it was.
      // Otherwise the place is taken anew too, as the order of the list may have shifted.
      const sticker = edit.stickers[index]
      return sticker ? { ...entry, sticker, index } : entry
    }
    case 'addText':
    case 'removeText': {
      const index = edit.extras.findIndex(({ id }) => id === entry.line.id)
      const line = edit.extras[index]
      return line ? { ...entry, line, index } : entry
    }
    default:
      return entry
  }
}

/** Replaces the side that is left. */
const withPresent = <Value, Changed extends Change<Value>>(entry: Changed, way: Way, now: Value): Changed =>
  way === 'undo' ? { ...entry, after: now } : { ...entry, before: now }

const changedGeometry = ({ before, after }: Change<Geometry>) => ({
  pos: !samePoint(before.pos, after.pos),
  size: before.size !== after.size,
  rotate: before.rotate !== after.rotate,
})

/**
 * True for redoing an addition and for undoing a removal; the other two pairs take the item away.
 */
const inserts = ({ kind }: HistoryEntry, way: Way) => (kind === 'add' || kind === 'addText') === (way === 'redo')

export function withLook(edit: ThumbEdit, look: Look): ThumbEdit {
  const { cand, pick, top, bottom, logo, background } = look
  const changed = { ...edit, cand, pick, top, bottom, logo: { ...edit.logo, ...logo } }
  // withSticker only maps over what is there, so a background that is missing is not created. Work
  // on the cut-out belongs to no look, hence busy is cleared.
  return background ? withSticker(changed, baseStickerId, { ...background.picture, busy: false }) : changed
}

export function withFlag(edit: ThumbEdit, flag: 'hidden' | 'locked', id: string, on: boolean): ThumbEdit {
  // Taking the id out first keeps it from being listed twice when the flag is set again.
  const others = edit[flag].filter((other) => other !== id)
  return { ...edit, [flag]: on ? [...others, id] : others }
}

interface Named {
  readonly id: string
}

const without = <Item extends Named>(items: readonly Item[], { id }: Named) => items.filter((item) => item.id !== id)

/**
 * An item whose id is there already is not added again. An index past the end, as 5 in a list of
 * two, puts it last.
 */
const inserted = <Item extends Named>(items: readonly Item[], item: Item, index: number) =>
  items.some(({ id }) => id === item.id) ? items : items.toSpliced(Math.min(index, items.length), 0, item)

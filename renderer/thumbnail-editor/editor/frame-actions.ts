/*
 * Decides which picture lies at the back of the thumbnail and changes the pictures laid over it,
 * with what is needed to undo that. Actions write to the editor's view store, and those that may
 * move the background end in `followBackground`, which compares the chosen scene with the
 * background sticker and swaps the picture if they differ. Work that awaits the desktop reads the
 * store again afterwards or checks that its result is still wanted, since the user can go on
 * editing meanwhile. Changes to scenes or stickers that come from outside a user's step are also
 * written into the undo and redo entries, so that stepping back doesn't revive old data.
 */
import { patchStore } from '../../../common/store.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { type HistoryEntry, lookOfEdit, plainLook, withLook } from '../document/history.ts'
import { layerElements, normalizeLayerOrder } from '../document/layer-order.ts'
import {
  backgroundOf,
  baseStickerId,
  type EditorSticker,
  hasOverrides,
  isUntouchedBackground,
  pictureOf,
  ringOf,
  type ThumbEdit,
  untouchedEdit,
  withSticker,
} from '../document/thumb-edit.ts'
import { frameRefFromPath } from '../saving/image-references.ts'
import { findPickedFrame, putThumbPicture, type ThumbFrame } from '../saving/thumb-assets.ts'
import { defaultRingStyle, newRingPlace, newRingWidth, type RingStyle } from '../scene/rings.ts'
import { stickerElementId } from '../scene/scene.ts'
import {
  changeEdit,
  dropMode,
  type EditorView,
  effectiveOrder,
  goBackOrForth,
  idlePointer,
  logoKey,
  newId,
  record,
  select,
  type ThumbEditor,
} from './editor.ts'
import { proposalsOf } from './editor-scene.ts'

/** Scenes of the video, pictures that are laid over them, and what lies at the back. */

/** Spreads the proposals over the video. */
function defaultFrameIndex(proposal: number, proposals: number, extracted: number): number {
  // Without this, `extracted - 1` would lead to a negative index. With 0, a strip that holds added
  // pictures alone starts at the first of them.
  if (extracted === 0) return 0
  // The ends of the video are avoided when there are enough scenes: with 3 proposals and 9 scenes
  // the results are round(8/4) = 2, round(16/4) = 4 and round(24/4) = 6.
  return Math.min(extracted - 1, Math.round(((proposal + 1) * (extracted - 1)) / (proposals + 1)))
}

/**
 * Added pictures mustn't shift the usual scene, so they aren't counted. The index still fits the
 * whole strip because extracted scenes stand before added ones.
 */
const extractedOf = (frames: readonly ThumbFrame[]) => frames.filter((frame) => !frame.added)

/** The scene that is at the back now; undefined without any. */
export function backgroundFrame(editor: ThumbEditor): { readonly index: number; readonly frame: ThumbFrame } | null {
  const { frames, edit } = editor.view.get()
  if (!frames?.length) return null
  const usual = defaultFrameIndex(edit.cand, proposalsOf(editor).length, extractedOf(frames).length)
  // A pick wins over the proposal's usual scene. The limit keeps a pick past the end of a shorter
  // strip on its last picture.
  const index = Math.min(edit.pick ?? usual, frames.length - 1)
  const frame = frames[index]
  return frame ? { index, frame } : null
}

/** To be called whenever the scene at the back may have changed. A background that the user removed stays away. */
export function followBackground(editor: ThumbEditor): void {
  const found = backgroundFrame(editor)
  if (!found) return
  const { frame } = found
  const { edit } = editor.view.get()
  const base = edit.stickers.find(({ id }) => id === baseStickerId)
  const { background } = editor
  // Read before the flag is set: only the first call that finds a scene may create the background.
  // Later a missing one means that it was removed.
  const isFirst = !background.isMade
  background.isMade = true
  // A background that already shows this scene is left alone, which keeps its cutout. A pinned one
  // stays as it was restored, whatever is picked.
  if (base && !background.isPinned && base.sourcePath !== frame.path) {
    const { dataUrl, path: sourcePath, rel: src } = frame
    // The cutout belonged to the former picture. Clearing `busy` and changing `sourcePath` also
    // makes `toggleCutout` drop a result that is still on its way.
    const changes = { dataUrl, sourcePath, src, cutAsset: null, cut: false, busy: false, unavailable: false }
    editor.view.update((view) => ({ ...view, edit: withSticker(view.edit, baseStickerId, changes) }))
  }
  // First in the list is the back. The view is updated directly, so this automatic background is
  // no step to undo.
  if (!base && isFirst) {
    const stickers = [backgroundOf(frame), ...edit.stickers]
    editor.view.update((view) => ({ ...view, edit: { ...view.edit, stickers } }))
  }
}

/**
 * Takes scenes from the finished video. Added pictures stay beside new ones, and the chosen scene is found again among
 * them.
 */
export async function extractFrames(editor: ThumbEditor, isStale: () => boolean): Promise<void> {
  const { dir, logoPath } = editor.input.get()
  const show = (extracted: readonly ThumbFrame[], framesWarning: string | null) => {
    editor.view.update((view) => {
      const before = view.frames ?? []
      // Extracted scenes go first, which `backgroundFrame` relies on when it uses an index counted
      // among them alone.
      const frames = [...extracted, ...before.filter((frame) => frame.added)]
      // Picks are indexes, so each is looked up in the old strip and translated to the place of
      // the same scene in the new one.
      return { ...withMovedPicks(view, (pick) => placeAmong(frames, before[pick])), frames, framesWarning }
    })
    followBackground(editor)
  }
  if (dir === null) {
    show([], null)
    return
  }
  try {
    const set = await editor.desktop.longformThumbFrames({ dir, ...(logoPath && { logoPath }) })
    // Checked after the wait and before anything is written, so a stale answer changes neither the
    // strip nor the logo.
    if (isStale()) return
    if (set.logoDataUrl) void decodePicture(editor, logoKey, set.logoDataUrl)
    else if (editor.pictures.get().has(logoKey)) forgetPicture(editor, logoKey)
    show(
      set.frames.map((frame) => ({ ...frame, rel: frameRefFromPath(frame.path) })),
      set.warning ?? null,
    )
  } catch (error) {
    // A failure leaves the added pictures usable and tells the reason as a warning; a stale
    // failure is silent.
    if (!isStale()) show([], failureSentence(error, 'computer', '장면을 뽑지 못했어요.'))
  }
}

/** The same scenes stay chosen in another strip, also in what can be undone. */
function withMovedPicks(view: EditorView, moved: (pick: number) => number | null): EditorView {
  // Null means that nothing was picked and the proposal decides, so there is no index to move.
  const inLook = <Chosen extends { readonly pick: number | null }>(look: Chosen): Chosen =>
    look.pick === null ? look : { ...look, pick: moved(look.pick) }
  const inHistory = (history: readonly HistoryEntry[]) =>
    history.map((entry) =>
      entry.kind === 'look' ? { ...entry, before: inLook(entry.before), after: inLook(entry.after) } : entry,
    )
  return { ...view, edit: inLook(view.edit), undo: inHistory(view.undo), redo: inHistory(view.redo) }
}

function placeAmong(frames: readonly ThumbFrame[], frame: ThumbFrame | undefined): number | null {
  if (!frame) return null
  // Added pictures are carried over as the same objects and found by identity. Scenes extracted
  // anew are new objects and have to be matched by their reference and time.
  const place = frames.includes(frame)
    ? frames.indexOf(frame)
    : findPickedFrame(frames, { rel: frame.rel, timeSec: frame.timeSec })
  return place < 0 ? null : place
}

export function pickFrame(editor: ThumbEditor, index: number): void {
  const { frames, edit } = editor.view.get()
  const frame = frames?.[index]
  if (!frame) return
  // Must come before `followBackground`, which would otherwise keep the restored picture.
  editor.background.isPinned = false
  const isMissing = !edit.stickers.some(({ id }) => id === baseStickerId)
  const base = backgroundOf(frame)
  // Picking a scene brings a removed background back, and undo can take that away again. Its index
  // is 0 because it returns to the back.
  if (isMissing) record(editor, { kind: 'add', sticker: base, index: 0 })
  changeEdit(editor, (now) => ({ ...now, pick: index, stickers: isMissing ? [base, ...now.stickers] : now.stickers }))
  // Swaps the picture of a background that was there. One just put back has the right path already
  // and is left as it is.
  followBackground(editor)
}

/** Pictures that were made from it stay. */
export function removeFrame(editor: ThumbEditor, index: number): void {
  const frames = editor.view.get().frames ?? []
  if (!frames[index]?.added) return
  // Removing index 5 turns pick 5 into null, 7 into 6, and leaves 3. Null falls back to the
  // proposal's usual scene.
  const moved = (pick: number) => (pick === index ? null : pick > index ? pick - 1 : pick)
  editor.view.update((view) => ({
    ...withMovedPicks(view, moved),
    frames: frames.toSpliced(index, 1),
    exportPath: null,
    exportError: null,
  }))
  followBackground(editor)
}

const unreadable = '그림을 읽지 못했어요 — 다른 장면이나 사진을 골라 주세요.'
const notKept = '이 그림은 지금 쓸 수 있지만, 프로젝트에 담지 못해 다시 열면 사라져요.'
const cutoutNotKept = '누끼는 지금 쓸 수 있지만, 프로젝트에 담지 못해 다시 열면 배경이 돌아와요.'

/** The picture's place in the project; null when it has none, or not yet: then `onKept` hears of it. */
async function keepPicture(
  { desktop, input, unkept }: ThumbEditor,
  sourcePath: string,
  onKept: (rel: string) => void,
): Promise<string | null> {
  const t = input.get().openToken
  const rel = t === null ? null : await putThumbPicture(desktop, t, sourcePath)
  if (rel !== 'later') return rel
  // Keyed by path, so a repeated call for the same file leaves one waiter, the latest.
  unkept.set(sourcePath, onKept)
  return null
}

/** Puts a pasted or chosen picture beside the scenes. */
export async function addFrame(editor: ThumbEditor, from: 'paste' | 'file'): Promise<void> {
  const { desktop, view } = editor
  patchStore(view, { stickerError: null })
  try {
    const path =
      from === 'paste'
        ? await desktop.styleClipboardImage()
        : await desktop.stylePickImage({ title: '썸네일 장면으로 쓸 그림 선택' })
    if (!path) {
      const nothing = '클립보드에 그림이 없어요 — 캡처(Win+Shift+S)한 뒤 다시 붙여넣어 주세요.'
      // Closing the file dialog without a choice is no error, but an empty clipboard is worth
      // telling.
      if (from === 'paste') patchStore(view, { stickerError: nothing })
      return
    }
    const { sourcePath, dataUrl } = await desktop.longformThumbImage({ path })
    // Decoded only as a test, the result isn't kept. A picture that can't be read ends in the
    // catch below and never reaches the strip.
    await editor.decode(dataUrl).catch(() => {
      throw new Error(unreadable)
    })
    const rel = await keepPicture(editor, sourcePath, (place) => nameFrame(editor, sourcePath, place))
    // Read only now, after the waits, so that scenes extracted meanwhile aren't overwritten by an
    // older strip.
    const frames = view.get().frames ?? []
    const newFrame = { path: sourcePath }
    // The same file isn't added twice; the one already there is brought into sight instead.
    if (frames.some((frame) => frame.path === sourcePath)) {
      patchStore(view, { newFrame })
      return
    }
    patchStore(view, {
      newFrame,
      frames: [...frames, { path: sourcePath, timeSec: 0, dataUrl, rel, added: from }],
      ...(rel === null && editor.input.get().openToken !== null && { stickerError: notKept }),
    })
    // Matters when the strip was empty: the added picture is then the first one and can become the
    // background.
    followBackground(editor)
  } catch (error) {
    patchStore(view, { stickerError: failureSentence(error, 'computer', '그림을 넣지 못했어요.') })
  }
}

/** The project has taken it after all, and with it whatever was made from it. */
function nameFrame({ view }: ThumbEditor, path: string, rel: string): void {
  // Stickers made from the picture carry its place too, also those in the history. Only the
  // warning about this case is cleared, other messages stay.
  view.update((now) => ({
    ...withStickerAnywhere(now, (one) => (one.sourcePath === path ? { ...one, src: rel } : one)),
    frames: now.frames?.map((frame) => (frame.path === path ? { ...frame, rel } : frame)) ?? null,
    stickerError: now.stickerError === notKept ? null : now.stickerError,
  }))
}

function addSticker(editor: ThumbEditor, sticker: EditorSticker): void {
  // Recorded before the sticker is appended, so the present length is its index: with two stickers
  // there, the new one gets 2.
  record(editor, { kind: 'add', sticker, index: editor.view.get().edit.stickers.length })
  changeEdit(editor, (edit) => ({ ...edit, stickers: [...edit.stickers, sticker] }))
}

export function layFrameOver(editor: ThumbEditor, frame: ThumbFrame): void {
  patchStore(editor.view, { stickerError: null })
  addSticker(editor, pictureOf(newId(editor), frame))
}

export function addRing(editor: ThumbEditor): void {
  const image = editor.ringImage(defaultRingStyle)
  const ring = ringOf(newId(editor, 'ring'), defaultRingStyle, image, newRingPlace, newRingWidth)
  addSticker(editor, ring)
  select(editor, stickerElementId(ring.id))
}

/**
 * The style and the image drawn from it change together, or the canvas would show the old ring. No
 * undo step is recorded here.
 */
export function styleRing(editor: ThumbEditor, id: string, ring: RingStyle): void {
  changeEdit(editor, (edit) => withSticker(edit, id, { ring, dataUrl: editor.ringImage(ring) }))
}

/** Takes away what is behind a person, or brings it back. */
export async function toggleCutout(editor: ThumbEditor, sticker: EditorSticker): Promise<void> {
  const { id, sourcePath, cut } = sticker
  const { view, desktop } = editor
  const change = (changes: Partial<EditorSticker>, isMeant: (now: EditorSticker) => boolean) =>
    view.update((now) =>
      withStickerAnywhere(now, (one) => (one.id === id && isMeant(one) ? { ...one, ...changes } : one)),
    )
  /** The background may show another scene by now. */
  const isAwaited = (now: EditorSticker) => now.busy && now.sourcePath === sourcePath
  patchStore(view, { stickerError: null })
  // Also marks copies in the history, so undoing during the work and redoing later meets the same
  // state.
  change({ busy: true }, (now) => now.sourcePath === sourcePath)
  try {
    const picture = await desktop.longformThumbImage({ path: sourcePath, cutout: !cut })
    const { dataUrl } = picture
    const keepCutOut = (place: string) => {
      if (view.get().stickerError === cutoutNotKept) patchStore(view, { stickerError: null })
      // The place may come long after the cutout. It is stored only while the sticker still shows
      // exactly that cut picture.
      change({ cutAsset: place }, (now) => now.cut && now.dataUrl === dataUrl)
    }
    // The original needs no file of its own, so bringing it back clears the cutout's place.
    const cutAsset = cut ? null : await keepPicture(editor, picture.path, keepCutOut)
    // What there is to say comes first: an editor that was left ends with the last of its work.
    const isLost = !cut && cutAsset === null && editor.input.get().openToken !== null
    patchStore(view, { exportPath: null, exportError: null, ...(isLost && { stickerError: cutoutNotKept }) })
    change({ dataUrl, cut: !cut, cutAsset, busy: false, unavailable: false }, isAwaited)
  } catch (error) {
    patchStore(view, { stickerError: failureSentence(error, 'computer', '누끼를 따지 못했어요.') })
    // Ends the waiting but leaves the picture and `cut` as they were, so the user can try again.
    change({ busy: false }, isAwaited)
  }
}

/** Changes pictures on the canvas, and those that undo or redo would bring back. */
function withStickerAnywhere(view: EditorView, change: (sticker: EditorSticker) => EditorSticker): EditorView {
  // Entries without a sticker, such as a change of look, pass through untouched.
  const inHistory = (history: readonly HistoryEntry[]) =>
    history.map((entry) => ('sticker' in entry ? { ...entry, sticker: change(entry.sticker) } : entry))
  const { edit, undo, redo } = view
  return {
    ...view,
    edit: { ...edit, stickers: edit.stickers.map(change) },
    undo: inHistory(undo),
    redo: inHistory(redo),
  }
}

/** Takes the last change back, or makes it again. */
export function step(editor: ThumbEditor, way: 'undo' | 'redo'): void {
  goBackOrForth(editor, way)
  // The step restores picks and proposals, but the background's picture has to be brought in line
  // with them afterwards.
  followBackground(editor)
}

/** One of the script's proposals as it was meant. */
export function chooseProposal(editor: ThumbEditor, cand: number): void {
  // Taken before the pin is cleared below, because undo reads from this look whether the
  // background was pinned.
  const before = lookOfEdit(editor.view.get().edit, editor.background.isPinned)
  const after = plainLook(cand)
  record(editor, { kind: 'look', before, after })
  editor.background.isPinned = false
  changeEdit(editor, (edit) => withLook(edit, after))
  followBackground(editor)
}

/** Does anything differ from a thumbnail that nobody has touched? */
export function isTouched(editor: ThumbEditor): boolean {
  const { edit, frames, undo, redo } = editor.view.get()
  const { top, bottom, logo, cand, pick, stickers, extras, hidden, locked } = edit
  // The comparison is with proposal 0 and no pick, whatever is chosen now.
  const first = frames?.[defaultFrameIndex(0, proposalsOf(editor).length, extractedOf(frames).length)]
  const elements = layerElements(edit, editor.pictures.get().has(logoKey))
  const isThere = (id: string) => elements.some((element) => element.id === id)
  const [only, ...more] = stickers
  // With scenes, untouched means exactly one sticker, the unchanged background of that first
  // scene. Without scenes it means none at all.
  const isPlain = first ? only !== undefined && more.length === 0 && isUntouchedBackground(only, first.path) : !only
  // Hidden or locked ids count only while their element exists. Any history counts, even if
  // everything was undone and the values are back at their start.
  return (
    hasOverrides(top) ||
    hasOverrides(bottom) ||
    logo.size !== null ||
    logo.pos !== null ||
    logo.rotate !== 0 ||
    !logo.on ||
    cand !== 0 ||
    pick !== null ||
    !isPlain ||
    extras.length > 0 ||
    effectiveOrder(editor).join('\n') !== normalizeLayerOrder([], elements).join('\n') ||
    [...hidden, ...locked].some(isThere) ||
    undo.length + redo.length > 0
  )
}

/** Everything as it was at first. Pictures beside the scenes stay. */
export function startOver(editor: ThumbEditor): void {
  dropMode(editor)
  editor.background.isPinned = false
  // Lets `followBackground` at the end create the background again; otherwise the emptied sticker
  // list would read as a removal by the user.
  editor.background.isMade = false
  const edit: ThumbEdit = untouchedEdit
  patchStore(editor.view, {
    edit,
    undo: [],
    redo: [],
    selection: null,
    stickerError: null,
    exportPath: null,
    exportError: null,
  })
  // `dropMode` resets the pointer only if a mode was on, so a drag, hover or open menu is cleared
  // here.
  editor.pointer.set(idlePointer)
  followBackground(editor)
}

export function forgetPicture(editor: ThumbEditor, key: string): void {
  editor.pictures.update((pictures) => new Map([...pictures].filter(([other]) => other !== key)))
}

/** Has a picture ready to be drawn. One that can't be read is told, and nothing is drawn for it. */
export async function decodePicture(editor: ThumbEditor, key: string, dataUrl: string): Promise<void> {
  // A failure becomes null and is stored below like a result, so the key has an entry even though
  // there is no image.
  const image = await editor.decode(dataUrl).catch(() => null)
  // While decoding ran, the sticker may have been removed or given another picture. Comparing the
  // text too keeps a slow old result from replacing a newer one.
  const isWanted =
    key === logoKey ||
    editor.view.get().edit.stickers.some((sticker) => sticker.id === key && sticker.dataUrl === dataUrl)
  if (!isWanted) return
  editor.pictures.update((pictures) => new Map(pictures).set(key, { dataUrl, image }))
  if (!image && key !== logoKey) patchStore(editor.view, { stickerError: unreadable })
}

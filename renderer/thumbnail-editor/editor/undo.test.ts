/*
 * Tests undo and redo with seeded random play. For each of 300 seeds an editor is opened over test
 * doubles, and three rounds follow: a run of random actions, a number of undo steps, then redo
 * until nothing is left to redo. The document must then equal the snapshot taken before the first
 * undo. The rounds share one editor, so later actions build on a history that has already been
 * walked back and forth. Hand-driven timers, a fixed text measure and a stub decoder keep real
 * time, fonts and images out of it, and the seed in the assertion message is enough to replay the
 * choices.
 */
import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { CanvasController } from '../canvas/canvas-controller.ts'
import { type ThumbEdit, withSticker, withTextLine } from '../document/thumb-edit.ts'
import { stickerElementId, textElementId } from '../scene/scene.ts'
import { TextMeasure } from '../scene/text-layout.ts'
import { changeEdit, createThumbEditor, effectiveOrder, select, type ThumbEditor } from './editor.ts'
import {
  addFrame,
  addRing,
  chooseProposal,
  decodePicture,
  extractFrames,
  layFrameOver,
  pickFrame,
  removeFrame,
  step,
  toggleCutout,
} from './frame-actions.ts'
import { addTextLine, moveElement, removeElement, toggleHidden, toggleLocked } from './layer-actions.ts'
import { clearFeather, endMode, releaseCrop, startCrop } from './picture-modes.ts'

/** The same numbers on every run. */
function numbersFrom(seed: number): (below: number) => number {
  // Multiplies modulo the prime 2^31 - 1. A seed from 1 to 300 never leads to state 0, where the
  // sequence would stick, and the products stay far below 2^53, so they are exact. Seed 1 first
  // gives 48,271, so a first call with below = 20 returns 11.
  let state = seed
  return (below) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}

async function openEditor() {
  const timers = createHandDrivenTimers()
  const frames = Array.from({ length: 9 }, (_, at) => ({ path: `/thumbframes/t000000${at}.jpg`, timeSec: at }))
  let pictures = 0
  const { desktop } = createDesktopDouble({
    longformThumbFrames: () => ({ frames: frames.map((frame) => ({ ...frame, dataUrl: frame.path })) }),
    // Counts up so that each picked file has a path of its own; equal paths could not be told
    // apart as separate frames.
    stylePickImage: () => {
      pictures += 1
      return `/pictures/${pictures}.png`
    },
    longformThumbImage: ({ path, cutout }) => ({ path, sourcePath: path, dataUrl: cutout ? `${path} cut` : path }),
  })
  const texts = [1, 2, 3].map((number) => ({ top: `윗줄 ${number}`, bottom: `아랫줄 ${number}` }))
  // Every UTF-16 unit is 30 wide, so the layout needs no canvas and does not depend on installed
  // fonts. The cast stands for a result in which just the width is filled in.
  const measureText = (text: string) => ({ width: text.length * 30 }) as TextMetrics
  const editor = createThumbEditor(
    { dir: '/videos/a', texts, openToken: null },
    {
      desktop,
      timers,
      measure: new TextMeasure({ font: '', measureText }),
      decode: async () => ({ naturalWidth: 1280, naturalHeight: 720 }) as HTMLImageElement,
      ringImage: ({ color }) => color,
    },
  )
  // Awaited before the editor is handed out, so that the first random action does not race with
  // the extraction.
  await extractFrames(editor, () => false)
  return { editor, timers, controller: new CanvasController(editor) }
}

/**
 * Ids of the two fixed text lines, the pictures and the added lines. The logo is left out; the
 * actions below deal with it by themselves.
 */
const elementsOf = ({ stickers, extras }: ThumbEdit) => [
  'top',
  'bottom',
  ...stickers.map(({ id }) => stickerElementId(id)),
  ...extras.map(({ id }) => textElementId(id)),
]

type Opened = Awaited<ReturnType<typeof openEditor>>

/** Something that a user may do next. Half of it leaves no step of its own. */
async function doSomething({ editor, controller, timers }: Opened, random: (below: number) => number): Promise<void> {
  // One snapshot serves to choose the targets. The edits themselves are functions of the current
  // edit, so they don't write this snapshot back.
  const { edit, frames } = editor.view.get()
  const element = elementsOf(edit)[random(elementsOf(edit).length)] ?? 'top'
  // Without pictures the bound would be 0 and the remainder NaN. With 1 the index is 0, the
  // sticker is undefined and the picture actions do nothing.
  const sticker = edit.stickers[random(Math.max(1, edit.stickers.length))]
  const frame = random(frames?.length ?? 1)
  const change = (changes: Parameters<typeof withTextLine>[2]) =>
    changeEdit(editor, (now) => withTextLine(now, element, changes))
  const changePicture = (changes: Parameters<typeof withSticker>[2]) =>
    sticker && changeEdit(editor, (now) => withSticker(now, sticker.id, changes))
  // Built anew for each call, but one entry runs. Random numbers inside an entry are drawn when it
  // runs, so adding, removing or reordering entries changes what a given seed does.
  const actions: readonly (() => unknown)[] = [
    () => change({ text: `문구 ${random(1_000)}` }),
    () => change({ font: 'dohyeon', color: '#FF2D2D' }),
    () => change({ size: random(2) === 0 ? null : 40 + random(100) }),
    () => changePicture({ size: (5 + random(100)) / 100 }),
    () => changePicture({ shape: random(2) === 0 ? 'circle' : 'rect', shade: random(2) === 0 }),
    () => sticker && !sticker.ring && toggleCutout(editor, sticker),
    () => changeEdit(editor, (now) => ({ ...now, logo: { ...now.logo, size: random(40) / 100, on: random(2) === 0 } })),
    () => pickFrame(editor, frame),
    () => addFrame(editor, 'file'),
    () => removeFrame(editor, frame),
    () => addTextLine(editor),
    () => frames?.[frame] && layFrameOver(editor, frames[frame]),
    () => addRing(editor),
    () => removeElement(editor, element),
    () => chooseProposal(editor, random(3)),
    () => moveElement(editor, element, ([1, -1, 'front', 'back'] as const)[random(4)] ?? 1),
    () => toggleHidden(editor, random(4) === 0 ? 'logo' : element),
    () => toggleLocked(editor, element),
    () => {
      // The nudge takes just an offset, so its target has to be selected first.
      select(editor, element)
      controller.nudge(random(20), random(20))
    },
    () => {
      if (!sticker) return
      // A whole crop gesture within one action: the mode is started, the pointer goes level from x
      // = 1,280 to somewhere from 400 to 1,199, and the mode is ended again, so that no later
      // action runs in the middle of it.
      startCrop(editor, sticker.id)
      controller.press({ x: 1_280, y: 360, shift: false, alt: true, scale: 1 })
      controller.move({ x: 400 + random(800), y: 360, shift: false, alt: true, scale: 1 })
      controller.release()
      endMode(editor, true)
    },
    () => sticker && releaseCrop(editor, sticker.id),
    () => sticker && clearFeather(editor, sticker.id),
  ]
  // Some entries return a promise and others don't; await takes both.
  await actions[random(actions.length)]?.()
  // Reads the view again, because the action may have added pictures that the snapshot above
  // doesn't have.
  for (const { id, dataUrl } of editor.view.get().edit.stickers) await decodePicture(editor, id, dataUrl)
  // Advances by 0 to 1,999, so the actions follow one another at varying distances and pending
  // timers may or may not fire in between.
  await timers.advance(random(2_000))
}

/** Hidden and locked elements are sets. */
const made = (editor: ThumbEditor) => {
  const { edit } = editor.view.get()
  // Sorting keeps a different insertion order from counting as a difference. The effective order
  // is added so that the stacking is compared too, besides the stored edit.
  return { ...edit, hidden: edit.hidden.toSorted(), locked: edit.locked.toSorted(), drawn: effectiveOrder(editor) }
}

it('what undo takes away comes back with redo, whatever was done', async () => {
  for (let seed = 1; seed <= 300; seed += 1) {
    const random = numbersFrom(seed)
    const opened = await openEditor()
    const { editor } = opened
    for (let round = 0; round < 3; round += 1) {
      // The bound is drawn once, in the initializer: 5 to 24 actions.
      for (let count = 5 + random(20); count > 0; count -= 1) await doSomething(opened, random)
      const before = made(editor)
      // The first two rounds go back 0 to 7 steps, however many there are; the last one goes back
      // through the whole history.
      const steps = round === 2 ? editor.view.get().undo.length : random(8)
      for (let back = 0; back < steps; back += 1) step(editor, 'undo')
      // Ends when the redo list is empty, so each redo has to shorten it.
      while (editor.view.get().redo.length > 0) step(editor, 'redo')
      expect(made(editor), `seed ${seed}`).toEqual(before)
    }
  }
})

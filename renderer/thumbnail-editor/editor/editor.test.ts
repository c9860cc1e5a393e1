// @vitest-environment happy-dom
import { afterEach, describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { listOf, recordOf } from '../../../common/json-fields.ts'
import type { ThumbnailLoad, ThumbnailSave } from '../../../common/projects/thumbnail-state.ts'
import { patchStore } from '../../../common/store.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { CanvasController } from '../canvas/canvas-controller.ts'
import { pressCanvasKey } from '../canvas/canvas-keys.ts'
import { withTextLine } from '../document/thumb-edit.ts'
import { TextMeasure } from '../scene/text-layout.ts'
import { changeEdit, createThumbEditor, type ThumbnailInput } from './editor.ts'
import { boxOf, sceneOf } from './editor-scene.ts'
import {
  addFrame,
  chooseProposal,
  decodePicture,
  extractFrames,
  isTouched,
  pickFrame,
  removeFrame,
  startOver,
  step,
  toggleCutout,
} from './frame-actions.ts'
import { removeSticker } from './layer-actions.ts'
import { startCrop } from './picture-modes.ts'
import { editorAtWork, keepThumbnail } from './thumb-work.ts'

// The unsaved work is one store shared by these tests, and several of them count what is in it.
afterEach(() => void runAccountResets())

const context = {
  font: '',
  // 30 for each code point, so that widths don't depend on installed fonts: "윗줄 1" has four and is
  // 120 wide.
  measureText: (text: string) => ({ width: [...text].length * 30 }) as TextMetrics,
}
/**
 * Three proposals, so 2 is the highest index that a restored "cand" can have.
 */
const texts = [1, 2, 3].map((number) => ({ top: `윗줄 ${number}`, bottom: `아랫줄 ${number}` }))

async function openEditor(load: ThumbnailLoad, input: Partial<ThumbnailInput> = {}) {
  const timers = createHandDrivenTimers()
  // Read anew at each call, so a test can change the answer while the editor is open.
  let reply: ThumbnailSave = { ok: true, savedAt: '' }
  let failing: 'decode' | 'keep' | null = null
  // Stays open until showFrames, which lets a test type or leave before the scenes have come.
  const frames = Promise.withResolvers<unknown>()
  const { desktop, calls } = createDesktopDouble({
    longformThumbFrames: () => frames.promise,
    projectsThumbStateGet: () => load,
    projectsThumbStateSave: () => reply,
    // No stored asset can be found, so pictures from a saved state come back as unavailable.
    projectsThumbAssetGet: () => ({ ok: false, reason: 'missing' }),
    stylePickImage: () => '/pictures/a.png',
    longformThumbImage: () => ({ path: '/pictures/a.png', sourcePath: '/pictures/a.png', dataUrl: 'a' }),
    projectsThumbAssetPut: () =>
      failing === 'keep'
        ? { ok: false, reason: 'write_failed' }
        : { ok: true, rel: `.tlw/thumb_assets/${'b'.repeat(16)}.png` },
  })
  const editor = createThumbEditor(
    { dir: '/videos/a', texts, openToken: 't', ...input },
    {
      desktop,
      timers,
      measure: new TextMeasure(context),
      decode: async () => {
        if (failing === 'decode') throw new Error('no picture')
        return { naturalWidth: 1280, naturalHeight: 720 } as HTMLImageElement
      },
      ringImage: ({ color }) => color,
    },
  )
  const end = keepThumbnail(editor)
  // Not awaited: it depends on the frames, which are resolved only later by showFrames, and
  // waiting here would hang.
  void extractFrames(editor, () => false)
  await timers.advance(0)
  const showFrames = async () => {
    const path = (index: number) => `/videos/a/thumbframes/t000000${index}.jpg`
    // Nine scenes, one a second from 0 to 8; the number in the path is also the index and the
    // time.
    frames.resolve({
      frames: Array.from({ length: 9 }, (_, index) => ({ path: path(index), timeSec: index, dataUrl: `f${index}` })),
    })
    await timers.advance(0)
    // The first sticker, whatever its id: for a restored thumbnail it need not be the background.
    const [base] = editor.view.get().edit.stickers
    if (base) await decodePicture(editor, base.id, base.dataUrl)
  }
  return {
    editor,
    timers,
    end,
    showFrames,
    controller: new CanvasController(editor),
    // Null makes both decoding and keeping work again.
    fail: (what: 'decode' | 'keep' | null) => {
      failing = what
    },
    answerWith: (next: ThumbnailSave) => {
      reply = next
    },
    // What was sent, in order, whatever the answer was. Refused saves count too, which is how the
    // tests tell whether another try was made.
    saves: () =>
      calls.flatMap(([name, request]) =>
        name === 'projectsThumbStateSave' ? [recordOf(recordOf(request).state)] : [],
      ),
    // A function, as edits are replaced and a sticker fetched once would go stale.
    base: () => editor.view.get().edit.stickers[0],
  }
}

type Opened = Awaited<ReturnType<typeof openEditor>>
const typeTop = ({ editor }: Opened, text: string) => changeEdit(editor, (edit) => withTextLine(edit, 'top', { text }))

describe('a thumbnail', () => {
  it('is saved only once it was touched, and then with everything since the editor opened', async () => {
    const opened = await openEditor({ status: 'absent' })
    await opened.showFrames()
    // Well past the 300 ms after which a change is saved below, so the empty list means that
    // nothing was going to be sent.
    await opened.timers.advance(1_000)
    expect([opened.base()?.src, opened.saves()]).toEqual(['thumbframes/t0000002.jpg', []])

    const early = await openEditor({ status: 'absent' })
    // Typed before the scenes are there. The one save that follows holds both the text and the
    // background that came after it.
    typeTop(early, '먼저')
    await early.showFrames()
    await early.timers.advance(300)
    expect(early.saves()).toMatchObject([{ top: { text: '먼저' }, stickers: [{ id: 'base' }] }])
    typeTop(early, '나중')
    // No timer is advanced after this: leaving sends the waiting change at once.
    early.end()
    expect(early.saves()).toHaveLength(2)
  })

  it('is kept by somebody who leaves before the scenes have come, and gets its background later', async () => {
    const hasty = await openEditor({ status: 'absent' })
    typeTop(hasty, '급히')
    hasty.end()
    const [state] = hasty.saves()
    expect(state).toMatchObject({ top: { text: '급히' } })
    // The state goes in just as it was sent, so this also checks that a saved thumbnail can be
    // read back.
    const load = { status: 'loaded', state, degraded: [], savedAt: '' } as unknown as ThumbnailLoad
    const again = await openEditor(load)
    await again.showFrames()
    await again.timers.advance(1_000)
    // Filling in the missing background is no change by the user, so it is not saved.
    expect([again.base()?.src, again.editor.view.get().loadMessage, again.saves()]).toEqual([
      'thumbframes/t0000002.jpg',
      null,
      [],
    ])
  })

  it('comes back as it was left, with what can not be found still in its record', async () => {
    const lost = `.tlw/thumb_assets/${'a'.repeat(16)}.png`
    // A width of 0 is no usable size and comes back as 0.42, the width of a new picture.
    const sticker = { id: 'x7', asset: lost, src: lost, cut: false, width: 0, crop: null }
    const state = {
      base: { frame: 'thumbframes/t0009999.jpg', asset: null, timeSec: 4.4 },
      top: { cand: 5, color: '#abcdef', size: 90 },
      bottom: {},
      logo: {},
      extras: [],
      stickers: [sticker, { ...sticker, width: 1 }],
      order: [],
      hidden: ['sticker:x7', 'sticker:gone'],
      locked: [],
      userFrames: [lost],
    }
    const load = { status: 'loaded', state, degraded: [], savedAt: '' } as unknown as ThumbnailLoad
    const opened = await openEditor(load)
    // The state has been read, but the editor waits for the scenes before it is ready.
    expect(opened.editor.view.get().loadState).toBe('loading')
    await opened.showFrames()
    const view = opened.editor.view.get()
    expect(view.edit).toMatchObject({ cand: 2, pick: 4, top: { color: '#ABCDEF', size: 90 } })
    expect(view.edit.stickers).toMatchObject([{ id: 'x7', size: 0.42, unavailable: true }])
    expect(view.loadMessage).toContain('그림 2장을 찾지 못했어요')
    await opened.timers.advance(1_000)
    // Repairs made while loading are not written back by themselves; the text typed next takes
    // them along.
    expect(opened.saves()).toEqual([])
    typeTop(opened, '새로')
    await opened.timers.advance(300)
    // The picture that wasn't found stays in the record, so it is not lost by saving.
    expect(opened.saves()).toMatchObject([{ userFrames: [lost], hidden: ['sticker:x7'] }])
  })

  it('keeps a fresh start, a logo that was brought back, and pictures that were only put beside the scenes', async () => {
    const opened = await openEditor({ status: 'absent' })
    await opened.showFrames()
    // Waits until a change is due and gives the latest state sent, or undefined when there was
    // none.
    const saved = async () => {
      await opened.timers.advance(1_000)
      return opened.saves().at(-1)
    }
    typeTop(opened, '가')
    await saved()
    startOver(opened.editor)
    // Starting over after a save is written as well; otherwise the old text would return at the
    // next opening.
    expect(await saved()).toMatchObject({ top: { text: null }, stickers: [{ id: 'base' }] })
    const showLogo = (on: boolean) => changeEdit(opened.editor, (edit) => ({ ...edit, logo: { ...edit.logo, on } }))
    showLogo(false)
    expect(await saved()).toMatchObject({ logo: { on: false } })
    // This brings the logo back to its initial value, which still has to replace the saved
    // "false".
    showLogo(true)
    expect(await saved()).toMatchObject({ logo: { on: true } })

    const other = await openEditor({ status: 'absent' })
    await other.showFrames()
    // The edit itself stays as it was, yet the picture beside the scenes is worth a save.
    await addFrame(other.editor, 'file')
    await other.timers.advance(1_000)
    expect(other.saves()).toMatchObject([{ userFrames: [expect.stringContaining('thumb_assets')] }])
  })

  it('takes no picture that can not be read, and says what the project could not keep', async () => {
    const opened = await openEditor({ status: 'absent' })
    await opened.showFrames()
    const { editor } = opened
    const said = () => editor.view.get().stickerError
    opened.fail('decode')
    await addFrame(editor, 'file')
    // Still nine scenes: a picture that fails to decode is not added to the strip.
    expect([said(), editor.view.get().frames]).toEqual([
      expect.stringContaining('읽지 못했어요'),
      expect.objectContaining({ length: 9 }),
    ])
    opened.fail('keep')
    // Fails the test when there is no background, and otherwise leaves a value that can't be
    // undefined.
    const base = opened.base() ?? expect.fail()
    await toggleCutout(editor, base)
    // The cut-out shows in the editor though the project couldn't store it. The message says that
    // the background will be back after reopening.
    expect([said(), opened.base()?.cut]).toEqual([expect.stringContaining('다시 열면 배경이 돌아와요'), true])
    opened.end()
    await opened.timers.advance(1_000)
    // There is room again.
    opened.fail(null)
    // The editor has been left, so trying again goes through the shared list of unsaved work.
    for (const { retry } of unsavedWork.get().values()) retry()
    await opened.timers.advance(1_000)
    // Once the asset is stored, both the entry and the message go.
    expect([unsavedWork.get().size, said()]).toEqual([0, null])
    expect(opened.saves().at(-1)?.stickers).toMatchObject([{ cut: true }])
  })

  it('says when it is not saved, and goes on trying where that may help', async () => {
    const opened = await openEditor({ status: 'absent' })
    await opened.showFrames()
    const typeWhile = async (reply: ThumbnailSave, text: string) => {
      opened.answerWith(reply)
      typeTop(opened, text)
      await opened.timers.advance(1_000)
      return opened.editor.view.get().loadMessage
    }
    expect(await typeWhile({ ok: false, reason: 'too_large' }, '가')).toContain('더 저장하지 못해요')
    // Being too large is not final: the next change is sent, and its success clears the message.
    expect(await typeWhile({ ok: true, savedAt: '' }, '나')).toBeNull()
    expect(await typeWhile({ ok: false, reason: 'bad_token' }, '다')).toContain('더 저장하지 못해요')
    await typeWhile({ ok: true, savedAt: '' }, '라')
    // Four texts but three saves. After "bad_token" the editor sends nothing more, even though the
    // answer would now be a good one.
    expect(opened.saves()).toHaveLength(3)
    expect(opened.editor.view.get().saveState).toBe('refused')
    // A damaged record may be replaced: the editor starts afresh, says so, and saves the first
    // change.
    const damaged = await openEditor({ status: 'failed', reason: 'corrupt' })
    await damaged.showFrames()
    typeTop(damaged, '처음부터')
    await damaged.timers.advance(1_000)
    expect([damaged.saves(), damaged.editor.view.get().loadMessage]).toEqual([
      [expect.objectContaining({ top: expect.objectContaining({ text: '처음부터' }) })],
      expect.stringContaining('깨져 있어 처음부터 시작해요'),
    ])
    // A record from a newer version is left alone: changes are not sent, so they can't overwrite
    // it.
    const foreign = await openEditor({ status: 'newer', state: null })
    await foreign.showFrames()
    typeTop(foreign, '가')
    await foreign.timers.advance(1_000)
    expect([foreign.saves(), foreign.editor.view.get().loadMessage]).toEqual([
      [],
      expect.stringContaining('더 새 버전'),
    ])
  })
})

describe('what is left with something still to do', () => {
  it('is sent again until the disk takes it, and whoever comes back meanwhile goes on with it', async () => {
    const opened = await openEditor({ status: 'absent' }, { openToken: 'full disk' })
    await opened.showFrames()
    const { editor, timers, end, answerWith } = opened
    // With "willRetry" even an answer that is ok counts as not saved, so the work is still listed.
    answerWith({ ok: true, savedAt: '', willRetry: true })
    typeTop(opened, '아직 아니에요')
    end()
    await timers.advance(0)
    // Read from the store at each call, as the entries change during the test.
    const told = () => [...unsavedWork.get().values()]
    expect([editor.view.get().saveState, told().map(({ what }) => what)]).toEqual(['refused', ['썸네일']])
    const again = editorAtWork(editor.input.get())
    // The same object and no copy, so whoever comes back finds the text that was not saved.
    expect(again).toBe(editor)
    const leave = keepThumbnail(editor)
    await timers.advance(0)
    expect(editor.view.get().edit.top.text).toBe('아직 아니에요')
    // The save on leaving fails as well, which keeps the work listed for the retry below.
    answerWith({ ok: false, reason: 'no_folder' })
    typeTop(opened, '이제')
    leave()
    await timers.advance(0)
    answerWith({ ok: true, savedAt: '' })
    for (const { retry } of told()) retry()
    await timers.advance(0)
    // After a save that succeeds the list is empty, and the editor is no longer held.
    expect([told(), opened.saves().at(-1)?.top, editorAtWork(editor.input.get())]).toEqual([
      [],
      expect.objectContaining({ text: '이제' }),
      null,
    ])
  })

  it('is a crop that nobody has confirmed, or a thumbnail without a project', async () => {
    const opened = await openEditor({ status: 'absent' }, { openToken: 'crop' })
    await opened.showFrames()
    startCrop(opened.editor, 'base')
    opened.controller.press({ x: 1_280, y: 360, shift: false, alt: true, scale: 1 })
    opened.controller.move({ x: 640, y: 360, shift: false, alt: true, scale: 1 })
    // The pointer has not been released and the crop not applied. Leaving applies it: the right
    // edge went from 1280 to 640, which is half the width.
    opened.end()
    expect(opened.saves()).toMatchObject([{ stickers: [{ crop: { w: expect.closeTo(0.5) } }] }])
    const withoutProject = await openEditor({ status: 'absent' }, { dir: '/videos/b', openToken: null })
    expect(withoutProject.editor.view.get().loadMessage).toContain('저장되지 않아요')
    withoutProject.end()
    // There is nowhere to save it, so the editor itself is held on to after it was left.
    expect(editorAtWork(withoutProject.editor.input.get())).toBe(withoutProject.editor)
  })

  it.each([
    ['older', -1_000, '마지막 글자', 1],
    ['newer', 1_000, null, 0],
  ])(
    'is taken up by the next page where the service ended first, if the project has an %s one',
    async (age, later, text, saves) => {
      // A folder for each case, so that the work left by one isn't taken up in the other.
      const dir = `/videos/${age}`
      const first = await openEditor({ status: 'absent' }, { openToken: 'hangs', dir })
      await first.showFrames()
      first.answerWith({ ok: false, reason: 'no_folder' })
      typeTop(first, '마지막 글자')
      await first.timers.advance(100)
      // The text was typed 100 ms ago, so the project's save lies 900 ms before it, or 1,100 ms
      // after it.
      const savedAt = new Date(first.timers.now() + later).toISOString()
      const load = { status: 'loaded', savedAt, degraded: [], state: {} } as unknown as ThumbnailLoad
      // Another token but the same folder: the unsaved work is found although the page was opened
      // anew.
      const again = await openEditor(load, { openToken: 'again', dir })
      await again.showFrames()
      await again.timers.advance(300)
      expect([again.editor.view.get().edit.top.text, again.saves().length]).toEqual([text, saves])
    },
  )

  it('is nothing of a project that the user has deleted', async () => {
    const opened = await openEditor({ status: 'absent' }, { openToken: 'deleted' })
    await opened.showFrames()
    opened.answerWith({ ok: false, reason: 'deleted' })
    typeTop(opened, '지운 뒤에')
    opened.end()
    await opened.timers.advance(1_000)
    // The failed save leaves nothing to retry, and the editor is let go, as its project no longer
    // exists.
    expect([unsavedWork.get().size, editorAtWork(opened.editor.input.get())]).toEqual([0, null])
  })

  it.each<[string, Partial<ThumbnailInput>, ThumbnailSave]>([
    ['without a project', { openToken: null }, { ok: true, savedAt: '' }],
    ['that has grown too large', { openToken: 'large' }, { ok: false, reason: 'too_large' }],
  ])('is a thumbnail %s, until there is a picture of it', async (_, input, answer) => {
    const opened = await openEditor({ status: 'absent' }, { dir: '/videos/c', ...input })
    await opened.showFrames()
    opened.answerWith(answer)
    typeTop(opened, '나만 있어요')
    await opened.timers.advance(1_000)
    const { editor, end } = opened
    expect([...unsavedWork.get().values()]).toMatchObject([{ what: '썸네일', isToldElsewhere: true }])
    // An exported picture settles the matter: the thumbnail exists outside the editor, and the
    // entry goes at once.
    patchStore(editor.view, { exportPath: '/videos/c/1.png' })
    expect(unsavedWork.get().size).toBe(0)
    typeTop(opened, '또 바뀌었어요')
    end()
    // The exported picture shows the earlier text, so a later change makes it unsaved work again.
    expect([unsavedWork.get().size, editorAtWork(editor.input.get())]).toEqual([1, editor])
  })

  it('keeps a cut-out in the project though the editor was left, or the picture taken off and put back', async () => {
    const opened = await openEditor({ status: 'absent' }, { openToken: 'cut-out' })
    await opened.showFrames()
    const { editor, timers, end } = opened
    // Kept as a promise, so that the background is removed, restored and the editor left while the
    // cut-out is still being made.
    const cutting = toggleCutout(editor, opened.base() ?? expect.fail())
    removeSticker(editor, 'base')
    step(editor, 'undo')
    end()
    await cutting
    await timers.advance(300)
    // The undo put back the sticker from before the cut-out was finished, and the result still
    // reaches it and is saved.
    expect(opened.saves().at(-1)?.stickers).toMatchObject([{ id: 'base', cut: true }])
    expect(editorAtWork(editor.input.get())).toBeNull()
  })
})

describe('the background', () => {
  it('follows the proposal until the user removes it, and comes back with a scene of their choice', async () => {
    const { editor, showFrames, base } = await openEditor({ status: 'absent' })
    await showFrames()
    chooseProposal(editor, 2)
    // Proposal 0 goes with scene 2 and proposal 2 with scene 6; the undo restores text and
    // background together.
    expect(base()?.src).toBe('thumbframes/t0000006.jpg')
    step(editor, 'undo')
    expect(base()?.src).toBe('thumbframes/t0000002.jpg')
    removeSticker(editor, 'base')
    chooseProposal(editor, 1)
    // A removed background doesn't return with another proposal.
    expect(base()).toBeUndefined()
    pickFrame(editor, 0)
    expect(base()?.src).toBe('thumbframes/t0000000.jpg')
    expect(isTouched(editor)).toBe(true)
    startOver(editor)
    // Starting over also clears the mark of having been touched, and the scene of proposal 0 is
    // back.
    expect([isTouched(editor), base()?.src]).toEqual([false, 'thumbframes/t0000002.jpg'])
  })

  it('is no other scene after an undo because a picture was taken off the strip', async () => {
    const { editor, showFrames, base } = await openEditor({ status: 'absent' })
    await showFrames()
    await addFrame(editor, 'file')
    // The scenes have the indexes 0 to 8, so the added picture is 9.
    pickFrame(editor, 9)
    chooseProposal(editor, 1)
    removeFrame(editor, 9)
    step(editor, 'undo')
    // The choice to be restored pointed at 9, which is gone. The undo falls back to the scene of
    // proposal 0 and not to some other picture.
    expect(base()?.src).toBe('thumbframes/t0000002.jpg')
  })
})

describe('on the canvas', () => {
  // At scale 1 the numbers are those of the canvas, which is 1280 wide.
  const at = (x: number, y: number) => ({ x, y, shift: false, alt: true, scale: 1 })

  it('a press selects, four pixels make it a drag, and the drag is one step', async () => {
    const { editor, controller, showFrames } = await openEditor({ status: 'absent' })
    await showFrames()
    const place = () => boxOf(editor, 'top')?.x
    controller.press(at(70, 70))
    // Three pixels are below the threshold: the text is selected but stays at 64, and no step is
    // recorded.
    controller.move(at(73, 70))
    controller.release()
    expect([editor.view.get().selection, place(), editor.view.get().undo]).toEqual(['top', 64, []])
    controller.press(at(70, 110))
    // A hundred pixels to the right, from 64 to 164.
    controller.move(at(170, 110))
    controller.release()
    expect([place(), editor.view.get().undo.length]).toEqual([164, 1])
    const key = (name: string, changes = {}) => {
      const event = { key: name, code: '', shiftKey: false, ctrlKey: false, metaKey: false, altKey: false, ...changes }
      return pressCanvasKey(editor, controller, event, () => {})
    }
    // With shift the arrow moves by ten.
    key('ArrowRight', { shiftKey: true })
    expect(place()).toBe(174)
    key('Delete')
    expect(boxOf(editor, 'top')).not.toBeNull()
    // Two undos lead from 174 over 164 to 64. If Delete had recorded a step, the text would still
    // be at 164.
    key('z', { ctrlKey: true })
    key('z', { ctrlKey: true })
    expect(place()).toBe(64)
  })

  it('letters that come in pieces are drawn in the font of all others', async () => {
    const opened = await openEditor({ status: 'absent' })
    // The edit keeps the text in pieces; resolvedText puts it together when the scene is built.
    typeTop(opened, '서울의 첫날'.normalize('NFD'))
    expect(sceneOf(opened.editor).top.text).toBe('서울의 첫날')
  })

  it('a crop is applied by a press outside the picture, and given up by undo', async () => {
    const { editor, controller, showFrames, base } = await openEditor({ status: 'absent' })
    await showFrames()
    startCrop(editor, 'base')
    controller.press(at(1_280, 360))
    controller.move(at(640, 360))
    controller.release()
    // This is the preview from the open crop mode; the sticker in the edit is still uncropped.
    expect(boxOf(editor, 'sticker:base')?.w).toBeCloseTo(640)
    step(editor, 'undo')
    expect(base()?.crop).toBeNull()
    startCrop(editor, 'base')
    controller.press(at(1_280, 360))
    controller.move(at(640, 360))
    controller.release()
    // 1400 lies beyond the right edge of the picture, which applies the crop.
    controller.press(at(1_400, 360))
    // The width shrinks with the crop, so what remains of the picture keeps its scale: 640 of 1280
    // is 0.5 for both.
    expect(base()).toMatchObject({ crop: { w: expect.closeTo(0.5) }, size: expect.closeTo(0.5) })
    // The crop that was given up before has left no step behind.
    expect(listOf(editor.view.get().undo)).toHaveLength(1)
  })
})

// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FrameElement, FrameLayout } from '../../../../common/production/remake-export.ts'
import type { RemakeTemplate, RemakeTemplateDraft } from '../../../../common/production/remake-template.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import {
  applyFrameTemplate,
  changeElement,
  createTemplate,
  deleteTemplate,
  duplicateTemplate,
  type FrameEditor,
  followScript,
  frameLayoutOf,
  offeredTemplates,
  openFrameEditor,
  setLogo,
} from './frame-editor.ts'
import { moveElement, resizeLogo } from './frame-elements.ts'

/** Pictures that are read when the test says so. */
const reads = new Map<string, () => void>()
// Data addresses are answered at once. Any other address waits in `reads` until the test calls its
// entry, which lets a test choose the order in which pictures arrive. The body of each answer is
// the address itself, so a skin that was read shows where it came from.
beforeEach(() => {
  vi.stubGlobal('fetch', (url: string) => {
    const answer = () => new Response(new Blob([url], { type: 'image/png' }))
    if (url.startsWith('data:')) return Promise.resolve(answer())
    return new Promise((resolve) => reads.set(url, () => resolve(answer())))
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  reads.clear()
})
/**
 * What a picture from the stubbed fetch looks like once it is read: the address in base64.
 */
const dataUrl = (content: string) => `data:image/png;base64,${btoa(content)}`

/**
 * Opens an editor over a small template store in memory. `kept` is that store, `layouts` collects
 * what the editor reports, and `saved` gives the drafts as they were sent.
 */
function openForTests(initialLayout: FrameLayout | null = null, answers = {}) {
  const kept: RemakeTemplate[] = []
  const { desktop, calls } = createDesktopDouble({
    remakeTemplatesList: () => [...kept],
    remakeTemplateSave: (draft: RemakeTemplateDraft) => {
      // A new draft is numbered by the length of the list: the first becomes utpl_0, the next
      // utpl_1.
      const template = { ...draft, id: draft.id ?? `utpl_${kept.length}`, skins: draft.skins ?? [] }
      kept.push(template)
      return template
    },
    // Deleting is refused unless a test passes its own answer.
    remakeTemplateDelete: () => false,
    ...answers,
  })
  const layouts: FrameLayout[] = []
  const editor = openFrameEditor({
    bridge: desktop,
    texts: { top: '밤 시장', sub: '첫 줄' },
    initialLayout,
    onLayoutChange: (layout) => layouts.push(layout),
  })
  const saved = () => calls.flatMap(([name, draft]) => (name === 'remakeTemplateSave' ? [draft] : []))
  return { editor, layouts, kept, saved, layout: () => frameLayoutOf(editor.store.get()) }
}

/**
 * Looks among the built-in and the loaded templates, so a saved one is found only after the editor
 * has read the list again.
 */
const templateOf = ({ store }: FrameEditor, id: string) => {
  const template = offeredTemplates(store.get().stored).find((one) => one.id === id)
  if (!template) throw new Error(`no template ${id}`)
  return template
}
const element = ({ store }: FrameEditor, id: string) => store.get().elements.find((one) => one.id === id)

test('a frame begins with the script’s own words, measured for the finished short', () => {
  const { layout } = openForTests()
  expect(layout()).toEqual({ stage_w: 360, stage_h: 640, elements: expect.anything() })
  // Sizes are those of the finished frame, three times the stage: 20 becomes 60, 22 becomes 66 and
  // 16 becomes 48. The logo has no font size.
  expect(layout().elements.map(({ id, text, font_size }) => [id, text, font_size])).toEqual([
    ['top', '밤 시장', 60],
    ['sub', '첫 줄', 66],
    ['logo', '', undefined],
    ['channel', '@채널이름', 48],
  ])
  const stored = { ...layout(), skin: 'data:skin' }
  // A stored layout comes back unchanged, skin included; the script's words are not put into it.
  expect(openForTests(stored).layout()).toEqual(stored)
})

test('a template changes places and looks; words and the logo’s picture stay', async () => {
  const { editor, saved } = openForTests()
  changeElement(editor, 'top', (top) => ({ ...top, text: '직접 쓴 문구' }))
  setLogo(editor, 'data:logo')
  applyFrameTemplate(editor, templateOf(editor, 'builtin-border'))
  expect(element(editor, 'top')).toMatchObject({ text: '직접 쓴 문구', x: 22, y: 37, w: 316, outline_width: 4.5 })
  expect(element(editor, 'logo')).toMatchObject({ src: 'data:logo', x: 26, y: 30, w: 50 })

  // A name of blanks alone is trimmed to nothing and replaced by the default name.
  await createTemplate(editor, '  ', [])
  // The captured layout equals that of the template just applied, so applying and capturing undo
  // each other, and neither the user's words nor the logo's picture gets into the draft.
  const { layout } = templateOf(editor, 'builtin-border')
  expect(saved()).toEqual([{ name: '새 템플릿', skins: [], layout }])
  // What was saved dresses another short in the same way.
  const before = editor.store.get().elements
  applyFrameTemplate(editor, templateOf(editor, 'utpl_0'))
  expect(editor.store.get().elements).toEqual(before)
})

test('the short gets the skin that was chosen last, however late an earlier one is read', async () => {
  const { editor, layout } = openForTests()
  const [window, band] = ['builtin-window', 'builtin-band'].map((id) => templateOf(editor, id))
  if (!window?.skins[0] || !band?.skins[0]) throw new Error('no skins')
  applyFrameTemplate(editor, window)
  // The read was registered while the template was applied; calling the entry lets it finish.
  reads.get(window.skins[0])?.()
  await editor.skins.reading
  expect(layout().skin).toBe(dataUrl(window.skins[0]))

  // The same template again starts a new read, which now hangs until its entry is called.
  applyFrameTemplate(editor, window)
  // Held here because the next choice puts its own promise into `reading`.
  const earlier = editor.skins.reading
  applyFrameTemplate(editor, band)
  // Between the choice and the end of its read the layout has no skin at all, not the one from
  // before.
  expect(layout()).not.toHaveProperty('skin')
  reads.get(band.skins[0])?.()
  await editor.skins.reading
  // The older picture arrives last. Its choice is stale by then, so the band stays.
  reads.get(window.skins[0])?.()
  await earlier
  expect(layout().skin).toBe(dataUrl(band.skins[0]))
})

test('a template that could not be deleted stays chosen; a deleted one takes its skin along', async () => {
  const remakeTemplateDelete = vi.fn(() => false)
  const { editor, kept, layout } = openForTests(null, { remakeTemplateDelete })
  await createTemplate(editor, '내 것', ['data:image/png;base64,AA'])
  // createTemplate doesn't wait for the skin it chooses, so the read is awaited separately.
  await editor.skins.reading
  const own = templateOf(editor, 'utpl_0')
  // An answer of false counts as a failure, and the choice and the skin are left alone.
  expect(await deleteTemplate(editor, own)).toBe(false)
  expect(editor.store.get()).toMatchObject({ templateId: 'utpl_0', shownSkin: own.skins[0] })
  expect(layout()).toHaveProperty('skin')

  // Without an id in the draft the copy becomes a template of its own, utpl_1, and is the chosen
  // one afterwards.
  expect(await duplicateTemplate(editor, own)).toBe(true)
  expect(kept[1]).toMatchObject({ name: '내 것 사본', skins: [expect.stringContaining('data:')] })
  expect(editor.store.get().templateId).toBe('utpl_1')

  // Removes everything after the first template, here the copy alone, and says whether anything
  // went.
  remakeTemplateDelete.mockImplementation(() => kept.splice(1).length > 0)
  expect(await deleteTemplate(editor, templateOf(editor, 'utpl_1'))).toBe(true)
  expect(editor.store.get()).toMatchObject({ templateId: null, shownSkin: null, stored: [{ id: 'utpl_0' }] })
  expect(layout()).not.toHaveProperty('skin')
})

test('a changed script changes the words that came from it, and no others', () => {
  const { editor, layouts } = openForTests()
  followScript(editor, { top: '밤 시장', sub: '첫 줄' })
  // The same words again are no change, so no layout is reported.
  expect(layouts).toEqual([])
  changeElement(editor, 'top', (top) => ({ ...top, text: '직접 쓴 문구' }))
  followScript(editor, { top: '새 제목', sub: '새 첫 줄' })
  // The title was written by hand and no longer equals the old script's, so it stays; the subtitle
  // still did and follows.
  expect(
    layouts
      .at(-1)
      ?.elements.slice(0, 2)
      .map(({ text }) => text),
  ).toEqual(['직접 쓴 문구', '새 첫 줄'])
})

test('nothing leaves the stage, and the logo stays a square', () => {
  // The box is centred at 180, 98. Moved by -500 and 900, the centre is held at 50 and 625, half
  // of the shown 100 by 30 away from the edges. The wider box may therefore begin left of the
  // stage, at -108.
  const text: FrameElement = { id: 'top', kind: 'text', text: '', x: 22, y: 70, w: 316, h: 56, rotate: 0 }
  // As wide as it shows, not as its box.
  expect(moveElement(text, -500, 900, { w: 100, h: 30 })).toMatchObject({ x: 50 - 158, y: 625 - 28 })
  const logo: FrameElement = { id: 'logo', kind: 'logo', text: '', x: 290, y: 20, w: 60, h: 60, rotate: 0 }
  // The logo is held by its own box: 360 - 60 leaves 300 as the largest x, and y stops at 0.
  expect(moveElement(logo, 99, -99, { w: 0, h: 0 })).toMatchObject({ x: 300, y: 0 })
  // From the fixed corner at 290, 20 the drag makes a side of 100. That would reach 390, so x goes
  // back to 260.
  expect(resizeLogo(logo, 'se', { x: 390, y: 120 })).toMatchObject({ x: 260, y: 20, w: 100, h: 100 })
  // Here the lower right corner at 350, 80 is fixed, which gives a side of 80 and needs no shift.
  expect(resizeLogo(logo, 'nw', { x: 270, y: 0 })).toMatchObject({ x: 270, y: 0, w: 80, h: 80 })
})

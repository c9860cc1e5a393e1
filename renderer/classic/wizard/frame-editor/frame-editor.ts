/*
 * Keeps the decoration of one remade short in a store: its elements, the chosen template, the skin
 * and the user's own templates. Changes to elements or to the skin that is exported are passed on
 * as a layout through onLayoutChange; selecting an element or loading templates is not. A skin is
 * shown by its address at once but reaches the layout only after it has been read as a data URL,
 * and a newer choice makes an older read worthless. Changes to stored templates go over the bridge
 * first, then the list is loaded again, and only then is the choice adjusted.
 */
import {
  builtinFrameTemplates,
  type FrameTemplate,
  frameStage,
  readTemplateLayout,
} from '../../../../common/production/frame-templates.ts'
import type { FrameElement, FrameLayout } from '../../../../common/production/remake-export.ts'
import type { RemakeTemplate } from '../../../../common/production/remake-template.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { elementsFromTemplate, type FrameTexts } from '../../../script-workspace/export-stage/default-decoration.ts'
import { frameSkinUrl, imageUrlToDataUrl } from '../../../script-workspace/export-stage/frame-skins.ts'
import { captureTemplateLayout, defaultElements, shownTexts } from './frame-elements.ts'

/** What the remade short itself says, in its title and in its first subtitle. */
export type ScriptTexts = Pick<FrameTexts, 'top' | 'sub'>

/**
 * Only `elements` and `exportSkin` make up the layout of the short; the other fields serve the
 * editor's screen.
 */
export interface FrameEditorRecord {
  readonly elements: readonly FrameElement[]
  /** Id of an element. */
  readonly selected: string | null
  /**
   * The template that was applied or saved last. It stays when elements are changed by hand
   * afterwards, so it doesn't prove that the frame still looks like it.
   */
  readonly templateId: string | null
  readonly skinIndex: number
  /** Address of the picture on the stage. */
  readonly shownSkin: string | null
  /** The picture on the stage as it goes into the short; null until it has been read. */
  readonly exportSkin: string | null
  /** The user's own templates. */
  readonly stored: readonly EditorTemplate[]
}

/**
 * For both kinds `skins` holds addresses that can be shown as they are.
 */
export type EditorTemplate = FrameTemplate & { readonly builtin: boolean }

type TemplateDesktop = Pick<Desktop, 'remakeTemplatesList' | 'remakeTemplateSave' | 'remakeTemplateDelete'>

/** The frame of one remake while it is decorated. It outlives the screen. */
export interface FrameEditor {
  readonly store: Store<FrameEditorRecord>
  readonly bridge: TemplateDesktop
  /**
   * `choices` numbers the skin choices so that a late read can be recognised. `reading` belongs to
   * the latest read and is fulfilled even when that read fails, so an export may simply await it.
   */
  readonly skins: { readonly choices: Generation; reading: Promise<void> }
  /**
   * The script's words as last followed. followScript compares with them to tell its own texts
   * from the user's, so they must change together with the elements.
   */
  texts: ScriptTexts
}

interface FrameEditorParts {
  readonly bridge: TemplateDesktop
  readonly texts: ScriptTexts
  readonly initialLayout: FrameLayout | null
  /** Told of each change that the finished short will show. */
  readonly onLayoutChange: (layout: FrameLayout) => void
}

export function openFrameEditor({ bridge, texts, initialLayout, onLayoutChange }: FrameEditorParts): FrameEditor {
  // No layout and a layout without elements both lead to the default elements; a skin stored with
  // an empty list is still kept.
  const { elements = [], skin = null } = initialLayout ?? {}
  const store = createStore<FrameEditorRecord>({
    elements: elements.length > 0 ? elements : defaultElements(shownTexts(texts)),
    selected: null,
    templateId: null,
    skinIndex: 0,
    shownSkin: skin,
    exportSkin: skin,
    stored: [],
  })
  // Compared by identity, so an update must put in a new list for changed elements and keep the
  // old one for unchanged ones. Opening reports nothing, because the first record is the starting
  // point.
  let told = store.get()
  store.subscribe(() => {
    const now = store.get()
    const isSame = now.elements === told.elements && now.exportSkin === told.exportSkin
    // Set before the callback, so that a change made from within it is compared with the newest
    // record.
    told = now
    if (!isSame) onLayoutChange(frameLayoutOf(now))
  })
  const editor = { store, bridge, texts, skins: { choices: new Generation(), reading: Promise.resolve() } }
  // Not waited for: the editor can be used with the built-in templates while the user's own are
  // loading.
  void loadTemplates(editor)
  return editor
}

/**
 * Without a skin the key is left out altogether, not set to null.
 */
export const frameLayoutOf = ({ elements, exportSkin }: FrameEditorRecord): FrameLayout => ({
  stage_w: frameStage.width,
  stage_h: frameStage.height,
  ...(exportSkin !== null && { skin: exportSkin }),
  elements,
})

/** The script has changed: texts that were taken from it follow, those that the user wrote here stay. */
export function followScript(editor: FrameEditor, texts: ScriptTexts): void {
  // Both sides go through shownTexts, so a placeholder counts as script text too. If the subtitle
  // was empty and now is ‘첫 줄’, an element that shows ‘자막 예시’ takes the new words.
  const [before, now] = [shownTexts(editor.texts), shownTexts(texts)]
  editor.texts = texts
  const follow = (element: FrameElement): FrameElement => {
    const { id } = element
    if ((id !== 'top' && id !== 'sub') || element.text !== before[id] || before[id] === now[id]) return element
    return { ...element, text: now[id] }
  }
  // If no element changed, the same record goes back, and so no layout is reported. Merely opening
  // a finished remake relies on this to leave it unwritten.
  editor.store.update((record) => {
    const elements = record.elements.map(follow)
    return elements.every((element, at) => element === record.elements[at]) ? record : { ...record, elements }
  })
}

export const select = ({ store }: FrameEditor, selected: string | null): void => patchStore(store, { selected })

/**
 * The list is new even if no id matches or `change` returns the same element, so each call is
 * reported as a change of the layout.
 */
export function changeElement({ store }: FrameEditor, id: string, change: (element: FrameElement) => FrameElement) {
  const { elements } = store.get()
  patchStore(store, { elements: elements.map((element) => (element.id === id ? change(element) : element)) })
}

/**
 * Null removes the key `src` from the element instead of leaving it there without a value.
 */
export const setLogo = (editor: FrameEditor, src: string | null): void =>
  changeElement(editor, 'logo', ({ src: _, ...logo }) => (src === null ? logo : { ...logo, src }))

const builtins: readonly EditorTemplate[] = builtinFrameTemplates.map((template) => ({
  ...template,
  skins: template.skins.map(frameSkinUrl),
  builtin: true,
}))

const readStored = ({ id, name, skins, layout }: RemakeTemplate): EditorTemplate => ({
  id,
  name,
  skins,
  builtin: false,
  layout: readTemplateLayout(layout),
})

/**
 * Built-in templates come first, the user's own after them in the order in which they were loaded.
 */
export const offeredTemplates = (stored: FrameEditorRecord['stored']): readonly EditorTemplate[] => [
  ...builtins,
  ...stored,
]

/** Dresses the short in the template. What the user wrote and the logo's picture stay. */
export function applyFrameTemplate(editor: FrameEditor, template: EditorTemplate): void {
  const { store, texts } = editor
  const current = new Map(store.get().elements.map((element) => [element.id, element]))
  const usual = shownTexts(texts)
  // What the element says now wins, even an empty text; the script's words or the placeholder are
  // used only if the element is missing.
  const textOf = (id: keyof FrameTexts) => current.get(id)?.text ?? usual[id]
  const src = current.get('logo')?.src
  const elements = elementsFromTemplate(template, {
    top: textOf('top'),
    sub: textOf('sub'),
    channel: textOf('channel'),
  })
  patchStore(store, {
    templateId: template.id,
    selected: null,
    elements: elements.map((element) => (element.id === 'logo' && src ? { ...element, src } : element)),
  })
  // Called for a template without skins as well, since that is what takes the former skin away.
  chooseSkin(editor, template.skins, 0)
}

/** The stage shows the picture at once; the short gets the one that was chosen last, and none that was shown before. */
export function chooseSkin({ store, skins }: FrameEditor, offered: readonly string[], skinIndex: number): void {
  // An index outside the list, or an empty list, means no skin.
  const shownSkin = offered[skinIndex] ?? null
  // Begun before the return below: choosing no skin must also make a running read stale, or its
  // picture would still get into the short.
  const choice = skins.choices.begin()
  patchStore(store, { skinIndex, shownSkin, exportSkin: null })
  if (shownSkin === null) return
  // The failure is handled here, so `reading` doesn't reject. The picture then stays on the stage
  // while `exportSkin` remains null.
  skins.reading = imageUrlToDataUrl(shownSkin).then(
    (exportSkin) => {
      if (!skins.choices.isStale(choice)) patchStore(store, { exportSkin })
    },
    (failure) => console.warn('A frame skin could not be read:', failure),
  )
}

/**
 * Deals with its own failure. A template that was saved therefore still counts as saved when only
 * the loading of the list afterwards fails.
 */
async function loadTemplates({ store, bridge }: FrameEditor): Promise<void> {
  try {
    patchStore(store, { stored: (await bridge.remakeTemplatesList()).map(readStored) })
  } catch (failure) {
    // The built-in ones are there all the same.
    showToast({ kind: 'error', text: `내 템플릿을 불러오지 못했어요 — ${failureSentence(failure)}` })
  }
}

const notSaved = '템플릿을 저장하지 못했어요. 다시 시도해 주세요.'
const notDeleted = '템플릿을 삭제하지 못했어요. 다시 시도해 주세요.'

/** Tells whether it worked. What doesn't leaves everything as it is. */
async function keep(text: string, action: () => Promise<unknown>): Promise<boolean> {
  // The actions below throw or reject to say that they failed; this turns that into a toast and
  // false, so callers need no catch of their own.
  try {
    await action()
    return true
  } catch (failure) {
    console.warn('A frame template could not be changed:', failure)
    showToast({ kind: 'error', text })
    return false
  }
}

/** The template takes the present arrangement; its skins stay. */
export const saveArrangement = (editor: FrameEditor, { id, name }: EditorTemplate): Promise<boolean> =>
  keep(notSaved, async () => {
    // The id makes this a change of the existing template; the two functions below send none and
    // get a new one back.
    await editor.bridge.remakeTemplateSave({ id, name, layout: captureTemplateLayout(editor.store.get().elements) })
    await loadTemplates(editor)
  })

export const duplicateTemplate = (editor: FrameEditor, { name, skins }: EditorTemplate): Promise<boolean> =>
  keep(notSaved, async () => {
    // Taken before the first await, so the copy has the arrangement of the moment of the press. It
    // is the one on the stage, not the one stored in the template that is copied.
    const layout = captureTemplateLayout(editor.store.get().elements)
    // Built-in skins are mere addresses, so the pictures themselves are read and saved with the
    // copy. If one of them can't be read, nothing is saved.
    const pictures = await Promise.all(skins.map(imageUrlToDataUrl))
    const { id } = await editor.bridge.remakeTemplateSave({ name: `${name} 사본`, layout, skins: pictures })
    await loadTemplates(editor)
    // Set after the list was loaded, so that the new id can already be found there.
    patchStore(editor.store, { templateId: id })
  })

export const createTemplate = (editor: FrameEditor, name: string, skins: readonly string[]): Promise<boolean> =>
  keep(notSaved, async () => {
    const layout = captureTemplateLayout(editor.store.get().elements)
    const { templateId: before } = editor.store.get()
    const saved = await editor.bridge.remakeTemplateSave({ name: name.trim() || '새 템플릿', layout, skins })
    await loadTemplates(editor)
    // The user may have dressed the short otherwise meanwhile.
    if (editor.store.get().templateId !== before) return
    // The elements stay as they are, since the template was captured from them. Its first skin is
    // chosen if it has any; otherwise the one on the stage remains.
    patchStore(editor.store, { templateId: saved.id, skinIndex: 0 })
    if (saved.skins.length > 0) chooseSkin(editor, saved.skins, 0)
  })

export const deleteTemplate = (editor: FrameEditor, { id }: EditorTemplate): Promise<boolean> =>
  keep(notDeleted, async () => {
    // The bridge can refuse with false instead of an error; throwing takes both down the same path
    // in `keep`.
    if (!(await editor.bridge.remakeTemplateDelete(id))) throw new Error('the template is still there')
    await loadTemplates(editor)
    // If another template is chosen by now, its id and skin must not be touched.
    if (editor.store.get().templateId !== id) return
    patchStore(editor.store, { templateId: null })
    // An empty list clears the skin from the stage and from the short; the elements keep their
    // places and looks.
    chooseSkin(editor, [], 0)
  })

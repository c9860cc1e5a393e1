/*
 * Puts the thumbnail editor on the page and ties it to React: useEditor finds or makes the
 * ThumbEditor, and its effects pass on new input, fetch frames, decode sticker pictures and hand
 * the editor to keepThumbnail. The components hold little state of their own; they read the
 * editor's stores through useStore and change them through the imported actions. One canvas ref is
 * shared by the drawing surface, the focus handling and the export, which draws the scene on that
 * canvas once more before reading it.
 */
import './font-files.css'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { patchStore } from '../../common/store.ts'
import { Button } from '../kit/button.tsx'
import { useConfirm } from '../kit/dialogs/confirm.tsx'
import { pageTimers } from '../kit/page-timers.ts'
import { SaveMark } from '../kit/saving/unsaved-work.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'
import { useStore } from '../kit/use-store.ts'
import { ThumbCanvas } from './canvas/thumb-canvas.tsx'
import { createThumbEditor, isLocked, select, type ThumbEditor, type ThumbnailInput } from './editor/editor.ts'
import { sceneOf } from './editor/editor-scene.ts'
import {
  addFrame,
  decodePicture,
  extractFrames,
  followBackground,
  forgetPicture,
  isTouched,
  startOver,
  step,
} from './editor/frame-actions.ts'
import { placeElement, toggleHidden, toggleLocked } from './editor/layer-actions.ts'
import { editorAtWork, keepThumbnail } from './editor/thumb-work.ts'
import { FrameStrip } from './panels/frame-strip.tsx'
import { LayerPanel } from './panels/layer-panel.tsx'
import { layerRows } from './panels/layer-rows.ts'
import { LogoPanel } from './panels/logo-panel.tsx'
import { platformModifier } from './panels/shortcut-table.ts'
import { ShortcutsDialog } from './panels/shortcuts-dialog.tsx'
import { StickerCards } from './panels/sticker-cards.tsx'
import { ProposedTexts, TextRows } from './panels/text-rows.tsx'
import { renderThumb } from './scene/compositor.ts'
import { loadThumbFonts } from './scene/fonts.ts'
import { renderRingPng } from './scene/rings.ts'
import { TextMeasure } from './scene/text-layout.ts'
import styles from './thumbnail-editor.module.css'

/**
 * Composes the thumbnail of a finished video and saves it into the video's folder. What was done is kept with the project,
 * as long as there is an open token for it.
 *
 *     document/  what the user has made of the thumbnail, and how that is undone
 *     editor/    one editor at work: the document with its scenes and pictures, and what the user sets off
 *     scene/     how a document is drawn, without any editor
 *     canvas/    pointer and keys on the drawn scene
 *     panels/    texts, pictures, logo and layers beside it
 *     saving/    the document as the project stores it
 */
export default function ThumbnailEditor(input: ThumbnailInput) {
  // Another folder or open token changes the key, so React drops the whole Editor and mounts a
  // fresh one. useEditor relies on that, as it picks its editor just once.
  return <Editor key={`${input.dir} ${input.openToken}`} {...input} />
}

async function decodeImage(dataUrl: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = dataUrl
  await image.decode()
  return image
}

function useEditor(input: ThumbnailInput): ThumbEditor {
  const desktop = useDesktop()
  // An editor still at work for this input is taken up again with its state. The initializer runs
  // at mount only, so later input reaches the editor through the effects below.
  const [editor] = useState(() => {
    const atWork = editorAtWork(input)
    if (atWork) return atWork
    const context = document.createElement('canvas').getContext('2d')
    if (!context) throw new Error('이 컴퓨터에서는 그림을 그릴 수 없어요.')
    return createThumbEditor(input, {
      desktop,
      timers: pageTimers,
      measure: new TextMeasure(context),
      decode: decodeImage,
      ringImage: (ring) => renderRingPng(ring),
    })
  })
  const { texts, logoPath, logoWidth } = input
  // Compared as a string, so a new object with the same texts doesn't set off the effect.
  const proposals = JSON.stringify(texts)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts count by what they say
  useLayoutEffect(() => {
    // The input is patched before followBackground runs and, this being a layout effect, before
    // extractFrames is called below for a new logo.
    patchStore(editor.input, { texts, logoPath, logoWidth })
    followBackground(editor)
  }, [editor, proposals, logoPath, logoWidth])
  // biome-ignore lint/correctness/useExhaustiveDependencies: another logo comes with the scenes
  useEffect(() => {
    let isStale = false
    // The running extraction can ask whether it has been overtaken: the cleanup sets isStale when
    // the logo changes or the editor leaves the page.
    void extractFrames(editor, () => isStale)
    return () => {
      isStale = true
    }
  }, [editor, logoPath])
  useEffect(() => keepThumbnail(editor), [editor])
  useEffect(() => decodePictures(editor), [editor])
  return editor
}

/** Keeps the pictures of all stickers ready to be drawn, and forgets those of stickers that are gone. */
function decodePictures(editor: ThumbEditor): () => void {
  // Holds the data URL last asked for, by sticker id. It is noted before decoding starts and stays
  // whatever comes of it, so a picture is asked for once however often the view changes.
  const asked = new Map<string, string>()
  const follow = () => {
    const { stickers } = editor.view.get().edit
    for (const { id, dataUrl } of stickers) {
      if (!dataUrl || asked.get(id) === dataUrl) continue
      asked.set(id, dataUrl)
      void decodePicture(editor, id, dataUrl)
    }
    for (const id of [...asked.keys()]) {
      if (stickers.some((sticker) => sticker.id === id)) continue
      // Without this, a sticker that an undo brings back would count as asked for, and its
      // forgotten picture would not be decoded again.
      asked.delete(id)
      forgetPicture(editor, id)
    }
  }
  follow()
  return editor.view.subscribe(follow)
}

const dialogs = 'dialog, [role="dialog"]'

const fields = 'input, textarea, [contenteditable="true"]'

/**
 * Whoever comes back with a capture has hardly anything of the editor in focus. Dialogs elsewhere keep theirs, and fields
 * their texts: a spreadsheet copies what it holds as a picture too.
 */
function usePastedPictures(editor: ThumbEditor, area: { readonly current: HTMLElement | null }): void {
  useEffect(() => {
    const paste = (event: ClipboardEvent) => {
      const { target, clipboardData } = event
      // An editor inside something hidden has no client rects, though it is still mounted and its
      // listener still on the window.
      const shows = area.current !== null && area.current.getClientRects().length > 0
      const hasImage = [...(clipboardData?.items ?? [])].some(
        ({ kind, type }) => kind === 'file' && type.startsWith('image/'),
      )
      if (!shows || !hasImage || event.defaultPrevented || isLocked(editor.view.get())) return
      const place = target instanceof Element ? target : null
      const hasText = clipboardData?.getData('text/plain') !== ''
      const isElsewhere = !area.current?.contains(place)
      // A field gets the paste itself when there is text too; a picture alone becomes a frame even
      // there. Outside the editor a dialog holds it back as well, while a paste onto the bare page
      // counts.
      if ((hasText && place?.closest(fields)) || (isElsewhere && place?.closest(dialogs))) return
      event.preventDefault()
      void addFrame(editor, 'paste')
    }
    window.addEventListener('paste', paste)
    return () => window.removeEventListener('paste', paste)
  }, [editor, area])
}

/**
 * Gives the modifier key's name for button titles such as the one ending in +Z, not a yes or no.
 */
const isMac = () => platformModifier(navigator.platform)

function Editor(input: ThumbnailInput) {
  const editor = useEditor(input)
  const canvas = useRef<HTMLCanvasElement>(null)
  const [showsShortcuts, setShowsShortcuts] = useState(false)
  const [mod] = useState(isMac)
  const locked = useStore(editor.view, isLocked)
  const area = useRef<HTMLDivElement>(null)
  usePastedPictures(editor, area)
  /** Its keys move, remove and bring back what was chosen elsewhere. */
  const focusCanvas = () => canvas.current?.parentElement?.focus({ preventScroll: true })
  // While locked, inert keeps pointer and focus out of everything inside. A paste arrives at the
  // window instead, which is why usePastedPictures checks the lock itself.
  return (
    <div ref={area} className={styles.editor} inert={locked} aria-busy={locked}>
      <div className={styles.stage}>
        <ThumbCanvas editor={editor} canvas={canvas} mod={mod} onShortcuts={() => setShowsShortcuts(true)} />
        <Toolbar editor={editor} mod={mod} onShortcuts={() => setShowsShortcuts(true)} />
        <ExportRow editor={editor} canvas={canvas} />
        <FrameStrip editor={editor} mod={mod} />
        <Layers editor={editor} onSelected={focusCanvas} />
      </div>
      <div className={styles.panels}>
        <div className={styles.texts}>
          <ProposedTexts editor={editor} />
          <TextRows editor={editor} mod={mod} onRemoved={focusCanvas} />
        </div>
        <StickerCards editor={editor} onRemoved={focusCanvas} onMode={() => canvas.current?.parentElement?.focus()} />
        <LogoPanel editor={editor} />
      </div>
      {showsShortcuts && <ShortcutsDialog mod={mod} onClose={() => setShowsShortcuts(false)} />}
    </div>
  )
}

interface LayersProps {
  readonly editor: ThumbEditor
  readonly onSelected: () => void
}

function Layers({ editor, onSelected }: LayersProps) {
  const selected = useStore(editor.view, (view) => view.selection)
  // The results of these two calls aren't used: layerRows is handed the editor itself, and the
  // calls are what renders the rows again when the edit or a picture changes.
  useStore(editor.view, (view) => view.edit)
  useStore(editor.pictures)
  return (
    <LayerPanel
      rows={layerRows(editor)}
      selected={selected}
      onSelect={(id) => {
        select(editor, id)
        onSelected()
      }}
      onHover={(hover) => patchStore(editor.pointer, { hover })}
      onToggleHidden={(id) => toggleHidden(editor, id)}
      onToggleLocked={(id) => toggleLocked(editor, id)}
      onPlace={(id, place) => placeElement(editor, id, place)}
    />
  )
}

interface ToolbarProps {
  readonly editor: ThumbEditor
  readonly mod: string
  readonly onShortcuts: () => void
}

function Toolbar({ editor, mod, onShortcuts }: ToolbarProps) {
  // What isTouched says below is only as fresh as the last render, and following the whole view
  // renders at each of its changes.
  const { undo, redo, saveState } = useStore(editor.view)
  const confirm = useConfirm()
  const begin = async () => {
    const title = '썸네일을 건드리기 전 모습으로 전부 되돌릴까요?'
    const description = '얹은 사진과 문구, 되돌리기 기록까지 사라져요. 되돌릴 수 없어요.'
    // Only a yes starts over, as this takes the undo history with it.
    if (await confirm({ title, description, confirmLabel: '초기화' })) startOver(editor)
  }
  return (
    <div className={styles.tools}>
      <Button
        look="panel"
        disabled={undo.length === 0}
        title={`되돌리기 (${mod}+Z)`}
        onClick={() => step(editor, 'undo')}
      >
        ↶ 되돌리기
      </Button>
      <Button
        look="panel"
        disabled={redo.length === 0}
        title={`다시 하기 (${mod}+Shift+Z)`}
        onClick={() => step(editor, 'redo')}
      >
        ↷ 다시 하기
      </Button>
      <Button
        look="panel"
        disabled={!isTouched(editor)}
        title="썸네일을 건드리기 전 모습으로 전부 돌아가요 — 얹은 사진·자르기·흐림·문구·색·자리, 되돌리기 기록까지 (되돌릴 수 없어요)"
        onClick={() => void begin()}
      >
        ⟲ 초기화
      </Button>
      <Button look="panel" title="단축키 보기 (?)" onClick={onShortcuts}>
        ⌨ 단축키
      </Button>
      <SaveMark state={saveState} />
    </div>
  )
}

interface ExportRowProps {
  readonly editor: ThumbEditor
  readonly canvas: { readonly current: HTMLCanvasElement | null }
}

function ExportRow({ editor, canvas }: ExportRowProps) {
  const { mode, exportPath, exportError } = useStore(editor.view)
  const dir = useStore(editor.input, (input) => input.dir)
  const [isSaving, setSaving] = useState(false)
  const save = async () => {
    if (dir === null || !canvas.current) return
    setSaving(true)
    try {
      // exportThumbnail turns its own failures into exportError, so one patch covers both outcomes
      // and replaces the result of the export before.
      patchStore(editor.view, await exportThumbnail(editor, canvas.current, dir))
    } finally {
      setSaving(false)
    }
  }
  // This is the word for the open mode, or null when none is open; spreading null below then adds
  // no title.
  const open = mode && (mode.kind === 'crop' ? '자르기를' : '흐림을')
  return (
    <div className={styles.export}>
      <Button
        look="main"
        disabled={dir === null || mode !== null || isSaving}
        {...(open && { title: `${open} 끝내면(Enter) 저장할 수 있어요` })}
        onClick={() => void save()}
      >
        PNG로 저장 (1280×720)
      </Button>
      {exportError && (
        <p className={styles.error} role="alert">
          {exportError}
        </p>
      )}
      {exportPath && (
        <p role="status">
          {`✓ 저장했어요 — ${exportPath.split(/[\\/]/).at(-1)} (작업 폴더)`}
          <Button look="tiny" onClick={() => void editor.desktop.shellShowItemInFolder(exportPath)}>
            📂 폴더 열기
          </Button>
        </p>
      )}
    </div>
  )
}

/** The picture as it is with its own fonts. Every export is a new file. */
async function exportThumbnail(editor: ThumbEditor, canvas: HTMLCanvasElement, dir: string) {
  try {
    // Held on to before the first await, to be compared by identity once the file is written.
    const { edit } = editor.view.get()
    const scene = sceneOf(editor)
    await loadThumbFonts([scene.top, scene.bottom, ...scene.extra], document.fonts)
    // Widths measured before the fonts arrived belong to a fallback font and would place the texts
    // wrongly.
    editor.measure.forget()
    const context = canvas.getContext('2d')
    // The scene is taken again, as the edit may have changed while the fonts were loading.
    if (context) renderThumb(context, editor.measure, sceneOf(editor))
    // The arguments are evaluated before the call, so the canvas is read in the same turn in which
    // it was drawn, and no other drawing comes between.
    const path = await editor.desktop.longformSaveThumbnail({ dir, dataUrl: canvas.toDataURL('image/png') })
    // What was changed meanwhile is not in the file.
    return { exportPath: editor.view.get().edit === edit ? path : null, exportError: null }
  } catch (error) {
    // Both fields are set on either way out: a failure clears the old path, a success the old
    // error.
    return { exportPath: null, exportError: failureSentence(error, 'computer', '저장하지 못했어요.') }
  }
}

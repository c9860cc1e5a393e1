import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ThumbnailSaveRefusal } from '../../../common/projects/thumbnail-state.ts'
import { patchStore } from '../../../common/store.ts'
import { accountScope, onAccountDeparture, registerAccountReset } from '../../kit/account/account-resets.ts'
import { onLastMoment } from '../../kit/saving/last-moments.ts'
import { type SaveOutcome, Saver } from '../../kit/saving/saver.ts'
import { noteSaved, noteUnsaved, unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { putThumbPicture } from '../saving/thumb-assets.ts'
import type { ThumbEditor, ThumbnailInput } from './editor.ts'
import { isTouched } from './frame-actions.ts'
import { endMode } from './picture-modes.ts'
import { comparableState, loadMessages, readThumbnail, stateOf, unsentThumbnail } from './saved-thumb.ts'

/** The thumbnail goes back into its project with every change, also when nobody looks at its editor any more. */

const withoutProjectText =
  '이 영상에는 프로젝트가 없어 썸네일 편집이 저장되지 않아요 — 앱을 끄기 전에 PNG로 저장해 두세요.'
const notSavedText = '썸네일 편집 상태를 더 저장하지 못해요 — 지금 화면은 그대로 쓸 수 있어요.'

const works = new WeakMap<ThumbEditor, ThumbWork>()
/** Editors that were left with something still to do for their project, by what they were opened with. */
const leftAtWork = new Map<string, ThumbEditor>()
registerAccountReset('thumbnails', () => leftAtWork.clear())

const placeOf = ({ dir, openToken }: Pick<ThumbnailInput, 'dir' | 'openToken'>) => `${dir} ${openToken}`

/** Whoever comes back while a cut-out is under way, or before the disk has taken the last change, goes on where they were. */
export const editorAtWork = (input: ThumbnailInput): ThumbEditor | null => leftAtWork.get(placeOf(input)) ?? null

/** Reads the saved thumbnail, and saves from then on. Returns the function to call when the editor is left. */
export function keepThumbnail(editor: ThumbEditor): () => void {
  const input = editor.input.get()
  if (input.openToken === null) {
    // No project takes it, so the window keeps it.
    patchStore(editor.view, { loadMessage: withoutProjectText })
    const account = accountScope()
    const endNotes = noteWithoutProject(editor, () => true)
    return () => {
      endNotes()
      if (account === accountScope()) leftAtWork.set(placeOf(input), editor)
    }
  }
  const work = works.get(editor) ?? new ThumbWork(editor, input.openToken)
  works.set(editor, work)
  leftAtWork.delete(placeOf(input))
  return work.show()
}

/** The window alone has what was made, and no picture file shows it. */
const isUnexported = (editor: ThumbEditor): boolean => editor.view.get().exportPath === null && isTouched(editor)

/** Has whoever signs out asked before a thumbnail is gone that no project takes. Returns the function that ends it. */
function noteWithoutProject(editor: ThumbEditor, hasNoProject: () => boolean): () => void {
  const account = accountScope()
  const key = `thumbnail without a project: ${placeOf(editor.input.get())}`
  return editor.view.subscribe(() => {
    const isLost = account === accountScope() && hasNoProject() && isUnexported(editor)
    if (isLost === unsavedWork.get().has(key)) return
    if (isLost) noteUnsaved(key, { what: '썸네일', isToldElsewhere: true, retry: () => {} })
    else noteSaved(key)
  })
}

/** Why the project has not got what the user has made, while nothing waits for it either. */
const noProjectReasons: ReadonlySet<unknown> = new Set(['failed', 'newer', 'too_large', 'bad_shape'])

interface ToKeep {
  readonly state: JsonRecord
  /** Files of pictures that the project has not taken yet. */
  readonly pictures: readonly string[]
}

/** Null where nothing more is said: the screen shows why, or the project was only opened to be looked at. */
const outcomes: Readonly<Record<ThumbnailSaveRefusal, SaveOutcome>> = {
  clearing: 'later',
  no_folder: 'later',
  backup_failed: 'later',
  too_large: 'never',
  bad_shape: 'never',
  bad_token: 'never',
  bad_kind: 'never',
  deleted: 'never',
  failed: null,
  newer: null,
  read_only: null,
}
/** Another state of the thumbnail may still be taken. */
const takesOthers = (reason: ThumbnailSaveRefusal): boolean => reason === 'too_large' || outcomes[reason] === 'later'

class ThumbWork {
  readonly #editor: ThumbEditor
  readonly #token: string
  readonly #account = accountScope()
  readonly #leaves: readonly (() => void)[]
  /** Pictures of the restored thumbnail that can't be found. */
  #lost: readonly string[] = []
  /** Until something is saved, what the editor makes by itself is no change. */
  #untouched: string | null
  /** There is none before the thumbnail is read. */
  #saver: Saver<ToKeep> | null = null
  #refusal: ThumbnailSaveRefusal | null = null
  #isShown = true
  #hasEnded = false
  /** What was said when the editor was left; anything else has yet to be read. */
  #read: string | null = null

  constructor(editor: ThumbEditor, token: string) {
    this.#editor = editor
    this.#token = token
    this.#untouched = comparableState(stateOf(editor, []))
    this.#leaves = [
      noteWithoutProject(editor, () => this.#hasNoProject),
      editor.view.subscribe(() => this.#viewChanged()),
      onLastMoment(() => this.#finish()),
      // Before the saver, which sends only what it finds.
      onAccountDeparture(() => this.#finish()),
    ]
    void this.#load()
  }

  /** Somebody looks at the editor. Returns the function to call when they leave it. */
  show(): () => void {
    this.#isShown = true
    return () => {
      this.#finish()
      this.#isShown = false
      this.#read = this.#editor.view.get().stickerError
      if (this.#account === accountScope()) leftAtWork.set(placeOf(this.#editor.input.get()), this.#editor)
      void this.#endOnceDone()
    }
  }

  get #hasNoProject(): boolean {
    const { loadState } = this.#editor.view.get()
    return [loadState, this.#refusal].some((reason) => noProjectReasons.has(reason))
  }

  async #load(): Promise<void> {
    const editor = this.#editor
    patchStore(editor.view, { loadState: 'loading' })
    const found = await readThumbnail(editor, this.#token, () => this.#hasEnded)
    if (!found) return
    if (found.lost) {
      this.#lost = found.lost
      this.#untouched = null
    }
    const saver = new Saver<ToKeep>({
      timers: editor.timers,
      what: '썸네일',
      delayMs: 300,
      stored: found.lost && !found.isUnsent ? { state: stateOf(editor, found.lost), pictures: [] } : null,
      unsentAs: () => unsentThumbnail(editor.input.get()),
      work: () => this.#toKeep(),
      send: (work) => this.#send(work),
    })
    saver.state.subscribe(() => patchStore(editor.view, { saveState: saver.state.get() }))
    this.#saver = saver
    patchStore(editor.view, { ...found.state, saveState: saver.state.get() })
    if (found.isUnsent) saver.changed()
  }

  #toKeep(): ToKeep | null {
    const { view, unkept } = this.#editor
    const { loadState } = view.get()
    if (loadState !== 'loaded' && loadState !== 'absent') return null
    if (this.#refusal && !takesOthers(this.#refusal)) return null
    const state = stateOf(this.#editor, this.#lost)
    if (unkept.size === 0 && this.#untouched === comparableState(state)) return null
    this.#untouched = null
    return { state, pictures: [...unkept.keys()] }
  }

  async #send({ state }: ToKeep): Promise<SaveOutcome> {
    const { desktop, view } = this.#editor
    const saving = desktop.projectsThumbStateSave({ t: this.#token, state })
    const arePicturesKept = this.#keepPictures()
    const answer = await saving
    const reason = answer.ok ? null : answer.reason
    this.#refusal = reason
    const outcome = reason && outcomes[reason]
    const { loadMessage } = view.get()
    const wasRefused = loadMessage === notSavedText
    if (reason === 'failed' || reason === 'newer') {
      patchStore(view, { loadState: reason, loadMessage: loadMessages[reason] ?? null })
    } else patchStore(view, { loadMessage: outcome === 'never' ? notSavedText : wasRefused ? null : loadMessage })
    if (!answer.ok) return outcome
    return !answer.willRetry && (await arePicturesKept) ? 'stored' : 'later'
  }

  /** Offers once more what the disk has refused. Tells whether none waits any longer. */
  async #keepPictures(): Promise<boolean> {
    const { desktop, unkept } = this.#editor
    const areDone = [...unkept].map(async ([path, onKept]) => {
      const rel = await putThumbPicture(desktop, this.#token, path)
      if (rel === 'later') return false
      // An editor that was left ends with the save that follows, not before it.
      if (rel !== null) onKept(rel)
      unkept.delete(path)
      return true
    })
    return (await Promise.all(areDone)).every(Boolean)
  }

  #viewChanged(): void {
    if (this.#isShown) this.#saver?.changed()
    else void this.#endOnceDone()
  }

  /** A picture that is still being cropped or softened stays as it looks now. */
  #finish(): void {
    endMode(this.#editor, true)
    void this.#saver?.save()
  }

  async #endOnceDone(): Promise<void> {
    const isKept = (await this.#saver?.save()) ?? true
    const { edit, stickerError } = this.#editor.view.get()
    const isAwaited = edit.stickers.some(({ busy }) => busy) || (stickerError !== null && stickerError !== this.#read)
    if (this.#isShown || this.#hasEnded || isAwaited || !isKept) return
    if (this.#hasNoProject && isUnexported(this.#editor)) return
    this.#hasEnded = true
    for (const leave of this.#leaves) leave()
    this.#saver?.drop()
    works.delete(this.#editor)
    const place = placeOf(this.#editor.input.get())
    if (leftAtWork.get(place) === this.#editor) leftAtWork.delete(place)
  }
}

import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ThumbnailLoad } from '../../../common/projects/thumbnail-state.ts'
import { patchStore } from '../../../common/store.ts'
import { accountScope, registerAccountReset } from '../../kit/account-resets.ts'
import { onLastMoment } from '../../kit/last-moments.ts'
import { noteSaved, noteUnsaved, unsavedWork } from '../../kit/unsaved-work.tsx'
import { layerElements } from '../document/layer-order.ts'
import { backgroundOf, baseStickerId, isPlainBackground, type ThumbEdit } from '../document/thumb-edit.ts'
import { projectPathOf } from '../saving/image-references.ts'
import { findPickedFrame, loadThumbAssets, type ThumbFrame } from '../saving/thumb-assets.ts'
import { type ThumbSaveOutcome, ThumbSaver } from '../saving/thumb-saver.ts'
import { type PickedFrame, parseThumbState, type RestoredSticker, serializeThumbState } from '../saving/thumb-state.ts'
import { stickerElementId, textElementId } from '../scene/scene.ts'
import type { EditorView, LoadState, ThumbEditor, ThumbnailInput } from './editor.ts'
import { proposalsOf } from './editor-scene.ts'
import { followBackground, isTouched } from './frame-actions.ts'
import { endMode } from './picture-modes.ts'

/** The thumbnail comes out of its project when the editor opens, and goes back with every change. */

const failedText =
  '저장된 썸네일 편집을 읽지 못했어요 — 이번엔 바꾼 것을 저장하지 않아요. 앱을 껐다 켠 뒤 다시 열어 주세요.'
const newerText = '더 새 버전의 앱에서 손본 썸네일이에요 — 이 버전에서 바꾼 것은 저장되지 않아요.'
const damagedText =
  '저장된 썸네일 편집이 깨져 있어 처음부터 시작해요 — 깨진 파일은 프로젝트의 .tlw/backup 폴더에 남겨 둬요.'
const withoutProjectText =
  '이 영상에는 프로젝트가 없어 썸네일 편집이 저장되지 않아요 — 앱을 끄기 전에 PNG로 저장해 두세요.'
const notSavedText = '썸네일 편집 상태를 더 저장하지 못해요 — 지금 화면은 그대로 쓸 수 있어요.'

const messages: Readonly<Partial<Record<LoadState, string>>> = { failed: failedText, newer: newerText }

/** Saves an editor's thumbnail, also when nobody looks at it any more. */
interface Keeper {
  /** Somebody looks at the editor. */
  isShown: boolean
  /** Sends what was changed last, and ends the saving once nothing is left to do. */
  readonly leave: () => void
}

const keepers = new WeakMap<ThumbEditor, Keeper>()
/** Editors that were left with something still to do for their project, by what they were opened with. */
const leftAtWork = new Map<string, ThumbEditor>()
registerAccountReset('thumbnails', () => leftAtWork.clear())

const placeOf = ({ dir, openToken }: Pick<ThumbnailInput, 'dir' | 'openToken'>) => `${dir} ${openToken}`

/** Whoever comes back while a cut-out is under way, or before the disk has taken the last change, goes on where they were. */
export const editorAtWork = (input: ThumbnailInput): ThumbEditor | null => leftAtWork.get(placeOf(input)) ?? null

/** Reads the saved thumbnail, and saves from then on. Returns the function to call when the editor is left. */
export function keepThumbnail(editor: ThumbEditor): () => void {
  const input = editor.input.get()
  const { openToken } = input
  if (openToken === null) {
    // No project takes it, so the window keeps it.
    patchStore(editor.view, { loadMessage: withoutProjectText })
    const endNotes = noteHomeless(editor, () => true)
    return () => {
      endNotes()
      leftAtWork.set(placeOf(input), editor)
    }
  }
  const keeper = keepers.get(editor) ?? createKeeper(editor, openToken)
  keepers.set(editor, keeper)
  keeper.isShown = true
  leftAtWork.delete(placeOf(input))
  return keeper.leave
}

/** The window alone has what was made, and no picture file shows it. */
const isOnlyHere = (editor: ThumbEditor): boolean => editor.view.get().exportPath === null && isTouched(editor)

/** Whoever signs out is asked before it goes what no project takes. Returns the function that ends it. */
function noteHomeless(editor: ThumbEditor, isHomeless: () => boolean): () => void {
  const account = accountScope()
  const key = `thumbnail without a project: ${placeOf(editor.input.get())}`
  return editor.view.subscribe(() => {
    const isLost = account === accountScope() && isHomeless() && isOnlyHere(editor)
    if (isLost === unsavedWork.get().has(key)) return
    if (isLost) noteUnsaved(key, { what: '썸네일', isToldElsewhere: true, retry: () => {} })
    else noteSaved(key)
  })
}

function createKeeper(editor: ThumbEditor, t: string): Keeper {
  const place = placeOf(editor.input.get())
  let hasEnded = false
  const lost: string[] = []
  const currentState = () => stateOf(editor, lost)
  /** What the project has, or would have had if nothing had been touched. */
  let kept = JSON.stringify(currentState())
  /** Until something is saved, what the editor makes by itself is no change. */
  let untouched: string | null = withoutOwnDoing(currentState())
  /** The project has refused it for good, as it is now. */
  let isRefused = false
  const isHomeless = () => isRefused || ['failed', 'newer'].includes(editor.view.get().loadState)
  const saver = new ThumbSaver<JsonRecord>({
    send: (state) => editor.desktop.projectsThumbStateSave({ t, state }),
    onOutcome: (outcome) => {
      isRefused = outcome.kind === 'too_large' || (outcome.kind === 'stopped' && outcome.reason === 'bad_shape')
      showOutcome(editor, outcome)
      const key = `thumbnail of ${place}`
      if (outcome.kind === 'waits') noteUnsaved(key, { what: '썸네일', retry: () => saver.retry() })
      else noteSaved(key)
      endOnceDone()
    },
    timers: editor.timers,
  })
  const saveChanges = () => {
    const { loadState } = editor.view.get()
    if (loadState !== 'loaded' && loadState !== 'absent') return
    const state = currentState()
    const text = JSON.stringify(state)
    if (text === kept || (untouched !== null && withoutOwnDoing(state) === untouched)) return
    kept = text
    untouched = null
    if (saver.push(state)) patchStore(editor.view, { saveState: 'saving' })
  }
  const load = async () => {
    patchStore(editor.view, { loadState: 'loading' })
    const found = await readThumbnail(editor, t, () => hasEnded)
    if (!found) return
    if (found.lost) {
      lost.push(...found.lost)
      kept = JSON.stringify(currentState())
      untouched = null
    }
    patchStore(editor.view, found.state)
  }
  const endNotes = noteHomeless(editor, isHomeless)
  const leaveView = editor.view.subscribe(() => {
    saveChanges()
    endOnceDone()
  })
  /** A picture that is still being cropped or softened stays as it looks now. */
  const finish = () => {
    endMode(editor, true)
    saver.flush()
  }
  const leaveWindow = onLastMoment(finish)
  /** What was said when the editor was left; anything else has yet to be read. */
  let read: string | null = null
  const endOnceDone = () => {
    const { edit, stickerError } = editor.view.get()
    const isAwaited = edit.stickers.some(({ busy }) => busy) || (stickerError !== null && stickerError !== read)
    const isKept = saver.isDone && editor.unkept.size === 0 && !(isHomeless() && isOnlyHere(editor))
    if (hasEnded || keeper.isShown || isAwaited || !isKept) return
    hasEnded = true
    endNotes()
    leaveView()
    leaveWindow()
    keepers.delete(editor)
    if (leftAtWork.get(place) === editor) leftAtWork.delete(place)
  }
  const keeper: Keeper = {
    isShown: true,
    leave: () => {
      finish()
      keeper.isShown = false
      read = editor.view.get().stickerError
      leftAtWork.set(place, editor)
      endOnceDone()
    },
  }
  void load()
  return keeper
}

interface ReadThumbnail {
  readonly state: Pick<EditorView, 'loadState' | 'loadMessage' | 'saveState'>
  /** Pictures that the restored thumbnail names and that can't be found; null when there was none to restore. */
  readonly lost: readonly string[] | null
}

/** Puts the thumbnail that the project has into the editor. Null when it came too late. */
async function readThumbnail(editor: ThumbEditor, t: string, isStale: () => boolean): Promise<ReadThumbnail | null> {
  const reply = await editor.desktop
    .projectsThumbStateGet({ t })
    .catch((): ThumbnailLoad => ({ status: 'failed', reason: 'unreadable' }))
  const { status } = reply
  const loadMessage = messages[status] ?? null
  const state = 'state' in reply ? reply.state : null
  if (isStale()) return null
  if (!state) {
    const isDamaged = status === 'failed' && reply.reason === 'corrupt'
    const begins = { loadState: 'absent', loadMessage: damagedText, saveState: null } as const
    return { state: isDamaged ? begins : { loadState: status, loadMessage, saveState: null }, lost: null }
  }
  const frames = await firstFrames(editor)
  const parsed = parseThumbState(state)
  const stickers = parsed.stickers.filter((sticker) => !isAwaitedBackground(sticker))
  const restore = { ...parsed, stickers }
  const { dir } = editor.input.get()
  const assets = await loadThumbAssets(restore, frames, {
    fetch: async (rel) => {
      const answer = await editor.desktop.projectsThumbAssetGet({ t, rel })
      return answer.ok ? answer.dataUrl : null
    },
    pathOf: (rel) => (dir === null ? '' : projectPathOf(dir, rel)),
    ringImage: editor.ringImage,
  })
  if (isStale()) return null
  const known = editor.view.get().frames ?? []
  const isNew = (frame: ThumbFrame) => !known.some(({ rel, path }) => rel === frame.rel || path === frame.path)
  const allFrames = [...known, ...assets.added.filter(isNew)]
  const pick = findPickedFrame(allFrames, restore.picked)
  editor.ids.next = Math.max(editor.ids.next, restore.idSeqFloor + 1)
  const hasBackground = stickers.length === parsed.stickers.length
  Object.assign(editor.background, { isMade: hasBackground, isPinned: hasBackground })
  const edit: ThumbEdit = {
    ...restore.edit,
    cand: Math.min(restore.edit.cand, proposalsOf(editor).length - 1),
    pick: pick < 0 ? null : pick,
    stickers: assets.stickers,
  }
  const missing = `그림 ${assets.missing}장을 찾지 못했어요 — 그 자리는 비워 두었어요(지우기 전까지 기록은 남아 있어요).`
  patchStore(editor.view, { frames: allFrames, edit, undo: [], redo: [], selection: null })
  followBackground(editor)
  return {
    state: {
      loadState: status,
      loadMessage: loadMessage ?? (assets.missing > 0 ? missing : null),
      saveState: status === 'loaded' ? 'saved' : null,
    },
    lost: assets.lost,
  }
}

/** Resolves with the scenes, or with none when they can't be had. */
function firstFrames({ view }: ThumbEditor): Promise<readonly ThumbFrame[]> {
  return new Promise((resolve) => {
    const look = () => {
      const { frames } = view.get()
      if (frames === null) return
      leave()
      resolve(frames)
    }
    const leave = view.subscribe(look)
    look()
  })
}

/** Stands in the record for the scene at the back until the scenes have come. */
const awaitedBackground = backgroundOf({ dataUrl: '', path: '', rel: null })

const isAwaitedBackground = (sticker: RestoredSticker): boolean =>
  sticker.imageRel === null && isPlainBackground(sticker)

function withoutOwnDoing(state: JsonRecord): string {
  const stickers = parseThumbState(state).stickers.map((sticker) =>
    isPlainBackground(sticker) ? baseStickerId : sticker,
  )
  return JSON.stringify({ ...state, stickers })
}

function stateOf({ view: { get }, background }: ThumbEditor, lost: readonly string[]): JsonRecord {
  const view = get()
  const { frames } = view
  const edit: ThumbEdit = background.isMade
    ? view.edit
    : { ...view.edit, stickers: [awaitedBackground, ...view.edit.stickers] }
  const frame = edit.pick === null ? null : frames?.[edit.pick]
  const picked: PickedFrame | null = frame ? { rel: frame.rel, timeSec: frame.added ? null : frame.timeSec } : null
  const added = (frames ?? []).flatMap(({ added: from, rel }) => (from && rel !== null ? [rel] : []))
  const ids = namedElements(view)
  const known = (list: readonly string[]) => list.filter((id) => ids.has(id))
  return serializeThumbState({
    edit: { ...edit, order: known(edit.order), hidden: known(edit.hidden), locked: known(edit.locked) },
    picked,
    userFrames: [...added, ...lost],
  })
}

/** Elements that are there or can still be brought back. Lists of all that ever were would grow past what is kept. */
function namedElements({ edit, undo, redo }: EditorView): ReadonlySet<string> {
  const undone = [...undo, ...redo].flatMap((entry) => {
    if ('sticker' in entry) return [stickerElementId(entry.sticker.id)]
    return 'line' in entry ? [textElementId(entry.line.id)] : []
  })
  return new Set([...layerElements(edit, true).map(({ id }) => id), ...undone])
}

function showOutcome({ view }: ThumbEditor, outcome: ThumbSaveOutcome): void {
  const { loadMessage } = view.get()
  if (outcome.kind !== 'stopped') {
    const isSaved = outcome.kind === 'saved'
    const wasRefused = loadMessage === notSavedText
    patchStore(view, {
      saveState: isSaved ? 'saved' : 'refused',
      loadMessage: outcome.kind === 'too_large' ? notSavedText : wasRefused ? null : loadMessage,
    })
    return
  }
  const { reason } = outcome
  if (reason === 'failed' || reason === 'newer') {
    patchStore(view, { saveState: null, loadState: reason, loadMessage: messages[reason] ?? null })
    return
  }
  // A project that was opened to be looked at says so elsewhere.
  const isLookedAt = reason === 'read_only'
  patchStore(view, { saveState: isLookedAt ? null : 'refused', loadMessage: isLookedAt ? loadMessage : notSavedText })
}

import { isRecord, type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import type { ThumbnailLoad } from '../../../common/projects/thumbnail-state.ts'
import { patchStore } from '../../../common/store.ts'
import { unsentSince } from '../../kit/saving/unsent-work.ts'
import { layerElements } from '../document/layer-order.ts'
import { backgroundOf, baseStickerId, isPlainBackground, type ThumbEdit } from '../document/thumb-edit.ts'
import { projectPathOf } from '../saving/image-references.ts'
import { findPickedFrame, loadThumbAssets, type ThumbFrame } from '../saving/thumb-assets.ts'
import { type PickedFrame, parseThumbState, type RestoredSticker, serializeThumbState } from '../saving/thumb-state.ts'
import { stickerElementId, textElementId } from '../scene/scene.ts'
import type { EditorView, LoadState, ThumbEditor, ThumbnailInput } from './editor.ts'
import { proposalsOf } from './editor-scene.ts'
import { followBackground } from './frame-actions.ts'

/** The thumbnail as it comes out of its project when the editor opens, and as it goes back. */

const failedText =
  '저장된 썸네일 편집을 읽지 못했어요 — 이번엔 바꾼 것을 저장하지 않아요. 앱을 껐다 켠 뒤 다시 열어 주세요.'
const newerText = '더 새 버전의 앱에서 손본 썸네일이에요 — 이 버전에서 바꾼 것은 저장되지 않아요.'
const damagedText =
  '저장된 썸네일 편집이 깨져 있어 처음부터 시작해요 — 깨진 파일은 프로젝트의 .tlw/backup 폴더에 남겨 둬요.'

export const loadMessages: Readonly<Partial<Record<LoadState, string>>> = { failed: failedText, newer: newerText }

interface ReadThumbnail {
  readonly state: Pick<EditorView, 'loadState' | 'loadMessage'>
  /** Pictures that the restored thumbnail names and that can't be found; null when there was none to restore. */
  readonly lost: readonly string[] | null
  /** The project has an older one: its disk was full, or the service process ended by force before it could take this. */
  readonly isUnsent: boolean
}

/** Under which name the next page finds what the project has not taken. */
export const unsentThumbnail = ({ dir }: Pick<ThumbnailInput, 'dir'>): string => `thumbnail of ${dir}`

/** Puts the thumbnail that the project has into the editor. Null when it came too late. */
export async function readThumbnail(
  editor: ThumbEditor,
  t: string,
  isStale: () => boolean,
): Promise<ReadThumbnail | null> {
  const reply = await editor.desktop
    .projectsThumbStateGet({ t })
    .catch((): ThumbnailLoad => ({ status: 'failed', reason: 'unreadable' }))
  const { status } = reply
  const loadMessage = loadMessages[status] ?? null
  const isWritable = status === 'loaded' || status === 'absent'
  const savedAt = status === 'loaded' ? Date.parse(reply.savedAt ?? '') : 0
  const unsent = isWritable ? recordOf(unsentSince(unsentThumbnail(editor.input.get()), savedAt)).state : null
  const isUnsent = isRecord(unsent) || (status === 'loaded' && reply.isUnwritten === true)
  const state = isRecord(unsent) ? unsent : 'state' in reply ? reply.state : null
  if (isStale()) return null
  if (!state) {
    const isDamaged = status === 'failed' && reply.reason === 'corrupt'
    const begins = { loadState: 'absent', loadMessage: damagedText } as const
    return { state: isDamaged ? begins : { loadState: status, loadMessage }, lost: null, isUnsent }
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
    },
    lost: assets.lost,
    isUnsent,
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

/** Tells whether the user changed anything: what the editor puts at the back by itself doesn't count. */
export function comparableState(state: JsonRecord): string {
  const stickers = parseThumbState(state).stickers.map((sticker) =>
    isPlainBackground(sticker) ? baseStickerId : sticker,
  )
  return JSON.stringify({ ...state, stickers })
}

export function stateOf({ view: { get }, background }: ThumbEditor, lost: readonly string[]): JsonRecord {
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

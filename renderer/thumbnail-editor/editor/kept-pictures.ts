import type { AssetPutRefusal } from '../../../common/projects/thumbnail-state.ts'
import { noteSaved, noteUnsaved } from '../../kit/unsaved-work.tsx'
import type { ThumbEditor } from './editor.ts'

/** These pass, once there is room or the folder is back. */
const passing: ReadonlySet<AssetPutRefusal> = new Set(['clearing', 'no_folder', 'write_failed', 'verify_failed'])

/**
 * Copies a picture into the project and returns its place there; null when it can't be kept, or not yet. What the disk
 * refuses is offered again until it fits, and then `onKept` hears of its place.
 */
export async function keepPicture(
  editor: ThumbEditor,
  sourcePath: string,
  onKept: (rel: string) => void,
): Promise<string | null> {
  const { desktop, input, unkept } = editor
  const t = input.get().openToken
  if (t === null) return null
  const put = async () => {
    const answer = await desktop.projectsThumbAssetPut({ t, sourcePath }).catch(() => null)
    if (answer?.ok) return { rel: answer.rel, isPassing: false }
    return { rel: null, isPassing: answer === null || passing.has(answer.reason) }
  }
  const { rel, isPassing } = await put()
  if (!isPassing) return rel
  const key = `thumbnail picture ${t} ${sourcePath}`
  const retry = async () => {
    const again = await put()
    if (again.isPassing) return
    noteSaved(key)
    if (again.rel === null) return
    // An editor that was left ends with the save that follows, not before it.
    onKept(again.rel)
    unkept.delete(sourcePath)
  }
  unkept.add(sourcePath)
  noteUnsaved(key, { what: '썸네일에 넣은 그림', retry: () => void retry() })
  return null
}

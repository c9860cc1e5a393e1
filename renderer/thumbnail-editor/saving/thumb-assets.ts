import type { AssetPutRefusal } from '../../../common/projects/thumbnail-state.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import type { EditorSticker } from '../document/thumb-edit.ts'
import type { RingStyle } from '../scene/rings.ts'
import type { PickedFrame, ThumbRestore } from './thumb-state.ts'

/** A scene of the film, or a picture that the user put beside them. */
export interface ThumbFrame {
  readonly path: string
  /** In the finished video; 0 for added pictures. */
  readonly timeSec: number
  readonly dataUrl: string
  /** Null when it can be shown, but not saved. */
  readonly rel: string | null
  readonly added?: 'paste' | 'file'
}

interface AssetSources {
  readonly fetch: (rel: string) => Promise<string | null>
  readonly pathOf: (rel: string) => string
  readonly ringImage: (ring: RingStyle) => string
}

export interface LoadedAssets {
  readonly added: readonly ThumbFrame[]
  /** They stay in the project's record, for their files may come back. */
  readonly lost: readonly string[]
  readonly stickers: readonly EditorSticker[]
  readonly missing: number
}

/** These pass, once there is room or the folder is back. */
const passing: ReadonlySet<AssetPutRefusal> = new Set(['clearing', 'no_folder', 'write_failed', 'verify_failed'])

/** Copies a picture into the project and returns its place there; null when it can't be kept, "later" when not yet. */
export async function putThumbPicture(
  desktop: Pick<Desktop, 'projectsThumbAssetPut'>,
  t: string,
  sourcePath: string,
): Promise<string | 'later' | null> {
  const answer = await desktop.projectsThumbAssetPut({ t, sourcePath }).catch(() => null)
  if (answer?.ok) return answer.rel
  return answer === null || passing.has(answer.reason) ? 'later' : null
}

/** Fetches the pictures that a saved thumbnail names. */
export async function loadThumbAssets(
  restore: ThumbRestore,
  frames: readonly ThumbFrame[],
  { fetch, pathOf, ringImage }: AssetSources,
): Promise<LoadedAssets> {
  const known = new Map(frames.flatMap((frame) => (frame.rel === null ? [] : [[frame.rel, frame] as const])))
  const fetched = new Map<string, Promise<string | null>>()
  const pictureOf = (rel: string): Promise<string | null> => {
    const frame = known.get(rel)
    if (frame) return Promise.resolve(frame.dataUrl)
    const picture = fetched.get(rel) ?? fetch(rel).catch(() => null)
    fetched.set(rel, picture)
    return picture
  }

  const added: ThumbFrame[] = []
  const lost: string[] = []
  for (const rel of new Set(restore.userFrames)) {
    if (known.has(rel)) continue
    const dataUrl = await pictureOf(rel)
    if (!dataUrl) {
      lost.push(rel)
      continue
    }
    const frame = { path: pathOf(rel), timeSec: 0, dataUrl, rel, added: 'file' } as const
    added.push(frame)
    known.set(rel, frame)
  }
  const stickers = await Promise.all(
    restore.stickers.map(async ({ imageRel, ...sticker }): Promise<EditorSticker> => {
      if (sticker.ring) {
        return { ...sticker, dataUrl: ringImage(sticker.ring), sourcePath: '', busy: false, unavailable: false }
      }
      const dataUrl = (imageRel && (await pictureOf(imageRel))) || ''
      const sourcePath = sticker.src ? (known.get(sticker.src)?.path ?? pathOf(sticker.src)) : ''
      return { ...sticker, dataUrl, sourcePath, busy: false, unavailable: dataUrl === '' }
    }),
  )
  return { added, lost, stickers, missing: lost.length + stickers.filter(({ unavailable }) => unavailable).length }
}

const nearestSec = 0.5

/** By its place in the project, else by its time: scenes that are taken anew have other names. -1 when it is gone. */
export function findPickedFrame(frames: readonly ThumbFrame[], picked: PickedFrame | null): number {
  if (!picked) return -1
  const { rel, timeSec } = picked
  const same = rel === null ? -1 : frames.findIndex((frame) => frame.rel === rel)
  if (same >= 0 || timeSec === null || !rel?.startsWith('thumbframes/')) return same
  const distances = frames.map((frame) => (frame.added ? Number.POSITIVE_INFINITY : Math.abs(frame.timeSec - timeSec)))
  const nearest = Math.min(...distances)
  return nearest <= nearestSec ? distances.indexOf(nearest) : -1
}

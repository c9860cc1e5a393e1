import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { applyPickSelection, type PickMode } from '../marquee/marquee-rules.ts'
import { nothingPicked, type ShortDesk, type Zone } from '../short-desk.ts'
import { addCandidate, leaveOutClips, leaveOutPhotos, takeClips, takePhotos } from './photo-work.ts'

/** What the user does with several tiles at once. */

/** What a tile stands for, as its mark says it. */
export const tileMarks = {
  clip: (videoId: string) => `clip:${videoId}`,
  film: (path: string) => `film:${path}`,
  still: (path: string) => `still:${path}`,
  candidate: (address: string) => `cand:${address}`,
}

const isZone = (name: string): name is Zone => name === 'clips' || name === 'photos'

export function pickTiles({ side }: ShortDesk, zone: string, marks: readonly string[], mode: PickMode): void {
  if (!isZone(zone)) return
  const { picked } = side.get()
  patchStore(side, { picked: { ...picked, [zone]: applyPickSelection(picked[zone], marks, mode) } })
}

export function pickNothing({ side }: ShortDesk, zones: readonly Zone[] = ['clips', 'photos']): void {
  const { picked } = side.get()
  const full = zones.filter((zone) => picked[zone].size > 0)
  if (full.length === 0) return
  const emptied = Object.fromEntries(full.map((zone) => [zone, nothingPicked[zone]]))
  patchStore(side, { picked: { ...picked, ...emptied } })
}

/** Takes the chosen tiles into the short, or leaves them out. */
export function applyToPicked(context: DeskContext, desk: ShortDesk, zone: Zone, include: boolean): void {
  const marks = [...desk.side.get().picked[zone]]
  const named = (kind: string) => marks.flatMap((mark) => (mark.startsWith(kind) ? [mark.slice(kind.length)] : []))
  const { photoCands, candPath } = desk.board.get()
  const wanted = new Set(named('cand:'))
  const candidates = photoCands.filter(({ image_url }) => wanted.has(image_url))
  const downloads = candidates.flatMap(({ image_url }) => candPath[image_url] ?? [])
  if (include) {
    takeClips(desk, named('clip:'))
    takePhotos(desk, named('still:'))
    for (const candidate of candidates) void addCandidate(context, desk, candidate)
  } else {
    leaveOutClips(desk, named('clip:'))
    leaveOutPhotos(desk, [...named('film:'), ...named('still:'), ...downloads])
  }
  pickNothing(desk, [zone])
}

import type { FoundPhotos, IssuePhoto } from '../../../common/issue/issue-records.ts'
import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { OrderTask } from '../../office/actions/orders.ts'
import { exportClips, fetchedPhotos, newClips, photoQuota, unusedAddedFiles } from '../rules/materials.ts'
import { splitExtraKeywords } from '../rules/reference-script.ts'
import type { ShortBoard } from '../short-board.ts'
import type { ShortDesk } from '../short-desk.ts'
import { jobIdOf } from './job-id.ts'
import { beginRun, type StageRun, workThrough } from './stage-work.ts'

/** Finding clips and pictures that go with a script. */

const linesWithoutScript = 17
export const clipsFailed = '영상 찾기가 실패했어요'

/** Clips first, then as many pictures as the clips leave room for. What lies there stays until the new ones have come. */
export async function findMaterial(context: DeskContext, desk: ShortDesk, task: OrderTask<'shortWork'>): Promise<void> {
  const run = beginRun(desk, task)
  await findClips(context, desk, run)
  if (run.isStale()) return
  // What the user chooses of the clips from now on holds for the next page, too.
  context.runs.note(task.id, { facts: { ...task.facts, work: 'photos' } })
  await findPhotos(context, desk, task, run)
}

async function findClips(context: DeskContext, desk: ShortDesk, run: StageRun): Promise<void> {
  await workThrough(context, desk, run, {
    stage: 'clips',
    work: async (call) => {
      const found = await call((sender) =>
        context.bridge.issueClips({ ...sender, ...subject(desk), extra_queries: extraQueries(desk) }),
      )
      return {
        clipPool: newClips(found),
        clipOn: found.clips.map(({ video_id }) => video_id),
        clipSplit: newClips({ ...found, more_clips: [] }).length,
        clipQueries: found.queries,
        materials: null,
        warnClips: found.warnings,
      }
    },
    // The search for pictures goes on and takes the place of the error.
    onFailure: (error) => ({ warnClips: [`${clipsFailed} — ${error}`] }),
  })
}

export async function findPhotos(
  context: DeskContext,
  desk: ShortDesk,
  task: OrderTask<'shortWork'>,
  run = beginRun(desk, task),
): Promise<void> {
  const { board } = desk
  await workThrough(context, desk, run, {
    stage: 'photos',
    work: async (call) => {
      const { script } = board.get()
      const max = photoQuota(script?.lines.length ?? linesWithoutScript, exportClips(board.get()).length)
      const found = await call((sender) =>
        context.bridge.issuePhotos({ ...sender, ...subject(desk), max, extra_queries: extraQueries(desk) }),
      )
      return foundPhotos(desk, found)
    },
  })
}

/** The user's own files stay, and so do the pictures that they fetched and the sources that they wrote. */
function foundPhotos({ board, side }: ShortDesk, { photos, query, warnings, more_photos }: FoundPhotos) {
  const before = board.get()
  const isNew = ({ path }: IssuePhoto) => !photos.some((photo) => photo.path === path)
  const own = unusedAddedFiles(before).filter(isNew)
  const fetched = fetchedPhotos(before).filter(({ photo }) => isNew(photo))
  const fetchedAddresses = new Set(fetched.map(({ candidate }) => candidate.image_url))
  const keptPaths = new Set(fetched.map(({ photo }) => photo.path))
  const isLoading = ([, state]: readonly [string, string]) => state === 'loading'
  patchStore(side, { fetching: Object.fromEntries(Object.entries(side.get().fetching).filter(isLoading)) })
  return {
    photos: [...photos.map((photo) => withWrittenSource(photo, before)), ...own, ...fetched.map(({ photo }) => photo)],
    photoQuery: query,
    photoOff: before.photoOff.filter((path) => keptPaths.has(path)),
    photoCands: [
      ...fetched.map(({ candidate }) => candidate),
      ...more_photos.filter(({ image_url }) => !fetchedAddresses.has(image_url)),
    ],
    candPath: Object.fromEntries(fetched.map(({ candidate, photo }) => [candidate.image_url, photo.path])),
    warnPhotos: warnings,
  }
}

/** By its page as well: another picture may lie under the same name now. */
function withWrittenSource(photo: IssuePhoto, { photos }: Pick<ShortBoard, 'photos'>): IssuePhoto {
  const known = photos?.find(
    ({ path, page_url }) => path === photo.path && page_url !== '' && page_url === photo.page_url,
  )
  return known ? { ...photo, source: known.source } : photo
}

/** What every search is told. */
export function subject({ board }: ShortDesk) {
  const { card, workDir } = board.get()
  return { work_dir: workDir ?? '', card: card ?? {}, job_id: jobIdOf(workDir) }
}

const extraQueries = ({ board }: ShortDesk) => splitExtraKeywords(board.get().addText)

import type { FoundPhotos, IssuePhoto, IssueScript } from '../../../common/issue/issue-records.ts'
import { trimmedText } from '../../../common/json-fields.ts'
import { patchStore } from '../../../common/store.ts'
import type { ChoiceRequest } from '../../kit/choice-dialog.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { exportClips, fetchedPhotos, isImageFile, newClips, photoQuota, unusedAddedFiles } from '../rules/materials.ts'
import { oneLine, splitExtraKeywords } from '../rules/reference-script.ts'
import type { ShortBoard } from '../short-board.ts'
import { isBusy, type ShortDesk, type Zone } from '../short-desk.ts'
import { jobIdOf } from './job-id.ts'
import { askBeside, dropSideWork, workThrough } from './stage-work.ts'

/** Looking for clips and pictures that go with a script. */

const linesWithoutScript = 17

/** Clips first, then as many pictures as the clips leave room for. What lies there stays until the new ones have come. */
export async function startResearch(context: DeskContext, desk: ShortDesk, script: IssueScript): Promise<void> {
  const { board, stages } = desk
  const { card, workDir } = board.get()
  if (!card || !workDir) return
  keepMaterials(context, desk, script)
  patchStore(board, { warnReopened: [] })
  const run = stages.begin()
  await researchClips(context, desk, run)
  await researchPhotos(context, desk, run)
}

/** What was found for the script before serves the new one too. */
export function keepMaterials(context: DeskContext, desk: ShortDesk, script: IssueScript): void {
  dropSideWork(context, desk)
  patchStore(desk.board, { script, confirmed: true, stall: null, result: null, exportOutcome: 'none' })
}

export interface MaterialUse {
  /** Whether something lies there that a new search would take the place of. */
  readonly hasFinds: boolean
  readonly question: Omit<ChoiceRequest, 'choices'> & { readonly keepLabel: string }
  readonly keep: () => void
  readonly search: () => void
}

/** A script is confirmed again after one letter was mended, too: what was found and chosen for it may still do. */
export async function keepOrSearch(
  { choose }: Pick<DeskContext, 'choose'>,
  { boards }: ShortDesk,
  { hasFinds, question, keep, search }: MaterialUse,
): Promise<void> {
  const asked = boards.current
  const { keepLabel, ...request } = question
  const choices = [
    { key: 'keep', label: keepLabel, primary: true },
    { key: 'search', label: '다시 찾기', primary: false },
  ]
  const answer = hasFinds ? await choose({ ...request, choices }) : 'search'
  if (boards.isStale(asked)) return
  if (answer === 'keep') keep()
  if (answer === 'search') search()
}

const clipsFailed = '영상 찾기가 실패했어요'

/** After a search that failed. What kept the one for pictures from its end often was in the way of the clips before. */
export function searchAgain(context: DeskContext, desk: ShortDesk): void {
  const { clipPool, warnClips, script } = desk.board.get()
  if (isBusy(desk)) return
  // Those of an earlier search stay when a new one fails.
  const lacksClips = clipPool === null || warnClips.some((warning) => warning.startsWith(clipsFailed))
  if (lacksClips && script) void startResearch(context, desk, script)
  else findPhotosAgain(context, desk)
}

/** After a search that failed, or one that found none. */
export function findPhotosAgain(context: DeskContext, desk: ShortDesk): void {
  if (!isBusy(desk)) void researchPhotos(context, desk, desk.stages.begin())
}

async function researchClips(context: DeskContext, desk: ShortDesk, run: number): Promise<void> {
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

async function researchPhotos(context: DeskContext, desk: ShortDesk, run: number): Promise<void> {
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
function subject({ board }: ShortDesk) {
  const { card, workDir } = board.get()
  return { work_dir: workDir ?? '', card: card ?? {}, job_id: jobIdOf(workDir) }
}

const extraQueries = ({ board }: ShortDesk) => splitExtraKeywords(board.get().addText)

export function photoWords({
  photoQuery,
  card,
}: {
  readonly photoQuery: string
  readonly card: object | null
}): string {
  return photoQuery || trimmedText(card && 'person' in card ? card.person : null)
}

/** Looks for more with the user's own words. What is found stands there for the user to take. Tells whether any was. */
export async function searchMore(context: DeskContext, desk: ShortDesk, zone: Zone, text: string): Promise<boolean> {
  const { side, board } = desk
  const query = oneLine(text)
  const { card, workDir } = board.get()
  if (!query || !card || !workDir || side.get().searching || isBusy(desk)) return false
  patchStore(side, { searching: zone, note: null })
  const answer = await (zone === 'clips' ? moreClips(context, desk, query) : morePhotos(context, desk, query))
  if (answer.kind === 'stale') return false
  const note = answer.kind === 'failure' ? answer.error : answer.value.note
  patchStore(side, { searching: null, note: { zone, text: note } })
  return answer.kind === 'answer' && answer.value.count > 0
}

type More =
  | { readonly kind: 'answer'; readonly value: { readonly count: number; readonly note: string } }
  | { readonly kind: 'failure'; readonly error: string }
  | { readonly kind: 'stale' }

async function moreClips(context: DeskContext, desk: ShortDesk, query: string): Promise<More> {
  const { board } = desk
  const answer = await askBeside(context, desk, (sender) =>
    context.bridge.issueClips({ ...sender, ...subject(desk), exact_queries: [query] }),
  )
  if (answer.kind !== 'answer') return answer
  const { clipPool, clipSplit, clipQueries } = board.get()
  const pool = clipPool ?? []
  const fresh = newClips(answer.value, pool)
  patchStore(board, {
    clipPool: [...pool.slice(0, clipSplit), ...fresh, ...pool.slice(clipSplit)],
    clipQueries: [...new Set([...clipQueries, query])],
  })
  const note =
    fresh.length > 0
      ? `「${query}」로 ${fresh.length}편 더 찾았어요 — 흐린 칸을 눌러 넣어요.`
      : `「${query}」로 새로 찾은 영상이 없어요.`
  return { kind: 'answer', value: { count: fresh.length, note } }
}

async function morePhotos(context: DeskContext, desk: ShortDesk, query: string): Promise<More> {
  const { board } = desk
  const have_paths = (board.get().photos ?? []).flatMap(({ path }) => (isImageFile(path) ? [path] : []))
  const answer = await askBeside(context, desk, (sender) =>
    context.bridge.issuePhotos({
      ...sender,
      ...subject(desk),
      exact_queries: [query],
      candidates_only: true,
      have_paths,
    }),
  )
  if (answer.kind !== 'answer') return answer
  const { photoCands, photoQuery } = board.get()
  const known = new Set(photoCands.map(({ image_url }) => image_url))
  const fresh = answer.value.more_photos.filter(({ image_url }) => !known.has(image_url))
  const queries = [...new Set([...photoQuery.split(' · ').filter(Boolean), query])]
  patchStore(board, { photoCands: [...fresh, ...photoCands], photoQuery: queries.join(' · ') })
  const note =
    fresh.length > 0
      ? `「${query}」로 ${fresh.length}장 더 찾았어요 — 흐린 칸을 눌러 넣어요.`
      : (answer.value.warnings[0] ?? `「${query}」로 새로 찾은 사진이 없어요.`)
  return { kind: 'answer', value: { count: fresh.length, note } }
}

import type { IssueScript } from '../../../common/issue/issue-records.ts'
import { trimmedText } from '../../../common/json-fields.ts'
import { patchStore } from '../../../common/store.ts'
import type { ChoiceRequest } from '../../kit/dialogs/choice-dialog.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { isImageFile, newClips } from '../rules/materials.ts'
import { oneLine } from '../rules/reference-script.ts'
import { isBusy, type ShortDesk, type Zone } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import { clipsFailed, subject } from './find-material.ts'
import { orderWork } from './short-orders.ts'
import { askBeside, dropSideWork } from './stage-work.ts'

/** What the user has looked for. */

/** Has everything looked for that goes with the script. */
export async function startResearch(context: DeskContext, kind: ShortKind, script: IssueScript): Promise<void> {
  const { desk } = kind
  const { card, workDir } = desk.board.get()
  if (!card || !workDir) return
  keepMaterials(context, desk, script)
  patchStore(desk.board, { warnReopened: [] })
  await orderWork(context, kind, 'research')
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

/**
 * Searches once more after a failure. Where clips are missing, too, it begins with them: mostly one cause has stopped
 * both searches.
 */
export function searchAgain(context: DeskContext, kind: ShortKind): void {
  const { clipPool, warnClips, script } = kind.desk.board.get()
  if (isBusy(kind.desk)) return
  // Clips of an earlier search stay when a new one fails, so the warning counts as well.
  const lacksClips = clipPool === null || warnClips.some((warning) => warning.startsWith(clipsFailed))
  if (lacksClips && script) void startResearch(context, kind, script)
  else findPhotosAgain(context, kind)
}

/** After a search that failed, or one that found none. */
export function findPhotosAgain(context: DeskContext, kind: ShortKind): void {
  if (!isBusy(kind.desk)) void orderWork(context, kind, 'photos')
}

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

import type { OrderToken } from '../../../../common/app/run-token.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { Order } from '../../../../common/orders/orders.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../../office/actions/orders.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import type { MeasuredTimes, MemberProductionState } from '../../../office/state/member-state.ts'
import { typeAt, typedAt, typedTaken } from '../../../office/state/typed-link.ts'
import { pendingDraft, resetRemakeSrt } from '../../../production/draft/production-stores.ts'
import { whyNoNarration } from '../../../production/export/narration-key.ts'
import { readingSource } from '../../../production/failures/asked-source.ts'
import { matchedClips } from '../../../production/matching/matched-clips.ts'
import { referenceLines, withSubtitleLines } from '../../../production/matching/reference-lines.ts'
import { workNews } from '../../../production/progress/work-news.ts'
import { createProject, saveAtOnce } from '../../../production/saving/project-saving.ts'
import { onUsersTurn, untilIdle } from '../../../script-workspace/autopilot/carry-on.ts'
import { deskScript } from '../../../script-workspace/script-session.ts'
import { scriptsOrder } from '../../../script-workspace/writing/write-scripts.ts'
import { remakeProjects } from '../project/remake-projects.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { chosenOriginal, originalTaken } from './choose-original.ts'
import { matchOrder } from './find-again.ts'
import { searchOriginal, settleOriginal, type WantedOriginal } from './original-search.ts'
import { beginProduction } from './production.ts'

const noWordsText = '이 쇼츠에서 말소리나 자막을 한 줄도 찾지 못했어요 — 말이나 자막이 있는 쇼츠 링크를 넣어 주세요.'

/** Orders a remake of the link in the desk's input line. */
export async function runRemake(context: DeskContext, member: string): Promise<void> {
  const url = typedAt(member).trim()
  if (!url) return context.patch(member, { prodError: '레퍼런스 쇼츠 링크를 넣어주세요.' })
  const signedOut = signInFirst(context)
  if (signedOut) return context.patch(member, { prodError: signedOut })
  const { autoPilot: isAlone } = context.member(member)
  context.simulated.stop(member)
  await giveOrder(context, remakeOrder, member, { url, ...chosenOriginal(member), isAlone, isStored: false })
}

/** From the link to the script of the reference, and its original beside it; up to the draft where the user has no say. */
async function carryOutRemake(context: DeskContext, task: OrderTask<'remake'>): Promise<void> {
  const { member, facts, startedAt } = task
  const { url, work, srtPath, isAlone } = facts
  const wantsOriginal = remakeDeskOf(member).scenes === 'original'
  // Saves the last change of the project before, which the record still holds.
  context.tokens.releaseProjectToken(member)
  resetRemakeSrt(member, srtPath)
  const jobId = stampedName(member, new Date(startedAt))
  task.patch({ ...newRun, jobId, srcUrl: url, remakeWork: work, remakeSrt: srtPath, autoPilot: isAlone })
  const [tooLong, noVoice] = await Promise.all([
    lengthProblem(context, url),
    // Nobody would be there to hear of it after minutes of work. Subtitle shorts have no narrator.
    isAlone && wantsOriginal ? whyNoNarration(context, member) : null,
  ])
  if (task.isStale()) return
  const prodError = tooLong ?? noVoice
  if (prodError) return task.patch({ stage: 'input', prodError })
  // The run doesn't wait for its project.
  createProject(context, remakeProjects, member, jobId)

  const films = work?.files ?? []
  const wanted: WantedOriginal = { url, extract: null, films, srtPath }
  const searchedFrom = context.now()
  const search = wantsOriginal ? searchOriginal(context, task, wanted) : null

  const extract = await readReference(context, task, wanted, jobId)
  if (task.isStale()) return
  if (!extract) {
    // Ends the search for the original with all its steps.
    context.beginMemberRequest(member)
    return
  }
  const origMatching = search !== null
  const matchStartedAt = origMatching ? context.now() : null
  task.patch({ stage: 'compose', pct: 100, procDetail: null, extract, origMatching, matchStartedAt })
  let isSearching = search !== null
  let isHandedOver = false
  let writing: Promise<unknown> | null = null
  // The project has it, and the user may change it: of the whole run only what is under way is left.
  const handOver = () => {
    isHandedOver = true
    writing = pendingDraft(extract)?.catch(() => null) ?? null
    if (isSearching) task.goesOnAs(matchOrder, { films, isAgain: false, isWriting: writing !== null })
    else if (writing) task.goesOnAs(scriptsOrder, {})
    else task.over()
  }
  if (!isAlone) handOver()
  beginProduction(context, member)
  void letGoOfLink(context, task)
  const session = isAlone ? deskScript(member) : null
  const leave = session && onUsersTurn(session, handOver)
  if (search) {
    let foundAt = 0
    await settleOriginal(context, task, { ...wanted, extract }, search, (match) => {
      foundAt = context.now()
      measure(context, task, 'matchSec', searchedFrom)
      if (match) showFirstMatch(context, task, wanted, match)
    })
    measure(context, task, 'locateSec', foundAt)
    isSearching = false
  }
  if (session) await untilIdle(session, () => isHandedOver || task.isStale())
  leave?.()
  if (task.isStale() || !writing) return
  task.goesOnAs(scriptsOrder, {})
  await writing
}

/** The link leaves its field once the script lies in a project, so that the next one finds it empty. */
async function letGoOfLink({ runs }: DeskContext, { id, member, facts, isStale }: OrderTask<'remake'>): Promise<void> {
  await saveAtOnce(member)
  if (isStale()) return
  typedTaken(member, facts.url)
  originalTaken(member, facts)
  if (facts.isAlone && runs.mainOrder(member)?.id === id) runs.note(id, { facts: { ...facts, isStored: true } })
}

const cutOffText =
  '앱이 꺼지면서 만들던 쇼츠가 멈췄어요 — 최근 프로젝트에 있으면 이어서 만들 수 있어요. 없으면 다시 시작해 주세요.'
const storedText = '앱이 꺼지면서 만들던 쇼츠가 멈췄어요 — 「최근 프로젝트」에서 열면 이어서 만들 수 있어요.'

function sayCutOff(context: DeskContext, { member, facts }: Order<'remake'>): void {
  const { url, isStored } = facts
  context.patch(member, { prodError: isStored ? storedText : cutOffText })
  if (isStored) return
  if (!typedAt(member)) typeAt(member, url)
}

export const remakeOrder: OrderWays<'remake'> = { kind: 'remake', carryOut: carryOutRemake, cutOff: sayCutOff }

/** Nothing of the run before stays, least of all something that seems to be running. */
const newRun = {
  stage: 'analyzing',
  pct: 0,
  procDetail: null,
  prodError: null,
  prodTimes: null,
  extract: null,
  original: null,
  origClips: null,
  origMatching: false,
  origRematch: false,
  origError: null,
  origPickMiss: null,
  matchPct: 0,
  matchDetail: null,
  matchStartedAt: null,
  prewarm: null,
  exp: {},
  rmProjectId: null,
  rmOpenToken: null,
  rmRestoredFrom: null,
  rmViewOnly: false,
  rmMatchStalled: false,
  rmLastResult: null,
  rmExportError: null,
} satisfies Partial<MemberProductionState>

async function lengthProblem({ bridge }: DeskContext, url: string): Promise<string | null> {
  // A length that can't be found out shows later whether it matters.
  const probe = await bridge.modeCProbeSource({ source_url: url }).catch(() => null)
  if (!probe?.is_too_long) return null
  const minutes = Math.round(probe.max_duration_sec / 60)
  return `영상이 너무 길어요(${Math.round(probe.duration_sec)}초). ${minutes}분 이하만 리메이크할 수 있어요.`
}

/** Null when it failed, which the desk then says. */
async function readReference(
  context: DeskContext,
  task: MemberTask<OrderToken>,
  { url, srtPath }: WantedOriginal,
  job_id: string,
): Promise<ReferenceExtract | null> {
  const { bridge } = context
  const { member } = task
  const { scenes, extractStyle: style_id } = remakeDeskOf(member)
  const startedAt = context.now()
  try {
    const extract = await task.call(
      'mode_c_extract',
      (run_token) => bridge.modeCExtractSubtitles({ url, style_id, agent_id: member, job_id, run_token }),
      workNews,
    )
    // There would be nothing to write a script along.
    if (!extract.segments.some(({ text }) => text.trim())) throw new Error(noWordsText)
    measure(context, task, 'extractSec', startedAt)
    if (!srtPath || scenes !== 'original' || !extract.segments.some(({ kind }) => kind === 'na')) return extract
    const request = { srt_path: srtPath, lines: referenceLines(extract) }
    const answer = await bridge.modeCSrtReclassify(request).catch(() => null)
    return answer ? withSubtitleLines(extract, answer.reclassified) : extract
  } catch (failure) {
    const prodError = isStoppedByUser(failure) ? null : taskErrorText(failure, readingSource(failure)).text
    task.patch({ stage: 'input', pct: 0, prodError })
    return null
  }
}

/** Shown while its lines are still being located; the pictures can be prepared meanwhile. */
function showFirstMatch(
  { bridge }: DeskContext,
  task: MemberTask<OrderToken>,
  { url, srtPath }: WantedOriginal,
  original: SearchResult,
): void {
  task.patch({ original })
  const original_clips = matchedClips(original)
  if (!original_clips) return
  const request = { url, original_clips, no_speculative_fill: !srtPath, visual_only: true }
  ignoreFailure(task.call('mode_c_remake_prewarm', (run_token) => bridge.modeCRemakePrewarm({ ...request, run_token })))
}

/** How long a part of the run took, for the summary at its end. */
function measure(context: DeskContext, task: MemberTask<OrderToken>, name: keyof MeasuredTimes, since: number): void {
  const seconds = (context.now() - since) / 1_000
  task.patch({ prodTimes: { ...context.member(task.member).prodTimes, [name]: seconds } })
}

/** A run in which the user has a say, whatever was chosen for the one before. */
export function startTogether(context: DeskContext, member: string): void {
  context.patch(member, { autoPilot: false })
  void runRemake(context, member)
}

/** A run from the link to the editor that needs nobody. */
export function startAlone(context: DeskContext, member: string): void {
  context.patch(member, { autoPilot: true })
  void runRemake(context, member)
}

import { stampedName } from '../../../../common/local-time-stamps.ts'
import type {
  ExportPayload,
  ExportTarget,
  ExportTargetProgress,
} from '../../../../common/production/export-progress.ts'
import type {
  PremiereExportResult,
  RemakeExportRequest,
  RemakeExportResult,
  RemakeInstallResult,
} from '../../../../common/production/remake-export.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { cleanInvokeError, isForTheUser, isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../../office/actions/orders.ts'
import { typedAt, typedTaken } from '../../../office/state/typed-link.ts'
import { memberStateOf, patchMember } from '../../../office/state/workspace-state.ts'
import { withFallbackNotice } from '../../../production/export/export-notices.ts'
import { phasesUntil } from '../../../production/export/export-phases.ts'
import type { NarrationPlan } from '../../../production/export/export-request.ts'
import { narrationKey } from '../../../production/export/narration-key.ts'
import { recordWaitSample } from '../../../production/progress/wait-history.ts'
import { exportNews } from '../../../production/progress/work-news.ts'
import { appendExportLog, setExportError } from '../../../production/saving/project-saving.ts'
import { exportStyle } from '../project/remake-project-record.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { deskExportRequest } from './desk-export-request.ts'

/** What the runner calls the ways into the editors. */
const exportJobs: Readonly<Record<ExportTarget, string>> = {
  capcut: 'mode_c_remake_export',
  install: 'mode_c_remake_install',
  premiere: 'mode_c_remake_export_premiere',
}

/** Sends the final script into an editor. Other work of the member goes on beside it. */
export async function exportRemake(
  context: DeskContext,
  member: string,
  target: ExportTarget,
  payload: ExportPayload,
): Promise<void> {
  if (context.member(member).exp[target]?.phase === 'exporting') return
  await giveOrder(context, exportOrder, member, { target, payload })
}

const cutOffText = '앱이 꺼졌거나 중간에 멈춰서 내보내기가 끝나지 않았어요 — 다시 내보내 주세요.'

export const exportOrder: OrderWays<'export'> = {
  kind: 'export',
  isInProject: true,
  carryOut: carryOutExport,
  cutOff: (context, { member, startedAt }) => {
    const { rmLastResult } = context.member(member)
    // It had come to its end while no page was there to hear of it.
    if (rmLastResult && Date.parse(rmLastResult.at) > startedAt) return
    context.patch(member, { rmExportError: cutOffText })
    setExportError(member, cutOffText)
  },
}

/** Shows what comes of an export, and keeps it in the project. */
async function carryOutExport(context: DeskContext, task: OrderTask<'export'>): Promise<void> {
  const { now } = context
  const { member, startedAt, facts } = task
  const { target, payload } = facts
  const show = (progress: Partial<ExportTargetProgress>) => setExportProgress(context, task, target, progress)
  const fail = (error: string) => show({ phase: 'idle', pct: 0, error, errorAt: now() })
  const { srcUrl, extract } = context.member(member)
  // No project could be made for it, so the next page has no script. The draft is made all the same.
  if (!extract) return
  const url = srcUrl || typedAt(member).trim()
  if (!url || payload.lines.length === 0) return fail('최종 대본에 줄을 담아주세요.')
  showExporting(context, task, target, startedAt)
  // The next one to the same editor may be under way already.
  const isShown = () => context.member(member).exp[target]?.startedAt === startedAt
  try {
    const { tts, naLineIndices } = payload
    const voice = tts && naLineIndices.length > 0 ? tts : null
    const key = voice && (await narrationKey(context, voice.provider))
    if (task.isStale() || !isShown()) return
    if (key && !key.ok) return fail(key.message)
    const narration = voice && key && { ...voice, apiKey: key.apiKey, naLineIndices }
    const made = await makeExport(context, task, url, narration, isShown)
    if (!made) return
    const doneAt = now()
    const exportSec = (doneAt - startedAt) / 1_000
    recordWaitSample('export', exportSec)
    const { exp, prodTimes, origClips } = context.member(member)
    if (task.isStale()) return
    const warnings = withFallbackNotice(
      remakeDeskOf(member).scenes === 'original',
      origClips?.length ?? 0,
      made.warnings,
    )
    task.patch({ prodTimes: { ...prodTimes, exportSec, exportPhases: phasesUntil(doneAt, exp[target]) } })
    show({ ...made, phase: 'done', pct: 100, doneAt, warnings })
    typedTaken(member, url)
    const at = new Date(doneAt).toISOString()
    // Beside the script, too, for whoever goes back to it.
    task.patch({ rmLastResult: { target, dest: made.path, at } })
    appendExportLog(member, { target, dest: made.path, at, warnings, style: exportStyle(payload) })
  } catch (failure) {
    const message = cleanInvokeError(failure)
    if (isStoppedByUser(message)) {
      if (isShown()) show({ phase: 'idle', pct: 0 })
      return
    }
    fail(target === 'install' && heldByCapcut.test(message) ? capcutHoldsDrafts : taskErrorText(failure).text)
    if (!task.isStale()) setExportError(member, message)
  }
}

/** Null when it was stopped before the runner heard of it. */
async function makeExport(
  context: DeskContext,
  { member, isStale, startedAt, facts, call }: OrderTask<'export'>,
  url: string,
  tts: NarrationPlan | null,
  isShown: () => boolean,
): Promise<MadeExport | null> {
  const { bridge, now } = context
  const { target, payload } = facts
  const editor = target === 'premiere' ? 'premiere' : 'capcut'
  const workDir = await bridge.getDefaultWorkDir(newWorkName(editor, startedAt))
  if (isStale() || !isShown()) return null
  const request = deskExportRequest({ member, work: context.member(member), url, workDir, payload, tts })
  const t = context.tokens.held(member) ?? undefined
  return call(
    exportJobs[target],
    (run_token) => sendExport(bridge, target, { ...request, run_token }, t),
    (news, latest) => exportNews(target, news, latest, now()),
  )
}

/** Stops the member's exports, and nothing else that they do. One that the runner doesn't know of yet is never sent. */
export function stopExports(context: DeskContext, member: string): void {
  const { exp } = context.member(member)
  const unsent = Object.entries(exp).filter(
    ([target, { phase }]) =>
      phase === 'exporting' && !context.runs.isRunning(member, exportJobs[target as ExportTarget]),
  )
  if (unsent.length > 0) {
    const stopped = Object.fromEntries(unsent.map(([target]) => [target, { phase: 'idle', pct: 0 } as const]))
    context.patch(member, { exp: { ...exp, ...stopped } })
  }
  for (const job of Object.values(exportJobs)) context.runs.drop(member, job)
}

export const isStoppingExports = ({ runs }: Pick<DeskContext, 'runs'>, member: string): boolean =>
  Object.values(exportJobs).some((job) => runs.isStopping(member, job))

const takenWorkNames = new Set<string>()

/** Two desks may export within the same second, and each needs a folder of its own. */
function newWorkName(editor: string, at: number): string {
  const name = stampedName(editor, new Date(at))
  let free = name
  for (let number = 2; takenWorkNames.has(free); number += 1) free = `${name}_${number}`
  takenWorkNames.add(free)
  return free
}

const notOpened = '프리미어에서 바로 열지 못했어요 — 프로젝트는 만들어 뒀으니 폴더에서 열어 주세요.'
const notInstalled = '캡컷을 찾지 못해 초안을 넣지 못했어요 — 초안은 만들어 뒀으니 폴더에서 열어 주세요.'
const heldByCapcut = /WinError 32|\.locked|사용 중이기 때문에|PermissionError/i
const capcutHoldsDrafts =
  '캡컷이 실행 중이라 드래프트 폴더를 쓸 수 없었어요. 캡컷을 완전히 종료한 뒤 다시 시도해 주세요.'

/** Nothing of an earlier export stays, least of all the time of its phases. */
function showExporting(context: DeskContext, task: MemberTask, target: ExportTarget, startedAt: number): void {
  const { exp, autoPilot } = context.member(task.member)
  task.patch({
    exp: { ...exp, [target]: { phase: 'exporting', pct: 0, startedAt } },
    rmExportError: null,
    // A reopened project shows its script first.
    ...(!autoPilot && { stage: 'export' }),
  })
}

function setExportProgress(
  { change }: DeskContext,
  task: MemberTask,
  target: ExportTarget,
  progress: Partial<ExportTargetProgress>,
): void {
  if (task.isStale()) return
  change((state) => {
    const { exp } = memberStateOf(state, task.member)
    const shown: ExportTargetProgress = { phase: 'idle', pct: 0, ...exp[target], ...progress }
    return patchMember(task.member, { exp: { ...exp, [target]: shown } })(state)
  })
}

type MadeExport = Pick<ExportTargetProgress, 'nativeStatus'> & {
  readonly path: string
  readonly warnings: readonly string[]
}

/** `t` is the project that keeps what comes of it, should the page be gone by then. */
async function sendExport(
  bridge: Desktop,
  target: ExportTarget,
  request: RemakeExportRequest,
  t: string | undefined,
): Promise<MadeExport> {
  if (target === 'capcut') return madeOf(await bridge.modeCRemakeExport(request, t))
  if (target === 'install') return madeOf(await bridge.modeCRemakeInstall(request, t))
  return madeOf(await bridge.modeCRemakePremiereExport(request, t))
}

function madeOf(made: RemakeExportResult | RemakeInstallResult | PremiereExportResult): MadeExport {
  const { warnings } = made
  if ('installed' in made) {
    const path = made.installed_path || made.draft_path
    return made.installed ? { path, warnings } : { path, warnings: [notInstalled, ...warnings], nativeStatus: 'error' }
  }
  if ('draft_path' in made) return { path: made.draft_path, warnings }
  const project = { path: made.project_path, warnings, nativeStatus: made.native_status }
  if (made.native_status === 'opened') return project
  // The system says why in its own words, and many of them.
  console.warn('[export] Premiere did not open', made.native_error)
  const [reason = ''] = made.native_error.split('\n')
  const why = isForTheUser(reason) ? ` (${reason.trim().slice(0, 120)})` : ''
  return { ...project, warnings: [...warnings, notOpened + why] }
}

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
import type { RemakeExportEntry } from '../../../../common/projects/remake-state.ts'
import { withinLimit } from '../../../../common/races.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { cleanInvokeError, isForTheUser, isStoppedByUser, stoppedWork } from '../../../kit/error-text.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { joinMemberTask, type MemberTask } from '../../../office/actions/member-task.ts'
import { typedAt, typedTaken } from '../../../office/state/typed-link.ts'
import { memberStateOf, patchMember } from '../../../office/state/workspace-state.ts'
import { withFallbackNotice } from '../../../production/export/export-notices.ts'
import { phasesUntil } from '../../../production/export/export-phases.ts'
import type { NarrationPlan } from '../../../production/export/export-request.ts'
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
const voicesLimitMs = 2_000

/** Sends the final script into an editor. Other work of the member goes on beside it. */
export async function exportRemake(
  context: DeskContext,
  member: string,
  target: ExportTarget,
  payload: ExportPayload,
): Promise<void> {
  const { bridge, now } = context
  const work = context.member(member)
  if (work.exp[target]?.phase === 'exporting') return
  const url = work.srcUrl || typedAt(member).trim()
  await joinMemberTask(context, member, async (task) => {
    const fail = (error: string) =>
      setExportProgress(context, task, target, { phase: 'idle', pct: 0, error, errorAt: now() })
    if (!url || payload.lines.length === 0) return fail('최종 대본에 줄을 담아주세요.')
    const startedAt = now()
    showExporting(context, task, target, startedAt)
    const isStopped = () => task.isStale() || !isShown(context, member, { target, startedAt })
    const narration = await planNarration(context, payload)
    if (isStopped()) return
    if (!narration.ok) return fail(narration.message)
    const style = exportStyle(payload)
    await deliverExport(context, task, { target, startedAt, style }, async () => {
      const editor = target === 'premiere' ? 'premiere' : 'capcut'
      const workDir = await bridge.getDefaultWorkDir(newWorkName(editor, startedAt))
      if (isStopped()) return null
      const request = deskExportRequest({ member, work, url, workDir, payload, tts: narration.plan })
      const t = context.tokens.held(member) ?? undefined
      return task.call(
        exportJobs[target],
        (run_token) => sendExport(bridge, target, { ...request, run_token }, t),
        (news, latest) => exportNews(target, news, latest, now()),
      )
    })
  })
}

const cutOffText = '앱이 꺼졌거나 중간에 멈춰서 내보내기가 끝나지 않았어요 — 다시 내보내 주세요.'

/**
 * What was ordered before the page was loaded anew is still being made: the desk shows it, and what comes of it. It also says
 * what the application's end has cut off.
 */
export async function joinExports(context: DeskContext, member: string): Promise<void> {
  const { bridge, now } = context
  await joinMemberTask(context, member, async (task) => {
    const { srcUrl, jobId } = context.member(member)
    const remake = { agent_id: member, url: srcUrl ?? '', ...(jobId && { job_id: jobId }) }
    const [exports, isCutOff] = await Promise.all([
      bridge.modeCRemakeUnderWay(remake).catch(() => []),
      bridge.modeCRemakeTakeCutOff(remake).catch(() => false),
    ])
    if (task.isStale()) return
    if (isCutOff) {
      task.patch({ rmExportError: cutOffText })
      setExportError(member, cutOffText)
    }
    if (exports.length === 0) return
    task.patch({ stage: 'export' })
    await Promise.all(
      exports.map(({ run_token, ...ordered }) => {
        const { target, startedAt } = ordered
        showExporting(context, task, target, startedAt)
        return deliverExport(context, task, ordered, () =>
          context.runs.call({
            owner: member,
            job: exportJobs[target],
            run_token,
            send: async () => {
              const made = await bridge.modeCRemakeOutcome({ run_token })
              // It ended while the project was being opened, which has what came of it.
              if (!made) throw stoppedWork()
              return madeOf(made)
            },
            onNews: (news) => context.note(member, (latest) => exportNews(target, news, latest, now())),
          }),
        )
      }),
    )
  })
}

interface OrderedExport {
  readonly target: ExportTarget
  readonly startedAt: number
  readonly style: RemakeExportEntry['style']
}

const isShown = (
  context: DeskContext,
  member: string,
  { target, startedAt }: Pick<OrderedExport, 'target' | 'startedAt'>,
): boolean => context.member(member).exp[target]?.startedAt === startedAt

/** Shows what comes of an export, and keeps it in the project. Nothing comes of one that was stopped before it began. */
async function deliverExport(
  context: DeskContext,
  task: MemberTask,
  { target, startedAt, style }: OrderedExport,
  make: () => Promise<MadeExport | null>,
): Promise<void> {
  const { now } = context
  const { member } = task
  const show = (progress: Partial<ExportTargetProgress>) => setExportProgress(context, task, target, progress)
  try {
    const made = await make()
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
    typedTaken(member, context.member(member).srcUrl ?? '')
    appendExportLog(member, { target, dest: made.path, at: new Date(doneAt).toISOString(), warnings, style })
  } catch (failure) {
    const message = cleanInvokeError(failure)
    if (isStoppedByUser(message)) {
      // The next one to the same editor may be under way already.
      if (isShown(context, member, { target, startedAt })) show({ phase: 'idle', pct: 0 })
      return
    }
    const error = target === 'install' && heldByCapcut.test(message) ? capcutHoldsDrafts : taskErrorText(failure).text
    show({ phase: 'idle', pct: 0, error, errorAt: now() })
    if (!task.isStale()) setExportError(member, message)
  }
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
  const { exp } = context.member(task.member)
  task.patch({ exp: { ...exp, [target]: { phase: 'exporting', pct: 0, startedAt } }, rmExportError: null })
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

type Narration =
  { readonly ok: true; readonly plan: NarrationPlan | null } | { readonly ok: false; readonly message: string }

/** The voice with the key that it needs. */
async function planNarration(
  { bridge, timers }: Pick<DeskContext, 'bridge' | 'timers'>,
  { tts, naLineIndices }: ExportPayload,
): Promise<Narration> {
  if (!tts || naLineIndices.length === 0) return { ok: true, plan: null }
  const asked = bridge.ttsVoices({ billing: 'company' }).catch(() => null)
  const catalogue = await withinLimit(asked, voicesLimitMs, null, timers)
  const service = catalogue?.providers.find(({ name }) => name === tts.provider)
  // Without an answer the runner finds out; a service that the answer doesn't name is the user's own.
  const needsKey = catalogue !== null && (service?.requires_api_key ?? true)
  const apiKey = (needsKey && (await bridge.getTtsApiKey(tts.provider).catch(() => null))) || ''
  if (needsKey && !apiKey) {
    return { ok: false, message: `${tts.provider} TTS 키가 없어요. Hadric 개발자 화면에서 등록해 주세요.` }
  }
  return { ok: true, plan: { ...tts, apiKey, naLineIndices } }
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

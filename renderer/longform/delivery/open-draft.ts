import type { ToastRecord } from '../../../common/app/toast.ts'
import type { LongformResult } from '../../../common/longform/longform-result.ts'
import type { Confirm, ConfirmOptions } from '../../kit/dialogs/confirm.tsx'
import { showToast } from '../../kit/notices/toast.tsx'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { capcutFallbackToast } from '../../production/export/open-capcut.ts'
import { isBuildDraftPath, isNetworkPath, isPremiereDelivered, normaliseDraftPath } from './draft-place.ts'
import { type InstalledDraft, recordInstalledDraft } from './installed-drafts.ts'
import { readableFailure } from './readable-failure.ts'

/** Every way in which a finished longform gets into CapCut. Each outcome is told by a notice; nothing here fails. */

export interface CapcutActions {
  readonly bridge: Pick<Desktop, 'capcutInstallDraft' | 'launchCapcut' | 'capcutForceQuit' | 'shellOpenPath'>
  readonly confirm?: Confirm
  readonly toast: (toast: ToastRecord) => void
}

export type DraftOpenOutcome = 'opened' | 'installed' | 'first_run' | 'failed' | 'cancelled'

const stillRunning = '캡컷이 아직 켜져 있어요 — 캡컷을 완전히 끈 뒤 「캡컷에 넣고 열기」를 다시 눌러 주세요.'
const lingers = '캡컷이 뒤에 남아 있어서 열리지 않아요 — PC 를 다시 시작한 뒤 다시 눌러 주세요.'

const quitToInstall: ConfirmOptions = {
  title: '캡컷을 끄고 초안을 넣을까요?',
  description:
    '캡컷이 켜진 채로 넣으면 캡컷을 끌 때 방금 넣은 초안이 목록에서 사라질 수 있어요.\n캡컷에서 편집하던 게 있으면 저장 안 된 부분은 사라질 수 있어요 — 저장한 뒤 눌러 주세요.',
  confirmLabel: '캡컷 끄고 넣기',
  danger: true,
}
const quitLingering: ConfirmOptions = {
  title: '뒤에 남은 캡컷을 끄고 다시 열까요?',
  description:
    'CapCut 창은 닫혔는데 프로그램이 뒤에 남아 있어서 새로 열리지 않아요(캡컷 쪽 문제예요).\n끄고 바로 다시 열어요.',
  confirmLabel: '끄고 다시 열기',
  danger: false,
}

const installsInFlight = new Set<string>()
/** CapCut makes its drafts folder when it starts for the first time; each draft starts it once for that. */
const firstRunTried = new Set<string>()

export function openDeliveredDraft(
  result: LongformResult,
  { bridge, confirm }: { readonly bridge: Desktop; readonly confirm: Confirm },
): void {
  if (isPremiereDelivered(result)) {
    void openProject(bridge, result.projectPath ?? '')
    return
  }
  const actions = { bridge, confirm, toast: showToast }
  void installDraftOnce(result.draftPath, actions, (installed) => recordInstalledDraft(result, installed))
}

async function openProject(bridge: Desktop, path: string): Promise<void> {
  const problem = await bridge.shellOpenPath(path).then(readableFailure, readableFailure)
  if (problem) showToast({ kind: 'error', hold: true, text: `프리미어 프로젝트를 열지 못했어요 — ${problem}` })
}

export async function installDraftOnce(
  path: string,
  actions: CapcutActions,
  onInstalled: (installed: InstalledDraft) => void,
): Promise<DraftOpenOutcome> {
  const key = normaliseDraftPath(path)
  if (installsInFlight.has(key)) {
    actions.toast({ kind: 'info', text: '캡컷에 넣는 중이에요 — 잠시만 기다려 주세요.' })
    return 'cancelled'
  }
  installsInFlight.add(key)
  try {
    return await installDraft(path, actions, onInstalled)
  } finally {
    installsInFlight.delete(key)
  }
}

async function installDraft(
  path: string,
  actions: CapcutActions,
  onInstalled: (installed: InstalledDraft) => void,
): Promise<DraftOpenOutcome> {
  const { toast } = actions
  const openFolder = () => actions.bridge.shellOpenPath(path).catch(() => '')
  const failed = (text: string): DraftOpenOutcome => {
    if (text) toast({ kind: 'error', hold: true, text })
    return 'failed'
  }
  if (!isBuildDraftPath(path)) return outcomeOf(await launchChecked(actions, path), 'failed')
  if (isNetworkPath(path)) {
    await openFolder()
    return failed(
      '네트워크 폴더에 있는 초안은 앱이 캡컷에 넣지 못해요 — 열어 드린 초안 폴더를 캡컷 프로젝트 폴더로 복사해 주세요.',
    )
  }
  toast({ kind: 'info', text: '캡컷에 초안을 넣는 중이에요 — 영상이 길면 조금 걸려요.' })
  const answer = await installWithQuitRetry(actions, path)
  if (answer === 'cancelled') return 'cancelled'
  const key = normaliseDraftPath(path)
  switch (answer.status) {
    case 'installed':
    case 'same':
    case 'already': {
      const { installedPath, draftName } = answer
      firstRunTried.delete(key)
      onInstalled({ installedPath, draftName })
      const launched = await launchChecked(actions, installedPath)
      if (launched === true) {
        toast({ kind: 'success', text: '캡컷에 초안을 넣었어요 — 캡컷 프로젝트 목록 맨 위에 있어요.' })
      }
      return outcomeOf(launched, 'installed')
    }
    case 'first_run': {
      if (firstRunTried.has(key)) {
        await openFolder()
        return failed(
          '캡컷을 켜 봤는데도 캡컷 초안 폴더를 찾지 못했어요 — 초안 폴더를 열어 드렸어요. 캡컷을 다른 자리에 깔았으면 이 폴더를 캡컷 프로젝트 폴더로 복사해 주세요.',
        )
      }
      const started = await launch(actions, false)
      if (!started.ok) {
        await reportLaunchFailure(actions, path, started.error)
        return 'failed'
      }
      firstRunTried.add(key)
      toast({
        kind: 'info',
        hold: true,
        text: '캡컷을 처음 켜는 중이에요 — 캡컷 시작 화면이 뜨면 캡컷을 끄고 「캡컷에 넣고 열기」를 다시 눌러 주세요.',
      })
      return 'first_run'
    }
    case 'no_capcut':
      await openFolder()
      return failed(
        '캡컷이 설치되어 있지 않아요 — CapCut 을 설치하고 한 번 켠 뒤 「캡컷에 넣고 열기」를 다시 눌러 주세요. 초안 폴더를 대신 열었어요.',
      )
    case 'missing':
      return failed('초안 폴더를 찾지 못했어요 — 옮겼거나 지웠으면 다시 만들어 주세요.')
    case 'capcut_running':
      return failed(stillRunning)
    default:
      return failed(readableFailure(answer.error))
  }
}

const outcomeOf = (launched: boolean | 'cancelled', otherwise: 'failed' | 'installed'): DraftOpenOutcome => {
  if (launched === true) return 'opened'
  return launched === 'cancelled' && otherwise === 'failed' ? 'cancelled' : otherwise
}

type InstallAnswer = Awaited<ReturnType<CapcutActions['bridge']['capcutInstallDraft']>>

/** A running CapCut would lose the new draft again, so it is ended first, if the user agrees. */
async function installWithQuitRetry(actions: CapcutActions, path: string): Promise<InstallAnswer | 'cancelled'> {
  const install = (): Promise<InstallAnswer> =>
    actions.bridge
      .capcutInstallDraft(path)
      .catch((error: unknown) => ({ status: 'failed', error: `캡컷에 넣지 못했어요 — ${readableFailure(error)}` }))
  const answer = await install()
  if (answer.status !== 'capcut_running') return answer
  const quit = await askQuitCapcut(actions, quitToInstall)
  if (quit === 'cancelled') return quit
  return quit === 'failed' ? { status: 'failed', error: '' } : install()
}

async function askQuitCapcut(
  { bridge, confirm, toast }: CapcutActions,
  question: ConfirmOptions,
): Promise<'quit' | 'cancelled' | 'failed'> {
  if (!confirm) {
    toast({ kind: 'info', hold: true, text: stillRunning })
    return 'failed'
  }
  if (!(await confirm(question))) return 'cancelled'
  const answer = await bridge.capcutForceQuit('longform').catch(() => ({ ok: false, error: null }))
  if (answer.ok) return 'quit'
  toast({ kind: 'error', hold: true, text: answer.error || lingers })
  return 'failed'
}

interface Launch {
  readonly ok: boolean
  readonly lingering?: boolean
  readonly error?: string | null
}

const launch = ({ bridge }: CapcutActions, checkLingering: boolean): Promise<Launch> =>
  bridge.launchCapcut({ checkLingering }).catch((error: unknown) => ({ ok: false, error: readableFailure(error) }))

async function launchChecked(actions: CapcutActions, folder: string): Promise<boolean | 'cancelled'> {
  let started = await launch(actions, true)
  if (started.lingering) {
    const quit = await askQuitCapcut(actions, quitLingering)
    if (quit !== 'quit') return quit === 'cancelled' ? quit : false
    started = await launch(actions, true)
    if (started.lingering) {
      actions.toast({ kind: 'error', hold: true, text: lingers })
      return false
    }
  }
  if (!started.ok) await reportLaunchFailure(actions, folder, started.error)
  return started.ok
}

async function reportLaunchFailure(
  { bridge, toast }: CapcutActions,
  folder: string,
  error: string | null | undefined,
): Promise<void> {
  const outcome = folder
    ? await bridge
        .shellOpenPath(folder)
        .then(readableFailure, (failure) => readableFailure(failure) || '알 수 없는 오류')
    : null
  toast(capcutFallbackToast(readableFailure(error), outcome))
}

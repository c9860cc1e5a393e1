import { isAbsolute } from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import { recordOf, textOrNull } from '../../common/json-fields.ts'
import { pathLastPart } from '../../common/path-parts.ts'
import type { CapcutInstallResult } from '../../common/projects/capcut.ts'
import type { Logger, Runner } from '../app-core/core.ts'
import { isBuildDraftPath } from '../projects/editors/capcut-drafts.ts'

export interface CapcutInstallParts {
  readonly runner: Pick<Runner, 'call'>
  readonly log: Pick<Logger, 'info' | 'warn'>
  readonly isRunning: () => Promise<boolean>
  readonly isInstalled: () => Promise<boolean>
  /** Corrects the project that the draft belongs to. */
  readonly noteDraftInstalled: (draft: {
    readonly buildDraftPath: string
    readonly installedPath: string
    readonly draftName: string
  }) => Promise<unknown>
}

/** Only a draft that waits in a project's build folder on a drive of this computer. */
function isInstallableDraftPath(path: unknown): path is string {
  return typeof path === 'string' && isAbsolute(path) && !/^[\\/]{2}/.test(path) && isBuildDraftPath(path)
}

/** Puts a draft among CapCut's own that could not be put there when it was made. */
export async function installCapcutDraft(draftPath: unknown, parts: CapcutInstallParts): Promise<CapcutInstallResult> {
  if (!isInstallableDraftPath(draftPath)) throw new Error('캡컷에 넣을 초안 자리가 올바르지 않아요')
  const { runner, log } = parts
  const info = (message: string, data: object) => log.info('main', `[capcut] ${message}`, data)
  const warn = (message: string, data: object) => log.warn('main', `[capcut] ${message}`, data)

  // CapCut would write its own list of drafts over the new one.
  if (await parts.isRunning()) {
    info('초안 넣기 보류 — 캡컷이 켜져 있음', { draftPath })
    return { status: 'capcut_running' }
  }
  let reply: unknown
  try {
    reply = await runner.call('capcut.install_draft', { draft_path: draftPath })
  } catch (error) {
    const message = messageOf(error)
    warn('초안 넣기 실패 — 러너 호출', { draftPath, message })
    return { status: 'failed', error: `캡컷에 넣지 못했어요 — ${message}` }
  }

  const { status, installed_path, error } = recordOf(reply)
  switch (status) {
    case 'installed':
    case 'same':
    case 'already': {
      const installedPath = textOrNull(installed_path)
      if (!installedPath) {
        warn('초안 넣기 — 러너 답에 자리가 없음', { draftPath, status })
        return { status: 'failed', error: '캡컷에 넣지 못했어요 — 넣은 자리를 받지 못했어요' }
      }
      const draftName = pathLastPart(installedPath) ?? ''
      info('못 넣었던 초안을 캡컷에 넣음', { status, from: draftPath, to: installedPath })
      await parts.noteDraftInstalled({ buildDraftPath: draftPath, installedPath, draftName }).catch((failure) => {
        warn('초안 넣은 뒤 최근 프로젝트 기록 고치기 실패', { message: messageOf(failure) })
      })
      return { status, installedPath, draftName }
    }
    case 'not_found': {
      const appInstalled = await parts.isInstalled().catch(() => false)
      warn('초안 넣기 — 캡컷 초안 폴더 없음', { draftPath, appInstalled })
      return { status: appInstalled ? 'first_run' : 'no_capcut' }
    }
    case 'missing':
      warn('초안 넣기 — 초안 폴더가 없음', { draftPath })
      return { status: 'missing' }
    default: {
      const message = textOrNull(error) || '캡컷에 넣지 못했어요'
      warn('초안 넣기 실패', { draftPath, status, error: message })
      return { status: 'failed', error: message }
    }
  }
}

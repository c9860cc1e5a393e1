import type { ToastRecord } from '../../common/app/toast.ts'
import { messageOf } from '../../common/error-message.ts'
import type { JsonRecord } from '../../common/json-fields.ts'
import {
  type BundleChoice,
  type BundleExport,
  type BundleImport,
  reproduceQuestion,
} from '../../common/projects/project-bundle.ts'
import type { Core } from '../app-core/core.ts'
import type { JsonStore } from '../files/json-store.ts'
import { canonicalPathKey } from '../files/local-paths.ts'
import type { Redactor } from '../logging/redaction.ts'
import type { Call } from '../operations.ts'
import type { Projects } from '../projects/projects.ts'
import { normalizeProjectOrigin } from '../projects/states/longform-document.ts'
import { appReportOperations, reportFiles } from './app-report.ts'
import { BundleJobs } from './bundle-jobs.ts'
import { createBundleExport } from './export-bundle.ts'
import { previewBundleExport } from './export-preview.ts'
import { readBundleManifest } from './exportable-project.ts'
import { followPage } from './followed-page.ts'
import { createBundleImport } from './import-bundle.ts'
import { inspectProjectBundle } from './inspect-bundle.ts'
import { IoJournal } from './io-journal.ts'
import { cleanIoJournal } from './journal-clean-up.ts'
import { PendingImports } from './pending-imports.ts'

export interface BundleAreaParts {
  readonly json: JsonStore
  readonly projects: Projects
  readonly redactor: Pick<Redactor, 'redact'>
  readonly readOwnerLogTail: (owner: string | null) => Promise<string>
}

/** Projects on their way between computers, each as one zip file, and the report that helps the makers find a fault. */
export function createBundles(core: Pick<Core, 'platform' | 'log' | 'runner' | 'page'>, area: BundleAreaParts) {
  const { platform, log, runner, page } = core
  const { json, projects, redactor } = area
  const { timers, system } = platform
  const reportParts = { ...area, platform, owner: projects.owner }
  const parts = {
    platform,
    log,
    projects,
    redactor,
    jobs: new BundleJobs({ runner, timers }),
    journal: new IoJournal(projects.recentFolder, json),
    reportFiles: (owner: string | null) => reportFiles(owner, reportParts),
    pendingImports: new PendingImports(timers.now),
  }
  const exportProjectBundle = createBundleExport(parts)
  const commitProjectImport = createBundleImport(parts)

  /** Says what came of it also to a user whose page was loaded anew meanwhile. */
  const told = async <Result extends BundleExport | BundleImport>(
    { window }: Call,
    work: Promise<Result>,
    noticeOf: (result: Result) => ToastRecord | null,
  ): Promise<Result> => {
    const isAwaited = followPage(window)
    const result = await work
    const notice = isAwaited() ? null : noticeOf(result)
    if (notice) page.send('onToast', notice)
    return result
  }

  const operations = {
    projectsExportPreview: (_call: Call, choice: BundleChoice) => previewBundleExport(choice, parts),
    projectsExport: (call: Call, choice: BundleChoice & { readonly ioToken?: string }): Promise<BundleExport> =>
      told(call, exportProjectBundle(call, choice), exportNotice),
    projectsImportInspect: (call: Call, request: { readonly member?: string }) =>
      inspectProjectBundle(call, request, parts),
    projectsImportCommit: (call: Call, request: { readonly token: string; readonly acceptDegrade?: boolean }) =>
      told(call, commitProjectImport(request), importNotice),
    /** An export is stopped by the token that it was started with, an import by that of its inspection. */
    projectsCancelIo: async (
      _call: Call,
      request: { readonly token: string },
    ): Promise<{ readonly requested: boolean }> => {
      const token = String(request?.token ?? '')
      return { requested: parts.pendingImports.drop(token) || (await parts.jobs.cancel(token)) }
    },
    ...appReportOperations(reportParts),
  }

  return {
    operations,
    /** Start-up step, once the work root is known. Never fails. */
    cleanIoJournal: () =>
      cleanIoJournal(parts).catch((error: unknown) => {
        log.warn('main', '[projects] 저널 부팅 정리 실패', { message: messageOf(error) })
      }),
    /** The question to fail with before paid work begins on somebody else's error report; null when there is none. */
    reportReproduceWarning: async (folder: string | null, isConfirmed: boolean): Promise<string | null> => {
      if (!folder || isConfirmed) return null
      const manifest = await readBundleManifest(canonicalPathKey(folder, system.id), projects.manifests)
      return typeof manifest !== 'string' && isImportedReport(manifest) ? reproduceQuestion : null
    },
  }
}

/** The user's own stop needs no word. */
function exportNotice(result: BundleExport): ToastRecord | null {
  if (result.status === 'cancelled') return null
  return result.status === 'done'
    ? { kind: 'success', text: `프로젝트를 「${result.fileName}」로 내보냈어요.`, hold: true }
    : { kind: 'error', text: `프로젝트 내보내기 — ${result.message}`, hold: true }
}

function importNotice(result: BundleImport): ToastRecord | null {
  if (result.status === 'cancelled') return null
  if (result.status !== 'imported') return { kind: 'error', text: `zip 가져오기 — ${result.message}`, hold: true }
  const title = result.title || '(제목 없음)'
  return { kind: 'success', text: `「${title}」 프로젝트를 가져왔어요 — 최근 프로젝트에 있어요.`, hold: true }
}

/** Whoever sent it wants a fault found; a bundle that does not say what it is for may be one, too. */
function isImportedReport(manifest: JsonRecord): boolean {
  const { origin } = normalizeProjectOrigin(manifest.origin)
  return origin?.type === 'imported' && origin.purpose !== 'keep'
}

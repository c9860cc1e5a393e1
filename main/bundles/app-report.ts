/*
 * Builds a plain-text fault report of the application and saves it where the user picks.
 * `reportFiles` gathers the masked texts and `formatAppReport` joins them under headings. The
 * operation asks for the path first, so a cancelled dialog costs no reading of the log. Failures
 * of the dialog, the gathering or the writing come back as a status, not as a thrown error.
 */
import { writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { localTimeStamp } from '../../common/local-time-stamps.ts'
import type { AppReport } from '../../common/projects/project-bundle.ts'
import { errorCode } from '../files/atomic-write.ts'
import type { Redactor } from '../logging/redaction.ts'
import type { Call } from '../operations.ts'
import type { Platform } from '../platform/platform.ts'

export interface AppReportParts {
  readonly platform: Pick<Platform, 'system' | 'dialogs' | 'timers'>
  readonly redactor: Pick<Redactor, 'redact'>
  readonly owner: () => string | null
  readonly readOwnerLogTail: (owner: string | null) => Promise<string>
}

/** Texts by their file names. */
export type ReportFiles = Readonly<Record<string, string>>

/** What tells the makers about a fault: the facts of the computer and the account's recent log, both masked. */
export async function reportFiles(owner: string | null, parts: AppReportParts): Promise<ReportFiles> {
  const { version, packaged, id, arch, release } = parts.platform.system
  const facts = { app: version, packaged, platform: id, arch, osRelease: release, node: process.versions.node }
  // A report without the log still tells which computer it was.
  const log = await parts.readOwnerLogTail(owner).catch(() => '')
  // The facts are masked as an object, before JSON escaping could change how a value looks.
  return {
    'env.json': JSON.stringify(parts.redactor.redact(facts), null, 2),
    'app-log.txt': parts.redactor.redact(log),
  }
}

function formatAppReport(files: ReportFiles, now: Date): string {
  // Sorting makes the order independent of how the record was built: app-log.txt stands before
  // env.json. A text of nothing but white space trims to an empty string, so `||` gives it the
  // placeholder too.
  const sections = Object.keys(files)
    .sort()
    .map((name) => `===== ${name} =====\n${files[name]?.trimEnd() || '(비어 있음)'}\n`)
  const head = [
    'Tallowin 앱 오류 보고',
    `만든 시각: ${now.toISOString()}`,
    '이메일·키·사용자 이름이 든 경로는 가렸어요.',
  ]
  return [...head, '', sections.join('\n')].join('\n')
}

function appReportFileName(now: Date): string {
  return `TLW_오류보고_앱_${localTimeStamp(now, 'YYYYMMDD-HHMM')}.txt`
}

const failed = (message: string): AppReport => ({ status: 'failed', message })
/** The system keeps programs out of the folder, or holds the file. */
const refusedCodes = ['EACCES', 'EPERM', 'EBUSY']

export function appReportOperations(parts: AppReportParts) {
  const { dialogs, system, timers } = parts.platform

  return {
    projectsAppReport: async ({ window }: Call): Promise<AppReport> => {
      // One moment serves both the file name, in local time, and the heading, in UTC, however long
      // the dialog stays open.
      const now = new Date(timers.now())
      let path: string | null
      try {
        const filters = [{ name: '텍스트', extensions: ['txt'] }]
        const defaultPath = join(system.folders.downloads, appReportFileName(now))
        path = await dialogs.save({ title: '앱 오류 보고 저장', defaultPath, filters }, window)
      } catch {
        return failed('저장 창을 열지 못했어요 — 잠시 뒤 다시 해 주세요.')
      }
      if (!path) return { status: 'cancelled' }
      try {
        // The joined text is masked once more as a whole. The byte count below is taken from this
        // same masked text and not from its length, because a Korean character takes three bytes
        // in UTF-8.
        const text = parts.redactor.redact(formatAppReport(await reportFiles(parts.owner(), parts), now))
        await writeFile(path, text)
        return { status: 'saved', fileName: basename(path), bytes: Buffer.byteLength(text) }
      } catch (error) {
        return failed(
          refusedCodes.includes(errorCode(error))
            ? '그 위치에 저장하지 못했어요 — 다른 폴더(다운로드 등)를 골라 주세요.'
            : '오류 보고를 저장하지 못했어요 — 잠시 뒤 다시 해 주세요.',
        )
      }
    },
  }
}

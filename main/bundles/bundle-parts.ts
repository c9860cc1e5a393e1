/*
 * Declares what exports and imports are handed: the platform and log of the core, the projects,
 * the masking, the running jobs, the journal and the report texts, with a dialog filter for zip
 * files.
 */
import type { Core } from '../app-core/core.ts'
import type { Redactor } from '../logging/redaction.ts'
import type { Projects } from '../projects/projects.ts'
import type { ReportFiles } from './app-report.ts'
import type { BundleJobs } from './bundle-jobs.ts'
import type { IoJournal } from './io-journal.ts'

/** What exports and imports are made with. */
export interface BundleParts extends Pick<Core, 'platform' | 'log'> {
  readonly projects: Projects
  readonly redactor: Pick<Redactor, 'redact'>
  readonly jobs: BundleJobs
  readonly journal: IoJournal
  readonly reportFiles: (owner: string | null) => Promise<ReportFiles>
}

export const zipFilters = [{ name: 'zip', extensions: ['zip'] }]

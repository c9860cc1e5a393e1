import type { ExportTarget } from '../../production/export/export-progress.ts'

/** Ids under which the runner reports its long jobs. Each stands for a kind of job, not for one run of it. */

export const librarySearchJobs = ['library_search'] as const
export const extractJobs = ['mode_c_extract'] as const
export const locateJobs = ['mode_c_stt_locate'] as const
export const scriptJobs = ['mode_c_scripts'] as const
export const longformPrepareJobs = ['longform_prepare'] as const
export const longformExecuteJobs = ['longform_execute'] as const

const exportJobs: Readonly<Record<ExportTarget, string>> = {
  capcut: 'mode_c_remake_export',
  install: 'mode_c_remake_install',
  premiere: 'mode_c_remake_export_premiere',
}
export const remakeExportJobs: readonly string[] = Object.values(exportJobs)

export function exportJobsFor(target: ExportTarget): readonly string[] {
  return [exportJobs[target]]
}

/** Jobs whose screens pick their own events out of the stream. */
export const issueJobs: readonly string[] = ['prepare', 'clips', 'photos', 'materials', 'export'].map(
  (step) => `issue_${step}`,
)
const shoppingSteps = ['prepare', 'clips', 'photos', 'materials', 'scenes', 'export']
export const shoppingJobs: readonly string[] = shoppingSteps.map((step) => `shopping_${step}`)
export const shopping2Jobs: readonly string[] = shoppingSteps.map((step) => `shopping2_${step}`)

/** Jobs that belong to nobody's desk. */
const backgroundJobIds: readonly string[] = ['library_index', 'channel_index', 'localtts', 'mode_c_remake_prewarm']

const unroutedJobs: ReadonlySet<string> = new Set([
  ...backgroundJobIds,
  ...issueJobs,
  ...shoppingJobs,
  ...shopping2Jobs,
  'studio_render_lines',
])

/** Whose job it is when the news name nobody. Two runs that share an id can't be told apart then: the later one has it. */
export class JobRoutes {
  readonly #members = new Map<string, string>()

  bindJobs(member: string, jobIds: readonly string[]): void {
    for (const id of jobIds) this.#members.set(id, member)
  }

  /** Leaves alone what another member has taken over since. */
  unbindJobs(member: string, jobIds: readonly string[]): void {
    for (const id of jobIds) if (this.#members.get(id) === member) this.#members.delete(id)
  }

  /** For a member whose running work is given up, so that no later step of it would unbind anything. */
  unbindAll(member: string): void {
    this.unbindJobs(member, [...this.#members.keys()])
  }

  routedMember(jobId: string): string | undefined {
    return this.#members.get(jobId)
  }

  /** Whose news a job's is: a job that nobody took was started from the desk on screen. */
  memberFor(jobId: string, active: string): string | undefined {
    return this.routedMember(jobId) ?? (unroutedJobs.has(jobId) ? undefined : active)
  }
}

/** The window's one table. It outlives an account change, as the jobs do. */
export const jobRoutes = new JobRoutes()

/** News of a long job. Screens pick theirs by `job_id`; some stages carry more fields, which are passed on untouched. */
export interface RunnerProgress {
  readonly job_id: string
  readonly stage: string
  /** 0 to 100. */
  readonly percent: number
  readonly detail?: unknown
  /** The token under which its caller sent the work. */
  readonly run_token?: string
  readonly [extra: string]: unknown
}

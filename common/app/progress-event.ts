/** News of a long job. Screens pick theirs by `job_id`; some stages carry more fields, which are passed on untouched. */
export interface RunnerProgress {
  readonly job_id: string
  readonly stage: string
  /** 0 to 100. */
  readonly percent: number
  readonly detail?: unknown
  readonly run_token?: string
  /** Whose job it is, where the service process knows: two members' jobs may share an id. */
  readonly member?: string
  readonly [extra: string]: unknown
}

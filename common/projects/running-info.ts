import type { DeskMemberId } from '../staff/member-kinds.ts'

/** What a project's folder can be busy with. */
export type ProjectJob = 'execute' | 'export' | 'import'

/** A job that runs in a project, so that a screen can offer to watch or stop it. */
export interface RunningInfo {
  readonly op: ProjectJob | 'write'
  readonly member: DeskMemberId
  /** The job belongs to this run of the application. Jobs don't outlive it, so nothing else is ever reported. */
  readonly sameBoot: true
  readonly startedAt: string
  readonly projectId: string | null
  readonly title: string | null
}

/** Bundles are stopped in the dialog that began them. */
export const isStoppedByProject = ({ op }: Pick<RunningInfo, 'op'>): boolean => op === 'execute' || op === 'write'

import type { MemberProductionState } from '../state/member-state.ts'
import type { DeskContext } from './desk-context.ts'

/** One run of work for a member. */
export interface MemberTask {
  readonly member: string
  /** True once the member has begun something else. Ask after every await, and then do nothing more. */
  readonly isStale: () => boolean
  /** Writes to the member's record as long as the run is wanted. */
  readonly patch: (patch: Partial<MemberProductionState>) => void
  /** From now on the jobs' progress shows on the member's desk. */
  readonly bind: (jobIds: readonly string[]) => void
  /** Before the end of the run, for jobs that are over. */
  readonly unbind: (jobIds: readonly string[]) => void
}

/**
 * Runs work that the member's next request makes void. The progress of its jobs goes to the member, until the run has
 * ended in whatever way; a newer run keeps what it has bound itself.
 */
export async function runMemberTask(
  context: Pick<DeskContext, 'begin' | 'isStale' | 'patch' | 'jobs'>,
  member: string,
  jobIds: readonly string[],
  work: (task: MemberTask) => Promise<void>,
): Promise<void> {
  const request = context.begin(member)
  const bound = new Set<string>()
  const isStale = () => context.isStale(member, request)
  const task: MemberTask = {
    member,
    isStale,
    patch: (patch) => {
      if (!isStale()) context.patch(member, patch)
    },
    bind: (ids) => {
      if (isStale()) return
      context.jobs.bind(member, ids)
      for (const id of ids) bound.add(id)
    },
    unbind: (ids) => {
      if (!isStale()) context.jobs.unbind(member, ids)
    },
  }
  task.bind(jobIds)
  try {
    await work(task)
  } finally {
    task.unbind([...bound])
  }
}

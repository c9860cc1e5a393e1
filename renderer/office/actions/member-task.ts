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

/** The next step of a longer search, which the runner is spared when nobody waits for it any more. */
export function ifWanted<T>(task: Pick<MemberTask, 'isStale'>, step: () => Promise<T>): Promise<T> {
  return task.isStale() ? Promise.reject(new Error('cancelled')) : step()
}

/**
 * Runs work that the member's next request makes void. The progress of its jobs goes to the member, until the run has
 * ended in whatever way; a newer run keeps what it has bound itself.
 */
export function runMemberTask(
  context: TaskContext & Pick<DeskContext, 'beginMemberRequest'>,
  member: string,
  jobIds: readonly string[],
  work: Work,
): Promise<void> {
  return runTask(context, member, context.beginMemberRequest(member), jobIds, work)
}

/** The same beside what the member is doing already; the next request makes both void. */
export function joinMemberTask(
  context: TaskContext & Pick<DeskContext, 'latestRequest'>,
  member: string,
  jobIds: readonly string[],
  work: Work,
): Promise<void> {
  return runTask(context, member, context.latestRequest(member), jobIds, work)
}

type TaskContext = Pick<DeskContext, 'isStaleRequest' | 'patch' | 'jobs'>
type Work = (task: MemberTask) => Promise<void>

async function runTask(
  context: TaskContext,
  member: string,
  request: number,
  jobIds: readonly string[],
  work: Work,
): Promise<void> {
  const bound = new Set<string>()
  const isStale = () => context.isStaleRequest(member, request)
  const task: MemberTask = {
    member,
    isStale,
    patch: (patch) => {
      if (!isStale()) context.patch(member, patch)
    },
    bind: (ids) => {
      if (isStale()) return
      context.jobs.bindJobs(member, ids)
      for (const id of ids) bound.add(id)
    },
    unbind: (ids) => {
      if (!isStale()) context.jobs.unbindJobs(member, ids)
    },
  }
  task.bind(jobIds)
  try {
    await work(task)
  } finally {
    task.unbind([...bound])
  }
}

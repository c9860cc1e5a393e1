import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { OrderToken } from '../../../common/app/run-token.ts'
import { stoppedWork } from '../../kit/texts/error-text.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import type { DeskContext } from './desk-context.ts'

type Changes = Partial<MemberProductionState>

/** One run of work for a member. */
export interface MemberTask<Token = string> {
  readonly member: string
  /** True once the member has begun something else. Ask after every await, and then do nothing more. */
  readonly isStale: () => boolean
  /** Writes to the member's record as long as the run is wanted. */
  readonly patch: (changes: Changes) => void
  /**
   * Has the runner do something long, unless nobody waits for it any more. Its news changes the member's record as
   * `onNews` says; the member's next request stops it.
   */
  readonly call: <T>(
    job: string,
    send: (run_token: Token) => Promise<T>,
    onNews?: (news: RunnerProgress, work: MemberProductionState) => Changes | null,
  ) => Promise<T>
}

/** Runs work that the member's next request makes void. */
export function runMemberTask<Outcome>(
  context: TaskContext & Pick<DeskContext, 'beginMemberRequest'>,
  member: string,
  work: (task: MemberTask) => Promise<Outcome>,
): Promise<Outcome> {
  return work(memberTask(context, member, context.beginMemberRequest(member)))
}

type TaskContext = Pick<DeskContext, 'isStaleRequest' | 'patch' | 'note' | 'runs'>

export function memberTask(context: TaskContext, member: string, request: number, order: string): MemberTask<OrderToken>
export function memberTask(context: TaskContext, member: string, request: number): MemberTask
export function memberTask(context: TaskContext, member: string, request: number, order?: string): MemberTask {
  const isStale = () => context.isStaleRequest(member, request)
  return {
    member,
    isStale,
    patch: (changes) => {
      if (!isStale()) context.patch(member, changes)
    },
    call: async (job, send, onNews) => {
      if (isStale()) throw stoppedWork()
      return context.runs.call({
        owner: member,
        job,
        order,
        send,
        onNews: onNews && ((news) => context.note(member, (work) => onNews(news, work))),
      })
    },
  }
}

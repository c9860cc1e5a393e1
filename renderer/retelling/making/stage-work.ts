import type { OrderToken } from '../../../common/app/run-token.ts'
import type { IssueFamily } from '../../../common/issue/issue-records.ts'
import type { OrderKind } from '../../../common/orders/orders.ts'
import { patchStore } from '../../../common/store.ts'
import { stoppedWork } from '../../kit/texts/error-text.ts'
import { type FailureSource, taskErrorText } from '../../kit/texts/task-errors.ts'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { OrderTask } from '../../office/actions/orders.ts'
import type { ShortBoard } from '../short-board.ts'
import { noSideWork, type ShortDesk, type WorkStage } from '../short-desk.ts'

/** What goes out with each request: who sends it, and under which token it runs. */
export type Sender<Token = string> = IssueFamily & { readonly run_token: Token }

interface StageRules {
  /** What the runner calls it. */
  readonly job: string
  readonly firstDetail: string
  /** Whose refusal a failure is, where it doesn't say so. */
  readonly asked: FailureSource
  /** What was made before no longer fits what this finds. */
  readonly dropsResult?: true
}

const stageRules: Readonly<Record<WorkStage, StageRules>> = {
  preparing: { job: 'prepare', firstDetail: '레퍼런스 확인', asked: 'video' },
  clips: { job: 'clips', firstDetail: '영상 찾는 중', asked: 'company' },
  photos: { job: 'photos', firstDetail: '인물 사진 찾는 중', asked: 'company', dropsResult: true },
  scenes: { job: 'scenes', firstDetail: '장면 찾는 중', asked: 'company', dropsResult: true },
  exporting: { job: 'export', firstDetail: '목소리 만드는 중', asked: 'ai' },
}

/** Long work on the desk, until something takes its place there. */
export interface StageRun {
  readonly order: string
  readonly isStale: () => boolean
}

export function beginRun({ stages }: ShortDesk, { id: order }: Pick<OrderTask<OrderKind>, 'id'>): StageRun {
  const run = stages.begin()
  return { order, isStale: () => stages.isStale(run) }
}

export interface StageWork {
  readonly stage: WorkStage
  /** Now, unless it goes on from before the page was loaded. */
  readonly startedAt?: number
  /** What its end changes on the board. */
  readonly work: (call: StageCall) => Promise<Partial<ShortBoard>>
  /**
   * What its failure changes on the board, where the error stands already. Not called for work that the user stopped.
   */
  readonly onFailure?: (error: string) => Partial<ShortBoard>
}

/** Has the runner do something long, with its news on the desk. */
export type StageCall = <T>(send: (sender: Sender<OrderToken>) => Promise<T>) => Promise<T>

/**
 * Does one long piece of work, whoever looks on. It reaches the board only as long as nothing has taken its place.
 * Tells whether it came to a good end there.
 */
export async function workThrough(
  context: Pick<DeskContext, 'runs' | 'now'>,
  desk: ShortDesk,
  { order, isStale }: StageRun,
  { stage, startedAt = context.now(), work, onFailure }: StageWork,
): Promise<boolean> {
  const { progress, board, member, sender } = desk
  if (isStale()) return false
  const { job, firstDetail, asked, dropsResult } = stageRules[stage]
  const running = { stage, startedAt, percent: 0, detail: firstDetail }
  patchStore(board, { error: null, stall: null, ...(dropsResult && { result: null, exportOutcome: 'none' }) })
  progress.set(running)
  const call: StageCall = async (send) => {
    // Given up before it was sent, as when another account has signed in: nobody would get what is paid for.
    if (isStale()) throw stoppedWork()
    return context.runs.call({
      owner: member,
      order,
      job: `${desk.job}_${job}`,
      send: (run_token) => send({ ...sender, run_token }),
      onNews: ({ percent, detail }) => {
        if (isStale()) return
        progress.set({ ...running, percent: wholePercent(percent), detail: typeof detail === 'string' ? detail : '' })
      },
    })
  }
  const outcome = await work(call).then(
    (changes) => ({ ok: true, changes }),
    (failure: unknown) => {
      const { text, aborted } = taskErrorText(failure, asked)
      return {
        ok: false,
        changes: aborted ? { exportOutcome: 'none' as const } : { error: text, ...onFailure?.(text) },
      }
    },
  )
  if (isStale()) return false
  patchStore(board, outcome.changes)
  progress.set(null)
  return outcome.ok
}

const besideJob = ({ job }: Pick<ShortDesk, 'job'>) => `${job}_beside`

/** Ends what goes on beside the long work, for it belongs to what lay on the desk before. */
export function dropSideWork(context: Pick<DeskContext, 'runs'>, desk: ShortDesk): void {
  desk.boards.begin()
  desk.side.set(noSideWork)
  context.runs.drop(desk.member, besideJob(desk))
}

/**
 * Asks the runner for something short beside the long work. The answer is for this board alone. A call that costs money
 * names the order that it belongs to.
 */
export async function askBeside<T>(
  context: Pick<DeskContext, 'runs'>,
  desk: ShortDesk,
  send: (sender: Sender) => Promise<T>,
  order?: string,
): Promise<BesideAnswer<T>> {
  const { member, sender, boards } = desk
  const board = boards.current
  const answer = await context.runs
    .call({ owner: member, order, job: besideJob(desk), send: (run_token) => send({ ...sender, run_token }) })
    .then(
      (value) => ({ kind: 'answer', value }) as const,
      (failure: unknown) => ({ kind: 'failure', error: taskErrorText(failure, 'company').text, failure }) as const,
    )
  return boards.isStale(board) ? { kind: 'stale' } : answer
}

export type BesideAnswer<T> =
  | { readonly kind: 'answer'; readonly value: T }
  | { readonly kind: 'failure'; readonly error: string; readonly failure: unknown }
  | { readonly kind: 'stale' }

import { keepText, textTaken, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { brokeOff } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { wholePercent } from '../../../kit/texts/whole-percent.ts'
import { missingFilesMessage } from '../../../longform/making/execute-args.ts'
import type { PieceDesk, PieceStep } from '../../../longform/making/make-piece.ts'
import { incompleteText, interruptedText, notWrittenText } from '../../../longform/making/piece-texts.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import { longformStateDefaults, type MemberProductionState } from '../../../office/state/member-state.ts'
import { typedTaken } from '../../../office/state/typed-link.ts'
import { workNews } from '../../../production/progress/work-news.ts'
import { orderFields } from '../order-fields.ts'
import { channelSetupMissingBeforeAssembly } from './missing-setup.ts'
import { videoRequest } from './video-request.ts'

/** A desk whose cards show how far a piece is. */
export function cardDesk(context: DeskContext, task: MemberTask, startedAt = context.now()): PieceDesk {
  const { member } = task
  const work = () => context.member(member)
  const secondsSince = (at: number) => Math.round((context.now() - at) / 1000)
  const before = work()
  let makingSince = startedAt
  let hasBegun = false
  /** Whoever stops a script has a free desk at once, however long its writer still takes to end. */
  const isStopped = () => hasBegun && work().lfPhase === 'idle'

  function changesBy(step: PieceStep): Partial<MemberProductionState> {
    const unlessStopped = (lfError: string) => ({ lfPhase: 'idle', lfError: isStopped() ? null : lfError }) as const
    switch (step.kind) {
      case 'writing': {
        const { dir: lfDir, openToken: lfOpenToken } = step.place
        if (lfOpenToken) context.tokens.hold(member, lfOpenToken)
        return { ...longformStateDefaults, lfDir, lfOpenToken, lfPhase: 'writing', lfStartedAt: step.startedAt }
      }
      case 'written': {
        const { ok, summary: _, costUsd: usd = 0, ...used } = step.written
        makingSince = context.now()
        return ok ? { lfWriteCost: { usd, ...used }, lfWriteSec: secondsSince(step.startedAt) } : {}
      }
      case 'making':
        return {
          stage: 'making',
          pct: 0,
          procDetail: null,
          lfPhase: 'running',
          lfError: null,
          lfResult: null,
        }
      case 'made': {
        const { lfWriteSec, lfRestore } = work()
        const lfMadeSec = lfWriteSec === null ? null : lfWriteSec + secondsSince(makingSince)
        // What a reopened project said of itself no longer holds.
        const quiet = { notice: null, banner: null, reassembleNote: null }
        typedTaken(member, step.result.source.url)
        return {
          stage: 'result',
          pct: 100,
          lfPhase: 'done',
          lfResult: step.result,
          lfMadeSec,
          lfRestore: lfRestore && { ...lfRestore, ...quiet, reassembleInstead: false },
        }
      }
      case 'unwritten':
        return { lfPhase: 'idle', lfError: notWrittenText(step.why) }
      case 'stopped':
        return { lfProbe: step.probe }
      case 'incomplete': {
        const { probe: lfProbe, at } = step
        const isWritten = at === 'script'
        return {
          ...(isWritten ? unlessStopped(incompleteText(lfProbe.missing)) : notMade(missingFilesMessage(lfProbe))),
          lfProbe,
        }
      }
      case 'unset':
        return { lfPhase: 'error', lfError: channelSetupMissingBeforeAssembly }
      case 'declined': {
        const { stage, pct, lfPhase, lfError, lfResult } = before
        return { stage, pct, lfPhase, lfError, lfResult }
      }
      case 'failed': {
        const { at, failure, paidDir } = step
        const { text, aborted } = taskErrorText(failure)
        if (at === 'script' && !paidDir) return unlessStopped(brokeOff(failure) ? interruptedText : text)
        if (at === 'script') return { lfPhase: 'idle', lfError: text }
        // Settings that can't be read are not missing.
        if (at === 'settings') return { lfPhase: 'error', lfError: text }
        return aborted ? { stage: 'input', pct: 0, lfPhase: 'idle' } : notMade(text)
      }
    }
  }

  return {
    member,
    isStale: task.isStale,
    isStopped,
    show: (step) => {
      task.patch(changesBy(step))
      hasBegun ||= step.kind === 'writing' || step.kind === 'making'
    },
    hear: (news) =>
      context.note(member, (current) => {
        if (current.stage === 'making') return workNews(news, current)
        const { percent, detail } = news
        return { lfPrepPct: wholePercent(percent), ...(typeof detail === 'string' && { lfPrepDetail: detail }) }
      }),
    used: ({ sourceFile, note }) => {
      textTaken({ desk: member, field: orderFields.sourceFile }, sourceFile)
      const direction = { desk: member, field: orderFields.direction }
      if (unfinishedText(direction).trim() === note) keepText(direction, '')
    },
    videoRequest: (script) => {
      task.patch({ lfProbe: script.probe })
      return videoRequest(context, task, script, (text) => task.patch(notMade(text)))
    },
    script: () => {
      const { lfWriteCost: cost, lfWriteSec: writeSec } = work()
      return { cost, writeSec }
    },
    bill: () => {
      const { lfWriteCost, lfDir: countedAs } = work()
      return { scriptUsd: lfWriteCost?.usd ?? 0, countedAs }
    },
  }
}

const notMade = (lfError: string | null) =>
  ({ stage: 'result', pct: 0, lfPhase: 'error', lfResult: null, lfError }) as const

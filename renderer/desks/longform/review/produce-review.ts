import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { ReviewUnderWay } from '../../../../common/longform/work-under-way.ts'
import { reviewPd } from '../../../../common/staff/desk-roles.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import { textTaken, unfinishedText } from '../../../kit/unfinished-texts.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { tell } from '../../../office/actions/desk-questions.ts'
import { type MemberTask, runMemberTask } from '../../../office/actions/member-task.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { workNews } from '../../../production/progress/work-news.ts'
import { pastedLink } from '../../../production/video-links.ts'
import { voiceUsd } from '../completion/cost-notes.ts'
import { videoAfterAll } from '../run/after-disconnect.ts'
import { recordFinishedPiece } from '../run/finished-piece.ts'
import { orderFields } from '../source/order-fields.ts'
import { type ReviewSnapshot, remakeAgainPlan, reviewSnapshots } from './review-reopening.ts'
import { newReviewRequest, reviewProduceRequest } from './review-requests.ts'
import { recordCopyDraftSource } from './review-settings.ts'
import { cannotRemakeText, newerFolderText, replaceDraftConfirm, unreadableSettingsText } from './review-texts.ts'

/** What a film review is made from: a film and a review to follow, or the project that lies on the desk. */
export type ReviewOrder =
  | { readonly sourcePath: string; readonly referenceUrl: string }
  | { readonly openToken: string; readonly snap: ReviewSnapshot }

/** Has a whole film review made, from the script to the draft. */
export function runTeodinProduce(context: DeskContext, member: string, order: ReviewOrder): Promise<void> {
  return runMemberTask(context, member, async (task) => {
    const signedOut = signInFirst(context)
    if (signedOut) return task.patch({ stage: 'result', lfPhase: 'error', lfError: signedOut })
    const isNew = 'sourcePath' in order
    // Or the new episode's card would offer to make the old one again.
    if (isNew) context.tokens.releaseProjectToken(member)
    const request = isNew
      ? newReviewRequest(order.sourcePath, pastedLink(order.referenceUrl) ?? '')
      : reviewProduceRequest(order.snap, order.openToken)
    ledgerBook.resetPieceCost(member)
    const facts = {
      startedAt: context.now(),
      isRerun: !isNew,
      sourcePath: request.sourcePath,
      referenceUrl: isNew ? order.referenceUrl : '',
      remakeMode: request.remakeMode,
    }
    await deliver(context, task, facts, () =>
      task.call(
        'longform_execute',
        (run_token) =>
          videoAfterAll(
            context.bridge,
            member,
            run_token,
            context.bridge.teodinProduce({ ...request, profile: { ...request.profile }, run_token }),
          ),
        workNews,
      ),
    )
  })
}

/** Goes on with a review that was ordered before the page was loaded anew. */
export function joinReview(context: DeskContext, review: ReviewUnderWay): Promise<void> {
  const { run_token } = review
  const outcome = () =>
    videoAfterAll(context.bridge, reviewPd, run_token, context.bridge.longformVideoOutcome({ run_token }))
  // The field still holds what was typed around the link.
  const typed = unfinishedText({ desk: reviewPd, field: orderFields.reference })
  const referenceUrl = pastedLink(typed) === review.referenceUrl ? typed : review.referenceUrl
  return runMemberTask(context, reviewPd, (task) =>
    deliver(context, task, { ...review, referenceUrl }, () =>
      task.call('longform_execute', outcome, workNews, run_token),
    ),
  )
}

/** Shows the review on the desk while it is made, and what comes of it. */
async function deliver(
  { now }: DeskContext,
  task: MemberTask,
  { startedAt, isRerun, sourcePath, referenceUrl, remakeMode }: Omit<ReviewUnderWay, 'kind' | 'member' | 'run_token'>,
  make: () => Promise<LongformResult>,
): Promise<void> {
  const { member } = task
  task.patch({
    ...(!isRerun && longformStateDefaults),
    stage: 'making',
    pct: 0,
    procDetail: null,
    lfPhase: 'running',
    lfError: null,
    lfResult: null,
    lfStartedAt: startedAt,
  })
  const ledger = ledgerBook.ofThisAccount()
  try {
    const result = await make()
    const { scriptUsd, invoice } = result
    // What was made and spent counts, whoever looks at the desk by now.
    if (!isRerun) {
      if (remakeMode === 'copy' && referenceUrl.trim()) recordCopyDraftSource(sourcePath)
      textTaken({ desk: member, field: orderFields.film }, sourcePath)
      textTaken({ desk: member, field: orderFields.reference }, referenceUrl)
    }
    ledger.addPieceUsd(member, scriptUsd ?? 0)
    ledger.addPieceTtsUsd(member, voiceUsd(invoice))
    recordFinishedPiece(ledger, member, result, scriptUsd ?? 0, now())
    task.patch({
      stage: 'result',
      pct: 100,
      lfPhase: 'done',
      lfResult: result,
      lfMadeSec: Math.round((now() - startedAt) / 1000),
      lfWriteCost: scriptUsd === null ? null : { usd: scriptUsd, model: 'Claude' },
    })
  } catch (error) {
    const { aborted, text } = taskErrorText(error)
    if (aborted) task.patch({ stage: 'input', pct: 0, lfPhase: 'idle' })
    else task.patch({ stage: 'result', pct: 0, lfPhase: 'error', lfError: text })
  }
}

/** Makes the reopened episode once more, after everything that costs or replaces something has been agreed to. */
export async function rerunTeodin(context: DeskContext, member: string): Promise<void> {
  const { bridge, confirm, tokens, member: workOf } = context
  const { lfProjectId: project, stage } = workOf(member)
  const openToken = tokens.held(member)
  const kept = project ? reviewSnapshots.get(project) : undefined
  if (!openToken || !kept || stage === 'making') return
  const refuse = (reason: string) => tell(context, cannotRemakeText, reason)
  const { snap } = kept
  if (kept.mode === 'view') return refuse(newerFolderText)
  if (!snap) return refuse(unreadableSettingsText)
  const isStillThere = () => workOf(member).lfProjectId === project && tokens.held(member) === openToken

  const { referenceUrl, reviewStyle, remakeMode } = snap
  const plan = await bridge
    .teodinRerunPlan({ openToken, referenceUrl, reviewStyle, remakeMode })
    .catch((error: unknown) => {
      if (isStillThere()) refuse(taskErrorText(error).text)
      return null
    })
  if (!plan || !isStillThere()) return
  const decision = remakeAgainPlan(plan, snap)
  if (decision.kind === 'newer') return refuse(decision.message)
  if (decision.confirm && !(await confirm(decision.confirm))) return
  if (decision.replaceDraft && !(await confirm(replaceDraftConfirm))) return
  // It may have been begun already while a question was open.
  if (isStillThere() && workOf(member).stage !== 'making') await runTeodinProduce(context, member, { openToken, snap })
}

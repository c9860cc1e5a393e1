import { taskErrorText } from '../../../kit/task-errors.ts'
import { textTaken } from '../../../kit/unfinished-texts.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { tell } from '../../../office/actions/desk-questions.ts'
import { runMemberTask } from '../../../office/actions/member-task.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { workNews } from '../../../production/progress/work-news.ts'
import { pastedLink } from '../../../production/video-links.ts'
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
    const { bridge, tokens, now } = context
    const startedAt = now()
    const isNew = 'sourcePath' in order
    // Or the new episode's card would offer to make the old one again.
    if (isNew) tokens.releaseProjectToken(member)
    task.patch({
      ...(isNew && longformStateDefaults),
      stage: 'making',
      pct: 0,
      procDetail: null,
      lfPhase: 'running',
      lfError: null,
      lfResult: null,
      lfStartedAt: startedAt,
    })
    ledgerBook.resetPieceCost(member)
    const request = isNew
      ? newReviewRequest(order.sourcePath, pastedLink(order.referenceUrl) ?? '')
      : reviewProduceRequest(order.snap, order.openToken)
    try {
      const signedOut = signInFirst(context)
      if (signedOut) throw new Error(signedOut)
      const result = await task.call(
        'longform_execute',
        (run_token) => bridge.teodinProduce({ ...request, profile: { ...request.profile }, run_token }),
        workNews,
      )
      const { scriptUsd, invoice } = result
      // What was made and spent counts, whoever looks at the desk by now.
      if (isNew && request.remakeMode === 'copy' && order.referenceUrl.trim()) recordCopyDraftSource(order.sourcePath)
      if (isNew) {
        textTaken({ desk: member, field: orderFields.film }, order.sourcePath)
        textTaken({ desk: member, field: orderFields.reference }, order.referenceUrl)
      }
      ledgerBook.addPieceUsd(member, scriptUsd ?? 0)
      ledgerBook.addPieceTtsUsd(member, invoice?.ttsUsd ?? 0)
      recordFinishedPiece(member, result, scriptUsd ?? 0, now())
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
  })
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

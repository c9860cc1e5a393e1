import { textTaken } from '../../../kit/saving/unfinished-texts.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { makeVideo, type PieceDesk } from '../../../longform/making/make-piece.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { tell } from '../../../office/actions/desk-questions.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../../office/actions/orders.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { pastedLink } from '../../../production/video-links.ts'
import { orderFields } from '../order-fields.ts'
import { cardDesk } from '../run/card-desk.ts'
import { type ReviewSnapshot, remakeAgainPlan, reviewSnapshots } from './review-reopening.ts'
import { newReviewRequest, reviewProduceRequest } from './review-requests.ts'
import { recordCopyDraftSource } from './review-settings.ts'
import { cannotRemakeText, newerFolderText, replaceDraftConfirm, unreadableSettingsText } from './review-texts.ts'

/** What a film review is made from: a film and a review to follow, or the project that lies on the desk. */
export type ReviewOrder =
  | { readonly sourcePath: string; readonly referenceUrl: string }
  | { readonly openToken: string; readonly snap: ReviewSnapshot }

/** Orders a whole film review, from the script to the draft. */
export async function runTeodinProduce(context: DeskContext, member: string, order: ReviewOrder): Promise<void> {
  const signedOut = signInFirst(context)
  if (signedOut) return context.patch(member, { stage: 'result', lfPhase: 'error', lfError: signedOut })
  const isNew = 'sourcePath' in order
  // Otherwise the new episode's card would offer to make the old one again.
  if (isNew) context.tokens.releaseProjectToken(member)
  const request = isNew
    ? newReviewRequest(order.sourcePath, pastedLink(order.referenceUrl) ?? '')
    : reviewProduceRequest(order.snap, order.openToken)
  ledgerBook.resetPieceCost(member)
  const facts = {
    request: { ...request, profile: { ...request.profile } },
    referenceUrl: isNew ? order.referenceUrl : '',
  }
  await giveOrder(context, reviewOrder, member, facts)
}

/** Shows the review on the desk while it is made, and what comes of it. */
function carryOutReview(context: DeskContext, task: OrderTask<'review'>): Promise<void> {
  const { member, startedAt, facts } = task
  const { request, referenceUrl } = facts
  const { sourcePath, remakeMode } = request
  const isRerun = Boolean(request.openToken)
  const cards = cardDesk(context, task)
  const desk: PieceDesk = {
    ...cards,
    // What was made counts, whoever looks at the desk by now.
    isStale: () => false,
    show: (step) => {
      if (step.kind === 'making') task.patch({ ...(!isRerun && longformStateDefaults), lfStartedAt: startedAt })
      cards.show(step)
      if (step.kind !== 'made') return
      const { scriptUsd } = step.result
      const lfMadeSec = Math.round((context.now() - startedAt) / 1000)
      task.patch({ lfMadeSec, lfWriteCost: scriptUsd === null ? null : { usd: scriptUsd, model: 'Claude' } })
    },
    // The script is written within the run.
    bill: () => ({ scriptUsd: 0 }),
  }
  const onMade = () => {
    if (isRerun) return
    if (remakeMode === 'copy' && referenceUrl.trim()) recordCopyDraftSource(sourcePath)
    textTaken({ desk: member, field: orderFields.film }, sourcePath)
    textTaken({ desk: member, field: orderFields.reference }, referenceUrl)
  }
  return makeVideo(context, desk, {
    id: task.id,
    send: (run) => context.bridge.teodinProduce({ ...request, ...run }),
    onMade,
  })
}

export const reviewOrder: OrderWays<'review'> = {
  kind: 'review',
  carryOut: carryOutReview,
  // Film and link stand in their fields until a review was made of them.
  cutOff: ({ patch }, { member }) => patch(member, { stage: 'result', lfPhase: 'error', lfError: cutOffText }),
}

const cutOffText =
  '앱이 꺼지면서 만들던 리뷰가 멈췄어요 — 같은 영화를 다시 맡기면 만들어 둔 대본과 목소리는 그대로 써요.'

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

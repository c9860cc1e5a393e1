import type { Order } from '../../../../common/orders/orders.ts'
import type { WizardOrderKind } from '../../../../common/production/wizard-orders.ts'
import { accountScope } from '../../../kit/account/account-resets.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { OrderWays } from '../../../office/actions/orders.ts'
import { subtitleRemakeOf, takeRetelling } from '../variants/subtitle-remake.ts'
import { findClipSource } from './clip-sources.ts'
import { cutDraftsOrder, cutsOrder, variantDraftsOrder } from './cut-orders.ts'
import { refusedRecord } from './history-record.ts'
import {
  editorExportOrder,
  extractOrder,
  remakeDraftOrder,
  retellingOrder,
  scriptsOrder,
  sourceOrder,
} from './remake-orders.ts'
import { exportEnded } from './remake-run.ts'
import { giveBackLink } from './wizard-context.ts'
import { filedFor, type OrderParts, rememberedAnswer, type WizardOrder } from './wizard-order.ts'

/**
 * What the wizard had ordered before the page was loaded anew, or before its account left: whatever comes of it is put into the
 * history, and what was lost with the application is said to be.
 */
export const leftOrders: { readonly [Kind in WizardOrderKind]: OrderWays<Kind> } = {
  wizardExtract: filed(extractOrder, ({ request }) => request.url),
  wizardCuts: filed(cutsOrder, ({ request }) => request.source_url),
  wizardSource: found(sourceOrder, (_parts, { request }, answer) => findClipSource(request.url, answer)),
  wizardScripts: filed(scriptsOrder),
  wizardCutDrafts: filed(cutDraftsOrder),
  wizardVariantDrafts: filed(variantDraftsOrder),
  wizardRemakeDraft: filed(remakeDraftOrder),
  wizardExport: filed(editorExportOrder),
  wizardRetelling: found(retellingOrder, (_parts, { request }, answer) =>
    takeRetelling(subtitleRemakeOf(request.analysis_id, request.segments), request, answer),
  ),
}

type Take<Kind extends WizardOrderKind, Answer> = (
  parts: OrderParts,
  facts: Order<Kind>['facts'],
  answer: () => Promise<Answer>,
) => Promise<void>

function found<Kind extends WizardOrderKind, Answer>(
  { kind, make }: WizardOrder<Kind, Answer>,
  take: Take<Kind, Answer>,
): OrderWays<Kind> {
  const made = async (id: string) => {
    const answer = rememberedAnswer(id)
    if (answer === undefined) throw new Error('앱이 꺼지면서 맡긴 작업이 멈췄어요 — 다시 맡겨 주세요.')
    return answer as Answer
  }
  return {
    kind,
    isBeside: true,
    carryOut: (context, { id, facts, call }) =>
      take(partsOf(context, id), facts, () => make(context.bridge, facts, call)),
    cutOff: (context, { id, facts }) => void take(partsOf(context, id), facts, () => made(id)),
  }
}

/** Says what becomes of it in the window's corner, and gives the link back of which nothing could be made. */
function filed<Kind extends WizardOrderKind, Answer>(
  order: WizardOrder<Kind, Answer>,
  linkOf?: (facts: Order<Kind>['facts']) => string,
): OrderWays<Kind> {
  return found(order, async (parts, facts, answer) => {
    const account = accountScope()
    try {
      const refused = refusedRecord(parts)
      const made = refused ? null : await answer()
      const record = refused ?? (made && (await order.file(parts, facts, made)))
      await filedFor(parts.order ?? '', made, record)
      // The next account has ordered nothing, and this one finds it in the history.
      if (accountScope() !== account) return
      const text = record ? '전에 맡긴 쇼츠 작업이 끝났어요 — ‘내 결과물’에 있어요.' : exportEnded
      showToast({ kind: 'success', text, hold: true })
    } catch (failure) {
      const sentence = failureSentence(failure)
      if (!sentence || accountScope() !== account) return
      const which = linkOf ? giveBackLink(linkOf(facts)) : ''
      showToast({ kind: 'error', text: `쇼츠 작업 실패: ${sentence}${which}`, hold: true })
    }
  })
}

const partsOf = ({ bridge, timers, session }: DeskContext, order: string): OrderParts => ({
  bridge,
  timers,
  order,
  owner: () => {
    const { status, email } = session()
    return status === 'valid' ? email.trim().toLowerCase() : ''
  },
})

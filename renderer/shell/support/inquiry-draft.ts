import { createStore } from '../../../common/store.ts'
import { fallbackAreaId, type InquiryKind } from '../../../common/support/inquiry.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'

export interface InquiryDraft {
  readonly kind: InquiryKind
  readonly area: string
  readonly title: string
  readonly body: string
}

/** What the user has written and not sent. It comes back with the dialog, and belongs to the account that wrote it. */
export const unsentInquiryDraft = createStore<InquiryDraft>({
  kind: 'bug',
  area: fallbackAreaId,
  title: '',
  body: '',
})

registerAccountReset('unsent-inquiry', unsentInquiryDraft.reset)

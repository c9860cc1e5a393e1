import { fallbackAreaId, type InquiryKind, isInquiryKind } from '../../../common/support/inquiry.ts'
import { changeForm, type FormTexts, formTaken, unfinishedForm, useUnfinishedForm } from '../../kit/unfinished-form.ts'

export interface InquiryDraft {
  readonly kind: InquiryKind
  readonly area: string
  readonly title: string
  readonly body: string
}

const place = { desk: 'support', field: 'inquiry' }

function draftOf({ kind, area = fallbackAreaId, title = '', body = '' }: FormTexts): InquiryDraft {
  return { kind: isInquiryKind(kind) ? kind : 'bug', area, title, body }
}

/** What the user has written and not sent. It comes back with the dialog, and belongs to the account that wrote it. */
export const unsentInquiry = (): InquiryDraft => draftOf(unfinishedForm(place))
export const useUnsentInquiry = (): InquiryDraft => draftOf(useUnfinishedForm(place))
export const changeInquiry = (changes: Partial<InquiryDraft>): void => changeForm(place, changes)

/** The makers have it. An inquiry that was begun meanwhile stays. */
export function inquirySent({ title, body }: InquiryDraft): void {
  const now = unsentInquiry()
  if (now.title === title && now.body === body) formTaken(place, unfinishedForm(place))
}

import { fallbackAreaId, type InquiryKind, isInquiryKind } from '../../../common/support/inquiry.ts'
import {
  changeForm,
  type FormTexts,
  formTaken,
  unfinishedForm,
  useUnfinishedForm,
} from '../../kit/saving/unfinished-form.ts'

export interface UnsentInquiry {
  readonly kind: InquiryKind
  readonly area: string
  readonly title: string
  readonly body: string
}

const place = { desk: 'support', field: 'inquiry' }

function inquiryOf({ kind, area = fallbackAreaId, title = '', body = '' }: FormTexts): UnsentInquiry {
  return { kind: isInquiryKind(kind) ? kind : 'bug', area, title, body }
}

/** What the user has written and not sent. It comes back with the dialog, and belongs to the account that wrote it. */
export const unsentInquiry = (): UnsentInquiry => inquiryOf(unfinishedForm(place))
export const useUnsentInquiry = (): UnsentInquiry => inquiryOf(useUnfinishedForm(place))
export const changeInquiry = (changes: Partial<UnsentInquiry>): void => changeForm(place, changes)

/** The makers have it. An inquiry that was begun meanwhile stays. */
export function inquirySent({ title, body }: UnsentInquiry): void {
  const now = unsentInquiry()
  if (now.title === title && now.body === body) formTaken(place, unfinishedForm(place))
}

/** What the user asks the makers: the same kinds and limits in the dialog, in the service process and on the site. */

export const inquiryKinds = [
  {
    id: 'bug',
    label: '오류',
    hint: '안 되거나 멈춰요',
    titleExample: '예) 캡컷으로 내보내기를 누르면 멈춰요',
    bodyExample: [
      '예) 제작 화면에서 「캡컷으로 내보내기」를 누르면 진행이 멈추고 「저장하지 못했어요」라고 떠요.',
      '언제, 무엇을 눌렀을 때 어떻게 됐는지, 화면에 뜬 말이 있으면 그대로 적어 주세요.',
    ],
  },
  {
    id: 'question',
    label: '사용 문의',
    hint: '쓰는 법이 궁금해요',
    titleExample: '예) 만든 프리셋을 다른 PC로 옮기고 싶어요',
    bodyExample: [
      '예) 집 PC에서도 같은 프리셋을 쓰고 싶어요. 어떻게 옮기나요?',
      '하려는 일과 어디에서 막혔는지 적어 주세요.',
    ],
  },
  {
    id: 'feature',
    label: '기능 요청',
    hint: '있으면 좋겠어요',
    titleExample: '예) 자막 글꼴을 고르고 싶어요',
    bodyExample: [
      '예) 자막 글꼴을 직접 고를 수 있으면 좋겠어요.',
      '어떤 기능이 있으면 좋을지, 그러면 무엇이 편해지는지 적어 주세요.',
    ],
  },
  {
    id: 'account',
    label: '계정·결제',
    hint: '로그인·결제·환불',
    titleExample: '예) 결제했는데 이용권이 안 보여요',
    bodyExample: [
      '예) 어제 결제했는데 아직 이용권이 보이지 않아요.',
      '결제한 날짜와 방법을 적어 주시면 더 빨리 찾아요.',
    ],
  },
] as const

export type InquiryKind = (typeof inquiryKinds)[number]['id']

export const isInquiryKind = (value: unknown): value is InquiryKind => inquiryKinds.some(({ id }) => id === value)

export const supportTitleMax = 120
export const supportBodyMax = 10_000

/** The area of an inquiry that belongs to none of those the site lists. */
export const fallbackAreaId = 'etc'

export interface SupportArea {
  readonly id: string
  readonly name: string
}

export interface SupportInquiry {
  readonly kind: InquiryKind
  readonly area: string
  readonly title: string
  readonly body: string
  readonly withDiagnostics: boolean
  readonly withScreenshot: boolean
}

export interface SupportDiagnostics {
  readonly appVersion: string
  readonly os: string
  readonly info: Readonly<Record<string, string>>
  /** The account's recent log lines, without anything secret or personal. */
  readonly log: string
}

/** What may go with an inquiry, shown to the user before it does. */
export interface PreparedSupport {
  /** A JPEG as data URL. */
  readonly screenshot: string | null
  readonly diagnostics: SupportDiagnostics
}

export type InquiryResult =
  | { readonly ok: true; readonly no: number; readonly extras: 'skipped' | 'saved' | 'failed' }
  | {
      readonly ok: false
      readonly reason: string
      readonly message: string
      /** Offer to go on in the browser. */
      readonly browser: boolean
    }

/** A page of the support site. */
export type SupportPage =
  | { readonly to: 'mine' }
  | { readonly to: 'ticket'; readonly no: number }
  | { readonly to: 'new'; readonly kind?: string; readonly title?: string; readonly body?: string }

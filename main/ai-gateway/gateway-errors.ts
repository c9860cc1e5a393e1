import { recordOf, textOrNull } from '../../common/json-fields.ts'

/** An AI task that the gateway did not carry out. The message is for the user. */
export class LlmGatewayError extends Error {
  override readonly name = 'LlmGatewayError'
  /** The gateway's own word, such as "insufficient_credit", or one of the client's. */
  readonly reason: string

  constructor(reason: string, message: string) {
    super(message)
    this.reason = reason
  }
}

export function gatewayError(status: number, body: unknown): LlmGatewayError {
  const refusal = recordOf(body)
  const reason = textOrNull(refusal.reason) ?? `http_${status}`
  if (typeof refusal.message === 'string' && refusal.message) return new LlmGatewayError(reason, refusal.message)
  return new LlmGatewayError(
    reason,
    status >= 500
      ? `[${status}] 우리 서버가 잠시 응답하지 못했어요 — 잠시 뒤 다시 시도해 주세요.`
      : '서버 처리 중 오류가 발생했습니다.',
  )
}

/** What the writers show when the maker of a model has too much to do. */
export function overloadMessage(vendor: string, action = '잠시 뒤 다시 시도해 주세요', extra = ''): string {
  const label = vendor === '제미나이' ? '제미나이(구글)' : '클로드(앤트로픽)'
  const text = `${label} 서버에 과부하가 걸렸어요 — 우리 앱 문제가 아니에요. ${action}.`
  return extra ? `${text} ${extra}` : text
}

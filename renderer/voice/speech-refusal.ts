import type { TtsStudioError } from '../../common/speech/narration.ts'
import { cleanInvokeError, isForTheUser } from '../kit/texts/error-text.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'

/** A request that didn't even come back, told like the failures of a speech service. */
export function unknownTtsError(failure: unknown, provider: string): TtsStudioError {
  const message = cleanInvokeError(failure)
  return { kind: 'unknown', provider, message, retryable: false, batch_fatal: false }
}

const refusals: Readonly<Record<string, string>> = {
  invalid_key: '키가 맞지 않아요',
  no_credit: '남은 크레딧이 없어요',
  plan_limit: '지금 플랜의 한도를 넘었어요',
  forbidden: '지금 플랜으로는 쓸 수 없어요',
  login_required: '다시 로그인해 주세요',
}

/** What a sentence for the user adds for support. */
const foreignAside = /\s*\([^()가-힣]*\)$/

/** What a speech service answered, as a sentence for the user. */
export function refusalText({ kind, message }: Pick<TtsStudioError, 'kind' | 'message'>): string {
  const told = message.replace(foreignAside, '')
  if (isForTheUser(told)) return told
  return refusals[kind] ?? failureSentence(message, 'voice', '서비스가 답하지 않았어요')
}

/** Why nothing can be heard or recorded, whichever layer failed. Empty for the user's own stop. */
export const speechFailureSentence = (failure: unknown): string =>
  refusalText({ kind: 'unknown', message: cleanInvokeError(failure) })

const oldPrefix = 'AIza'
const newPrefix = 'AQ.'

/** Whether a key has the form that Google stops taking. */
export function isLegacyGeminiKey(value: unknown): boolean {
  return typeof value === 'string' && value.trim().startsWith(oldPrefix)
}

export const legacyGeminiKeyMessage = `지원이 끝난 예전 형식(${oldPrefix}…) 키예요. 구글이 2026년 9월부터 받지 않아요 — Google AI Studio에서 새 키(${newPrefix}…)를 발급받아 넣어 주세요.`

export const legacyGeminiKeySavedMessage = `저장된 키가 지원이 끝난 예전 형식(${oldPrefix}…)이에요. 구글이 2026년 9월부터 받지 않아요 — Google AI Studio에서 새 키(${newPrefix}…)를 발급받아 바꿔 넣어 주세요.`

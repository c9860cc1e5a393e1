import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import type { FailureSource } from '../../kit/texts/task-errors.ts'

const refused = /\b(?:403|429)\b|forbidden|too many requests/i
const aiWords = /gemini|claude|overloaded|\bmodel\b|quota/i
const keyWords = /api[_ ]?key/i

/**
 * Reading a reference asks the video platform first, and the makers' AI only with what that gave: a bare refusal is the
 * platform's.
 */
export function readingSource(failure: unknown): FailureSource {
  const message = cleanInvokeError(failure)
  return refused.test(message) && !aiWords.test(message) ? 'video' : 'company'
}

/** Pictures are looked for by the makers' server, which may use the user's own key. */
export const pictureSource = (failure: unknown): FailureSource =>
  keyWords.test(cleanInvokeError(failure)) ? 'ai' : 'company'

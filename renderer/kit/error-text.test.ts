/*
 * Pins down how thrown values become a readable sentence, and how the exact and the generous test
 * for a user's stop differ.
 */
import { describe, expect, it } from 'vitest'
import { abortErrorPattern, cleanInvokeError, isStoppedByUser, mentionsCancel } from './error-text.ts'

describe('cleanInvokeError', () => {
  // The last mark counts, so nested prefixes all go: 'a: Error: b: Error: c' leaves 'c'.
  it.each([
    ["Error invoking remote method 'x': Error: 원본을 찾지 못했어요. ", '원본을 찾지 못했어요.'],
    ['a: Error: b: Error: c', 'c'],
    ['  plain  ', 'plain'],
  ])('shows the sentence of %j alone', (message, text) => {
    expect(cleanInvokeError(new Error(message))).toBe(text)
  })

  it('takes whatever was thrown', () => {
    expect(cleanInvokeError('text')).toBe('text')
    expect(cleanInvokeError({ message: 42 })).toBe('42')
    expect(cleanInvokeError(undefined)).toBe('')
  })
})

describe('stopped by the user', () => {
  // Neither test includes the other: 'operation was aborted' passes only the exact one,
  // 'uncancelled' only the generous. Hangul overrules an abort word, but not the code -32099.
  it.each([
    // message, exact, generous
    ['cancelled by user (-32099)', true, true],
    ['작업을 멈췄어요 (-32099)', true, true],
    ['AbortError: The operation was aborted', true, false],
    ['request cancelled', true, true],
    ['cancellation policy', false, true],
    ['uncancelled', false, true],
    ['cancel 버튼을 다시 눌러 주세요', false, true],
    ['network down', false, false],
  ])('%s: exact %s, generous %s', (message, exact, generous) => {
    expect(isStoppedByUser(message)).toBe(exact)
    expect(mentionsCancel(message)).toBe(generous)
  })

  it('finds the abort words as words only', () => {
    expect(abortErrorPattern.test('abort error')).toBe(true)
    // An underscore counts as a word character, so the lookarounds reject this one.
    expect(abortErrorPattern.test('job_cancel_2')).toBe(false)
  })
})

/*
 * Pins down what the log shows of call parameters and how text is turned into hexadecimal code
 * points.
 */
import { expect, test } from 'vitest'
import { hexPreview, maskRunnerParams } from './runner-log.ts'

test('parameters are logged without secrets and without long texts, at any depth', () => {
  const masked = maskRunnerParams({
    api_key: 'abcdefgh',
    password: 'short',
    tts_api_key: '',
    token_count: 7,
    text: 'x'.repeat(121),
    title: 'x'.repeat(120),
    voices: [{ ApiKey: 'abcdefghij', name: '수아' }],
    secrets: ['abcdefghijkl'],
  })
  // Eight characters is the shortest secret that shows its first four, and 120 the longest text
  // kept whole; `secrets` passes its secrecy on to its items.
  expect(masked).toEqual({
    api_key: 'abcd…(8)',
    password: '…(5)',
    tts_api_key: '',
    token_count: 7,
    text: '<string:121>',
    title: 'x'.repeat(120),
    voices: [{ ApiKey: 'abcd…(10)', name: '수아' }],
    secrets: ['abcd…(12)'],
  })
})

test('hexPreview shows code points', () => {
  expect(hexPreview('A\n가🎬')).toBe('41 0a ac00 1f3ac')
})

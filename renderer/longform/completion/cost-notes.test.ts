import { expect, it } from 'vitest'
import { type LongformResult, readLongformResult } from '../../../common/longform/longform-result.ts'
import type { ScriptCost } from '../../../common/longform/piece-facts.ts'
import { amountText, productionCostTotal, scriptCostNote, ttsCostNote } from './cost-notes.ts'
import { uploadDescription } from './upload-texts.ts'

const invoice = (fields: object): LongformResult['invoice'] => readLongformResult({ invoice: fields }).invoice

it.each<readonly [string, object | null, ScriptCost | null, string]>([
  ['script and voice', { ttsSynthChars: 9, ttsUsd: 0.1 }, { usd: 0.2 }, '약 405원'],
  [
    'a script that was paid for back then',
    { ttsSynthChars: 9, ttsUsd: 0.1 },
    { usd: 5, paidAt: '2026-01-05' },
    '약 135원',
  ],
  ['a free voice, whatever it would cost', { ttsSynthChars: 9, ttsFree: true, ttsUsd: 3 }, { usd: 0 }, '0원'],
  ['a voice that was there already', { ttsSynthChars: 0, ttsUsd: 3 }, null, '0원'],
  [
    'what the account really lost',
    { ttsSynthChars: 9, ttsUsd: 3, ttsActualUsd: 0.1, ttsWalletBefore: 5, ttsWalletAfter: 4.9 },
    null,
    '135원',
  ],
  ['nothing known', null, null, '0원'],
])('adds up %s', (_, voice, script, total) => {
  const { usd, estimated } = productionCostTotal(voice && invoice(voice), script)
  expect(amountText(usd, estimated)).toBe(total)
})

it('says where each figure comes from', () => {
  const written = { usd: 1, tokensIn: 12_000, tokensOut: 900 }
  expect(scriptCostNote({ ...written, model: 'gemini-3' }).note).toMatch(
    /^gemini-3 · 입력 12,000 · 출력 900 토큰 × 구글 단가.*실제 0원$/,
  )
  expect(scriptCostNote({ ...written, model: 'claude-opus' }).note).toContain('× 클로드 단가')
  const measured = { ttsSynthChars: 9, ttsActualUsd: 0.1, ttsWalletBefore: 5, ttsWalletAfter: 4.9 }
  expect(ttsCostNote(invoice(measured)).note).toContain('$5.00 → $4.90')
})

it('credits the original only when it is known', () => {
  const nobody = { url: '', channel: '' }
  expect(uploadDescription([' '], nobody, 'me@example.com')).toBe('')
  const text = uploadDescription(['첫 줄', ''], { url: 'https://youtu.be/a', channel: ' ' }, '')
  expect(text).toMatch(/^첫 줄\n\n─{10}\n📌 출처 \(Source\)\n원본 영상 \/ Original video: https:\/\/youtu.be\/a\n\n/)
})

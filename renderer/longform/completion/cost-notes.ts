import type { LongformInvoice } from '../../../common/longform/job-records.ts'
import type { ScriptCost } from '../../../common/longform/piece-facts.ts'
import { krwText } from '../../../common/money.ts'
import { groupedNumber } from '../../../common/number-text.ts'

/** What a part of the production cost, and how that is known. */
export interface CostLine {
  readonly usd: number
  readonly kind: 'none' | 'reused' | 'free' | 'measured' | 'estimate'
  readonly note: string
}

export function scriptCostNote(cost: ScriptCost | null): CostLine {
  if (cost?.paidAt) return { usd: 0, kind: 'none', note: '그때 이미 낸 대본 값이에요 — 이번 합계에 넣지 않아요' }
  if (cost?.usd === undefined || cost.paidAt === null) return { usd: 0, kind: 'reused', note: '기존 대본 재사용' }
  const { usd, tokensIn, tokensOut, model } = cost
  const tokens =
    tokensIn === undefined || tokensOut === undefined
      ? '토큰 수'
      : `입력 ${groupedNumber(tokensIn)} · 출력 ${groupedNumber(tokensOut)} 토큰`
  const named = model ? `${model} · ` : ''
  // Only Google's keys may be free of charge.
  const isClaude = /claude/i.test(model ?? '')
  const rate = isClaude
    ? '클로드 단가로 계산한 추정 — 실제 청구는 계정 청구서가 정본'
    : '구글 단가로 계산한 추정 — 키가 무료 등급(결제 미연결)이면 실제 0원'
  return { usd, kind: 'estimate', note: `${named}${tokens} × ${rate}` }
}

/** `spokenUsd` is what all voices of the video have cost, where more is known than its last assembly. */
export function ttsCostNote(invoice: LongformInvoice | null, spokenUsd = 0): CostLine {
  const line = lastVoiceCost(invoice)
  if (!(spokenUsd > line.usd)) return line
  return {
    usd: spokenUsd,
    kind: 'estimate',
    note: '이번 편에 쓴 목소리를 모두 더한 추정 — 실제 청구는 계정 청구서가 정본',
  }
}

function lastVoiceCost(invoice: LongformInvoice | null): CostLine {
  if (!invoice) return { usd: 0, kind: 'none', note: '' }
  const { ttsSynthChars, ttsFree, ttsNote, ttsEngine, ttsUsd } = invoice
  const { ttsActualUsd, ttsWalletBefore, ttsWalletAfter } = invoice
  if (!(ttsSynthChars > 0)) return { usd: 0, kind: 'reused', note: '새로 합성한 줄이 없어요 — 전부 재사용' }
  if (ttsFree) {
    return { usd: 0, kind: 'free', note: ttsNote || `무료 엔진${ttsEngine ? `(${ttsEngine})` : ''}` }
  }
  if (ttsActualUsd !== null && ttsWalletBefore !== null && ttsWalletAfter !== null) {
    const wallet = `$${ttsWalletBefore.toFixed(2)} → $${ttsWalletAfter.toFixed(2)}`
    return { usd: ttsActualUsd, kind: 'measured', note: `계정 잔액 ${wallet} — 합성 앞뒤로 읽은 실제 차감` }
  }
  const note = `${ttsNote ? `${ttsNote} ` : ''}단가 환산 추정 — 실제 청구는 계정 청구서가 정본`
  return { usd: ttsUsd, kind: 'estimate', note }
}

export function productionCostTotal(invoice: LongformInvoice | null, cost: ScriptCost | null, spokenUsd = 0) {
  const lines = [scriptCostNote(cost), ttsCostNote(invoice, spokenUsd)]
  return {
    usd: lines.reduce((sum, { usd }) => sum + usd, 0),
    estimated: lines.some(({ kind, usd }) => kind === 'estimate' && usd > 0),
  }
}

export function amountText(usd: number, estimated: boolean): string {
  if (!(usd > 0)) return '0원'
  return `${estimated ? '약 ' : ''}${krwText(usd)}`
}

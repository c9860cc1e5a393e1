import { groupedNumber } from './number-text.ts'

/** Fixed, so that the same work always shows the same price. */
const krwPerUsd = 1_350

/** Dollars as whole won: "2,025원". */
export function krwText(usd: number): string {
  return `${groupedNumber(Math.round(usd * krwPerUsd))}원`
}

/** Fixed, so that the same work always shows the same price. */
const krwPerUsd = 1_350

const grouped = new Intl.NumberFormat('ko-KR')

/** Dollars as whole won: "2,025원". */
export function krwText(usd: number): string {
  return `${grouped.format(Math.round(usd * krwPerUsd))}원`
}

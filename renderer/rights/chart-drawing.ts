/** Where lines and labels of a chart go. */

export interface ChartPoint {
  readonly x: number
  readonly y: number
}

/** A curve through all points, as the path of an SVG. */
export function smoothLinePath(points: readonly ChartPoint[]): string {
  const first = points[0]
  if (!first || points.length < 2) return ''
  const segments = points.slice(1).map((to, index) => {
    const from = points[index] ?? first
    const before = points[index - 1] ?? from
    const after = points[index + 2] ?? to
    const lead = { x: from.x + (to.x - before.x) / 6, y: from.y + (to.y - before.y) / 6 }
    const tail = { x: to.x - (after.x - from.x) / 6, y: to.y - (after.y - from.y) / 6 }
    return `C${[lead, tail, to].map(written).join(' ')}`
  })
  return `M${written(first)}${segments.join('')}`
}

const written = ({ x, y }: ChartPoint): string => `${x.toFixed(1)},${y.toFixed(1)}`

/** Moves labels apart until none covers another, within the given heights; in the order in which they came. */
export function spreadLabels(
  positions: readonly number[],
  gap: number,
  top: number,
  bottom: number,
): readonly number[] {
  const order = positions.map((y, index) => ({ y, index })).sort((one, other) => one.y - other.y)
  let placed = order.map(({ y }) => y)
  for (const [at, y] of placed.entries()) placed[at] = Math.max(y, at > 0 ? (placed[at - 1] ?? y) + gap : y)
  if ((placed.at(-1) ?? bottom) > bottom) {
    let below = bottom + gap
    placed = placed
      .toReversed()
      .map((y) => {
        below = Math.min(y, below - gap)
        return below
      })
      .reverse()
  }
  if ((placed[0] ?? top) < top) {
    placed = placed.map((_, at) => top + (at * (bottom - top)) / Math.max(1, placed.length - 1))
  }
  const result = [...positions]
  for (const [at, { index }] of order.entries()) result[index] = placed[at] ?? top
  return result
}

const wideCharacter = /[가-힣ㄱ-ㅣ一-\u9fff\u3040-\u30ff]/

/** In units of the type's size. */
const chartGlyphWidth = (character: string): number => (wideCharacter.test(character) ? 1 : 0.55)

export const chartTextWidth = (text: string): number =>
  [...text].reduce((width, character) => width + chartGlyphWidth(character), 0)

/** The text as far as there is room for it. */
export function ellipsizeChartLabel(text: string, budget: number): string {
  if (chartTextWidth(text) <= budget) return text
  const ellipsisWidth = 0.55
  let kept = ''
  for (const character of text) {
    if (chartTextWidth(kept + character) > budget - ellipsisWidth) break
    kept += character
  }
  return `${kept}…`
}

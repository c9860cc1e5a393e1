/** How many variants of a script a desk asks for at once: alone, and when the user looks on. */
const variantCounts: Readonly<Record<string, readonly [onAutopilot: number, byHand: number]>> = {
  vadivuv: [1, 2],
  merrit: [1, 2],
  quenna: [1, 2],
  issuepd: [2, 2],
  shoppd: [2, 2],
  shoppd2: [2, 2],
}

export function scriptVariantCount(member: string, autopilot: boolean): number {
  const [onAutopilot, byHand] = variantCounts[member] ?? [2, 5]
  return autopilot ? onAutopilot : byHand
}

/**
 * A script asked for while the original is still being matched is parked. This tells what becomes of it whenever the
 * match moves on: wait longer, ask now, or forget it.
 */
export function matchMarkState(match: {
  readonly waiting: boolean
  readonly matched: boolean
}): 'wait' | 'fire' | 'drop' {
  if (match.waiting) return 'wait'
  return match.matched ? 'fire' : 'drop'
}

/**
 * Subtitle extractions that the user chose to finish without the original video. A new extraction is a new choice, so
 * they are known by identity, and none is kept alive by it.
 */
export const proceedWithoutOriginal = new WeakSet<object>()

export function originalMatchMissing(desk: {
  readonly isRemake: boolean
  readonly matching: boolean
  readonly hasMatch: boolean
}): boolean {
  return desk.isRemake && !desk.matching && !desk.hasMatch
}

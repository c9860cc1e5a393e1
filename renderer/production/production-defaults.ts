/** How a member's export request is made up, where the user chooses nothing else. */
export interface ProductionDefaults {
  /** reference-exact: subtitles stand where the reference has them. */
  readonly subtitleTiming: 'standard' | 'reference-exact'
  readonly styleSource: 'director-note'
  readonly decorLayout: 'none' | 'editor'
  /** reference: the reference video itself lies under the cut instead of original scenes. */
  readonly sourceMode: 'original' | 'reference'
}

const usual: ProductionDefaults = {
  subtitleTiming: 'standard',
  styleSource: 'director-note',
  decorLayout: 'none',
  sourceMode: 'original',
}
const subtitleShorts: ProductionDefaults = { ...usual, subtitleTiming: 'reference-exact', sourceMode: 'reference' }

export function productionDefaults(member: string): ProductionDefaults {
  return member === 'merrit' ? subtitleShorts : usual
}

/** The style with which the variety remake desk has subtitles extracted. */
export const viralStyleId = 'viral'

/** Seconds count only when there is one for every line. */
export function lineRefTiming(
  member: string,
  lineCount: number,
  lineRefSecs: readonly (number | null)[] | null | undefined,
): { readonly lineRefSecs: readonly (number | null)[] | null; readonly subtitleExactTiming: boolean } {
  const secs = lineCount > 0 && lineRefSecs?.length === lineCount ? [...lineRefSecs] : null
  return {
    lineRefSecs: secs,
    subtitleExactTiming: secs !== null && productionDefaults(member).subtitleTiming === 'reference-exact',
  }
}

/** The overseas mid-form desk alone sends what the reference says beside each line. */
export function sendsReferenceTexts(member: string, referenceAnalysis: string | null | undefined): boolean {
  return member === 'quenna' && Boolean(referenceAnalysis?.trim())
}

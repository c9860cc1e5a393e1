import { hasSearchMatch } from '../../../common/search/search-match.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import type { ScriptRules } from '../script-rules.ts'
import type { WorkspaceHost } from '../workspace-host.ts'
import { originalMatchMissing } from './without-original.ts'

/** The match as the workspace shows it: none on desks that cut nothing from originals. */
export function foundOriginal({ usesOriginal }: ScriptRules, { original }: WorkspaceHost): SearchResult | null {
  return usesOriginal && hasSearchMatch(original) ? original : null
}

export function isOriginalMissing({ usesOriginal }: ScriptRules, { original, origMatching }: WorkspaceHost): boolean {
  return originalMatchMissing({ isRemake: usesOriginal, matching: origMatching, hasMatch: hasSearchMatch(original) })
}

/** The surest piece; the first of equals. */
export function bestSegment({ segments }: SearchResult): MatchSegment | null {
  const weight = ({ confidence, matched_chunks }: MatchSegment) => confidence * matched_chunks
  return segments.toSorted((one, other) => weight(other) - weight(one))[0] ?? null
}

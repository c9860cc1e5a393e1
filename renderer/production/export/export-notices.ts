export const referenceFallbackNotice =
  '원본 장면을 하나도 못 찾아서, 원본 대신 레퍼런스 쇼츠가 통째로 깔렸어요(쇼츠에 박힌 자막·효과까지 그대로).'

const ignoredNotice = /^(.*?) — 무시: /s

/** One line for each thing the export warns of, however often it does. */
export function foldNotices(warnings: readonly string[] | null | undefined): string[] {
  const groups = new Map<string, { readonly first: string; readonly subject: string | null; count: number }>()
  for (const warning of warnings ?? []) {
    const subject = ignoredNotice.exec(warning)?.[1] ?? null
    const key = subject === null ? `same:${warning}` : `ignored:${subject}`
    const group = groups.get(key)
    if (group) group.count += 1
    else groups.set(key, { first: warning, subject, count: 1 })
  }
  return [...groups.values()].map(({ first, subject, count }) => {
    if (count === 1) return first
    return subject === null ? `${first} — 같은 알림 ${count}건` : `${subject} — ${count}곳은 그대로 뒀어요`
  })
}

/** Says first that the reference itself was laid under the cut, where scenes of the original were wanted. */
export function withFallbackNotice(
  wantsOriginal: boolean,
  originalClipCount: number,
  warnings: readonly string[],
): readonly string[] {
  const fellBack = wantsOriginal && originalClipCount === 0
  return fellBack ? [referenceFallbackNotice, ...warnings] : warnings
}

/** The notice apart from the first other warning; the export shows them in different places. */
export function splitFallbackNotice(warnings: readonly string[]): {
  readonly notice: string | null
  readonly live: string | null
} {
  return {
    notice: warnings.includes(referenceFallbackNotice) ? referenceFallbackNotice : null,
    live: warnings.find((warning) => warning !== referenceFallbackNotice) ?? null,
  }
}

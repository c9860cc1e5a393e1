import { parseJson, textsOf } from '../../../../common/json-fields.ts'
import { defaultCloneVoiceId } from '../../../../common/longform/longform-profile.ts'
import type { RemakeMode } from '../../../../common/projects/movie-review-state.ts'
import { setting } from '../../../kit/saving/setting.ts'

/** How the movie-review desk makes its next video, as the user left it on this computer. */

export const reviewStyleOptions = [
  { value: '', label: '작품에 맞게 자동', hint: '어떤 영화인지 보고 알아서 골라요' },
  { value: 'incident', label: '스릴러 · 범죄 · 미스터리', hint: '사건을 쌓아 반전까지 끌고 가요' },
  { value: 'emotion', label: '로맨스 · 가족 · 코미디', hint: '대사를 살리고 나레이션은 짧게 넣어요' },
  { value: 'spectacle', label: '액션 · SF · 공포', hint: '장면을 길게 보여주고 말을 아껴요' },
] as const
export type ReviewStyle = (typeof reviewStyleOptions)[number]['value']

export const reviewRemakeModeOptions = [
  { value: 'copy', label: '레퍼런스 그대로', hint: '나레이션·컷 전부 1:1 재현 — 대본비 0원' },
  { value: 'vary', label: '우리 문법으로 변주', hint: '리뷰 문법대로 나레이션을 새로 써요 (클로드)' },
] as const satisfies readonly { readonly value: RemakeMode; readonly label: string; readonly hint: string }[]

/** Speed of the narration where a project has none of its own. */
export const reviewTtsSpeed = 1.1

export const reviewVoiceId = setting<string>('teodinVoiceId', {
  whose: 'computer',
  read: (stored) => stored?.trim() || defaultCloneVoiceId,
  write: String,
})

export const reviewStyle = setting<ReviewStyle>('teodinReviewStyle', {
  whose: 'computer',
  read: (stored) => reviewStyleOptions.find(({ value }) => value === stored)?.value ?? '',
  write: String,
})

export const reviewRemakeMode = setting<RemakeMode>('teodinRemakeMode', {
  whose: 'computer',
  read: (stored) => (stored === 'vary' ? stored : 'copy'),
  write: String,
})

const copiedSourcesKept = 50

/** Films that were already made as copies, oldest first: the next copy of one replaces its draft. */
export const copyDraftSources = setting<readonly string[]>('teodinCopyDraftMade', {
  whose: 'computer',
  read: (stored) => textsOf(parseJson(stored ?? '')),
  write: JSON.stringify,
})

export function recordCopyDraftSource(sourcePath: string): void {
  const source = comparablePath(sourcePath)
  if (!source) return
  const others = copyDraftSources.get().filter((made) => made !== source)
  copyDraftSources.set([...others, source].slice(-copiedSourcesKept))
}

export function copyDraftAlreadyMade(next: {
  readonly remakeMode: RemakeMode
  readonly referenceUrl: string
  readonly sourcePath: string
  readonly madeBefore: readonly string[]
}): boolean {
  const isCopy = next.remakeMode === 'copy' && next.referenceUrl.trim() !== ''
  return isCopy && next.madeBefore.includes(comparablePath(next.sourcePath))
}

/** Equal for one file, however its path was written. */
const comparablePath = (path: string) => path.trim().replaceAll('\\', '/').toLowerCase()

import { textsOf } from '../../../../common/json-fields.ts'
import { defaultCloneVoiceId } from '../../../../common/longform/longform-profile.ts'
import type { RemakeMode } from '../../../../common/projects/movie-review-state.ts'
import { appEvents, fireAppEvent } from '../../../kit/app-events.ts'
import { preferences } from '../../../kit/preferences.ts'

/** How the movie-review desk makes its next video, as the user left it on this computer. */

const keys = {
  voiceId: 'teodinVoiceId',
  reviewStyle: 'teodinReviewStyle',
  remakeMode: 'teodinRemakeMode',
  copiedSources: 'teodinCopyDraftMade',
} as const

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

export function getReviewVoiceId(): string {
  return preferences.read(keys.voiceId)?.trim() || defaultCloneVoiceId
}

export function setReviewVoiceId(voiceId: string): void {
  preferences.write(keys.voiceId, voiceId)
  fireAppEvent(appEvents.reviewVoiceChanged)
}

export function getReviewStyle(): ReviewStyle {
  const stored = preferences.read(keys.reviewStyle)
  return reviewStyleOptions.find(({ value }) => value === stored)?.value ?? ''
}

export function setReviewStyle(style: ReviewStyle): void {
  preferences.write(keys.reviewStyle, style)
}

export function getReviewRemakeMode(): RemakeMode {
  return preferences.read(keys.remakeMode) === 'vary' ? 'vary' : 'copy'
}

export function setReviewRemakeMode(mode: RemakeMode): void {
  preferences.write(keys.remakeMode, mode)
}

const copiedSourcesKept = 50

/** Films that were already made as copies, oldest first: the next copy of one replaces its draft. */
export function copyDraftSources(): readonly string[] {
  return textsOf(preferences.readJson(keys.copiedSources))
}

export function recordCopyDraftSource(sourcePath: string): void {
  const source = comparablePath(sourcePath)
  if (!source) return
  const others = copyDraftSources().filter((made) => made !== source)
  preferences.writeJson(keys.copiedSources, [...others, source].slice(-copiedSourcesKept))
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

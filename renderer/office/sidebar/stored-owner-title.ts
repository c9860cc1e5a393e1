import { type Preferences, preferences } from '../../kit/saving/preferences.ts'

/** What the user calls themself under their name. Kept on this computer, for each account. */

export const ownerTitleMaxLength = 10

export const ownerTitleSuggestions = [
  '콘텐츠 제국의 오너',
  '조회수 사냥꾼',
  '알고리즘 정복자',
  '떡상의 지배자',
  '구독자 수집가',
  '밤샘 편집왕',
  '트렌드 선구자',
  '쇼츠계 큰손',
] as const

export const defaultOwnerTitle: string = ownerTitleSuggestions[0]

const titleKey = (scopeId: string) => `kivra.ownerTitle.v1.${scopeId}`

export function clampOwnerTitle(text: string): string {
  return [...text.normalize('NFC').trim()].slice(0, ownerTitleMaxLength).join('').trim()
}

export function readOwnerTitle(scopeId: string, storage: Preferences = preferences): string {
  return clampOwnerTitle(storage.read(titleKey(scopeId)) ?? '') || defaultOwnerTitle
}

export function writeOwnerTitle(scopeId: string, title: string, storage: Preferences = preferences): void {
  const clamped = clampOwnerTitle(title)
  if (clamped) storage.write(titleKey(scopeId), clamped)
  else storage.remove(titleKey(scopeId))
}

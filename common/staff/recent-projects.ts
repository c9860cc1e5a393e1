import { twoDigits } from '../local-time-stamps.ts'
import {
  type DeskMemberId,
  isLongformKind,
  longformMemberOf,
  memberKinds,
  membersOfGenre,
  type ProjectKind,
  recentKinds,
} from './member-kinds.ts'
import { isMemberVisible, type PreviewPredicate } from './preview-gate.ts'

/** The rules and words of the recent-projects panel under a production tab's staff. */

export const recentProjectTexts = {
  title: '최근 프로젝트',
  listEmpty: '최근에 만든 영상이 여기 보여요 · 목록에 없는 영상은',
  listEmptyNewOnly: '최근에 만든 영상이 여기 보여요.',
  forgetHint: '목록에서만 빼요 — 폴더와 디스크 공간은 그대로예요. 다시 보려면 ⋯ → 폴더에서 열기',
  progressNote: '만드는 중에 끄면 멈추고, 다음에 「최근 프로젝트」에서 이어 만들 수 있어요.',
  rootMissingGroup: '작업 폴더 위치가 바뀐 것 같아요',
  open: '열기',
  reveal: '폴더 보기',
  forget: '목록에서 빼기',
  adopt: '폴더에서 열기',
  viewProgress: '진행 보기',
  stop: '멈추기',
  received: '받음',
} as const

/** The members whose projects a tab's panel lists; none for a tab that produces nothing. */
export function recentPanelMembers(
  tabId: string | null,
  enabledKinds: readonly ProjectKind[] = recentKinds,
  canPreview: PreviewPredicate = true,
): readonly DeskMemberId[] {
  if (!tabId) return []
  return membersOfGenre(tabId).filter(
    (member) => enabledKinds.includes(memberKinds[member]) && isMemberVisible(member, canPreview),
  )
}

/** What storage clean-up warns of before it deletes work folders, when there are desks that hold projects. */
export function clearDataWarnings(kinds: readonly ProjectKind[] = recentKinds): readonly string[] {
  if (kinds.length === 0) return []
  return ['이 PC의 모든 계정 최근 프로젝트 목록도 비워져요.', '지금 열어 둔 프로젝트도 지워져요.']
}

/** What the rules read of a card. */
export interface CardFacts {
  readonly projectId: string
  readonly kind: string
  readonly status: string
  readonly check: string
  readonly origin?: { readonly type: string } | null
}

/** The new list in the order that is on the screen; cards that are new to it come last. */
export function keepCardOrder<Card extends Pick<CardFacts, 'projectId'>>(
  previousIds: readonly string[] | null,
  cards: readonly Card[],
): readonly Card[] {
  if (!previousIds?.length) return cards
  const place = new Map(previousIds.map((id, index) => [id, index]))
  const placeOf = (card: Card) => place.get(card.projectId) ?? previousIds.length
  return cards.toSorted((one, other) => placeOf(one) - placeOf(other))
}

/** Many cards of a work folder that has moved become one line; a single one stays and speaks for itself. */
export function foldRootMissing<Card extends Pick<CardFacts, 'check'>>(
  cards: readonly Card[],
): { readonly cards: readonly Card[]; readonly rootMissingLine: boolean } {
  const present = cards.filter((card) => card.check !== 'root_missing')
  const rootMissingLine = cards.length - present.length >= 2
  return { cards: rootMissingLine ? present : cards, rootMissingLine }
}

/** Cards whose work may still be going on, so that it is worth asking. */
export function isLiveRunningCard(card: Pick<CardFacts, 'status' | 'check'>): boolean {
  return card.status === 'running' && card.check !== 'missing' && card.check !== 'root_missing'
}

export function isImportedProject(card: Pick<CardFacts, 'origin'>): boolean {
  return card.origin?.type === 'imported'
}

export function canExportZip(
  card: Pick<CardFacts, 'kind'>,
  state: { readonly zipEnabled: boolean; readonly openable: boolean; readonly live: boolean },
): boolean {
  return state.zipEnabled && state.openable && !state.live && isLongformKind(card.kind)
}

/** Local month and day, "12/21"; empty for what is no date. */
export function cardDateText(updatedAt: string): string {
  const date = new Date(updatedAt)
  if (Number.isNaN(date.getTime())) return ''
  return [date.getMonth() + 1, date.getDate()].map(twoDigits).join('/')
}

/** The members whose projects can be opened from a folder, which an empty list offers as links. */
export function adoptLinkMembers(members: readonly DeskMemberId[]): readonly DeskMemberId[] {
  return members.filter((member) => longformMemberOf(member) !== null)
}

const recentCollapsedKey = 'recentProjects.collapsed'

/** The page's local storage, as far as one remembered flag needs it. */
export interface FlagStorage {
  getItem(key: string): string | null
  setItem(key: string, value: string): void
}

export function readRecentCollapsed(storage: FlagStorage): boolean {
  try {
    return storage.getItem(recentCollapsedKey) === '1'
  } catch {
    // A page without storage starts with the panel open.
    return false
  }
}

export function writeRecentCollapsed(storage: FlagStorage, collapsed: boolean): void {
  try {
    storage.setItem(recentCollapsedKey, collapsed ? '1' : '0')
  } catch {
    // The panel forgets its state; nothing else is lost.
  }
}

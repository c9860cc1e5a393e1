/*
 * Turns a staff entry's reference cards and the index of the open one into plain fields and
 * callbacks for a desk to draw. It keeps no state: a card's onOpen reports its index through
 * onOpen, closeRef reports null, and the caller passes the result back in as openRef. The detail
 * and the hand-offs depend on that index and are filled only while it points at a card.
 */
import type { ReferenceCard, StaffEntry } from '../../../../common/staff/staff-entry.ts'

/** What only a desk that collects references draws. */
export interface ReferenceFields {
  readonly refPeek: NonNullable<StaffEntry['refPeek']>
  /** How many of them are about to take off. */
  readonly refHot: number
  /** Labels for now: they sort nothing. */
  readonly refSorts: readonly { readonly label: string; readonly selected: boolean }[]
  readonly refCards: readonly (ReferenceCard & { readonly onOpen: () => void })[]
  readonly refDetail: (ReferenceCard & { readonly hook: string; readonly summary: string }) | null
  readonly refHandoffs: readonly ReferenceHandOff[]
  readonly closeRef: () => void
}

export interface ReferenceHandOff {
  readonly member: string
  readonly name: string
  readonly label: string
  readonly onClick: () => void
}

/**
 * Inclusive: a card with hot 88 is counted, one with 87 is not.
 */
const hotFrom = 88
const sorts = ['떡상순', '최신', '즐겨찾기']
/**
 * The same two sentences go with whichever card is open; nothing in them is worked out from the
 * card.
 */
const insight = {
  hook: '첫 3초 훅 — 결과·반전부터 노출해 스크롤을 멈춰요.',
  summary: '대본·자막·컷 타이밍까지 분석해 뒀어요. 이 구조 그대로 제작팀에 넘기면 같은 리듬으로 뽑아드립니다.',
}
const takers = [
  { member: 'merrit', name: 'Merrit PD', label: '바이럴 숏폼으로 만들기' },
  { member: 'zorrow', name: 'Zorrow PD', label: '영화·드라마 숏폼으로 만들기' },
]

/** Nothing for a member who has no references to show. */
interface ReferenceDesk {
  readonly entry: Pick<StaffEntry, 'refCards' | 'refPeek'>
  /** The card that is open, by its place. */
  readonly openRef: number | null
  readonly onOpen: (reference: number | null) => void
  readonly onHandOff: (member: string, note: string) => void
}

export function referenceFields({ entry, openRef, onOpen, onHandOff }: ReferenceDesk): Partial<ReferenceFields> {
  const { refCards, refPeek } = entry
  // An empty list passes this check, so a desk with no cards still gets its sort labels and a
  // refHot of 0. Only a missing list gives the empty object.
  if (!refCards || !refPeek) return {}
  // An index outside the list gives undefined just as null does, so the detail is then null and
  // there are no hand-offs.
  const open = openRef === null ? undefined : refCards[openRef]
  const handOver = (taker: string, { title }: ReferenceCard) => onHandOff(taker, `Tembry 작가 레퍼런스 · ${title}`)
  return {
    refPeek,
    refHot: refCards.filter(({ hot }) => hot >= hotFrom).length,
    refSorts: sorts.map((label, index) => ({ label, selected: index === 0 })),
    refCards: refCards.map((card, index) => ({ ...card, onOpen: () => onOpen(index) })),
    refDetail: open ? { ...open, ...insight } : null,
    refHandoffs: open ? takers.map((taker) => ({ ...taker, onClick: () => handOver(taker.member, open) })) : [],
    closeRef: () => onOpen(null),
  }
}

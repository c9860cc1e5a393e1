/**
 * The ids of the staff. They are part of stored data (projects, style profiles, cost ledgers are kept under them), so an
 * id never changes, whatever the member's name or desk becomes.
 *
 * The order is the roster's.
 */
export const memberIds = [
  'orrin',
  'research',
  'hotclip',
  'kivra',
  'kivra2',
  'tembry',
  'merrit',
  'zorrow',
  'quenna',
  'vadivuv',
  'issuepd',
  'shoppd',
  'shoppd2',
  'plotpd',
  'nolwen',
  'hadric',
  'kelden',
  'brenlow',
  'ferrin',
  'kembo',
  'marlo',
  'teodin',
  'pobbin',
  'pobbinvn',
  'pobbintw',
  'pobbinjp',
  'scoutkr',
  'scoutvn',
  'scouttw',
  'scoutjp',
] as const

export type MemberId = (typeof memberIds)[number]

/** The member whose desk opens first, and who stands in for every id that nobody has. */
export const defaultMemberId = 'orrin' satisfies MemberId

const knownIds: ReadonlySet<unknown> = new Set(memberIds)

export function isMemberId(value: unknown): value is MemberId {
  return knownIds.has(value)
}

import type { MemberId } from './member-ids.ts'

/**
 * The kind under which each producing member's projects are saved. Manifests, recent projects, locks and screens all
 * read this one table; a member who is not in it makes nothing and has no projects.
 */
export const memberKinds = {
  marlo: 'longform',
  kembo: 'chatpd',
  issuepd: 'issue',
  shoppd: 'shopping',
  shoppd2: 'shopping',
  zorrow: 'remake',
  quenna: 'remake',
  vadivuv: 'remake',
  merrit: 'remake',
  teodin: 'teodin',
  plotpd: 'plotpd',
} as const satisfies Partial<Record<MemberId, string>>

export type DeskMemberId = keyof typeof memberKinds
export type ProjectKind = (typeof memberKinds)[DeskMemberId]

/** The production category (the office tab) that each producing member belongs to. */
export const memberGenres = {
  marlo: 'longform',
  kembo: 'longform',
  issuepd: 'issue',
  shoppd: 'shopping',
  shoppd2: 'shopping',
  zorrow: 'movie',
  quenna: 'movie',
  vadivuv: 'variety',
  merrit: 'viral',
  teodin: 'movie',
  plotpd: 'movie',
} as const satisfies Record<DeskMemberId, string>

export type Genre = (typeof memberGenres)[DeskMemberId]

export function isDeskMember(value: unknown): value is DeskMemberId {
  return typeof value === 'string' && Object.hasOwn(memberKinds, value)
}

/** The producing members, in the table's order. */
const deskMemberIds: readonly DeskMemberId[] = Object.keys(memberKinds).filter(isDeskMember)

/** The member's id when it is one that has projects, else null. */
export function normalizeMemberId(value: unknown): DeskMemberId | null {
  return isDeskMember(value) ? value : null
}

export function membersOfGenre(genre: string): readonly DeskMemberId[] {
  return deskMemberIds.filter((member) => memberGenres[member] === genre)
}

const projectKinds: ReadonlySet<unknown> = new Set(Object.values(memberKinds))

export function isKnownKind(value: unknown): value is ProjectKind {
  return projectKinds.has(value)
}

/** The long videos: they keep the same state and files, have thumbnails, and travel as zip files. */
export function isLongformKind(kind: string): boolean {
  return kind === 'longform' || kind === 'chatpd'
}

/** The kinds that keep production records and a list of recent projects. Shopping projects only get a folder. */
export const recentKinds: readonly ProjectKind[] = [...new Set(Object.values(memberKinds))].filter(
  (kind) => kind !== 'shopping',
)

export function hasRecentProjects(kind: string): boolean {
  return recentKinds.some((known) => known === kind)
}

/** The two members who write long videos from a script of their own. Their style profiles are kept under these ids. */
export const longformHeroIds = ['marlo', 'kembo'] as const satisfies readonly DeskMemberId[]
export type LongformHeroId = (typeof longformHeroIds)[number]

/** The longform member that a value names, else null. */
export function longformMemberOf(value: unknown): LongformHeroId | null {
  return longformHeroIds.find((id) => id === value) ?? null
}

/** The longform member that a request means: the one it names, and the longform PD when it names neither. */
export function longformHeroId(value: unknown): LongformHeroId {
  return longformMemberOf(value) ?? 'marlo'
}

import { defaultMemberId, isMemberId, type MemberId, memberIds } from './member-ids.ts'
import { kembo, marlo, teodin } from './roster/freelance.ts'
import { keywordScoutEntry, pobbin, pobbinjp, pobbintw, pobbinvn } from './roster/pobbin.ts'
import { hotclip, kivra, kivra2, research, tembry } from './roster/research.ts'
import { issuepd, merrit, plotpd, quenna, shoppd, shoppd2, vadivuv, zorrow } from './roster/shorts.ts'
import { brenlow, ferrin, hadric, kelden, nolwen, orrin } from './roster/support.ts'
import type { StaffEntry, StageId } from './staff-entry.ts'

const entries: Readonly<Record<MemberId, StaffEntry>> = {
  orrin,
  research,
  hotclip,
  kivra,
  kivra2,
  tembry,
  merrit,
  zorrow,
  quenna,
  vadivuv,
  issuepd,
  shoppd,
  shoppd2,
  plotpd,
  nolwen,
  hadric,
  kelden,
  brenlow,
  ferrin,
  kembo,
  marlo,
  teodin,
  pobbin,
  pobbinvn,
  pobbintw,
  pobbinjp,
  scoutkr: keywordScoutEntry('scoutkr', '한국'),
  scoutvn: keywordScoutEntry('scoutvn', '베트남'),
  scouttw: keywordScoutEntry('scouttw', '대만'),
  scoutjp: keywordScoutEntry('scoutjp', '일본'),
}

/** Everybody who works here, in a fixed order. Nothing adds, removes or changes an entry while the application runs. */
export const staffRoster: readonly StaffEntry[] = memberIds.map((id) => entries[id])

/** The entry of a member; none for an id that nobody has. */
export function staffById(id: MemberId): StaffEntry
export function staffById(id: string): StaffEntry | undefined
export function staffById(id: string): StaffEntry | undefined {
  return isMemberId(id) ? entries[id] : undefined
}

/** Who is shown for an id: its member, and the secretary for an id that nobody has. */
export function activeStaff(id: string): StaffEntry {
  return staffById(id) ?? entries[defaultMemberId]
}

/** The stage in which a member waits for work: the first of its desk. */
export function initialStage(id: string): StageId {
  return staffById(id)?.stepper[0]?.[0] ?? 'input'
}

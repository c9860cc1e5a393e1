import { isMemberId, type MemberId } from './member-ids.ts'

/** A labelled list of members, in the order in which the sidebar shows them. */
export interface SidebarGroup {
  readonly label: string
  readonly members: readonly MemberId[]
}

const research = '기획 · 리서치팀'
const editing = '영상 편집팀'
const support = '기술 · 회계지원팀'
const education = '교육팀'
const pobbin = 'Pobbin'
const freelance = '외주'

/** Each member's team. Teams and members stand in this order, and no sidebar shows who is in none. */
const teams: Readonly<Record<MemberId, string | null>> = {
  orrin: '비서실',
  hotclip: research,
  kivra: research,
  tembry: research,
  merrit: editing,
  zorrow: editing,
  quenna: editing,
  vadivuv: editing,
  issuepd: editing,
  shoppd: editing,
  shoppd2: editing,
  plotpd: editing,
  nolwen: '아카이브팀',
  hadric: support,
  ferrin: support,
  kelden: education,
  brenlow: education,
  kivra2: pobbin,
  scoutkr: pobbin,
  pobbin: pobbin,
  scoutvn: pobbin,
  pobbinvn: pobbin,
  scouttw: pobbin,
  pobbintw: pobbin,
  scoutjp: pobbin,
  pobbinjp: pobbin,
  marlo: freelance,
  kembo: freelance,
  teodin: freelance,
  // Its two writers have desks of their own.
  research: null,
}

/** The company's teams. Every sidebar takes its members from here, and the secretary's organisation chart shows it. */
export const defaultSidebarGroups: readonly SidebarGroup[] = [...new Set(Object.values(teams))]
  .filter((label) => label !== null)
  .map((label) => ({
    label,
    members: Object.keys(teams)
      .filter(isMemberId)
      .filter((member) => teams[member] === label),
  }))

/** The sidebar of the support tab, and of every tab that brings none of its own. */
export const supportSidebar: readonly SidebarGroup[] = [
  { label: '경영지원', members: ['orrin', 'ferrin'] },
  { label: '기술지원', members: ['hadric'] },
]

/** The producing desks. A category without steps of its own shows the whole company except the others of these. */
const producerMembers: readonly MemberId[] = [
  'merrit',
  'zorrow',
  'quenna',
  'vadivuv',
  'marlo',
  'teodin',
  'issuepd',
  'shoppd',
  'shoppd2',
]

/** The teams that an account sees; the same for everybody. */
export function rosterFromAccount(): readonly SidebarGroup[] {
  return defaultSidebarGroups
}

/** What a sidebar needs to know of a production category. */
export interface SidebarCategory {
  readonly producer: MemberId
  readonly steps?: readonly SidebarGroup[]
}

/** The groups that a tab's sidebar shows: its own, its category's steps, or the company without the other producers. */
export function sidebarGroupsFor(
  roster: readonly SidebarGroup[],
  category: SidebarCategory | null,
  sidebar: readonly SidebarGroup[] = supportSidebar,
): readonly SidebarGroup[] {
  const employed = new Set(roster.flatMap((group) => group.members))
  if (!category) return keepMembers(sidebar, (member) => employed.has(member))
  if (category.steps?.length) return keepMembers(category.steps, (member) => employed.has(member))
  return keepMembers(roster, (member) => member === category.producer || !producerMembers.includes(member))
}

/** The groups with only the members that pass; a group that loses all of them goes too. */
export function keepMembers(
  groups: readonly SidebarGroup[],
  keep: (member: MemberId) => boolean,
): readonly SidebarGroup[] {
  return groups
    .map((group) => ({ label: group.label, members: group.members.filter(keep) }))
    .filter((group) => group.members.length > 0)
}

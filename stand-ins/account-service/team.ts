/*
 * Answers the calls that list, hire and fire an account's staff. A change puts a new team object
 * on the account, and the answer carries the whole catalog with a hired mark for each member, so
 * the caller sees the new state at once.
 */
import { type MemberId, memberIds } from '../../common/staff/member-ids.ts'
import { defaultSidebarGroups } from '../../common/staff/sidebar-groups.ts'
import { staffById } from '../../common/staff/staff-roster.ts'
import type { AccountFunction } from './functions.ts'

/** Whom an account has hired, and how many it may. */
export interface Team {
  hired: readonly string[]
  slot_limit: number
}

/** A new account has a full office. */
export const wholeTeam = (): Team => ({ hired: memberIds, slot_limit: memberIds.length })

export const teamFunctions: Readonly<Record<string, AccountFunction>> = {
  staff_bootstrap: ({ account }) => ({ ok: true, ...roster(account.team, account.profile.nickname) }),
  team_hire: ({ account, params }) => {
    const id = String(params.p_agent_id)
    const { hired, slot_limit } = account.team
    if (!memberIds.some((member) => member === id)) return { ok: false, reason: 'unknown_agent' }
    // Hiring somebody already there succeeds without a change, even when the team is full.
    if (!hired.includes(id)) {
      if (hired.length >= slot_limit)
        return { ok: false, reason: 'slot_limit', ...roster(account.team, account.profile.nickname) }
      // Builds a new list, because `hired` can be the shared `memberIds` itself; adding to that
      // would change the roster of every account.
      account.team = { slot_limit, hired: [...hired, id] }
    }
    return { ok: true, ...roster(account.team, account.profile.nickname) }
  },
  team_fire: ({ account, params }) => {
    const { hired, slot_limit } = account.team
    // The limit stays, so firing opens a place. An id that isn't hired changes nothing and still
    // gets ok.
    account.team = { slot_limit, hired: hired.filter((id) => id !== params.p_agent_id) }
    return { ok: true, ...roster(account.team, account.profile.nickname) }
  },
}

function roster({ hired, slot_limit }: Team, member: string | null) {
  // `sort` is the place in `memberIds`, so the order of hiring doesn't move anybody.
  return { member, slot_limit, catalog: memberIds.map((id, index) => catalogEntry(id, index, hired.includes(id))) }
}

function catalogEntry(id: MemberId, sort: number, hired: boolean) {
  const { name, feat } = staffById(id)
  const team = defaultSidebarGroups.find(({ members }) => members.includes(id))
  // A name such as `A & B` gives two personas, A and B; one without the sign gives a single
  // persona.
  const personas = name.split(' & ').map((persona) => ({ name: persona }))
  return { id, sort, hired, category: team?.label ?? '', personas, workspace_label: feat }
}

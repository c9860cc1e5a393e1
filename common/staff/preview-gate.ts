import type { AccountSession } from '../account/account-session.ts'
import { hasPermission } from '../account/permissions.ts'
import type { MemberId } from './member-ids.ts'
import { devOnlyMembers } from './office-tabs.ts'

/** Whom an account sees of the members that are still being developed: all of them, or those that the rule lets pass. */
export type PreviewPredicate = boolean | ((member: string) => boolean)

type Session = Pick<AccountSession, 'status' | 'role' | 'roles' | 'permissions'>

/** Permissions that open one member's desk to accounts without the general preview. */
const memberPreviewPermissions: Readonly<Partial<Record<MemberId, string>>> = {}

function accountHasPermission(session: Session | null, permission: string): boolean {
  return session !== null && hasPermission(session, permission)
}

export function isAdmin(session: Session | null): boolean {
  if (session?.status !== 'valid') return false
  return session.roles ? session.roles.some((role) => role.key === 'admin') : session.role === 'admin'
}

export function isPreviewGated(member: string): boolean {
  return devOnlyMembers.some((gated) => gated === member)
}

export function previewPredicate(session: Session | null): PreviewPredicate {
  if (accountHasPermission(session, 'app.preview')) return true
  const opened = new Map<string, string>(Object.entries(memberPreviewPermissions))
  return (member) => {
    const permission = opened.get(member)
    return permission !== undefined && accountHasPermission(session, permission)
  }
}

export function isMemberVisible(member: string, predicate: PreviewPredicate): boolean {
  if (!isPreviewGated(member)) return true
  return typeof predicate === 'function' ? predicate(member) : predicate
}

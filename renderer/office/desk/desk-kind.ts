import type { ComponentType } from 'react'
import type { StaffKind } from '../../../common/staff/staff-entry.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import type { DeskContext } from '../actions/desk-context.ts'
import type { ProjectOpening } from '../projects/project-opening.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import type { DeskViewModel } from './desk-view-model.ts'

export type DeskPart = ComponentType<{ readonly desk: DeskViewModel }>

/**
 * What the office must know of a kind of desk whose screen isn't loaded. It is part of the first load, so what weighs
 * something stands behind `import()`.
 */
export interface DeskKind {
  /** Without one the desk is in preparation. */
  readonly Screen?: DeskPart
  /** Stands beside the screen; the member as a coach where there is none. */
  readonly Panel?: DeskPart
  readonly layout?: DeskLayoutRules
  /** What the member is doing while the user waits, as long as nobody says it more exactly. */
  readonly atWork?: { readonly title: string; readonly detail: (work: MemberProductionState) => string }
  /** Work that no other project may take the place of. */
  readonly isBusy?: (context: DeskWork, member: string) => boolean
  /** What is being made there goes without a name. */
  readonly isNameless?: true
  /** Null while nothing of it can be stopped, as a script that a model is writing. */
  readonly howToStop?: (context: DeskContext, member: string) => (() => void) | null
  /** The project that lies on the desk. */
  readonly projectOn?: (context: DeskWork, member: string) => string | null
  /** Puts an opened project there. Tells whether it lies there now; if not, it is to be closed again. */
  readonly land?: (opening: ProjectOpening) => Promise<boolean>
  /** New work is handed over: takes away what lies there, once the user agrees. Other desks begin anew at once. */
  readonly makeRoom?: (context: DeskContext, member: string) => void
  /** Follows news from outside for its members, whatever is on screen. Returns the function that ends it. */
  readonly follow?: (context: DeskContext) => () => void
}

export interface DeskLayoutRules {
  /** Fills the whole room: no line above it, no panel beside it. */
  readonly alone?: true
  /** Says itself what it does and where the work stands, so the line above it stays away. */
  readonly ownTopLine?: true
  /** The screen is built anew whenever one of these changes. */
  readonly anewFor?: readonly ('tab' | 'member')[]
}

export type DeskTable = Readonly<Record<StaffKind, DeskKind>>

type DeskWork = Pick<DeskContext, 'member' | 'runs'>

/** The kind of desk at which a member works, whatever screen the open tab shows for them. */
export function deskOf({ desks }: Pick<DeskContext, 'desks'>, member: string): DeskKind {
  const entry = staffById(member)
  return entry ? desks[entry.kind] : {}
}

/** Work that no other project may take the place of. */
export function isAtWork(context: Pick<DeskContext, 'desks' | 'member' | 'runs'>, member: string): boolean {
  return deskOf(context, member).isBusy?.(context, member) ?? false
}

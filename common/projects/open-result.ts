import type { JsonRecord } from '../json-fields.ts'
import type { DeskMemberId, ProjectKind } from '../staff/member-kinds.ts'
import type { DegradedNote } from './degraded-note.ts'
import type { CompatReason, CompatRefusal, ProjectMode } from './manifest-compat.ts'
import type { ProjectFileRole } from './project-files.ts'
import type { RunningInfo } from './running-info.ts'

/** Why a project can't be opened, taken in or changed now. */
export type ProjectRefusalReason =
  | CompatRefusal
  | 'unreadable'
  | 'offline'
  | 'gone'
  | 'busy_member'
  | 'busy_project'
  | 'clearing'
  | 'signed_out'
  | 'disabled'
  | 'legacy_root'
  | 'outside_root'
  | 'not_project'
  | 'importing'

export interface ProjectRefusal {
  readonly status: 'refused'
  readonly reason: ProjectRefusalReason
  readonly message: string
  /** What keeps the project or its member busy, to watch or to stop. */
  readonly running?: RunningInfo
}

export interface OpenedProject {
  /** needs_confirm: the user is asked before the screen takes the project over. */
  readonly status: 'ok' | 'needs_confirm'
  readonly mode: ProjectMode
  /** Shown again with every save. */
  readonly openToken: string
  readonly projectId: string
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  readonly dir: string
  /** Brought up to date and in order; the file itself stays as it is. */
  readonly manifest: JsonRecord
  /** The disk has only an older one, and may never take this: whoever goes on with the project saves it again. */
  readonly isUnwritten?: true
  readonly compat: {
    /** recovered: the manifest comes from an older copy. degraded: something the user chose had to be left out. */
    readonly reasons: readonly (CompatReason | 'recovered' | 'degraded')[]
    readonly degraded: readonly DegradedNote[]
  }
  /** Only for longform projects. */
  readonly files: Partial<Readonly<Record<ProjectFileRole, FilePresence>>>
  /** Whether the finished editor project lies on this computer. */
  readonly machineLocalValid: { readonly draft: boolean; readonly project: boolean }
}

export type FilePresence = 'present' | 'missing' | 'unknown'

export type OpenResult = OpenedProject | ProjectRefusal

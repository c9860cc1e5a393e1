import type { DeskMemberId, ProjectKind } from '../staff/member-kinds.ts'
import type { ProjectStatus } from './project-manifest.ts'

/**
 * What became of a listed project's folder. root_missing: its drive or work folder is not there now. newer: only a newer
 * application can open it. checking: the drive has not answered yet.
 */
export type RecentCheck = 'ok' | 'missing' | 'root_missing' | 'unreadable' | 'no_manifest' | 'newer' | 'checking'

/** A project in the list of recent ones. */
export interface RecentCard {
  readonly projectId: string
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  readonly title: string
  readonly stage: string
  readonly status: ProjectStatus
  readonly updatedAt: string
  readonly origin: RecentOrigin | null
  readonly check: RecentCheck
  /** When the folder was first found missing. */
  readonly missingSince: string | null
}

export type RecentOrigin = {
  readonly type: 'imported' | 'adopted'
  readonly at: string
  readonly purpose?: 'keep' | 'report'
  readonly bundleId?: string
}

/** Lists of projects are out of date. */
export interface ProjectsChangedEvent {
  readonly reason: 'created' | 'updated' | 'run-done' | 'import' | 'forget' | 'cleared'
  readonly projectId?: string
}

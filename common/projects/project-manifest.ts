import type { JsonRecord } from '../json-fields.ts'
import type { DeskMemberId, ProjectKind } from '../staff/member-kinds.ts'

/**
 * A project's identity, its stage and its desk's saved state, as ".tlw/project.json" in the project's folder holds them.
 * This is what the application writes; a file that is read may come from anywhere and is a plain record until checked.
 */
export type ProjectManifest = {
  readonly tlw: 'project'
  readonly format: number
  readonly minReaderFormat: number
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  readonly schema: number
  /** Oldest schema that may open the project. */
  readonly minReader: number
  /** Oldest schema that may change it; older applications only show it. */
  readonly minWriter: number
  readonly projectId: string
  /** One higher after every change, also across recovered copies. */
  readonly rev: number
  readonly title: string
  readonly stage: string
  readonly status: ProjectStatus
  readonly createdAt: string
  readonly updatedAt: string
  readonly createdBy: { readonly app: string; readonly packaged: boolean; readonly os: string; readonly arch: string }
  readonly lastWrittenBy: {
    readonly app: string
    readonly packaged: boolean
    readonly bootId: string
    readonly schema: number
  }
  readonly ledger: ProjectLedger
  readonly origin: JsonRecord | null
  readonly machineLocal?: MachineLocal
  readonly state: JsonRecord
}

const projectStatuses = ['new', 'running', 'stopped', 'done', 'failed'] as const
export type ProjectStatus = (typeof projectStatuses)[number]

export function isProjectStatus(value: unknown): value is ProjectStatus {
  return projectStatuses.some((status) => status === value)
}

/** Job ids under which the runner keeps more about the project. */
export type ProjectLedger = {
  readonly writeJobId: string | null
  readonly runJobId: string | null
}

/** Where the finished editor project lies; true only on the computer that the key names. */
export type MachineLocal = {
  readonly machine: string
  readonly draftPath?: string
  readonly projectPath?: string
}

/** Where a folder came from that was not made here. */
export type ProjectOrigin = {
  readonly type: 'imported' | 'adopted'
  readonly at: string
  /** keep: to go on working on it. report: to look into a fault. */
  readonly purpose?: 'keep' | 'report'
  readonly bundleId?: string
  readonly fromApp?: string
  readonly fromSchema?: number
  readonly originalFolder?: string
  /** Id of the project that this one is a copy of. */
  readonly copyOf?: string
  /** What the sender's script cost: history, never a cost of this project. */
  readonly inheritedWrite?: { readonly usd: number | null; readonly at: string | null }
}

export const titleLimit = 120

/** The title as it is stored: on one line, trimmed, at most 120 UTF-16 units. */
export function sanitizeTitle(value: unknown): string {
  if (typeof value !== 'string') return ''
  return value
    .normalize('NFC')
    .replace(/[\x00-\x1f\x7f-\x9f]/g, ' ')
    .trim()
    .slice(0, titleLimit)
}

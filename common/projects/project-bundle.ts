import type { DeskMemberId, ProjectKind } from '../staff/member-kinds.ts'
import type { CompatRefusal, ProjectMode } from './manifest-compat.ts'

/** A project as one zip file, to keep or hand over, or to report a fault to the makers. */
export type BundlePurpose = 'keep' | 'report'

export function isBundlePurpose(value: unknown): value is BundlePurpose {
  return value === 'keep' || value === 'report'
}

export type BundleRefusalReason =
  | CompatRefusal
  | 'signed_out'
  | 'clearing'
  | 'gone'
  | 'no_workspace'
  | 'busy_project'
  | 'unreadable'
  | 'view_only'
  | 'unsupported'
  | 'bad_target'
  | 'no_space'
  | 'fat32'
  | 'bad_bundle'
  | 'path_too_long'
  | 'expired'
  | 'needs_confirm'
  | 'changed'

export interface BundleRefusal {
  readonly status: 'refused'
  readonly reason: BundleRefusalReason
  readonly message: string
}

/** With this question a run on somebody else's error report is refused until the user agrees to pay for it. */
export const reproduceQuestion = '받은 오류 보고예요 — 재현하면 내 키로 비용이 나가요. 재현할까요?'

export interface BundleChoice {
  readonly projectId: string
  readonly purpose: BundlePurpose
  /** The film that the script was written from. Left out: goes with a project to keep, not with a report. */
  readonly includeSource?: boolean
  readonly includeUserMedia?: boolean
}

export type BundlePreview = BundleContents | BundleRefusal

/** What would go into a bundle. */
export interface BundleContents {
  readonly status: 'ok'
  readonly purpose: BundlePurpose
  readonly files: number
  readonly bytes: number
  readonly estimatedBytes: number
  /** What a sync service must fetch first. */
  readonly cloudBytes: number
  readonly source: {
    readonly sizeBytes: number
    readonly cloud: boolean
    readonly origin: 'youtube' | 'user_file' | 'unknown'
  } | null
  readonly includeSource: boolean
  readonly includeUserMedia: boolean
  readonly sourceAdvice: string | null
  readonly missingRequired: readonly string[]
  /** Number of working files that stay out. */
  readonly excluded: number
  readonly notes: readonly string[]
}

export type BundleExport =
  | { readonly status: 'done'; readonly fileName: string; readonly bytes: number; readonly notes: readonly string[] }
  /** Written whole, but under the name of an unfinished file. */
  | { readonly status: 'part_kept'; readonly partName: string; readonly message: string }
  | { readonly status: 'cancelled' }
  | { readonly status: 'failed'; readonly message: string }
  | BundleRefusal

export interface BundleSummary {
  readonly member: DeskMemberId
  readonly kind: ProjectKind
  readonly title: string
  readonly fromApp: string | null
  readonly exportedAt: string | null
  readonly purpose: BundlePurpose
  readonly includesSource: boolean
  readonly files: number
  readonly bytes: number
  readonly sourceBytes: number
  readonly mode: ProjectMode
  /** Files that this version will not unpack. */
  readonly vanishing: readonly string[]
  readonly missingRequired: readonly string[]
  /** An earlier import of the same bundle. */
  readonly duplicateOf: { readonly projectId: string; readonly title: string } | null
  /** The tab that the project belongs to, when it is not the one that asked. */
  readonly wrongTab: string | null
  readonly notes: readonly string[]
  readonly needsConfirm: boolean
}

export type BundleInspection =
  | { readonly status: 'ready'; readonly token: string; readonly summary: BundleSummary }
  | { readonly status: 'cancelled' }
  | BundleRefusal

export type BundleImport =
  | {
      readonly status: 'imported'
      readonly projectId: string
      readonly member: DeskMemberId
      readonly kind: ProjectKind
      readonly title: string
    }
  | { readonly status: 'cancelled' }
  | { readonly status: 'failed'; readonly message: string }
  | BundleRefusal

export type AppReport =
  | { readonly status: 'saved'; readonly fileName: string; readonly bytes: number }
  | { readonly status: 'cancelled' }
  | { readonly status: 'failed'; readonly message: string }

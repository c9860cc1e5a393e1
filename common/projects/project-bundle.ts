import type { DeskMemberId } from '../staff/member-kinds.ts'
import type { ProjectMode } from './manifest-compat.ts'

/** A project as one zip file, to keep, to hand over, or to show an error with. */

/** report: with the log and the facts of the computer, both masked. */
export type BundlePurpose = 'keep' | 'report'

export interface BundleRefusal {
  readonly status: 'refused'
  readonly reason: string
  readonly message: string
}

/** What would go into a bundle. */
export interface BundlePreview {
  readonly status: 'ok'
  readonly files: number
  readonly estimatedBytes: number
  /** Null when the project's folder holds no source video. `cloud`: it has to be fetched from the cloud first. */
  readonly source: { readonly sizeBytes: number; readonly cloud: boolean } | null
  readonly includeSource: boolean
  readonly includeUserMedia: boolean
  readonly sourceAdvice: string | null
  readonly missingRequired: readonly string[]
  /** Working files that stay behind. */
  readonly excluded: number
  readonly notes: readonly string[]
}

export interface BundleExportRequest {
  readonly projectId: string
  readonly purpose: BundlePurpose
  readonly includeSource: boolean
  readonly includeUserMedia: boolean
  /** Names the running export, so that it can be stopped. */
  readonly ioToken: string
}

export type BundleExportResult =
  | { readonly status: 'done'; readonly fileName: string; readonly bytes: number; readonly notes: readonly string[] }
  /** Written, but under the name of an unfinished file. */
  | { readonly status: 'part_kept'; readonly message: string }
  | { readonly status: 'cancelled' }
  | { readonly status: 'failed'; readonly message: string }
  | BundleRefusal

/** What a bundle holds, before anything of it is unpacked. */
export interface BundleSummary {
  readonly member: DeskMemberId
  readonly title: string
  readonly fromApp: string | null
  readonly exportedAt: string | null
  readonly purpose: BundlePurpose
  readonly includesSource: boolean
  readonly files: number
  readonly bytes: number
  readonly sourceBytes: number
  readonly mode: ProjectMode
  /** Parts that this version doesn't take. */
  readonly vanishing: readonly string[]
  readonly missingRequired: readonly string[]
  /** What an earlier import of the same bundle became. */
  readonly duplicateOf: { readonly projectId: string; readonly title: string } | null
  /** The tab that the project belongs to, when another one asked for it. */
  readonly wrongTab: string | null
  readonly notes: readonly string[]
  readonly needsConfirm: boolean
}

export type BundleInspection =
  | { readonly status: 'cancelled' }
  | BundleRefusal
  /** The token commits the import, and stops it. */
  | { readonly status: 'ready'; readonly token: string; readonly summary: BundleSummary }

export type BundleImportResult =
  | { readonly status: 'imported'; readonly projectId: string; readonly member: DeskMemberId }
  | { readonly status: 'cancelled' }
  | { readonly status: 'failed'; readonly message: string }
  | BundleRefusal

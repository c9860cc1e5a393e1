import type {
  BundleExportRequest,
  BundleExportResult,
  BundleImportResult,
  BundleInspection,
  BundlePreview,
  BundlePurpose,
  BundleRefusal,
} from '../../common/projects/project-bundle.ts'
import type { RecentCard } from '../../common/projects/recent-card.ts'
import type { RunningInfo } from '../../common/projects/running-info.ts'
import type { DeskMemberId } from '../../common/staff/member-kinds.ts'

/** The office's part of the operations that the service process may not offer yet. */
export interface PendingOfficeOperations {
  projectsList(request: { readonly tab: string }): Promise<{ readonly cards: readonly RecentCard[] }>
  projectsAttach(request: ProjectRequest): Promise<{ readonly running: RunningInfo | null }>
  projectsStop(request: ProjectRequest): Promise<{ readonly requested: boolean }>
  projectsForget(request: ProjectRequest): Promise<{ readonly ok: boolean }>
  projectsReveal(request: ProjectRequest): Promise<RevealAnswer>
  projectsClose(request: { readonly t: string }): Promise<void>
  projectsAdoptFolder(
    request: { readonly member: DeskMemberId } | { readonly confirmToken: string },
  ): Promise<AdoptionAnswer>

  projectsExportPreview(request: {
    readonly projectId: string
    readonly purpose: BundlePurpose
    readonly includeSource?: boolean
  }): Promise<BundlePreview | BundleRefusal>
  projectsExport(request: BundleExportRequest): Promise<BundleExportResult>
  projectsImportInspect(request: { readonly member?: DeskMemberId }): Promise<BundleInspection>
  projectsImportCommit(request: { readonly token: string; readonly acceptDegrade?: true }): Promise<BundleImportResult>
  projectsCancelIo(request: { readonly token: string }): Promise<{ readonly requested: boolean }>

  searchPickMediaFile(): Promise<string | null>
  longformPickSourceFile(): Promise<string | null>
  longformPickDir(): Promise<string | null>
  /** Empty when the system opened it, else why not. */
  shellOpenPath(path: string): Promise<string>
}

interface ProjectRequest {
  readonly projectId: string
}

type RevealAnswer = { readonly ok: true } | { readonly ok: false; readonly message: string }

type AdoptionAnswer =
  | { readonly status: 'adopted'; readonly projectId: string; readonly member: DeskMemberId }
  | { readonly status: 'confirm'; readonly confirmToken: string; readonly message: string }
  | { readonly status: 'cancelled' }
  | { readonly status: 'refused'; readonly reason: string; readonly message: string }

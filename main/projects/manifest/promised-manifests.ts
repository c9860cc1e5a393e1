import { keepNewest } from '../../../common/keep-newest.ts'
import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import type { ManifestChange, ManifestCreation, ManifestPatch, ManifestStore } from './manifest-store.ts'

/** The identity that a new folder's project was given before its manifest was on the disk. */
export interface PromisedProject {
  readonly projectId: string
  readonly member: DeskMemberId
  /** The runner's job in the folder, for projects that are named by it. */
  readonly runJobId?: string
}

const promisesKept = 600

/**
 * Screens hold a new project's id from the first moment on, even when its manifest could not be written then. This
 * remembers who the folder was promised to, so that a later save creates the manifest under the same id.
 */
export class PromisedManifests {
  readonly #manifests: Pick<ManifestStore, 'createProjectManifest' | 'patchProjectManifest' | 'forgetManifest'>
  readonly #promises = new Map<string, PromisedProject>()

  constructor(manifests: Pick<ManifestStore, 'createProjectManifest' | 'patchProjectManifest' | 'forgetManifest'>) {
    this.#manifests = manifests
  }

  promise(dirKey: string, project: PromisedProject): void {
    // A project of that name may have been deleted; what was known of it is void.
    this.#manifests.forgetManifest(dirKey)
    this.#promises.set(dirKey, project)
    keepNewest(this.#promises, promisesKept)
  }

  promised(dirKey: string): PromisedProject | null {
    return this.#promises.get(dirKey) ?? null
  }

  createPromised(dirKey: string, { projectId, member, runJobId }: PromisedProject): Promise<ManifestCreation> {
    const ledger = runJobId === undefined ? {} : { ledger: { runJobId } }
    return this.#manifests.createProjectManifest(dirKey, member, { projectId, ...ledger })
  }

  /** Patches the manifest, after creating it when it is missing and was promised. */
  async patchPromised(dirKey: string, change: ManifestChange, projectId: string): Promise<PromisedPatch> {
    const patch = await this.#manifests.patchProjectManifest(dirKey, change, { projectId })
    const promise = this.promised(dirKey)
    if (patch.ok || patch.reason !== 'no_manifest' || promise?.projectId !== projectId) return { patch, creation: null }
    const creation = await this.createPromised(dirKey, promise)
    if (!creation.ok && creation.reason !== 'exists') return { patch, creation }
    return { patch: await this.#manifests.patchProjectManifest(dirKey, change, { projectId }), creation }
  }
}

export interface PromisedPatch {
  readonly patch: ManifestPatch
  /** How creating the missing manifest went; null when there was no need or no promise. */
  readonly creation: ManifestCreation | null
}

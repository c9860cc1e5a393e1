import type { JsonRecord } from '../json-fields.ts'
import type { ProjectKind } from '../staff/member-kinds.ts'

export type ManifestMigration = (manifest: JsonRecord) => JsonRecord

interface KindVersions {
  /** Each brings manifests from one version to the next; the first one begins with version 1. */
  readonly migrations: readonly ManifestMigration[]
  /** Oldest version that may still open what this application writes. */
  readonly minReader: number
}

const firstVersion: KindVersions = { migrations: [], minReader: 1 }

/** The versions of what each kind of project keeps in its manifest. */
const kindVersions: Readonly<Record<ProjectKind, KindVersions>> = {
  longform: firstVersion,
  chatpd: firstVersion,
  issue: firstVersion,
  shopping: firstVersion,
  remake: firstVersion,
  teodin: firstVersion,
  plotpd: firstVersion,
}

/** The version that this application writes. */
export const kindSchema = (kind: ProjectKind): number => kindVersions[kind].migrations.length + 1

export const kindMinReader = (kind: ProjectKind): number => kindVersions[kind].minReader

export const manifestMigrations = (kind: ProjectKind): readonly ManifestMigration[] => kindVersions[kind].migrations

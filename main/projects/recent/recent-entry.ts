import { basename, isAbsolute } from 'node:path'
import { isRecord, type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { wholeNumberOrNull } from '../../../common/json-shape.ts'
import { kindMinReader, kindSchema } from '../../../common/projects/kind-versions.ts'
import { isProjectStatus, type ProjectStatus, titleLimit } from '../../../common/projects/project-manifest.ts'
import type { RecentOrigin } from '../../../common/projects/recent-card.ts'
import {
  type DeskMemberId,
  memberKinds,
  normalizeMemberId,
  type ProjectKind,
} from '../../../common/staff/member-kinds.ts'

/** A project in an account's index of recent ones: where it lies, and enough to show it without opening it. */
export type RecentEntry = {
  readonly projectId: string
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  readonly title: string
  readonly stage: string
  readonly status: ProjectStatus
  readonly createdAt: string
  readonly updatedAt: string
  readonly lastOpenedAt: string | null
  readonly loc: RecentLocation
  /** Absolute path when the entry was made. */
  readonly absHint: string | null
  readonly schema: number
  readonly minReader: number
  readonly minWriter: number
  readonly origin: RecentOrigin | null
  /** Id of the source video. */
  readonly videoId: string | null
  readonly missingSince: string | null
}

/** Below the default workspace folder a place stays true when Documents moves; anywhere else it is a full path. */
export type RecentLocation =
  { readonly root: 'workspace'; readonly rel: string } | { readonly root: 'abs'; readonly path: string }

const maxPathLength = 1024

/** One to four plain folder names joined by "/". */
export function isWorkspaceRelative(rel: string): boolean {
  const segments = rel.split('/')
  return segments.length <= 4 && segments.every((segment) => /^(?!\.{1,2}$)[^\\/:*?"<>|\x00-\x1f]+$/.test(segment))
}

function parseLocation(value: unknown): RecentLocation | null {
  if (!isRecord(value)) return null
  const { root, rel, path } = value
  if (root === 'workspace') return typeof rel === 'string' && isWorkspaceRelative(rel) ? { root, rel } : null
  const isPath = typeof path === 'string' && path.length <= maxPathLength && isAbsolute(path)
  return root === 'abs' && isPath ? { root, path } : null
}

/** The entry with every field in order, or null when it can't stand for a project. */
export function normalizeRecentEntry(value: unknown): RecentEntry | null {
  if (!isRecord(value)) return null
  const member = normalizeMemberId(value.member)
  const projectId = shortText(value.projectId, 64)
  const loc = parseLocation(value.loc)
  const origin = parseOrigin(value.origin)
  if (member === null || projectId === null || loc === null || origin === undefined) return null
  const kind = memberKinds[member]
  if (value.kind !== undefined && value.kind !== kind) return null
  return {
    projectId,
    kind,
    member,
    title: textOrNull(value.title)?.normalize('NFC').slice(0, titleLimit) ?? '',
    stage: shortText(value.stage, 40) ?? '',
    status: isProjectStatus(value.status) ? value.status : 'stopped',
    createdAt: shortText(value.createdAt, 40) ?? '',
    updatedAt: shortText(value.updatedAt, 40) ?? '',
    lastOpenedAt: shortText(value.lastOpenedAt, 40),
    loc,
    absHint: shortText(value.absHint, maxPathLength),
    schema: versionOr(value.schema, 1),
    minReader: versionOr(value.minReader, 1),
    minWriter: versionOr(value.minWriter, 1),
    origin,
    videoId: shortText(value.videoId, 64),
    missingSince: shortText(value.missingSince, 40),
  }
}

/** Undefined for an origin that is none. */
function parseOrigin(value: unknown): RecentOrigin | null | undefined {
  if (value === undefined || value === null) return null
  if (!isRecord(value)) return undefined
  const { type, at, purpose, bundleId } = value
  if ((type !== 'imported' && type !== 'adopted') || typeof at !== 'string') return undefined
  return {
    type,
    at,
    ...(purpose === 'keep' || purpose === 'report' ? { purpose } : {}),
    ...(typeof bundleId === 'string' && bundleId.length <= 100 ? { bundleId } : {}),
  }
}

/** What the index tells of a manifest's origin. */
function originSummary(origin: unknown): RecentOrigin | null {
  if (!isRecord(origin)) return null
  const { type, at, purpose, bundleId } = origin
  return {
    type: type === 'adopted' ? 'adopted' : 'imported',
    at: textOrNull(at) ?? '',
    ...(purpose === 'keep' || purpose === 'report' ? { purpose } : {}),
    ...(typeof bundleId === 'string' ? { bundleId } : {}),
  }
}

export interface RecentPlace {
  readonly loc: RecentLocation
  /** Absolute path of the project's folder. */
  readonly folder: string
}

/** The one way from a project's manifest to its entry. Desks say in `known` what they know better than the manifest. */
export function recentEntryFromManifest(
  manifest: JsonRecord,
  member: DeskMemberId,
  { loc, folder }: RecentPlace,
  now: string,
  known: Partial<RecentEntry> = {},
): RecentEntry {
  const kind = memberKinds[member]
  return {
    projectId: textOrNull(manifest.projectId) ?? '',
    kind,
    member,
    title: textOrNull(manifest.title) || basename(folder),
    stage: textOrNull(manifest.stage) ?? '',
    status: isProjectStatus(manifest.status) ? manifest.status : 'stopped',
    createdAt: textOrNull(manifest.createdAt) ?? now,
    updatedAt: now,
    lastOpenedAt: null,
    loc,
    absHint: folder,
    schema: versionOr(manifest.schema, kindSchema(kind)),
    minReader: versionOr(manifest.minReader, kindMinReader(kind)),
    minWriter: versionOr(manifest.minWriter, kindSchema(kind)),
    origin: originSummary(manifest.origin),
    videoId: null,
    missingSince: null,
    ...known,
  }
}

/** When the project was last changed or opened; null when neither is known. */
export function activityTime({
  updatedAt,
  lastOpenedAt,
}: Pick<RecentEntry, 'updatedAt' | 'lastOpenedAt'>): number | null {
  const times = [updatedAt, lastOpenedAt].map((time) => timeOf(time)).filter((time) => time !== null)
  return times.length === 0 ? null : Math.max(...times)
}

/** Entries without a known time come last; equal ones keep their order. */
export function newestFirst(entries: readonly RecentEntry[]): readonly RecentEntry[] {
  const timed = entries.map((entry) => ({ entry, time: activityTime(entry) ?? Number.NEGATIVE_INFINITY }))
  return timed.sort((a, b) => (a.time === b.time ? 0 : b.time - a.time)).map(({ entry }) => entry)
}

export function timeOf(text: string | null): number | null {
  const time = text === null ? Number.NaN : Date.parse(text)
  return Number.isNaN(time) ? null : time
}

function shortText(value: unknown, limit: number): string | null {
  return typeof value === 'string' && value.length <= limit ? value : null
}

function versionOr(value: unknown, fallback: number): number {
  return wholeNumberOrNull(value, 1) ?? fallback
}

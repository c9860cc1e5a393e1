import { randomUUID } from 'node:crypto'
import { basename, dirname, join } from 'node:path'
import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { defaultLongformState } from '../../../common/projects/longform-state.ts'
import { checkManifestCompat } from '../../../common/projects/manifest-compat.ts'
import type { ProjectRefusal } from '../../../common/projects/open-result.ts'
import { longformSourceFile, projectFileNames } from '../../../common/projects/project-files.ts'
import {
  type DeskMemberId,
  hasRecentProjects,
  longformMemberOf,
  memberKinds,
  normalizeMemberId,
} from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { exists } from '../../files/file-presence.ts'
import { readJsonFile } from '../../files/json-read.ts'
import { canonicalPathKey, findPathKey, isPathInside } from '../../files/local-paths.ts'
import type { Call } from '../../operations.ts'
import type { Platform } from '../../platform/platform.ts'
import { manifestPath, projectDataFolder } from '../manifest/manifest-file.ts'
import type { PatchRefusal } from '../manifest/manifest-store.ts'
import { recentEntryFromManifest } from '../recent/recent-entry.ts'
import { normalizeProjectOrigin } from '../states/longform-document.ts'
import type { OpenParts } from './open-project.ts'
import { keepsItsOwnData } from './project-contents.ts'
import { refusedResult } from './refusals.ts'

export type AdoptionAnswer =
  | {
      readonly status: 'adopted'
      readonly projectId: string
      readonly member: DeskMemberId
      /** indexed: listed as it is. copied: made a project of its own. created: given a manifest. */
      readonly how: 'indexed' | 'copied' | 'created'
    }
  | {
      readonly status: 'confirm'
      /** Sent back when the user agrees. Good for ten minutes. */
      readonly confirmToken: string
      readonly ask: AdoptionQuestion
      readonly message: string
    }
  | { readonly status: 'cancelled' }
  | ProjectRefusal

type AdoptionQuestion = 'adopt_copy' | 'adopt_v0'

const questions: Readonly<Record<AdoptionQuestion, string>> = {
  adopt_copy:
    '이미 목록에 있는 프로젝트와 같은 프로젝트예요(복사한 폴더 같아요) — 복사본으로 따로 올릴까요? 원래 프로젝트는 그대로 있어요.',
  adopt_v0:
    '예전 판 앱에서 만든 폴더예요 — 완성 기록이 없어 결과 화면 대신 「이어서 만들기·다시 조립」으로 열어요. 그래도 열까요?',
}

interface AdoptedFolder {
  readonly owner: string
  readonly dir: string
  readonly dirKey: string
  readonly member: DeskMemberId
}

interface PendingAdoption extends AdoptedFolder {
  readonly ask: AdoptionQuestion
  /** The listed project that the folder is a copy of. */
  readonly projectId: string | null
  readonly expiresAt: number
}

export interface AdoptionParts extends OpenParts {
  readonly platform: Pick<Platform, 'dialogs' | 'system'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
}

const adoptConfirmMs = 10 * 60_000
const metaBytesMax = 1024 * 1024

/** Takes a folder that is not in the list into it: one that was moved, copied, or made before there were manifests. */
export function adoptionOperations(parts: AdoptionParts) {
  const { manifests, locks, recent, places, system, owner, now } = parts
  const pending = new Map<string, PendingAdoption>()

  const ask = (folder: AdoptedFolder, question: AdoptionQuestion, projectId: string | null): AdoptionAnswer => {
    for (const [token, { expiresAt }] of pending) if (expiresAt <= now()) pending.delete(token)
    const confirmToken = randomUUID()
    pending.set(confirmToken, { ...folder, ask: question, projectId, expiresAt: now() + adoptConfirmMs })
    return { status: 'confirm', confirmToken, ask: question, message: questions[question] }
  }

  const pickFolder = async (call: Call, member: DeskMemberId): Promise<string | null> => {
    const [defaultPath] = places.memberFolderCandidates(member)
    const title = '프로젝트 폴더 고르기 — 작업 폴더 안 PD 폴더 바로 밑'
    const options = { title, pick: 'folder', ...(defaultPath !== undefined && { defaultPath }) } as const
    const [folder] = await parts.platform.dialogs.open(options, call.window)
    return folder ?? null
  }

  const adoptPicked = async (call: Call, ownerKey: string, asked: unknown): Promise<AdoptionAnswer> => {
    const member = normalizeMemberId(asked)
    if (member === null) return refusedResult('unknown_kind')
    if (!hasRecentProjects(memberKinds[member])) return refusedResult('disabled')
    const dir = await pickFolder(call, member)
    if (dir === null) return { status: 'cancelled' }
    const dirKey = canonicalPathKey(dir, system)
    const folder = { owner: ownerKey, dir, dirKey, member }
    if (isInLegacyRoot(dirKey, parts)) return refusedResult('legacy_root')
    if (basename(dir).startsWith('_') || !(await isInMemberFolder(dirKey, member, parts))) {
      return refusedResult('outside_root')
    }
    if (locks.currentProjectLock(dirKey)) return refusedResult('busy_project')
    if (await exists(join(dir, projectDataFolder, 'importing'))) return refusedResult('importing')
    if (!(await keepsItsOwnData(dirKey, system))) return refusedResult('corrupt')
    const read = await manifests.readManifest(dirKey)
    switch (read.kind) {
      case 'unreadable':
        return refusedResult('unreadable', { code: read.code })
      case 'corrupt':
        return refusedResult('corrupt')
      case 'read':
        return adoptProject(folder, read.manifest)
      case 'missing': {
        const isOldLongform = longformMemberOf(member) !== null && (await hasLongformFiles(dir))
        return isOldLongform ? ask(folder, 'adopt_v0', null) : refusedResult('not_project')
      }
    }
  }

  const adoptProject = async (folder: AdoptedFolder, manifest: JsonRecord): Promise<AdoptionAnswer> => {
    const compat = checkManifestCompat(manifest)
    if (compat.status === 'refused') return refusedResult(compat.reason)
    if (!hasRecentProjects(compat.kind)) return refusedResult('disabled')
    const { member } = compat
    const projectId = String(manifest.projectId)
    if (await isCopyOfListed(folder, projectId)) {
      return compat.mode === 'view'
        ? refusedResult('newer_schema')
        : ask({ ...folder, member }, 'adopt_copy', projectId)
    }
    const isListed = await indexAdoptedFolder({ ...folder, member }, manifest)
    return isListed ? { status: 'adopted', projectId, member, how: 'indexed' } : refusedResult('unreadable')
  }

  /** The listed project still lies in another folder. */
  const isCopyOfListed = async ({ owner: ownerKey, dirKey }: AdoptedFolder, projectId: string): Promise<boolean> => {
    const listed = await recent.findRecentEntry(ownerKey, projectId)
    if (listed === null) return false
    const listedDir = await places.findFolder(listed.loc)
    return (await findPathKey(listedDir, system)) !== dirKey && (await exists(manifestPath(listedDir)))
  }

  const completeAdoption = async (adoption: PendingAdoption): Promise<AdoptionAnswer> => {
    const { dir, dirKey, member, projectId } = adoption
    const origin = { type: 'adopted', at: new Date(now()).toISOString(), originalFolder: basename(dir) } as const
    if (adoption.ask === 'adopt_copy' && projectId !== null) {
      const fork = await manifests.forkProjectManifest(dirKey, {
        expectProjectId: projectId,
        origin: { ...origin, copyOf: projectId },
      })
      if (!fork.ok) return refusedResult(forkRefusal(fork.reason))
      await indexAdoptedFolder(adoption, fork.manifest)
      return { status: 'adopted', projectId: String(fork.manifest.projectId), member, how: 'copied' }
    }
    const creation = await manifests.createProjectManifest(dirKey, member, {
      title: await adoptedFolderTitle(dir),
      state: await finishedScriptState(dir),
      origin,
    })
    if (!creation.ok)
      return refusedResult('unreadable', { code: creation.reason === 'exists' ? 'EEXIST' : creation.code })
    await indexAdoptedFolder(adoption, creation.manifest)
    return { status: 'adopted', projectId: creation.manifest.projectId, member, how: 'created' }
  }

  const indexAdoptedFolder = async (
    { owner: ownerKey, dir, member }: AdoptedFolder,
    manifest: JsonRecord,
  ): Promise<boolean> => {
    const loc = places.locateProjectFolder(dir)
    if (loc === null) return false
    const isoNow = new Date(now()).toISOString()
    const { origin } = normalizeProjectOrigin(manifest.origin)
    const result = await recent.upsertRecentEntry(
      ownerKey,
      recentEntryFromManifest(manifest, member, { loc, folder: dir }, isoNow, {
        createdAt: textOrNull(manifest.createdAt) ?? '',
        updatedAt: textOrNull(manifest.updatedAt) ?? '',
        lastOpenedAt: isoNow,
        origin,
        videoId: textOrNull(recordOf(recordOf(manifest.state).source).videoId),
      }),
    )
    if (!result.ok) parts.log.info('main', '[projects] 폴더에서 열기 색인 실패', { code: result.code })
    return result.ok
  }

  return {
    /** First with the member whose folder is to be taken in, then with the token of each question the user agreed to. */
    projectsAdoptFolder: async (
      call: Call,
      request: { readonly member?: string; readonly confirmToken?: string },
    ): Promise<AdoptionAnswer> => {
      const ownerKey = owner()
      if (ownerKey === null) return refusedResult('signed_out')
      if (locks.isClearingWorkFolders()) return refusedResult('clearing')
      const confirmToken: unknown = request?.confirmToken
      if (typeof confirmToken !== 'string') return adoptPicked(call, ownerKey, request?.member)
      const adoption = pending.get(confirmToken)
      pending.delete(confirmToken)
      const isGood = adoption?.owner === ownerKey && adoption.expiresAt > now()
      return isGood ? completeAdoption(adoption) : { status: 'cancelled' }
    },
  }
}

/** Where longforms lay before there was a work folder. */
function isInLegacyRoot(dirKey: string, { platform, system }: AdoptionParts): boolean {
  const legacy = join(platform.system.folders.userData, 'marlo')
  return isPathInside(canonicalPathKey(legacy, system), dirKey, system)
}

async function isInMemberFolder(
  dirKey: string,
  member: DeskMemberId,
  { places, system }: AdoptionParts,
): Promise<boolean> {
  for (const folder of places.memberFolderCandidates(member)) {
    if ((await findPathKey(folder, system)) === dirname(dirKey)) return true
  }
  return false
}

function forkRefusal(reason: PatchRefusal): 'clearing' | 'gone' | 'corrupt' {
  if (reason === 'clearing') return reason
  return reason === 'no_folder' ? 'gone' : 'corrupt'
}

async function hasLongformFiles(dir: string): Promise<boolean> {
  const names = [...projectFileNames.narration, ...projectFileNames.meta]
  return (await Promise.all(names.map((name) => exists(join(dir, name))))).every((isThere) => isThere)
}

/** The script is there; nothing tells how it came about. */
async function finishedScriptState(dir: string): Promise<JsonRecord> {
  const state = defaultLongformState()
  const file = (await exists(join(dir, longformSourceFile))) ? longformSourceFile : null
  return { ...state, write: { ...state.write, status: 'ok' }, source: { ...state.source, file } }
}

async function adoptedFolderTitle(dir: string): Promise<string> {
  const read = await readJsonFile(join(dir, 'meta.json'), { maxBytes: metaBytesMax })
  return (read.kind === 'ok' && trimmedText(read.value.title)) || basename(dir)
}

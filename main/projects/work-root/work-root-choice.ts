/*
 * Moves the work root in two steps. A pick asks for a folder, derives the application's folder
 * from it, refuses places that clash with program folders or known roots, and tries a real write
 * there. The accepted path stays in a variable that both steps share, and setting stores that path
 * or, on a reset, the default. Once the store has saved the choice, the fallback for job folders
 * ends, so the new root is tried next. Refusals come back as results with a text for the user.
 */
import { randomBytes } from 'node:crypto'
import { mkdir, rmdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { type Timers, withinLimit } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { errorCode } from '../../files/atomic-write.ts'
import { isFolder } from '../../files/file-presence.ts'
import { isInsidePath, isNetworkPath, pathRulesOf, samePath } from '../../files/local-paths.ts'
import { patiently, removePatiently } from '../../files/patience.ts'
import type { Call } from '../../operations.ts'
import type { Platform, SystemFacts, SystemId } from '../../platform/platform.ts'
import { type CloudProvider, cloudSyncProvider } from './cloud-folders.ts'
import { legacyWorkRoot, runnerDataDir, type WorkFolders } from './work-folders.ts'
import { appFolderName, type WorkRootStore } from './work-root-store.ts'

export interface WorkRootInfo {
  /** The root in use now. */
  readonly root: string
  /** A root that the user chose is in use. */
  readonly chosen: boolean
  readonly defaultRoot: string
  /**
   * Set only on Windows when a cloud service carries Documents; the default root then lies in the
   * home folder.
   */
  readonly defaultSyncedDocuments: CloudProvider | null
  /** The chosen root when it could not be used in this run. */
  readonly unavailable: string | null
  /**
   * Judged from the path of the root in use, not from Documents.
   */
  readonly synced: CloudProvider | null
  readonly network: boolean
}

export type PickedWorkRoot =
  | { readonly status: 'cancelled' }
  | { readonly status: 'refused'; readonly message: string }
  | {
      readonly status: 'picked'
      readonly root: string
      readonly synced: CloudProvider | null
      readonly network: boolean
      /** It is the root in use already. */
      readonly same: boolean
    }

export type WorkRootSetting =
  { readonly ok: true; readonly info: WorkRootInfo } | { readonly ok: false; readonly message: string }

export interface WorkRootChoiceParts {
  readonly platform: Pick<Platform, 'dialogs' | 'timers' | 'system'>
  readonly log: Pick<Logger, 'warn'>
  readonly roots: WorkRootStore
  readonly folders: Pick<WorkFolders, 'leaveFallback'>
  /** Something runs that works under the present root, or empties it. */
  readonly isBusy: () => boolean
}

/** The storage screen's way to another work root: pick a folder, confirm, set it. */
export function workRootOperations({ platform, log, roots, folders, isBusy }: WorkRootChoiceParts) {
  const { system } = platform
  /** What the last pick accepted; only this can be set. */
  let pendingPickedRoot: string | null = null

  const workRootInfo = (): WorkRootInfo => {
    // A stored choice whose drive is away counts as not chosen: `chosen` is false and
    // `unavailable` holds its path.
    const { root, chosen, defaultRoot, unavailable } = roots.snapshot()
    return {
      root,
      chosen: chosen !== null && unavailable === null,
      defaultRoot: defaultRoot.root,
      defaultSyncedDocuments: defaultRoot.syncedDocuments,
      unavailable,
      synced: cloudSyncProvider(root, system),
      network: isNetworkPath(root),
    }
  }

  return {
    storageGetWorkRoot: (_call: Call): WorkRootInfo => workRootInfo(),

    storagePickWorkRoot: async (call: Call): Promise<PickedWorkRoot> => {
      // Cleared before the dialog opens, so that a cancelled or refused pick leaves no earlier
      // folder to be set.
      pendingPickedRoot = null
      const title = '작업 폴더를 둘 곳 고르기 — 고른 폴더 안에 Tallowin 폴더를 만들어요'
      const defaultPath = dirname(roots.root())
      const [picked] = await platform.dialogs.open({ title, pick: 'folder', defaultPath }, call.window)
      if (picked === undefined) return { status: 'cancelled' }
      const root = withAppFolderName(picked, system.id)
      const place = { root, synced: cloudSyncProvider(root, system), network: isNetworkPath(root) }
      // Answered before the checks and the write test, and with nothing pending: there is nothing
      // to move.
      if (samePath(root, roots.root(), system.id)) return { status: 'picked', ...place, same: true }
      // The path rules come before the write test, because that test makes the folder and must not
      // do so in a forbidden place.
      const refusal = validateWorkRootChoice(root, roots.overlapRoots(), appFolders(system), system.id)
      if (refusal !== null) return { status: 'refused', message: refusal }
      const test = await probeWritable(root, platform.timers)
      if (!test.ok) {
        log.warn('main', '[work-root] 고른 자리에 못 씀', { candidate: root, code: test.code })
        return { status: 'refused', message: writeRefusalMessage(test.code) }
      }
      pendingPickedRoot = root
      return { status: 'picked', ...place, same: false }
    },

    storageSetWorkRoot: async (
      _call: Call,
      request: { readonly root?: string; readonly reset?: boolean },
    ): Promise<WorkRootSetting> => {
      // Asked before the pick is used up: once the work has ended, the same pick can still be set.
      if (isBusy()) {
        return { ok: false, message: '지금 작업이 진행 중이라 자리를 바꿀 수 없어요. 끝나면 다시 시도해 주세요.' }
      }
      const pending = pendingPickedRoot
      // The request is only compared with the pick, by the path rules of the system; what gets
      // stored is the picked spelling.
      const isPending =
        typeof request?.root === 'string' && pending !== null && samePath(request.root, pending, system.id)
      if (request?.reset !== true && !isPending) {
        return { ok: false, message: '고른 자리를 확인하지 못했어요 — 「자리 바꾸기」를 다시 눌러 주세요.' }
      }
      // A pick serves one attempt. If storing fails, the user has to pick again.
      pendingPickedRoot = null
      if (!(await roots.choose(request.reset === true ? null : pending))) {
        return { ok: false, message: '자리를 기억하지 못했어요 — 잠시 뒤 다시 시도해 주세요.' }
      }
      // Only after the choice is stored; otherwise job folders would go back to waiting for the
      // root that refused them.
      folders.leaveFallback()
      return { ok: true, info: workRootInfo() }
    },
  }
}

/** Every root is a folder named "Tallowin", so that the application never fills a folder of the user's own. */
export function withAppFolderName(folder: string, system: SystemId): string {
  // Rules of the given system, not of the one running, so Windows paths can be judged anywhere. An
  // existing app folder keeps its spelling.
  const paths = pathRulesOf(system)
  return paths.basename(folder).toLowerCase() === appFolderName.toLowerCase()
    ? folder
    : paths.join(folder, appFolderName)
}

/** Folders of programs and of the system, where no work may lie. */
function appFolders(system: SystemFacts): readonly string[] {
  const { folders, environment, applicationRoot, resourcesRoot } = system
  const variables = ['LOCALAPPDATA', 'WINDIR', 'ProgramFiles', 'ProgramFiles(x86)', 'ProgramData']
  // Variables that are not set drop out here, so the Windows names can stand in the list on every
  // system.
  const named = [resourcesRoot, ...variables.map((name) => environment[name])].filter(
    (folder) => typeof folder === 'string',
  )
  const own = [folders.userData, folders.applicationData, folders.temporary, applicationRoot]
  return [...own, runnerDataDir(system), legacyWorkRoot(system), ...named].filter((folder) => folder !== '')
}

/** Why the folder can't become a work root, or null. */
export function validateWorkRootChoice(
  candidate: unknown,
  knownRoots: readonly string[],
  forbidden: readonly string[],
  system: SystemId,
): string | null {
  if (typeof candidate !== 'string' || !pathRulesOf(system).isAbsolute(candidate)) {
    return '폴더 경로를 알 수 없어요 — 다시 골라 주세요.'
  }
  const isSame = (folder: string) => samePath(folder, candidate, system)
  // Refuses the forbidden folder and what lies in it. A candidate that merely contains one passes
  // this check.
  if (forbidden.some((folder) => isSame(folder) || isInsidePath(folder, candidate, system))) {
    return '앱이 쓰는 폴더 안에는 둘 수 없어요 — 다른 곳을 골라 주세요.'
  }
  const overlaps = (root: string) => isInsidePath(root, candidate, system) || isInsidePath(candidate, root, system)
  // A known root itself may be chosen again, even if it overlaps another. With `/a/Tallowin`
  // known, that path passes, but `/a/Tallowin/b/Tallowin` is refused.
  if (!knownRoots.some(isSame) && knownRoots.some(overlaps)) {
    return '이미 쓰던 Tallowin 폴더와 겹치는 자리예요 — 그 바깥을 골라 주세요.'
  }
  return null
}

const writeTestLimitMs = 10_000

type WriteTest = { readonly ok: true } | { readonly ok: false; readonly code: string }

/** Can files be made in the folder? Leaves nothing behind. */
function probeWritable(folder: string, timers: Timers): Promise<WriteTest> {
  // The limit ends the waiting, not the write: `tryToWrite` goes on and still cleans up when the
  // file system answers.
  return withinLimit(tryToWrite(folder), writeTestLimitMs, { ok: false, code: 'TIMEOUT' }, timers)
}

async function tryToWrite(folder: string): Promise<WriteTest> {
  // Has to be asked before `mkdir`, or the cleanup could not tell a new folder from one of the
  // user's.
  const existed = await isFolder(folder)
  const file = join(folder, `.tlw-write-test-${process.pid}-${randomBytes(3).toString('hex')}`)
  try {
    await mkdir(folder, { recursive: true })
    // `wx` fails on an existing file instead of overwriting it.
    await writeFile(file, 'ok', { flag: 'wx' })
    // Part of the test: a folder where files can be made but not removed is refused too.
    await removePatiently(file)
    return { ok: true }
  } catch (error) {
    // A failure here is dropped, so that the first error decides the code.
    await removePatiently(file).catch(() => {})
    const code = errorCode(error)
    return { ok: false, code: code === 'UNKNOWN' ? 'ERROR' : code }
  } finally {
    // Only the folder itself, and only while nobody has put anything into it.
    if (!existed) await patiently(() => rmdir(folder)).catch(() => {})
  }
}

/**
 * Codes without a text of their own, such as `EPERM`, are shown in brackets.
 */
function writeRefusalMessage(code: string): string {
  if (code === 'TIMEOUT') return '폴더가 응답하지 않아요 — 네트워크 드라이브라면 연결을 확인하고 다시 골라 주세요.'
  if (code === 'ENOSPC') return '그 드라이브에 빈 공간이 없어요 — 다른 곳을 골라 주세요.'
  return `그 폴더에는 파일을 만들 수 없어요(${code}) — 다른 곳을 골라 주세요. 보안 프로그램(제어된 폴더 액세스 등)이 막고 있을 수도 있어요.`
}

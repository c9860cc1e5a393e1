import { basename, join } from 'node:path'
import type { EditorKind } from '../../../common/projects/longform-state.ts'
import type { Logger } from '../../app-core/core.ts'
import { isInsidePath } from '../../files/local-paths.ts'
import type { Platform, SystemFacts } from '../../platform/platform.ts'
import { jobFolderName, mkdirWithTimeout } from './make-folder.ts'
import { distinctRoots } from './work-root-record.ts'
import { documentsWorkRoot, type WorkRootStore } from './work-root-store.ts'

/** Where the runner keeps its caches and models. */
export function runnerDataDir({ folders }: Pick<SystemFacts, 'folders'>): string {
  return join(folders.home, '.kestrelby')
}

/** The work root of earlier versions. Job folders go there when the work root can't be written. */
export function legacyWorkRoot({ id, folders }: Pick<SystemFacts, 'id' | 'folders'>): string {
  return id === 'darwin' ? join(folders.home, 'Movies', 'Kestrelby') : join(folders.home, 'Kestrelby')
}

export function workspaceOf(root: string): string {
  return join(root, 'workspace')
}

/** Names for the runner of where an export goes. */
export interface ExportDirParams {
  readonly export_dir_capcut?: string
  readonly export_dir_premiere?: string
  readonly fallback_dir?: string
}

export interface WorkFolderParts {
  readonly platform: Pick<Platform, 'timers'> & { readonly system: Pick<SystemFacts, 'id' | 'folders'> }
  readonly log: Pick<Logger, 'warn'>
  readonly roots: Pick<WorkRootStore, 'root' | 'knownRoots'>
}

const makeFolderLimitMs = 15_000

/** The folders below the work root, and the way out when it refuses to be written. */
export class WorkFolders {
  readonly #parts: WorkFolderParts
  /** The work root refused a job folder in this run: go to the fallback at once instead of waiting again. */
  #fallbackActive = false

  constructor(parts: WorkFolderParts) {
    this.#parts = parts
  }

  workspaceDir(): string {
    return workspaceOf(this.#parts.roots.root())
  }

  exportRootDir(): string {
    return join(this.#parts.roots.root(), 'export')
  }

  narrationDir(): string {
    return join(this.#parts.roots.root(), 'narration')
  }

  /** Relative places of recent projects are counted from here, whichever root is in use. */
  defaultWorkspaceDir(): string {
    return workspaceOf(documentsWorkRoot(this.#parts.platform.system))
  }

  allWorkRoots(): readonly string[] {
    const { roots, platform } = this.#parts
    return distinctRoots([roots.root(), ...roots.knownRoots(), documentsWorkRoot(platform.system)], platform.system.id)
  }

  /** Windows may keep to itself where Documents is; what lies there is then neither found nor missing. */
  knowsDefaultWorkspace(): boolean {
    return !this.#parts.platform.system.folders.documentsGuessed
  }

  /** Exports land beside the work folder they came from, also when the root has moved since. */
  exportDirFor(editor: EditorKind, workFolder?: string): string {
    const { roots, platform } = this.#parts
    const home =
      workFolder === undefined
        ? undefined
        : this.allWorkRoots().find((root) => isInsidePath(workspaceOf(root), workFolder, platform.system.id))
    return join(home ?? roots.root(), 'export', editor)
  }

  exportDirParams(workFolder?: string): ExportDirParams {
    const fallback =
      workFolder === undefined
        ? {}
        : { fallback_dir: join(legacyWorkRoot(this.#parts.platform.system), basename(workFolder)) }
    if (this.#fallbackActive) return fallback
    return {
      export_dir_capcut: this.exportDirFor('capcut', workFolder),
      export_dir_premiere: this.exportDirFor('premiere', workFolder),
      ...fallback,
    }
  }

  /** The user has chosen another root: try that one. */
  leaveFallback(): void {
    this.#fallbackActive = false
  }

  /** The folder of a job, which exists when this gives its path. Fails with a message for the user. */
  async getDefaultWorkDir(job: string): Promise<string> {
    const { platform, log, roots } = this.#parts
    const name = jobFolderName(job)
    if (!this.#fallbackActive) {
      const dir = join(this.workspaceDir(), name)
      const made = await mkdirWithTimeout(dir, makeFolderLimitMs, platform.timers)
      if (made.ok) return dir
      this.#fallbackActive = true
      const message = '[work-dir] 「내 문서」 작업 폴더를 못 만들어 이번 실행은 대체 자리를 쓴다'
      log.warn('main', message, { dir, reason: made.reason })
    }
    const dir = join(legacyWorkRoot(platform.system), name)
    const made = await mkdirWithTimeout(dir, makeFolderLimitMs, platform.timers)
    if (made.ok) return dir
    this.#fallbackActive = false
    log.warn('main', '[work-dir] 대체 작업 폴더도 못 만듦', { dir, reason: made.reason })
    throw new Error(workDirFailureMessage(dir, made.code, roots.root()))
  }
}

function workDirFailureMessage(dir: string, code: string | null, root: string): string {
  if (code === 'ENOSPC') {
    return `작업 폴더를 만들지 못했어요 — 디스크 공간이 부족해요(${dir}). 공간을 비운 뒤 다시 시도해 주세요.`
  }
  const cause = code === null ? '' : `(원인: ${code})`
  return (
    `작업 폴더를 만들지 못했어요 — 작업 폴더 자리(${root})와 ${dir} 둘 다 막혀 있어요${cause}. ` +
    '보안 프로그램(Windows 「제어된 폴더 액세스」·백신)이나 OneDrive 가 막고 있을 수 있어요. ' +
    '그 프로그램에서 TLW 을 허용하거나, 「저장 공간 정리」에서 작업 폴더 자리를 바꾼 뒤 다시 시도해 주세요.'
  )
}

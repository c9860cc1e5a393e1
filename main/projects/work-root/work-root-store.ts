import { randomBytes } from 'node:crypto'
import { copyFileSync, readFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { isRecord, parseJson } from '../../../common/json-fields.ts'
import { SerialQueue, sleep, withinLimit } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { atomicWrite, ensureDir, errorCode } from '../../files/atomic-write.ts'
import { lookForFolder } from '../../files/file-presence.ts'
import { pathRulesOf, samePath } from '../../files/local-paths.ts'
import { patientlySync } from '../../files/patience.ts'
import type { Platform, SystemFacts } from '../../platform/platform.ts'
import { type CloudProvider, cloudSyncProvider } from './cloud-folders.ts'
import type { RegistryWriter } from './registry-roots.ts'
import {
  distinctRoots,
  emptyWorkRootState,
  mergeKnownRoots,
  parseWorkRootRecord,
  type WorkRootState,
  workRootRecordText,
} from './work-root-record.ts'

/** Name of every work root. */
export const appFolderName = 'Tallowin'

export interface DefaultWorkRoot {
  readonly root: string
  /** The service that carries Documents to other computers; large videos then stay out of it. */
  readonly syncedDocuments: CloudProvider | null
}

export function documentsWorkRoot({ id, folders }: Pick<SystemFacts, 'id' | 'folders'>): string {
  return pathRulesOf(id).join(folders.documents, appFolderName)
}

function homeWorkRoot({ id, folders }: Pick<SystemFacts, 'id' | 'folders'>): string {
  return pathRulesOf(id).join(folders.home, appFolderName)
}

export function defaultWorkRoot(system: Pick<SystemFacts, 'id' | 'folders' | 'environment'>): DefaultWorkRoot {
  const syncedDocuments = system.id === 'win32' ? cloudSyncProvider(system.folders.documents, system) : null
  return { root: syncedDocuments ? homeWorkRoot(system) : documentsWorkRoot(system), syncedDocuments }
}

export interface WorkRootSnapshot {
  readonly root: string
  /** The stored choice, whether or not it can be used now. */
  readonly chosen: string | null
  readonly defaultRoot: DefaultWorkRoot
  /** The chosen root when its drive or parent folder was gone at the start. */
  readonly unavailable: string | null
}

export interface WorkRootStoreParts {
  readonly platform: Pick<Platform, 'timers'> & {
    readonly system: Pick<SystemFacts, 'id' | 'folders' | 'environment'>
  }
  readonly log: Pick<Logger, 'info' | 'warn'>
  readonly writeRegistry: RegistryWriter | null
}

const parentProbeMs = 3_000
const rereadDelaysMs = [150, 500, 1_500]

/**
 * Remembers under which folder the application works, and where it has worked before. The record is known from the first
 * moment on; whether the chosen root can be used is checked once, by `init`.
 */
export class WorkRootStore {
  readonly #parts: WorkRootStoreParts
  readonly #recordPath: string
  readonly #defaultRoot: DefaultWorkRoot
  readonly #queue = new SerialQueue()
  #state: WorkRootState
  /** The record is there but could not be read: nothing may be written over it. */
  #recordUnread: boolean
  #chosenIsUnavailable = false

  constructor(parts: WorkRootStoreParts) {
    this.#parts = parts
    this.#recordPath = join(parts.platform.system.folders.userData, 'work-root.json')
    this.#defaultRoot = defaultWorkRoot(parts.platform.system)
    const state = this.#readRecord()
    this.#state = state ?? emptyWorkRootState
    this.#recordUnread = state === null
  }

  /** The root in use. */
  root(): string {
    const { chosen } = this.#state
    return chosen === null || this.#chosenIsUnavailable ? this.#defaultRoot.root : chosen
  }

  /** Where work of this application may lie: the root in use first, then every earlier one. */
  knownRoots(): readonly string[] {
    return this.#distinct([this.root(), ...this.#state.known, documentsWorkRoot(this.#system)])
  }

  /** The places that a new root may be, but not lie in or around. */
  overlapRoots(): readonly string[] {
    const { folders } = this.#system
    return this.#distinct([
      ...this.knownRoots(),
      this.#defaultRoot.root,
      homeWorkRoot(this.#system),
      join(folders.home, 'Documents', appFolderName),
    ])
  }

  snapshot(): WorkRootSnapshot {
    const { chosen } = this.#state
    const unavailable = this.#chosenIsUnavailable ? chosen : null
    return { root: this.root(), chosen, defaultRoot: this.#defaultRoot, unavailable }
  }

  /** The check at start-up: settles once the root of this run is known for good. */
  async init(): Promise<void> {
    await this.#queue.run(async () => {
      for (const delayMs of rereadDelaysMs) {
        if (!this.#recordUnread) break
        await sleep(delayMs, this.#parts.platform.timers)
        this.#rereadRecord()
      }
      await this.#checkChosenRoot()
      await this.#rememberRootsInUse()
    })
    const { root, chosen, defaultRoot } = this.snapshot()
    this.#parts.log.info('main', '[work-root] 작업 폴더 자리', {
      root,
      chosen,
      defaultRoot: defaultRoot.root,
      syncedDocuments: defaultRoot.syncedDocuments,
      known: this.#state.known,
    })
    void this.#syncRegistry()
  }

  /** Moves to another root, or back to the default one. False when the choice could not be stored; nothing changes then. */
  async choose(path: string | null): Promise<boolean> {
    const stored = await this.#queue.run(async () => {
      if (this.#recordUnread && !this.#rereadRecord()) return false
      const resolved = path === null ? null : pathRulesOf(this.#system.id).resolve(path)
      const chosen = resolved !== null && this.#isDefaultRoot(resolved) ? null : resolved
      const known = this.#knownWith([chosen ?? this.#defaultRoot.root], true)
      if (!(await this.#save({ ...this.#state, chosen, known }))) return false
      this.#chosenIsUnavailable = false
      this.#parts.log.info('main', '[work-root] 작업 폴더 자리 바꿈', { root: this.root(), chosen })
      return true
    })
    if (stored) void this.#syncRegistry()
    return stored
  }

  get #system(): WorkRootStoreParts['platform']['system'] {
    return this.#parts.platform.system
  }

  #distinct(roots: readonly string[]): readonly string[] {
    return distinctRoots(roots, this.#system.id)
  }

  #isDefaultRoot(path: string): boolean {
    return samePath(path, this.#defaultRoot.root, this.#system.id)
  }

  #knownWith(additions: readonly string[], move: boolean): readonly string[] {
    return mergeKnownRoots(this.#state.known, additions, { move, system: this.#system.id })
  }

  /** Null when the record exists but can't be read now. */
  #readRecord(): WorkRootState | null {
    let text: string
    try {
      text = patientlySync(() => readFileSync(this.#recordPath, 'utf8'))
    } catch (error) {
      return errorCode(error) === 'ENOENT' ? emptyWorkRootState : null
    }
    const record = parseJson(text)
    if (isRecord(record)) return parseWorkRootRecord(record, this.#system.id)
    try {
      copyFileSync(this.#recordPath, `${this.#recordPath}.corrupt`)
    } catch {
      // The copy only helps to find out later what happened.
    }
    const file = this.#recordPath
    this.#parts.log.info('main', '[work-root] 기억 파일이 깨져 기본 자리로 시작한다(.corrupt 로 남김)', { file })
    return emptyWorkRootState
  }

  #rereadRecord(): boolean {
    const state = this.#readRecord()
    if (state === null) return false
    this.#state = state
    this.#recordUnread = false
    return true
  }

  async #checkChosenRoot(): Promise<void> {
    const { chosen } = this.#state
    if (chosen === null) return
    const parent = await withinLimit(
      lookForFolder(dirname(chosen)),
      parentProbeMs,
      'unknown',
      this.#parts.platform.timers,
    )
    if (parent !== 'missing') return
    this.#chosenIsUnavailable = true
    const message = '[work-root] 고른 자리(드라이브·부모 폴더)가 없어 이번 실행은 기본 자리를 쓴다'
    this.#parts.log.info('main', message, { chosen, fallback: this.#defaultRoot.root })
  }

  async #rememberRootsInUse(): Promise<void> {
    if (this.#recordUnread) {
      const message = '[work-root] 기억 파일을 못 읽어 이번 실행은 기본 자리를 쓴다(파일은 그대로 둠)'
      this.#parts.log.warn('main', message, { file: this.#recordPath })
      return
    }
    const known = this.#knownWith([documentsWorkRoot(this.#system), this.root()], false)
    if (known.length === this.#state.known.length && known.every((root, at) => root === this.#state.known[at])) return
    if (await this.#save({ ...this.#state, known })) return
    this.#parts.log.info('main', '[work-root] 쓴 적 있는 자리를 기억 파일에 못 적음', { file: this.#recordPath })
  }

  /** The state in memory follows only what is on the disk. */
  async #save(state: WorkRootState): Promise<boolean> {
    const temporaryName = `${basename(this.#recordPath)}.${process.pid}-${randomBytes(3).toString('hex')}.tmp`
    try {
      await ensureDir(dirname(this.#recordPath))
      await atomicWrite(this.#recordPath, workRootRecordText(state), { temporaryName })
    } catch {
      return false
    }
    this.#state = state
    return true
  }

  async #syncRegistry(): Promise<void> {
    const { writeRegistry } = this.#parts
    if (!writeRegistry || this.#recordUnread) return
    await this.#queue.run(async () => {
      const { registered } = this.#state
      const isRegistered = (root: string) => registered.some((other) => samePath(root, other, this.#system.id))
      const written: string[] = []
      for (const root of this.knownRoots().filter((known) => !isRegistered(known))) {
        if (await writeRegistry(root)) written.push(root)
        else this.#parts.log.info('main', '[work-root] 레지스트리에 못 적음 — 다음 실행에 다시', { root })
      }
      if (written.length === 0) return
      await this.#save({ ...this.#state, registered: this.#distinct([...registered, ...written]) })
    })
  }
}

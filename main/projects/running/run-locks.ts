import { endAll } from '../../../common/end-all.ts'
import { isRecord, type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { titleLimit } from '../../../common/projects/project-manifest.ts'
import type { ProjectJob, RunningInfo } from '../../../common/projects/running-info.ts'
import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'

export interface RunLock {
  readonly op: ProjectJob
  readonly member: DeskMemberId
  /** Account key of who started it. */
  readonly owner: string | null
  readonly runToken: string
  /** Milliseconds since the epoch. */
  readonly startedAt: number
}

/** A job that keeps its member busy, in whatever folder. */
interface MemberLock {
  readonly op: string
  readonly token: string
  /** The user has stopped it, and it only has to end. Its folder can't be cleared yet, but nothing else waits for it. */
  readonly isStopped: () => boolean
}

export type RunLockRefusal = 'clearing' | 'busy_project' | 'busy_member'

export type ExecuteDecision =
  | { readonly kind: 'start' }
  /** The member's own earlier run must end first. */
  | { readonly kind: 'wait_prev'; readonly runToken: string }
  | { readonly kind: 'refuse'; readonly reason: RunLockRefusal }

export type LockAnswer<Refusal extends RunLockRefusal> =
  /** Release tells whether the lock was still this one. */
  { readonly ok: true; readonly release: () => boolean } | { readonly ok: false; readonly reason: Refusal }

const runLockRefusalMessages: Readonly<Record<RunLockRefusal, string>> = {
  clearing: '작업 폴더를 지우는 중이에요 — 끝난 뒤 다시 눌러 주세요.',
  busy_project: '이 프로젝트는 다른 PD 가 만드는 중이에요 — 끝난 뒤 다시 눌러 주세요.',
  busy_member: '다른 PD 가 제작 중이라 지금은 이어서 만들 수 없어요 — 끝난 뒤 다시 눌러 주세요.',
}

export function runLockRefusalMessage(reason: RunLockRefusal): string {
  return runLockRefusalMessages[reason]
}

export interface RunLockParts {
  readonly manifests: Pick<ManifestStore, 'currentBootId' | 'cachedManifest' | 'markFolderClearing'>
  readonly now: () => number
}

/**
 * Who works in which project folder right now, so that productions, bundles and the clean-up of work folders never get
 * into each other's way. Everything here answers at once: between a check and the lock that follows it nothing can come.
 * Folders are named by their canonical keys. No lock outlives the process.
 */
export class RunLocks {
  readonly #parts: RunLockParts
  readonly #projectLocks = new Map<string, RunLock>()
  readonly #memberLocks = new Map<DeskMemberId, MemberLock>()
  #clearingCount = 0

  constructor(parts: RunLockParts) {
    this.#parts = parts
  }

  acquireProjectLock(
    dirKey: string,
    lock: Omit<RunLock, 'startedAt'>,
  ): LockAnswer<Exclude<RunLockRefusal, 'busy_member'>> {
    if (this.isClearingWorkFolders()) return { ok: false, reason: 'clearing' }
    const held = this.#projectLocks.get(dirKey)
    // Only an assembly run takes over from its member's earlier one, which has been stopped by then. A second export in
    // place of the first would leave that without a lock as soon as one of them ends.
    const takesOver = held?.member === lock.member && held.op === 'execute' && lock.op === 'execute'
    if (held && !takesOver) return { ok: false, reason: 'busy_project' }
    this.#projectLocks.set(dirKey, { ...lock, startedAt: this.#parts.now() })
    return { ok: true, release: () => this.releaseProjectLock(dirKey, lock.runToken) }
  }

  /** Frees the folder when this run still holds it; the late end of an older run changes nothing. */
  releaseProjectLock(dirKey: string, runToken: string): boolean {
    return this.#projectLocks.get(dirKey)?.runToken === runToken && this.#projectLocks.delete(dirKey)
  }

  currentProjectLock(dirKey: string): RunLock | null {
    return this.#projectLocks.get(dirKey) ?? null
  }

  listProjectLocks(): readonly (readonly [dirKey: string, lock: RunLock])[] {
    return [...this.#projectLocks]
  }

  countProjectLocks(counts: (lock: RunLock) => boolean = () => true): number {
    return this.listProjectLocks().filter(([, lock]) => counts(lock)).length
  }

  /** Which assembly run may start in a folder while others hold theirs. */
  decideExecuteLock(dirKey: string, member: DeskMemberId, { resume }: { readonly resume: boolean }): ExecuteDecision {
    if (this.isClearingWorkFolders()) return { kind: 'refuse', reason: 'clearing' }
    const held = this.#projectLocks.get(dirKey)
    if (held && (held.member !== member || held.op !== 'execute')) return { kind: 'refuse', reason: 'busy_project' }
    const othersExecute = this.listProjectLocks().some(
      ([key, lock]) => key !== dirKey && lock.op === 'execute' && lock.member !== member,
    )
    if (resume && othersExecute) return { kind: 'refuse', reason: 'busy_member' }
    return held ? { kind: 'wait_prev', runToken: held.runToken } : { kind: 'start' }
  }

  /** One script is written at a time, whoever writes it. */
  acquireMemberLock(
    member: DeskMemberId,
    op: string,
    token: string,
    isStopped = () => false,
  ): LockAnswer<Exclude<RunLockRefusal, 'busy_project'>> {
    if (this.isClearingWorkFolders()) return { ok: false, reason: 'clearing' }
    if (this.isScriptBeingWritten() || this.#memberLocks.has(member)) return { ok: false, reason: 'busy_member' }
    this.#memberLocks.set(member, { op, token, isStopped })
    return {
      ok: true,
      release: () => this.#memberLocks.get(member)?.token === token && this.#memberLocks.delete(member),
    }
  }

  isScriptBeingWritten(): boolean {
    return this.#memberLocks.values().some((lock) => lock.op === 'write')
  }

  /**
   * Keeps every new job out while the folders are emptied, and changes out of their manifests. Null while a job runs in
   * any project or a script is being written: nothing may be deleted then.
   */
  takeClearingLock(dirKeys: readonly string[]): (() => void) | null {
    if (this.#projectLocks.size > 0 || this.isScriptBeingWritten()) return null
    this.#clearingCount += 1
    const unmark = dirKeys.map((dirKey) => this.#parts.manifests.markFolderClearing(dirKey))
    let held = true
    return () => {
      if (!held) return
      held = false
      this.#clearingCount -= 1
      endAll(unmark)
    }
  }

  isClearingWorkFolders(): boolean {
    return this.#clearingCount > 0
  }

  /** What runs in the project: its lock, else its member's script write. */
  projectRunningInfo(
    dirKey: string,
    manifest: JsonRecord | null,
    member: DeskMemberId,
    projectId: string | null,
  ): RunningInfo | null {
    const lock = this.#projectLocks.get(dirKey)
    const title = titleOf(manifest)
    if (lock) return { ...jobOf(lock), projectId, title }
    if (!this.isScriptWriteRunning(manifest, member)) return null
    const startedAt = textOrNull(writeOf(manifest)?.startedAt) ?? this.#isoNow()
    return { op: 'write', member, sameBoot: true, startedAt, projectId, title }
  }

  /** What keeps the member busy outside the given folder. */
  memberRunningInfo(dirKey: string, member: DeskMemberId): RunningInfo | null {
    const elsewhere = this.listProjectLocks().find(([key, lock]) => key !== dirKey && lock.member === member)
    if (elsewhere) {
      const [key, lock] = elsewhere
      const manifest = this.#parts.manifests.cachedManifest(key)
      return { ...jobOf(lock), projectId: textOrNull(manifest?.projectId), title: titleOf(manifest) }
    }
    const lock = this.#memberLocks.get(member)
    if (lock?.op !== 'write' || lock.isStopped()) return null
    return { op: 'write', member, sameBoot: true, startedAt: this.#isoNow(), projectId: null, title: null }
  }

  /** A manifest can say "running" for ever after a crash; only a write of this run of the process is one. */
  isScriptWriteRunning(manifest: JsonRecord | null, member: DeskMemberId): boolean {
    const write = writeOf(manifest)
    return (
      this.#memberLocks.get(member)?.op === 'write' &&
      write?.status === 'running' &&
      write.bootId === this.#parts.manifests.currentBootId
    )
  }

  #isoNow(): string {
    return new Date(this.#parts.now()).toISOString()
  }
}

function jobOf({ op, member, startedAt }: RunLock): Pick<RunningInfo, 'op' | 'member' | 'sameBoot' | 'startedAt'> {
  return { op, member, sameBoot: true, startedAt: new Date(startedAt).toISOString() }
}

function titleOf(manifest: JsonRecord | null): string | null {
  return textOrNull(manifest?.title)?.slice(0, titleLimit) || null
}

function writeOf(manifest: JsonRecord | null): JsonRecord | null {
  const state = manifest?.state
  return isRecord(state) && isRecord(state.write) ? state.write : null
}

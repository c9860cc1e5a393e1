/*
 * Checks how RunLocks lets jobs into project folders, using a hand-made manifest store and a clock
 * that stands at zero. Each test takes locks and then asks what else may start, what may be
 * cleared or what is reported as running. The folders are plain keys in a map, so nothing touches
 * the disk. The locks and the set of marked folders are renewed before each test, but within one
 * test the order of calls matters, since every acquire and release changes the later answers.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { RunLocks } from './run-locks.ts'

const marks = new Set<string>()
const manifests = {
  currentBootId: 'this-run',
  // Only '/w/a' has a cached manifest, so only a lock there can be reported with a project id and
  // title.
  cachedManifest: (key: string) => (key === '/w/a' ? { projectId: 'project-a', title: '첫 영상' } : null),
  markFolderClearing: (key: string) => {
    marks.add(key)
    return () => marks.delete(key)
  },
}
let locks: RunLocks
beforeEach(() => {
  marks.clear()
  locks = new RunLocks({ manifests, now: () => 0 })
})

const execute = (member: 'marlo' | 'kembo', runToken: string) =>
  ({ op: 'execute', member, owner: null, runToken }) as const
const marlosRun = execute('marlo', 'run-1')

describe('an assembly run', () => {
  it('waits for the earlier run of its member and is refused by those of others', () => {
    expect(locks.decideExecuteLock('/w/a', 'marlo', { resume: false })).toEqual({ kind: 'start' })
    locks.acquireProjectLock('/w/a', marlosRun)
    expect(locks.decideExecuteLock('/w/a', 'marlo', { resume: false })).toEqual({
      kind: 'wait_prev',
      runToken: 'run-1',
    })
    expect(locks.decideExecuteLock('/w/a', 'kembo', { resume: false })).toEqual({
      kind: 'refuse',
      reason: 'busy_project',
    })
    // The folder '/w/b' is free, but resuming is refused while another member's assembly runs
    // elsewhere. The same request without resume may start.
    expect(locks.decideExecuteLock('/w/b', 'kembo', { resume: true })).toEqual({
      kind: 'refuse',
      reason: 'busy_member',
    })
    expect(locks.decideExecuteLock('/w/b', 'kembo', { resume: false })).toEqual({ kind: 'start' })
  })

  it('keeps its lock when an older run of the folder ends late', () => {
    const first = locks.acquireProjectLock('/w/a', marlosRun)
    locks.acquireProjectLock('/w/a', execute('marlo', 'run-2'))
    // The second acquire replaced 'run-1' with 'run-2' under the same key, so the old release
    // finds a foreign token and must leave the lock alone.
    expect(first.ok && first.release()).toBe(false)
    expect(locks.currentProjectLock('/w/a')?.runToken).toBe('run-2')
    expect(locks.releaseProjectLock('/w/a', 'run-2')).toBe(true)
  })
})

it('lets one export into a folder, not two', () => {
  // Even the same member gets no second export: only an execute may take over from an execute.
  const request = { op: 'export', member: 'marlo', owner: null } as const
  expect(locks.acquireProjectLock('/w/a', { ...request, runToken: 'a' }).ok).toBe(true)
  expect(locks.acquireProjectLock('/w/a', { ...request, runToken: 'b' })).toEqual({ ok: false, reason: 'busy_project' })
})

it('lets one member write a script at a time', () => {
  const write = locks.acquireMemberLock('marlo', 'write', 'w1')
  expect(locks.acquireMemberLock('kembo', 'write', 'w2')).toEqual({ ok: false, reason: 'busy_member' })
  expect(write.ok && write.release()).toBe(true)
  expect(locks.acquireMemberLock('kembo', 'write', 'w2').ok).toBe(true)
})

it('clears work folders only while nothing runs, and keeps new jobs out meanwhile', () => {
  const run = locks.acquireProjectLock('/w/a', marlosRun)
  // A job in '/w/a' also blocks the clearing of '/w/b', because any project lock counts.
  expect(locks.takeClearingLock(['/w/b'])).toBeNull()
  expect(run.ok && run.release()).toBe(true)
  const write = locks.acquireMemberLock('marlo', 'write', 'w')
  expect(locks.takeClearingLock(['/w/b'])).toBeNull()
  expect(write.ok && write.release()).toBe(true)

  const releases = [locks.takeClearingLock(['/w/a']), locks.takeClearingLock(['/w/b'])]
  expect([...marks]).toEqual(['/w/a', '/w/b'])
  releases[0]?.()
  // Two clearings overlap, so the count is 2. The repeated release must not lower it again: 2
  // becomes 1, not 0, and new jobs stay out until the other clearing ends.
  releases[0]?.()
  expect(locks.isClearingWorkFolders()).toBe(true)
  expect(locks.acquireProjectLock('/w/c', marlosRun)).toEqual({ ok: false, reason: 'clearing' })
  expect(locks.acquireMemberLock('marlo', 'write', 'w')).toEqual({ ok: false, reason: 'clearing' })
  releases[1]?.()
  expect(locks.isClearingWorkFolders()).toBe(false)
  expect(marks.size).toBe(0)
})

it('tells what runs, but not what an earlier run of the process left behind', () => {
  const manifest = (bootId: string) => ({
    title: '영상',
    state: { write: { status: 'running', bootId, startedAt: 'then' } },
  })
  // The member lock stays held for both checks, so only the boot id in the manifest decides
  // between them.
  locks.acquireMemberLock('marlo', 'write', 'w')
  expect(locks.projectRunningInfo('/w/b', manifest('this-run'), 'marlo', 'p')).toMatchObject({
    op: 'write',
    startedAt: 'then',
  })
  expect(locks.projectRunningInfo('/w/b', manifest('an-earlier-run'), 'marlo', 'p')).toBeNull()

  locks.acquireProjectLock('/w/a', marlosRun)
  const running = { op: 'execute', member: 'marlo', projectId: 'project-a', title: '첫 영상' }
  expect(locks.memberRunningInfo('/w/b', 'marlo')).toMatchObject(running)
  // Asked from '/w/a', the run there is left out and the answer falls back to the member's write
  // lock, which knows no project.
  expect(locks.memberRunningInfo('/w/a', 'marlo')).toMatchObject({ op: 'write', projectId: null })
})

it('keeps no other project closed for a script that was stopped and still has to end', () => {
  let isStopped = false
  // The callback is asked at every query, so changing the variable later changes the answer
  // without a release.
  locks.acquireMemberLock('marlo', 'write', 'w', () => isStopped)
  expect(locks.memberRunningInfo('/w/a', 'marlo')).toMatchObject({ op: 'write' })
  isStopped = true
  expect(locks.memberRunningInfo('/w/a', 'marlo')).toBeNull()
  // Its own folder is still worked in.
  expect(locks.takeClearingLock(['/w/a'])).toBeNull()
})

/*
 * Runs the feed client against a local account service that serves a signed feed and an installer.
 * `client` collects the notices in `notices` and the paths handed over for starting in `started`,
 * both emptied before each test. A test checks first, then downloads, then installs, since each
 * step builds on what the one before it left in the client.
 */
import { createHash } from 'node:crypto'
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { recordOf } from '../../common/json-fields.ts'
import type { UpdaterEvent } from '../../common/updater/updater-state.ts'
import { type RunningAccountService, startAccountService } from '../../stand-ins/account-service/account-service.ts'
import { UpdateFeed } from '../../stand-ins/account-service/update-feed.ts'
import { silentLog } from '../app-core/core-for-tests.ts'
import { createFeedClient } from './feed-client.ts'

let service: RunningAccountService
let feed: string
let notices: UpdaterEvent[]
let started: string[]
let folder: string

beforeEach(async () => {
  service = await startAccountService()
  feed = service.url + UpdateFeed.path
  notices = []
  started = []
  // The inner folder is not made here, so its absence after a failed download shows that the
  // client cleared it away.
  folder = join(mkdtempSync(join(tmpdir(), 'tallowin-updates-')), 'updates')
})
afterEach(() => service.close())

function client(appVersion = '1.0.0') {
  const made = createFeedClient({
    appVersion,
    folder,
    timers: createHandDrivenTimers(),
    log: silentLog,
    publisherKey: () => service.updates.publisherKey,
    startInstaller: async (path, sha512) => {
      // Hashes the file at the moment of starting, so the checksum handed over has to fit what is
      // on the disk then.
      expect(createHash('sha512').update(readFileSync(path)).digest('base64')).toBe(sha512)
      started.push(path)
    },
  })
  made.onNotice((notice) => notices.push(notice))
  return made
}
/**
 * Is not aborted by any test; the one about cancelling makes its own.
 */
const signal = new AbortController().signal

it('downloads a newer version, and runs exactly what it has checked', async () => {
  const updates = client()
  await updates.check(feed)
  await updates.download(signal)
  // No progress is listed, because the hand-driven clock stands still and the 250 ms between two
  // reports never pass.
  expect(notices).toEqual([
    { kind: 'checking' },
    { kind: 'available', version: '99.0.0', sizeBytes: service.updates.installer.length },
    { kind: 'downloaded', version: '99.0.0' },
  ])
  const path = join(folder, service.updates.name)
  expect(readFileSync(path).equals(service.updates.installer)).toBe(true)
  await updates.install()
  expect(started).toEqual([path])

  // Changed after the download was found sound: `install` has to hash the file again and must not
  // reach the start.
  writeFileSync(path, 'something else')
  await expect(updates.install()).rejects.toThrow('checksum')
  expect(started).toHaveLength(1)
})

// The feed offers 99.0.0, so one case is the same version and the other a newer one.
it.each(['99.0.0', '99.1'])('offers nothing to version %s', async (version) => {
  await client(version).check(feed)
  expect(notices.at(-1)).toEqual({ kind: 'not-available' })
})

it.each([
  ['another content', (length: number) => Buffer.alloc(length), 'does not match its checksum'],
  ['more than announced', (length: number) => Buffer.alloc(length * 2), 'larger than the feed says'],
])('keeps nothing of an installer with %s', async (_what, content, message) => {
  const updates = client()
  await updates.check(feed)
  // Swapped after the check, so the client still holds the old size and checksum. The same length
  // fails only at the checksum, the double one already during the transfer.
  service.updates.installer = content(service.updates.installer.length)
  await expect(updates.download(signal)).rejects.toThrow(message)
  expect(notices.at(-1)).toMatchObject({ kind: 'error' })
  expect(existsSync(folder)).toBe(false)
  await expect(updates.install()).rejects.toThrow('nothing is downloaded')
})

// The form is looked at before the signature, so the last two cases fail as unreadable although
// their signature no longer fits either.
it.each([
  [{ version: '100.0.0' }, 'not signed by the publisher'],
  [{ signature: undefined }, 'not signed by the publisher'],
  [{ files: [{ name: '..\\..\\run.exe', sha512: '' }] }, 'not readable'],
  [{ version: '<html>' }, 'not readable'],
])('believes no feed with %o', async (change, message) => {
  service.updates.latest = { ...recordOf(service.updates.latest), ...change }
  await expect(client().check(feed)).rejects.toThrow(message)
})

it('stops when the user cancels', async () => {
  const updates = client()
  await updates.check(feed)
  const cancel = new AbortController()
  const download = updates.download(cancel.signal)
  // An aborted signal turns the failure into 'cancelled' instead of 'error', while the promise
  // still rejects.
  cancel.abort()
  await expect(download).rejects.toThrow()
  expect(notices.at(-1)).toEqual({ kind: 'cancelled' })
  expect(existsSync(folder)).toBe(false)
})

import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type RunningAccountService, startAccountService } from '../../stand-ins/account-service/account-service.ts'
import { UpdateFeed } from '../../stand-ins/account-service/update-feed.ts'
import { signedOutSession } from '../account/session-record.ts'
import { silentLog } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { createFeedClient } from './feed-client.ts'
import { Updater, updaterOperations } from './updater.ts'

let service: RunningAccountService
beforeEach(async () => {
  service = await startAccountService()
})
afterEach(() => service.close())

it('goes from the first look to the running installer, on Windows and at the user’s word', async () => {
  const platform = createRecordedPlatform({ system: { id: 'win32', packaged: true } })
  const silent = () => {}
  const log = silentLog
  const started: string[] = []
  const feed = createFeedClient({
    appVersion: '1.0.0',
    folder: join(mkdtempSync(join(tmpdir(), 'tallowin-update-')), 'updates'),
    timers: platform.timers,
    log,
    publisherKey: () => service.updates.publisherKey,
    startInstaller: async (path) => void started.push(path),
  })
  const updater = new Updater({
    platform,
    log,
    page: { send: silent },
    account: { session: () => signedOutSession(''), setInAppUpdateSupport: silent },
    // The built-in feed, as this computer plays it.
    client: { ...feed, check: () => feed.check(service.url + UpdateFeed.path) },
  })
  updater.initUpdater()
  const operations = updaterOperations(updater, platform.system)
  const downloads = () => service.requests.filter(({ path }) => path.endsWith('.exe')).length

  await platform.timers.advance(60_000)
  await expect.poll(() => operations.updaterGetState()).toMatchObject({ status: 'available', version: '99.0.0' })
  expect(downloads()).toBe(0)

  const sound = service.updates.installer
  service.updates.installer = Buffer.alloc(sound.length)
  await operations.updaterDownload()
  expect(operations.updaterGetState()).toMatchObject({ status: 'error', phase: 'download', version: '99.0.0' })
  await operations.updaterInstall()
  expect([started, platform.callsTo('application.quit')]).toEqual([[], []])

  service.updates.installer = sound
  await operations.updaterDownload()
  expect(operations.updaterGetState()).toEqual({ status: 'downloaded', version: '99.0.0' })
  expect(platform.callsTo('application.quit')).toEqual([])
  await operations.updaterInstall()
  expect(started.map((path) => readFileSync(path).equals(Buffer.from(sound)))).toEqual([true])
  expect([platform.callsTo('application.quit').length, downloads()]).toEqual([1, 2])
})

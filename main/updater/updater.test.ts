import { describe, expect, it } from 'vitest'
import type { UpdaterEvent, UpdaterState } from '../../common/updater/updater-state.ts'
import { nextUpdaterState } from '../../common/updater/updater-state.ts'
import { signedOutSession } from '../account/session-record.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { builtInUpdateFeed, checkFeedUrl } from './feed-address.ts'
import { Updater, updaterOperations } from './updater.ts'

const available = { kind: 'available', version: '1.1.0', sizeBytes: 10 } as const
const minute = 60_000

/** An updater whose client says what the test tells it to. */
function updating(system: Partial<SystemFacts> = { id: 'win32', packaged: true }, feed: string | null = null) {
  const platform = createRecordedPlatform({ system })
  const shown: unknown[] = []
  const feeds: string[] = []
  const warnings: string[] = []
  let notify: (notice: UpdaterEvent) => void = () => {}
  let supported: boolean | null = null
  const script = { check: [available] as readonly UpdaterEvent[], download: Promise.withResolvers<void>() }
  const silent = () => {}
  const updater = new Updater({
    platform,
    log: { debug: silent, info: silent, error: silent, warn: (_source, message) => void warnings.push(message) },
    page: { send: (_event, payload) => void shown.push(payload) },
    account: {
      session: () => ({ ...signedOutSession(''), status: 'valid', update_feed_url: feed }),
      setInAppUpdateSupport: (value) => {
        supported = value
      },
    },
    client: {
      onNotice: (listener) => {
        notify = listener
      },
      check: async (url) => {
        feeds.push(url)
        notify({ kind: 'checking' })
        for (const event of script.check) notify(event)
      },
      download: (signal) => {
        signal.addEventListener('abort', () => {
          notify({ kind: 'cancelled' })
          script.download.reject(signal.reason)
        })
        return script.download.promise
      },
      install: async () => {},
    },
  })
  updater.initUpdater()
  const operations = updaterOperations(updater, platform.system)
  return {
    platform,
    operations,
    shown,
    feeds,
    warnings,
    script,
    notify: (notice: UpdaterEvent) => notify(notice),
    isSupported: () => supported,
  }
}

describe('the updater', () => {
  it.each([
    [{ id: 'win32', packaged: false } as const],
    [{ id: 'darwin', packaged: true } as const],
    [{ id: 'win32', packaged: true, environment: { KESTRELBY_DISABLE_AUTO_UPDATE: '1' } } as const],
  ])('never looks in a build like %o', async (system) => {
    const { platform, operations, feeds, isSupported } = updating(system)
    expect(await operations.updaterCheck()).toEqual({ status: 'unsupported' })
    await platform.timers.advance(7 * 60 * minute)
    expect(feeds).toEqual([])
    expect(isSupported()).toBe(false)
  })

  it('looks a minute after the start unless the user did, and every six hours', async () => {
    const { platform, operations, feeds, script } = updating()
    script.check = [{ kind: 'not-available' }]
    expect(await operations.updaterCheck()).toEqual({ status: 'idle', checked: true })
    await platform.timers.advance(2 * minute)
    expect(feeds).toEqual([builtInUpdateFeed])
    await platform.timers.advance(6 * 60 * minute)
    expect(feeds).toHaveLength(2)
  })

  it('is left alone while it downloads, and can be cancelled and started again', async () => {
    const { platform, operations, feeds, script, notify, shown } = updating()
    await operations.updaterCheck()
    const first = operations.updaterDownload()
    expect(operations.updaterGetState()).toMatchObject({ status: 'downloading', version: '1.1.0', percent: 0 })
    notify({ kind: 'progress', percent: 130 })
    expect(operations.updaterGetState()).toMatchObject({ percent: 100, bytesPerSecond: 0 })
    const told = shown.length
    await platform.timers.advance(6 * 60 * minute)
    expect([feeds.length, shown.length]).toEqual([1, told])

    operations.updaterCancelDownload()
    await first
    expect(operations.updaterGetState()).toEqual({ status: 'available', version: '1.1.0', sizeBytes: null })
    script.download = Promise.withResolvers()
    const second = operations.updaterDownload()
    notify({ kind: 'downloaded', version: '1.1.0' })
    script.download.resolve()
    await second
    // An impatient second click starts no second installer.
    await Promise.all([operations.updaterInstall(), operations.updaterInstall()])
    expect(platform.callsTo('application.quit')).toHaveLength(1)
  })

  it('calls a download that fails before its first bytes a failed download', async () => {
    const { operations, script, notify } = updating()
    await operations.updaterCheck()
    const download = operations.updaterDownload()
    notify({ kind: 'error', message: 'offline' })
    script.download.reject(new Error('offline'))
    await download
    const failed = { status: 'error', phase: 'download', message: 'offline', version: '1.1.0' }
    expect(operations.updaterGetState()).toEqual(failed)
  })

  it('takes another feed only from inside the built-in one', async () => {
    const { operations, feeds, warnings } = updating(undefined, `${builtInUpdateFeed}?x`)
    await operations.updaterCheck()
    expect(feeds).toEqual([builtInUpdateFeed])
    expect(warnings).toEqual(['server update_feed_url rejected (query/hash not allowed) — using default feed'])
  })
})

it.each([
  [`${builtInUpdateFeed}/beta`, undefined],
  [`${builtInUpdateFeed}-other/x`, 'path not allowed: /storage/v1/object/public/installers/updates-other/x'],
  [`${builtInUpdateFeed}/../x`, 'path not allowed: /storage/v1/object/public/installers/x'],
  [`${builtInUpdateFeed}/%2e%2e%2fx`, 'encoded path not allowed'],
  [builtInUpdateFeed.replace('https', 'http'), 'not https'],
  ['https://user:word@files.tallowin.example/', 'credentials in URL'],
  ['https://elsewhere.example/', 'host not allowed: elsewhere.example'],
  ['updates', 'not a URL'],
])('judges the feed %s', (address, rejected) => {
  const feed = checkFeedUrl(address)
  expect('rejected' in feed ? feed.rejected : undefined).toBe(rejected)
  expect(feed.url).toBe(rejected === undefined ? address : builtInUpdateFeed)
})

it('keeps a finished download whatever a late notice says', () => {
  const downloaded: UpdaterState = { status: 'downloaded', version: '1.1.0' }
  for (const kind of ['checking', 'not-available'] as const)
    expect(nextUpdaterState(downloaded, { kind })).toBe(downloaded)
  expect(nextUpdaterState(downloaded, available)).toBe(downloaded)
  expect(nextUpdaterState(downloaded, { kind: 'error', message: '' })).toMatchObject({ phase: 'install' })
})

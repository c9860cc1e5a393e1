import { createHash, verify } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { mkdir, open, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { isOlderVersion } from '../../common/account/version-order.ts'
import { messageOf } from '../../common/error-message.ts'
import { listOf, parseJson, recordOf } from '../../common/json-fields.ts'
import type { Timers } from '../../common/races.ts'
import type { UpdaterEvent } from '../../common/updater/updater-state.ts'
import type { Logger } from '../app-core/core.ts'
import { patiently, removePatiently } from '../files/patience.ts'
import type { UpdateClient } from './update-client.ts'

/**
 * Reads a feed that is nothing but a folder on a web server: "latest.json" names the newest version and its installer,
 * which lies beside it.
 *
 *     { "version": "1.4.0", "files": [{ "name": "Tallowin-1.4.0.exe", "size": 180224000, "sha512": "<base64>" }],
 *       "signature": "<base64>" }
 *
 * The signature is the publisher's, over version, name and checksum, each on a line of its own.
 */
export interface FeedClientParts {
  readonly appVersion: string
  /** Where installers are kept until they have run. */
  readonly folder: string
  readonly timers: Timers
  readonly log: Logger
  /** The publisher's public key (PEM). A build that carries one takes nothing that the publisher has not signed. */
  readonly publisherKey: () => string | null
  /** Starts the file only while it has this checksum. */
  readonly startInstaller: (installer: string, sha512: string) => Promise<void>
}

interface Offer {
  readonly version: string
  readonly url: string
  readonly name: string
  readonly sizeBytes: number | null
  readonly sha512: string
}

const metadataName = 'latest.json'
const metadataLimitMs = 30_000
const progressPeriodMs = 250
/** A plain name: it becomes part of an address and of a path. */
const installerName = /^[\w][\w .()+-]{0,120}\.exe$/
const versionForm = /^\d{1,6}(\.\d{1,6}){0,3}$/

export function createFeedClient(parts: FeedClientParts): UpdateClient {
  const { appVersion, folder, timers, log, publisherKey, startInstaller } = parts
  const listeners = new Set<(notice: UpdaterEvent) => void>()
  const notify = (notice: UpdaterEvent) => {
    for (const listener of listeners) listener(notice)
  }
  let offer: Offer | null = null
  let downloaded: { readonly offer: Offer; readonly path: string } | null = null

  /** Every failure is told once, and passed on to who waits. */
  async function step(work: () => Promise<void>, signal?: AbortSignal): Promise<void> {
    try {
      await work()
    } catch (error) {
      if (signal?.aborted) notify({ kind: 'cancelled' })
      else notify({ kind: 'error', message: messageOf(error) })
      throw error
    }
  }

  async function download(wanted: Offer, signal: AbortSignal): Promise<string> {
    await removePatiently(folder)
    await mkdir(folder, { recursive: true })
    const partial = join(folder, `${wanted.name}.part`)
    const response = await fetch(wanted.url, { signal })
    if (!response.ok || !response.body) throw new Error(`${wanted.name}: http ${response.status}`)
    const total = wanted.sizeBytes ?? Number(response.headers.get('content-length') ?? 0)
    const file = await open(partial, 'wx')
    try {
      const startedAt = timers.now()
      let toldAt = startedAt
      let transferred = 0
      for await (const chunk of response.body) {
        await file.write(chunk)
        transferred += chunk.byteLength
        if (total > 0 && transferred > total) throw new Error(`${wanted.name} is larger than the feed says`)
        if (timers.now() - toldAt < progressPeriodMs) continue
        toldAt = timers.now()
        const bytesPerSecond = Math.round((transferred * 1_000) / (toldAt - startedAt))
        const percent = total > 0 ? (transferred * 100) / total : 0
        notify({ kind: 'progress', percent, bytesPerSecond, transferred, total })
      }
    } finally {
      await file.close()
    }
    await checkInstaller(partial, wanted)
    const path = join(folder, wanted.name)
    await patiently(() => rename(partial, path), timers)
    return path
  }

  async function checkInstaller(path: string, { name, sha512 }: Offer): Promise<void> {
    // A scanner looks at every new program first.
    const found = await patiently(async () => {
      const hash = createHash('sha512')
      await pipeline(createReadStream(path), hash)
      return hash.digest('base64')
    }, timers)
    if (found !== sha512) throw new Error(`${name} does not match its checksum`)
  }

  return {
    onNotice: (listener) => void listeners.add(listener),

    check: (feedUrl) =>
      step(async () => {
        notify({ kind: 'checking' })
        offer = await readFeed(feedUrl, publisherKey())
        log.info('updater', 'feed read', { version: offer.version, current: appVersion })
        if (!isOlderVersion(appVersion, offer.version)) return notify({ kind: 'not-available' })
        notify({ kind: 'available', version: offer.version, sizeBytes: offer.sizeBytes })
      }),

    download: (signal) =>
      step(async () => {
        const wanted = offer
        if (!wanted || !isOlderVersion(appVersion, wanted.version)) throw new Error('no newer version is known')
        downloaded = null
        try {
          const path = await download(wanted, signal)
          signal.throwIfAborted()
          downloaded = { offer: wanted, path }
        } catch (error) {
          // Nothing of an installer that was not found sound stays behind.
          await removePatiently(folder).catch(() => {
            // The next download clears it away, and nothing in it is ever started.
          })
          throw error
        }
        notify({ kind: 'downloaded', version: wanted.version })
      }, signal),

    install: () =>
      step(async () => {
        if (!downloaded) throw new Error('nothing is downloaded')
        // Hours may have passed, and the folder belongs to the user.
        await checkInstaller(downloaded.path, downloaded.offer)
        await startInstaller(downloaded.path, downloaded.offer.sha512)
      }),
  }
}

async function readFeed(feedUrl: string, publisherKey: string | null): Promise<Offer> {
  const folder = feedUrl.endsWith('/') ? feedUrl : `${feedUrl}/`
  const response = await fetch(folder + metadataName, {
    cache: 'no-store',
    redirect: 'error',
    signal: AbortSignal.timeout(metadataLimitMs),
  })
  if (!response.ok) throw new Error(`${metadataName}: http ${response.status}`)
  const { version, files, signature } = recordOf(parseJson(await response.text()))
  const { name, size, sha512 } = recordOf(listOf(files)[0])
  const isSound =
    typeof version === 'string' &&
    versionForm.test(version) &&
    typeof name === 'string' &&
    installerName.test(name) &&
    typeof sha512 === 'string' &&
    Buffer.from(sha512, 'base64').length === 64
  if (!isSound) throw new Error(`${metadataName} is not readable`)
  const isSigned = () => {
    const signed = Buffer.from([version, name, sha512].join('\n'))
    return verify(null, signed, publisherKey ?? '', Buffer.from(String(signature), 'base64'))
  }
  if (publisherKey !== null && !isSigned()) throw new Error(`${metadataName} is not signed by the publisher`)
  const sizeBytes = typeof size === 'number' && size > 0 ? size : null
  return { version, name, sha512, sizeBytes, url: folder + encodeURIComponent(name) }
}

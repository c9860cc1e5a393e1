import { createHash, randomUUID } from 'node:crypto'
import { open, readdir, rename, stat } from 'node:fs/promises'
import path from 'node:path'
import type { InstallProgress } from '../../../common/assistant/assistant-events.ts'
import { messageOf } from '../../../common/error-message.ts'
import { parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { SingleFlight, type Timers } from '../../../common/races.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { patiently, removePatiently } from '../../files/patience.ts'
import {
  appClaudePath,
  type Environment,
  locateClaude,
  pinnedClaudeVersion,
  type System,
  sizeFileOf,
} from './claude-program.ts'
import { installClaudeByScript, type ScriptDigests } from './install-script.ts'

/** The vendor's release downloads, in a folder for each version. */
const releaseBase = 'https://downloads.claude.ai/claude-code-releases'
const mostBytes = 700 * 1024 ** 2
/** A download that brings nothing for this long is dead. */
const stallLimitMs = 60_000

export interface InstallParts {
  readonly system: System
  /** Processor architecture as Node names it. */
  readonly arch: string
  readonly timers: Timers
  readonly fetch: typeof fetch
  /** Another place for the releases, for trial runs. */
  readonly releases?: string | undefined
  readonly ownCopyOnly?: boolean
  readonly scriptDigests?: ScriptDigests
}

export interface InstallOptions {
  readonly env: Environment
  readonly dir: string
  readonly onProgress?: (progress: InstallProgress) => void
  /** Whether the vendor's install script may step in where nothing is installed and the download fails. */
  readonly allowOfficialScript?: boolean
}

export interface InstalledClaude {
  readonly path: string
  readonly installed: boolean
  readonly version: string | null
  readonly viaScript?: true
}

/** Every failure's message begins with a code word, such as "claude_download_failed". One install runs at a time. */
export type InstallClaude = (options: InstallOptions) => Promise<InstalledClaude>

export function createClaudeInstaller(parts: InstallParts): InstallClaude {
  const flight = new SingleFlight<InstalledClaude>()
  return async (options) => {
    if (!options.dir) throw new Error('claude_install_dir_required')
    return flight.run(() => install(options, parts))
  }
}

async function install(options: InstallOptions, parts: InstallParts): Promise<InstalledClaude> {
  const { env, dir, onProgress, allowOfficialScript = true } = options
  const found = await locateClaude({ env, dir, ...parts })
  if (found?.source === 'app' || found?.source === 'environment') {
    return { path: found.path, installed: false, version: pinnedClaudeVersion }
  }
  try {
    return await download(options, parts)
  } catch (error) {
    const { system, scriptDigests = {} } = parts
    const hasDigest = Boolean(scriptDigests[system === 'win32' ? 'powershell' : 'shell'])
    const message = messageOf(error)
    if (!allowOfficialScript || found || !hasDigest || message === 'claude_platform_unsupported') throw error
    onProgress?.({ stage: 'official_script' })
    return installClaudeByScript({ env, ...parts, scriptDigests }).catch((failure: unknown) => {
      throw new Error(`${message} | script:${messageOf(failure)}`.slice(0, 300))
    })
  }
}

/** The name that the vendor gives a kind of computer, such as "darwin-arm64". */
function claudePlatformKey(system: string, arch: string): string | null {
  const isKnown = ['win32', 'darwin', 'linux'].includes(system) && ['arm64', 'x64'].includes(arch)
  return isKnown ? `${system}-${arch}` : null
}

async function download({ dir, onProgress }: InstallOptions, parts: InstallParts): Promise<InstalledClaude> {
  const { system, arch, releases = releaseBase } = parts
  const key = claudePlatformKey(system, arch)
  if (!key) throw new Error('claude_platform_unsupported')
  const base = `${releases}/${pinnedClaudeVersion}`
  const target = appClaudePath(dir, system)
  const watch = watchForStalls(parts.timers)
  try {
    const manifest = await parts.fetch(`${base}/manifest.json`, { signal: watch.signal })
    if (!manifest.ok) throw new Error(`claude_manifest_unavailable:${manifest.status}`)
    const entry = releaseOf(parseJson(await manifest.text()), key)
    const name = entry.binary ?? path.basename(target)
    const response = await parts.fetch(`${base}/${key}/${name}`, { signal: watch.signal })
    if (!response.ok || !response.body) throw new Error(`claude_download_failed:${response.status}`)
    const totalBytes = Number(response.headers.get('content-length')) || entry.size
    await ensureDir(path.dirname(target))
    await removeCutOffDownloads(path.dirname(target))
    const part = `${target}.${randomUUID().slice(0, 8)}.part`
    try {
      const digest = await receive(response.body, part, (receivedBytes) => {
        watch.bytesCame()
        onProgress?.({ receivedBytes, totalBytes })
      })
      if (digest !== entry.checksum) throw new Error('claude_integrity_mismatch')
      await atomicWrite(sizeFileOf(target), String((await stat(part)).size))
      await patiently(() => rename(part, target))
    } finally {
      // Gone already after the rename; what can't be removed now is cleared with the next version.
      await removePatiently(part).catch(() => undefined)
    }
  } catch (error) {
    const message = messageOf(error)
    if (message.startsWith('claude_')) throw error
    // A connection that fails is a TypeError to `fetch`; everything else here is the disk.
    const isConnection = watch.signal.aborted || error instanceof TypeError
    throw new Error(`${isConnection ? 'claude_download_failed' : 'claude_install_failed'}: ${message}`, {
      cause: error,
    })
  } finally {
    watch.end()
  }
  await removeOtherVersions(dir)
  return { path: target, installed: true, version: pinnedClaudeVersion }
}

function releaseOf(manifest: unknown, key: string) {
  const entry = recordOf(recordOf(recordOf(manifest).platforms)[key])
  const checksum = (textOrNull(entry.checksum) ?? '').toLowerCase()
  if (!/^[\da-f]{64}$/.test(checksum)) throw new Error('claude_manifest_invalid')
  const binary = textOrNull(entry.binary) ?? ''
  return {
    checksum,
    // The name becomes a part of the address.
    binary: /^[A-Za-z0-9_.-]+$/.test(binary) ? binary : null,
    size: numberOrNull(entry.size),
  }
}

/** Writes the program beside its place and returns the digest of what came. */
async function receive(
  body: ReadableStream<Uint8Array>,
  file: string,
  onBytes: (received: number) => void,
): Promise<string> {
  const hash = createHash('sha256')
  const output = await open(file, 'wx', 0o755)
  let received = 0
  try {
    for await (const chunk of body) {
      received += chunk.byteLength
      if (received > mostBytes) throw new Error('claude_download_too_large')
      hash.update(chunk)
      await output.writeFile(chunk)
      onBytes(received)
    }
    await output.sync()
  } finally {
    await output.close()
  }
  return hash.digest('hex')
}

function watchForStalls(timers: Timers) {
  const abort = new AbortController()
  const arm = () => timers.after(stallLimitMs, () => abort.abort())
  let timer = arm()
  return {
    signal: abort.signal,
    bytesCame: () => {
      timer.cancel()
      timer = arm()
    },
    end: () => timer.cancel(),
  }
}

/** What an application left behind that ended in the middle of a download; each is as large as the program. */
async function removeCutOffDownloads(folder: string): Promise<void> {
  const parts = (await readdir(folder)).filter((name) => name.endsWith('.part'))
  await Promise.allSettled(parts.map((name) => removePatiently(path.join(folder, name))))
}

async function removeOtherVersions(dir: string): Promise<void> {
  const others = (await readdir(dir).catch(() => [])).filter((name) => name !== pinnedClaudeVersion)
  // A version that still runs can't go yet; the next install tries again.
  await Promise.allSettled(others.map((name) => removePatiently(path.join(dir, name))))
}

import { appendFileSync, mkdirSync, statSync } from 'node:fs'
import { appendFile, mkdir, readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import type { LogEntry } from '../../common/app/log-entry.ts'
import { messageOf } from '../../common/error-message.ts'
import { isRecord, parseJson } from '../../common/json-fields.ts'
import { SerialQueue, type Timer, type Timers } from '../../common/races.ts'
import { patiently } from '../files/patience.ts'
import { cutText } from './log-data.ts'
import type { Redactor } from './redaction.ts'

export interface DiskLogOptions {
  /** Tells whose work the application does at the moment: the signed-in account's key, or null. */
  readonly getOwnerKey?: () => string | null
  readonly maxBytes?: number
}

/**
 * The log on the disk: "app.log" and one older generation, a JSON object a line. Every line names the account it belongs
 * to, so that a report never carries another account's lines. Logging never waits for the disk.
 */
export interface DiskLog {
  /** Switches the log on; what was logged before stays in memory only. */
  initDiskLog(options?: DiskLogOptions): void
  queueDiskLogEntry(entry: LogEntry): void
  /** Resolves when everything queued so far is written or has failed. */
  flushDiskLog(): Promise<void>
  /** For the end of the process: what is queued or on its way is on the disk when this returns. */
  flushDiskLogSync(): void
  /** The newest lines of this account and of nobody, oldest first, within the limit. */
  readOwnerLogTail(owner: string | null, maxBytes?: number): Promise<string>
}

export interface DiskLogParts {
  readonly folder: string
  readonly redactor: Pick<Redactor, 'redact'>
  readonly timers: Timers
  /** Told once in the life of the process that the log can't be written. */
  readonly warn: (text: string) => void
}

interface QueuedEntry {
  readonly entry: LogEntry
  readonly owner: string | null
}

const batchDelayMs = 500
const defaultMaxBytes = 4 * 1024 * 1024
const defaultTailBytes = 2 * 1024 * 1024
const longestMessage = 8_000

export function createDiskLog({ folder, redactor, timers, warn }: DiskLogParts): DiskLog {
  const [current, older] = [join(folder, 'app.log'), join(folder, 'app.1.log')]
  const writes = new SerialQueue()
  let enabled = false
  let getOwnerKey: () => string | null = () => null
  let maxBytes = defaultMaxBytes
  let queue: QueuedEntry[] = []
  let batchTimer: Timer | null = null
  /** Size of "app.log", counted along; null while it has to be looked up. */
  let size: number | null = null
  /** The batches handed to the disk that it has not confirmed yet. */
  const unconfirmed = new Set<Buffer>()
  let warned = false

  function initDiskLog(options: DiskLogOptions = {}): void {
    enabled = true
    getOwnerKey = options.getOwnerKey ?? getOwnerKey
    maxBytes = options.maxBytes ?? defaultMaxBytes
  }

  function queueDiskLogEntry(entry: LogEntry): void {
    if (!enabled || entry.level === 'debug' || entry.source === 'py-progress') return
    queue.push({ entry, owner: currentOwner() })
    batchTimer ??= timers.after(batchDelayMs, () => void flushDiskLog())
  }

  function currentOwner(): string | null {
    try {
      return getOwnerKey() || null
    } catch {
      // A line without an owner is better than none.
      return null
    }
  }

  function takeBatch(): Buffer {
    batchTimer?.cancel()
    batchTimer = null
    const batch = queue
    queue = []
    return Buffer.from(batch.map((queued) => diskLogLine(queued, redactor)).join(''))
  }

  async function flushDiskLog(): Promise<void> {
    const batch = takeBatch()
    if (batch.length === 0) return writes.settled()
    unconfirmed.add(batch)
    await writes.run(async () => {
      try {
        if (unconfirmed.has(batch)) await appendLogBatch(batch)
      } catch (error) {
        warnOnce(error)
        size = null
      }
      unconfirmed.delete(batch)
    })
  }

  async function appendLogBatch(batch: Buffer): Promise<void> {
    size ??= await openLog()
    if (size > 0 && size + batch.length > maxBytes) {
      await patiently(() => rename(current, older))
      size = 0
    }
    await appendFile(current, batch)
    size += batch.length
  }

  async function openLog(): Promise<number> {
    await mkdir(folder, { recursive: true })
    return sizeOf(current)
  }

  function flushDiskLogSync(): void {
    // Whether the batch under way has reached the file shows in its size. When in doubt it is written again: a line that
    // stands there twice is better than one that is missing.
    const landed = size !== null && sizeOf(current) > size
    const [underWay, ...waiting] = [...unconfirmed]
    const batches = [...(underWay && !landed ? [underWay] : []), ...waiting, takeBatch()]
    unconfirmed.clear()
    const bytes = Buffer.concat(batches)
    if (bytes.length === 0) return
    try {
      mkdirSync(folder, { recursive: true })
      appendFileSync(current, bytes)
      if (size !== null) size += bytes.length
    } catch (error) {
      warnOnce(error)
    }
  }

  function warnOnce(error: unknown): void {
    if (warned) return
    warned = true
    warn(`[disk-log] write failed ${messageOf(error)}`)
  }

  async function readOwnerLogTail(owner: string | null, limit = defaultTailBytes): Promise<string> {
    if (enabled) await flushDiskLog()
    const texts = await Promise.all([older, current].map((path) => readFile(path, 'utf8').catch(() => '')))
    return ownerTail(texts.join('').split('\n'), owner, limit)
  }

  return { initDiskLog, queueDiskLogEntry, flushDiskLog, flushDiskLogSync, readOwnerLogTail }
}

function ownerTail(lines: readonly string[], owner: string | null, maxBytes: number): string {
  const kept: string[] = []
  let total = 0
  for (const line of lines.toReversed()) {
    if (line === '' || !belongsTo(line, owner)) continue
    total += Buffer.byteLength(line) + 1
    if (total > maxBytes) break
    kept.push(`${line}\n`)
  }
  return kept.reverse().join('')
}

function belongsTo(line: string, owner: string | null): boolean {
  const parsed = parseJson(line)
  if (!isRecord(parsed)) return false
  return parsed.owner === undefined || parsed.owner === null || parsed.owner === owner
}

function diskLogLine({ entry, owner }: QueuedEntry, { redact }: Pick<Redactor, 'redact'>): string {
  const line = {
    ts: new Date(entry.ts).toISOString(),
    level: entry.level,
    source: entry.source,
    owner,
    message: cutText(redact(entry.message), longestMessage),
    ...('data' in entry && { data: redact(entry.data) }),
  }
  return `${JSON.stringify(line)}\n`
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0
}

import { randomUUID } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Timers } from '../../common/races.ts'
import { atomicWriteSync } from '../files/atomic-write.ts'
import { readPatiently, removePatiently } from '../files/patience.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { createCrashScrub, scrubCrashValue } from './crash-scrub.ts'
import type { Redactor } from './redaction.ts'

/**
 * Tells the crash-reporting service of failures that nobody planned for, in packaged builds that know its address. A
 * report of a fatal error is put on the disk first and sent at the next start, since the process ends at once.
 */
export interface CrashReports {
  /** Something worth knowing that is no crash. Equal fingerprints are counted as one problem. */
  reportMessage(message: string, fingerprint: string): void
  /** Just before the process ends. */
  reportFatal(label: string, error: unknown): void
  /** What happened lately; goes along with the next report. */
  addBreadcrumb(breadcrumb: Breadcrumb): void
  /** Sends what earlier runs left. Never fails. */
  sendWaiting(): Promise<void>
}

export interface Breadcrumb {
  readonly category: string
  readonly message: string
  readonly data?: Readonly<Record<string, unknown>>
}

export interface CrashReportParts {
  readonly system: Pick<SystemFacts, 'id' | 'release' | 'version' | 'packaged' | 'folders' | 'environment'>
  readonly redactor: Pick<Redactor, 'redact'>
  readonly timers: Timers
  /** https://PUBLIC_KEY@host/PROJECT, a setting of the build. */
  readonly address: string | null
  readonly request?: typeof fetch
}

/** Set to "1" by users who don't want reports to be sent. */
export const crashReportSwitch = 'KESTRELBY_DISABLE_CRASH_REPORTS'

const mostBreadcrumbs = 30
const mostWaiting = 10
const requestLimitMs = 10_000

export function createCrashReports(parts: CrashReportParts): CrashReports {
  const { system, redactor, timers, request = fetch } = parts
  const endpoint = parts.address === null ? null : endpointOf(parts.address)
  if (!system.packaged || system.environment[crashReportSwitch] === '1' || endpoint === null) return silent

  const { scrubCrashText, scrubCrashEventText } = createCrashScrub(system.folders.home, redactor)
  const folder = join(system.folders.userData, 'crash-reports')
  let breadcrumbs: unknown[] = []

  function envelope(event: Readonly<Record<string, unknown>>): string {
    const id = randomUUID().replaceAll('-', '')
    const seconds = timers.now() / 1_000
    const whole = {
      event_id: id,
      timestamp: seconds,
      platform: 'node',
      release: `kestrelby-desktop@${system.version}`,
      environment: 'production',
      contexts: { os: { name: system.id, version: system.release } },
      breadcrumbs: { values: breadcrumbs },
      ...event,
    }
    // The address holds the project's public key, which lets the report in.
    const head = { event_id: id, sent_at: new Date(timers.now()).toISOString(), dsn: parts.address }
    const lines = [head, { type: 'event' }, scrubCrashValue(whole, scrubCrashEventText)]
    return lines.map((line) => `${JSON.stringify(line)}\n`).join('')
  }

  async function send(body: string): Promise<boolean> {
    try {
      const signal = AbortSignal.timeout(requestLimitMs)
      const answer = await request(endpoint ?? '', { method: 'POST', body, signal })
      // A refused report would be refused again.
      return answer.status < 500
    } catch {
      return false
    }
  }

  return {
    addBreadcrumb: (breadcrumb) => {
      const stamped = { timestamp: timers.now() / 1_000, ...breadcrumb }
      breadcrumbs = [...breadcrumbs, scrubCrashValue(stamped, scrubCrashText)].slice(-mostBreadcrumbs)
    },
    reportMessage: (message, fingerprint) => {
      void send(envelope({ level: 'error', message, fingerprint: [fingerprint] }))
    },
    reportFatal: (label, error) => {
      const exception = { values: [exceptionOf(error)] }
      mkdirSync(folder, { recursive: true })
      atomicWriteSync(
        join(folder, `${timers.now()}.envelope`),
        envelope({ level: 'fatal', exception, tags: { handler: label } }),
      )
    },
    sendWaiting: async () => {
      const names = await readdir(folder).catch(() => [])
      const waiting = names.filter((name) => name.endsWith('.envelope')).sort()
      for (const [index, name] of waiting.entries()) {
        const path = join(folder, name)
        const text = await readPatiently(path, 'utf8').catch(() => null)
        // An application that crashes at every start without a connection must not fill the disk.
        const tooMany = waiting.length - index > mostWaiting
        if (text === '' || tooMany || (text !== null && (await send(text)))) await removePatiently(path).catch(() => {})
      }
    },
  }
}

const silent: CrashReports = {
  reportMessage: () => {},
  reportFatal: () => {},
  addBreadcrumb: () => {},
  sendWaiting: async () => {},
}

function endpointOf(address: string): string | null {
  const url = URL.parse(address)
  const project = url?.pathname.split('/').at(-1)
  if (!url || !project || !/^https?:$/.test(url.protocol) || url.username === '') return null
  const folder = url.pathname.slice(0, -project.length)
  return `${url.origin}${folder}api/${project}/envelope/`
}

function exceptionOf(error: unknown): Readonly<Record<string, unknown>> {
  if (!(error instanceof Error)) return { type: 'Error', value: String(error) }
  return { type: error.name, value: error.message, stacktrace: { frames: framesOf(error.stack ?? '') } }
}

/** The innermost call comes last. */
function framesOf(stack: string): readonly Readonly<Record<string, unknown>>[] {
  const calls = stack.matchAll(/^ {4}at (?:(.+?) \()?(.+?):(\d+):(\d+)\)?$/gm)
  return [...calls]
    .map(([, name, filename, line, column]) => ({
      function: name ?? '<anonymous>',
      filename,
      lineno: Number(line),
      colno: Number(column),
    }))
    .reverse()
}

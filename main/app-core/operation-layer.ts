import type { ToastRecord } from '../../common/app/toast.ts'
import type { Timers } from '../../common/races.ts'
import { UpdateRequiredError } from '../account/update-required.ts'
import type { Operation, OperationTable } from '../operations.ts'
import type { CallSender, PageCall } from '../platform/page-link.ts'
import type { AppWindow } from '../platform/platform.ts'
import { type AppPageRef, isAppUrl } from '../windows/app-page.ts'
import type { Logger, PageEvents } from './core.ts'

/** Polled or called very often: not logged for each call. */
const quietIpcChannels: ReadonlySet<string> = new Set([
  'getRecentDebugLogs',
  'clearDebugLogs',
  'debugLog',
  'isCapcutRunning',
  'capcutLocate',
  'premiereIsRunning',
  'ttsLocalStatus',
  'longformPrefetch',
  'projectsThumbStateSave',
])

const silentFailureOperations: ReadonlySet<string> = new Set(['longformPrefetch'])

const failureToastPauseMs = 1500
const foreignSenderMessage = '허용되지 않은 화면에서 온 요청이에요.'
const updateRequiredPrefix = 'update_required:'

export interface OperationLayerParts {
  readonly log: Logger
  readonly page: PageEvents
  readonly timers: Timers
  /** The main window and its own page; nobody else is answered. */
  readonly mainWindow: () => AppWindow | null
  readonly appPage: () => AppPageRef | null
  readonly foldCase: boolean
  /** Puts stored keys in place of their handles; returns new arguments. */
  readonly substituteSavedKeys: (operation: string, args: readonly unknown[]) => readonly unknown[]
  readonly maskSecrets: (text: string) => string
  /** Keeps the tokens of a request's runs alive until the function it gives is called. */
  readonly holdRuns: (args: readonly unknown[]) => () => void
  /** Does once what a page asks more than once. */
  readonly once: (call: PageCall, work: () => Promise<unknown>) => Promise<unknown>
}

/** Answers the calls of pages: checks the sender, finds the handler, logs, and keeps secrets out of failures. */
export function createOperationLayer(
  operations: OperationTable,
  parts: OperationLayerParts,
): (call: PageCall) => Promise<unknown> {
  const foreignOrigins = new Set<string>()
  let lastFailureToastAt = Number.NEGATIVE_INFINITY

  const isTrustedSender = (sender: CallSender): sender is CallSender & { readonly window: AppWindow } => {
    const window = parts.mainWindow()
    const page = parts.appPage()
    return (
      window !== null &&
      !window.destroyed &&
      page !== null &&
      sender.window === window &&
      sender.url !== null &&
      isAppUrl(sender.url, page, parts.foldCase)
    )
  }

  const logForeignSender = (operation: string, url: string | null) => {
    const origin = originOf(url)
    if (foreignOrigins.has(origin)) return
    foreignOrigins.add(origin)
    parts.log.warn('ipc', '[sender-guard] 우리 화면이 아닌 곳의 IPC 호출을 끊음', { channel: operation, origin })
  }

  const reportFailure = (operation: string, error: unknown, startedAt: number) => {
    if (error instanceof Error) maskError(error, parts.maskSecrets)
    const { message, stack } = error instanceof Error ? error : { message: String(error), stack: undefined }
    parts.log.error('ipc', `← ${operation} threw`, { elapsedMs: parts.timers.now() - startedAt, message, stack })
    const toast = failureToast(error, operation)
    const now = parts.timers.now()
    if (!toast || now - lastFailureToastAt <= failureToastPauseMs) return
    lastFailureToastAt = now
    parts.page.send('onToast', toast)
  }

  return async (call) => {
    const { operation, args, sender } = call
    if (!isTrustedSender(sender)) {
      logForeignSender(operation, sender.url)
      throw new Error(foreignSenderMessage)
    }
    const handler = Object.hasOwn(operations, operation) ? operations[operation] : undefined
    const startedAt = parts.timers.now()
    const quiet = quietIpcChannels.has(operation)
    if (!quiet) parts.log.debug('ipc', `→ ${operation}`)
    try {
      if (!handler) throw new Error(`unknown operation: ${operation}`)
      const letGo = parts.holdRuns(args)
      const carryOut = () => runHandler(handler, sender.window, parts.substituteSavedKeys(operation, args))
      const value = await parts.once(call, carryOut).finally(letGo)
      if (!quiet) parts.log.debug('ipc', `← ${operation} ok`, { elapsedMs: parts.timers.now() - startedAt })
      return value
    } catch (error) {
      reportFailure(operation, error, startedAt)
      throw error
    }
  }
}

/** Each handler checks the arguments it was sent; only the page's own types say what they should be. */
async function runHandler(handler: Operation, window: AppWindow, args: readonly unknown[]): Promise<unknown> {
  return Reflect.apply(handler, undefined, [{ window }, ...args])
}

function originOf(url: string | null): string {
  const parsed = url === null ? null : URL.parse(url)
  return parsed?.origin ?? '(알 수 없음)'
}

function maskError(error: Error, maskSecrets: (text: string) => string): void {
  try {
    error.message = maskSecrets(error.message)
    if (error.stack) error.stack = maskSecrets(error.stack)
  } catch {
    // A frozen error keeps its text; the log masks it once more.
  }
}

/** Only the demand for an update has a notice of its own; every other failure is shown by the screen that asked. */
function failureToast(error: unknown, operation: string): ToastRecord | null {
  if (silentFailureOperations.has(operation) || !(error instanceof Error)) return null
  if (!error.message.startsWith(updateRequiredPrefix)) return null
  const text = error.message.slice(updateRequiredPrefix.length).trim()
  if (!(error instanceof UpdateRequiredError) || error.guide === 'in-app') return { kind: 'info', text, hold: true }
  return { kind: 'info', text, action: { label: '다운로드 페이지', go: 'download', url: error.downloadUrl } }
}

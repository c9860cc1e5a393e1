import { type Desktop, ignoreFailure } from './service/desktop-context.ts'

export type ReportPageError = (error: unknown, extra?: Readonly<Record<string, unknown>>) => void

/** The page's errors go into the application's log, which masks what is private and is kept for support. */
export function pageErrorReporter(desktop: Pick<Desktop, 'debugLog'>): ReportPageError {
  return (error, extra) => {
    const [message, stack] = error instanceof Error ? [error.message, error.stack] : [String(error), undefined]
    ignoreFailure(desktop.debugLog('error', `[page] ${message}`, { ...extra, stack }))
  }
}

/** What the browser says when a watched size changes in answer to another one. It tells the new size a frame later. */
const lateSizeNotice = 'ResizeObserver loop'

/** Reports what nobody caught. */
export function watchPageErrors(page: EventTarget, report: ReportPageError): void {
  page.addEventListener('error', (event) => {
    if (event instanceof ErrorEvent && !event.message.startsWith(lateSizeNotice)) report(event.error ?? event.message)
  })
  page.addEventListener('unhandledrejection', (event) => {
    if (event instanceof PromiseRejectionEvent) report(event.reason)
  })
}

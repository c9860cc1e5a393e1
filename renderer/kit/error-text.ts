/** What the transport puts before the service process's own sentence. */
const transportMark = ': Error: '

/** The runner's code for work that the user stopped. */
const cancelCodePattern = /-32099/

/** The words with which outside layers say that something was stopped. */
export const abortErrorPattern =
  /operation aborted|abort ?error|operation was aborted|(?<!\w)(?:aborted|canceled|cancelled|cancel)(?!\w)/i

/** Korean was written to be read by the user. */
export const hangulPattern = /[가-힣]/

/** Where the user can put a cookie file so that downloads are let through again. */
export const cookieFileHint = '~\\.kestrelby\\cookies.txt'

export function stripIpcErrorPrefix(text: string): string {
  const mark = text.lastIndexOf(transportMark)
  return (mark < 0 ? text : text.slice(mark + transportMark.length)).trim()
}

/** The sentence of whatever was thrown, without the transport's prefix. */
export function cleanInvokeError(failure: unknown): string {
  return stripIpcErrorPrefix(failureMessage(failure))
}

function failureMessage(failure: unknown): string {
  if (typeof failure === 'object' && failure !== null && 'message' in failure) return String(failure.message)
  return failure === null || failure === undefined ? '' : String(failure)
}

/**
 * Two ways to tell a stop from a failure. This one is exact: the runner's code, or an abort word in a message without
 * Korean, for a Korean sentence was written to be read even when it speaks of stopping.
 */
export function isStoppedByUser(message: string): boolean {
  return cancelCodePattern.test(message) || (abortErrorPattern.test(message) && !hangulPattern.test(message))
}

/** The generous one, for actions that simply go back to where they began: "cancel" anywhere counts. */
export function mentionsCancel(message: string): boolean {
  return cancelCodePattern.test(message) || /cancel/i.test(message)
}

export { isForTheUser } from '../../../common/error-message.ts'

/** What the transport puts before the service process's own sentence. */
const transportMark = ': Error: '

/** The runner's code for work that the user stopped, and its words for it. */
const stoppedPattern = /-32099|\bcancelled by user\b/i

/** Work that the user has given up; nothing is to be said of it. */
export const stoppedWork = () => new Error('cancelled by user')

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

/** Only the user's own stop is silent: whatever else was cancelled, by a server or a time limit, has failed. */
export function isStoppedByUser(failure: unknown): boolean {
  return stoppedPattern.test(cleanInvokeError(failure))
}

/** Work that was ended in the middle, by the user or by whatever ended its program. */
export function brokeOff(failure: unknown): boolean {
  return isStoppedByUser(failure) || /operation (?:was )?aborted|abort ?error/i.test(cleanInvokeError(failure))
}

/** Refusals that pass: of the sign-in, a proxy, the time, the load or an old application. */
const passingRefusals: readonly string[] = ['401', '403', '407', '408', '409', '423', '425', '426', '429']

/** A service has judged what was sent: sending the same again would be refused for ever. */
export function isRefusedForGood(failure: unknown): boolean {
  const [, inWords, before] = /\bhttp (4\d\d)\b|^\[(4\d\d)\] /i.exec(cleanInvokeError(failure)) ?? []
  const status = inWords ?? before
  return status !== undefined && !passingRefusals.includes(status)
}

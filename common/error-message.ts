/** What a failure says of itself, whatever was thrown. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

const hangulPattern = /[가-힣]/
/** What systems say of files names folders, which may be Korean though the sentence isn't. */
const systemFailurePattern = /^(?:E[A-Z]{3,}:|\[(?:Errno|WinError))/
const pathPattern = /'[^']*[\\/][^']*'|"[^"]*[\\/][^"]*"|\S*[\\/]\S*/g

/** Korean was written to be read by the user. */
export function isForTheUser(message: string): boolean {
  return !systemFailurePattern.test(message) && hangulPattern.test(message.replaceAll(pathPattern, ''))
}

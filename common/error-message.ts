/** What a failure says of itself, whatever was thrown. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

const hangulPattern = /[가-힣]/
/** What systems say of files names folders, which may be Korean though the sentence isn't. */
const systemFailurePattern = /^(?:E[A-Z]{3,}:|\[(?:Errno|WinError))/
const pathPattern = /'[^']*[\\/][^']*'|"[^"]*[\\/][^"]*"|\S*[\\/]\S*/g

/** An English sentence that a Korean name stands behind: "file not found: 여행.mp4". */
const englishPattern = /\b[a-z]{2,} [a-z]{2,}\b/

/** A page that was meant for a browser, as proxies and servers that are being mended send it. */
const markupPattern = /<!doctype\b|<\/[a-z]\w*>/i

/** Korean was written to be read by the user. */
export function isForTheUser(message: string): boolean {
  if (systemFailurePattern.test(message) || markupPattern.test(message)) return false
  const words = message.replaceAll(pathPattern, '')
  const [hangulAt, englishAt] = [words.search(hangulPattern), words.search(englishPattern)]
  return hangulAt >= 0 && (englishAt < 0 || hangulAt < englishAt)
}

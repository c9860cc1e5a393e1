/** Only these go to the program that downloads: it would take a text that begins with "-" for an option. */
export function isWebLink(text: string): boolean {
  return /^https?:\/\/\S/i.test(text.trim())
}

/** Channels also go by their handles. */
export function channelAddress(text: string): string {
  const address = text.trim()
  if (address.startsWith('-')) throw new Error('채널 주소를 넣어 주세요.')
  return address
}

/** The link without blanks around it. Fails for anything else. */
export function webLink(text: unknown): string {
  if (typeof text === 'string' && isWebLink(text)) return text.trim()
  throw new Error('영상 링크를 넣어 주세요 — http:// 나 https:// 로 시작하는 주소예요.')
}

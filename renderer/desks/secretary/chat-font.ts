import { preferences } from '../../kit/preferences.ts'

const chatFontKey = 'orrin.chatFont'
export const [smallestChatFont, largestChatFont] = [11, 26]
const usualChatFont = 13

export function readChatFont(): number {
  const size = Number(preferences.read(chatFontKey) ?? Number.NaN)
  return Number.isInteger(size) && size >= smallestChatFont && size <= largestChatFont ? size : usualChatFont
}

export function storeChatFont(size: number): void {
  preferences.write(chatFontKey, String(size))
}

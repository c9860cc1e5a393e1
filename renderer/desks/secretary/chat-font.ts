import { setting } from '../../kit/saving/setting.ts'

export const [smallestChatFont, largestChatFont] = [11, 26]
const usualChatFont = 13

export const chatFont = setting<number>('orrin.chatFont', {
  whose: 'computer',
  read: (stored) => {
    const size = Number(stored ?? Number.NaN)
    return Number.isInteger(size) && size >= smallestChatFont && size <= largestChatFont ? size : usualChatFont
  },
  write: String,
})

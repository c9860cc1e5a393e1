/** Finds the film or series that a video's description credits. */

const searchedLines = 40
const longestTitle = 50

const creditPatterns = [
  /(?:저작권자에게\s*크레딧|credit\s*to\s*(?:the\s*)?owner|credits?)\s*[:：]\s*(.*)/i,
  /(?:(?:영화|드라마|작품)\s*제목|영화|드라마|작품명|작품|원작|출처)\s*[:：]\s*(.*)/,
  /(?:movie|film|drama)(?:\s*title)?\s*[:：]\s*(.*)/i,
  /[©ⓒ]\s*(.+?)\s*[([](?:19|20)\d{2}[)\]]/,
]

const quotes = ['""', "''", '「」', '『』', '《》', '()', '[]'] as const

export function creditedWorkTitle(description: string): string {
  // Strangers write descriptions, and thousands of blanks in a row would keep the patterns busy for half a minute.
  const lines = description.split('\n', searchedLines).map((line) => line.replaceAll(/\s+/g, ' '))
  for (const line of lines) {
    if (!line.trim()) continue
    for (const pattern of creditPatterns) {
      const title = cleanedTitle(pattern.exec(line)?.[1] ?? '')
      if (title) return title
    }
  }
  return ''
}

/** Empty for what is no title: addresses, requests to subscribe, years. */
function cleanedTitle(candidate: string): string {
  let title = candidate
    .trim()
    .replace(/\s*[([][^()[\]]*(?:19|20)\d{2}[)\]]$/, '')
    .trim()
  for (const [open = '', close = ''] of quotes) {
    if (title.length > 2 && title.startsWith(open) && title.endsWith(close)) title = title.slice(1, -1).trim()
  }
  const isNone = title.length > longestTitle || /https?:|www\.|@|구독|채널|subscribe/i.test(title)
  return isNone || /^(?:19|20)\d{2}/.test(title) ? '' : title
}

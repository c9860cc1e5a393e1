import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'

/** The platform's own ways of writing things, read into plain values. */

/** The length in seconds; 0 for what is none, also for a length of days. */
export function parseIsoDuration(duration: unknown): number {
  const [, hours = 0, minutes = 0, seconds = 0] =
    /PT(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?/.exec(textOrNull(duration) ?? '') ?? []
  return Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds)
}

const thumbnailAmong = (thumbnails: unknown, sizes: readonly string[]): string => {
  const offered = recordOf(thumbnails)
  const picture = [...sizes, ...Object.keys(offered)].find((size) => trimmedText(recordOf(offered[size]).url))
  return picture === undefined ? '' : trimmedText(recordOf(offered[picture]).url)
}

export const pickThumbnail = (thumbnails: unknown): string => thumbnailAmong(thumbnails, ['medium', 'default', 'high'])

export const pickLargestThumbnail = (thumbnails: unknown): string =>
  thumbnailAmong(thumbnails, ['maxres', 'standard', 'high', 'medium', 'default'])

/** Counts come as text. Null for what is missing or no number. */
export function countOf(value: unknown): number | null {
  const count = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  return typeof count === 'number' && Number.isFinite(count) ? count : null
}

export interface ChannelStatistics {
  readonly subscriberCount: number | null
  readonly viewCount?: number
  readonly videoCount?: number
}

export function channelStatistics(channel: JsonRecord): ChannelStatistics {
  const statistics = recordOf(channel.statistics)
  const viewCount = countOf(statistics.viewCount)
  const videoCount = countOf(statistics.videoCount)
  return {
    subscriberCount: statistics.hiddenSubscriberCount === true ? null : countOf(statistics.subscriberCount),
    ...(viewCount !== null && { viewCount }),
    ...(videoCount !== null && { videoCount }),
  }
}

/** The language groups by which channels are sorted, with their countries' codes and Korean names. */
const languageGroups = [
  ['한국어', 'KR', '한국'],
  ['일본어', 'JP', '일본'],
  ['영어', 'US GB CA AU NZ IE ZA NG PH', '미국 영국 캐나다 호주 필리핀'],
  ['중국어', 'CN TW HK MO', '중국 대만 홍콩'],
  ['스페인어', 'ES MX AR CO CL PE VE', '스페인 멕시코'],
  ['포르투갈어', 'BR PT', '브라질'],
  ['러시아어', 'RU UA BY KZ', '러시아'],
  ['인도', 'IN PK BD', '인도'],
  ['동남아', 'VN TH ID MY SG KH MM', '베트남 태국 인도네시아 말레이시아 싱가포르'],
  ['유럽', 'DE FR IT PL NL SE NO DK FI CZ RO HU GR AT CH BE TR', '독일 프랑스 이탈리아'],
] as const

const labelsBy = (column: 1 | 2): ReadonlyMap<string, string> =>
  new Map(languageGroups.flatMap((group) => group[column].split(' ').map((country) => [country, group[0]] as const)))

const labelsByCode = labelsBy(1)
const labelsByName = labelsBy(2)

/** The language group of a two-letter country code. */
export const countryLanguage = (code: unknown): string | null =>
  labelsByCode.get(trimmedText(code).toUpperCase()) ?? null

/** The language group of a country's Korean name; any other text stays, and nothing stays nothing. */
export function countryNameLanguage(name: unknown): string | null {
  const text = trimmedText(name)
  return labelsByName.get(text) ?? (text || null)
}

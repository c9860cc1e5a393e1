import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'

/** Where videos that take off are listed: the company's pool of channels, and the platform's charts by country. */

export const poolSource = 'POOL'
export const allRegions = 'ALL'

/** In the order in which they are fetched, merged and offered. */
export const trendingRegions = [
  { code: 'KR', label: '한국' },
  { code: 'US', label: '미국' },
  { code: 'JP', label: '일본' },
  { code: 'GB', label: '영국' },
  { code: 'BR', label: '브라질' },
  { code: 'IN', label: '인도' },
  { code: 'ID', label: '인도네시아' },
  { code: 'MX', label: '멕시코' },
] as const

/** A video with the sources that list it. */
export interface ListedVideo extends TrendingVideo {
  readonly regions: readonly string[]
  /** When its figures were read, where that is known. */
  readonly capturedAt?: string
}

const folderMark = `${poolSource}:`

export const isPoolSource = (source: string): boolean => source === poolSource || source.startsWith(folderMark)

/** The folder of the pool to which the source is limited; empty for all other sources. */
export const poolFolderOf = (source: string): string =>
  source.startsWith(folderMark) ? source.slice(folderMark.length) : ''

export const sourceOfFolder = (id: string): string => folderMark + id

export function trendingSourceLabel(source: string): string {
  if (source === poolSource) return '우리 채널'
  if (source === allRegions) return '전체 (8개국 인기 급상승)'
  return trendingRegions.find(({ code }) => code === source)?.label ?? source
}

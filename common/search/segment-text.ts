import type { MatchSegment } from './search-result.ts'

/** How the original of a matched piece is called, and whose it is. */

export const segmentTitle = ({ source, video_title, file_name }: MatchSegment): string =>
  source === 'shared' ? video_title || '(제목 없음)' : file_name || '알 수 없는 원본'

export const segmentSubtitle = ({ source, channel_title }: MatchSegment): string =>
  source === 'shared' ? channel_title || '공유 채널' : '내 라이브러리'

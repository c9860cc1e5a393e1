/*
 * Works out channels and videos by calculation instead of storing them. A channel id comes from
 * the title, a video id from the channel id and the day number, and the video's figures from a
 * random sequence seeded with that id, so repeated calls agree. A thumbnail address carries its
 * own text, which sendThumbnail draws as an SVG card.
 */
import { createHash } from 'node:crypto'
import { fnv1a32, seededRandom } from '../../common/hashing.ts'
import { type Exchange, escapeHtml } from './exchange.ts'

/** Invented channels and videos for the market desks: the same ones on every computer, new ones every day. */
export interface SampleChannel {
  readonly id: string
  readonly title: string
  readonly category: string
  readonly subscribers: number
  readonly subjects: readonly string[]
}

export interface SampleVideo {
  readonly id: string
  readonly channel: SampleChannel
  readonly title: string
  readonly publishedAt: Date
  readonly durationSec: number
  readonly views: number
}

/**
 * Changing a title here changes the id, and with it the ids and figures of the channel's videos.
 */
const channel = (title: string, category: string, subscribers: number, subjects: readonly string[]): SampleChannel => ({
  id: `UC${createHash('sha256').update(title).digest('hex').slice(0, 22)}`,
  title,
  category,
  subscribers,
  subjects,
})

export const sampleChannels: readonly SampleChannel[] = [
  channel('골목 한 컷', '바이럴', 182_000, ['시장 할머니의 한마디', '버스에서 생긴 일', '새벽 편의점 풍경']),
  channel('오늘의 반전', '바이럴', 64_000, ['문을 열었더니', '마지막 3초를 보세요', '이걸 왜 몰랐을까']),
  channel('장면 수집가', '영화', 421_000, ['비 오는 날의 재회', '말 한마디로 뒤집힌 법정', '끝내 열지 않은 편지']),
  channel('드라마 골목', '영화', 95_000, ['10년 만의 사과', '마지막 회의 그 표정', '부두에서의 대화']),
  channel('웃음 저장소', '예능', 233_000, ['몰래 준비한 생일상', '라면 하나로 싸운 날', '퀴즈 정답의 반전']),
  channel('사람 이야기', '인물이슈', 38_000, ['무명 10년의 끝', '은퇴 뒤 첫 인터뷰', '가게를 연 배우']),
  channel('살림 발견', '쇼핑', 51_000, ['자취방을 바꾼 물건', '만 원으로 끝낸 정리', '일주일 써 본 솔직한 말']),
  channel('여행자의 하루', '해외반응', 310_000, ['지하철에서 놀란 이유', '첫 찜질방', '시장에서 받은 덤']),
]

const hour = 3_600_000

/** One video a day for each channel, newest first. */
export function sampleVideos(days: number, now: Date, channels = sampleChannels): readonly SampleVideo[] {
  // Whole days since the epoch, so the next video appears at 00:00 UTC.
  const today = Math.floor(now.getTime() / (24 * hour))
  const videos = channels.flatMap((owner) =>
    Array.from({ length: days }, (_, age) => {
      const id = createHash('sha256')
        .update(`${owner.id} ${today - age}`)
        .digest('base64url')
        .slice(0, 11)
      // The order of the random() calls is part of the result: first the hour, then the length,
      // then two for the views. A call added in between changes the figures that follow.
      const random = seededRandom(fnv1a32(id))
      // 0 to 11 whole hours before the day begins, so today's video is already out. A draw of 0.5
      // gives 6 hours, which is 18:00 UTC on the day before.
      const publishedAt = new Date((today - age) * 24 * hour - Math.floor(random() * 12) * hour)
      // Subjects take turns by day: with three of them, day 20,001 gives index 0, and the title
      // ends in number 1. An empty list gives no index, so the channel's title is used.
      const subject = owner.subjects[(today - age) % owner.subjects.length] ?? owner.title
      // Multiplying two draws makes high view counts rare. With 0.5 twice, 100,000 subscribers
      // give about 100,000 × (0.05 + 1.5) = 155,000 views.
      return {
        id,
        channel: owner,
        title: `${subject} ${(today - age) % 100}편`,
        publishedAt,
        durationSec: owner.category === '해외반응' ? 600 + Math.floor(random() * 900) : 20 + Math.floor(random() * 40),
        views: Math.floor(owner.subscribers * (0.05 + random() * random() * 6)),
      }
    }),
  )
  return videos.sort((a, b) => b.publishedAt.getTime() - a.publishedAt.getTime())
}

export const thumbnailAddress = (baseUrl: string, text: string) => `${baseUrl}/thumbnails/${encodeURIComponent(text)}`

/** A plain card with the words of its address. */
export function sendThumbnail({ url, response }: Exchange): void {
  const text = decodeURIComponent(url.pathname.slice('/thumbnails/'.length))
  const hue = fnv1a32(text) % 360
  response.writeHead(200, { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' })
  response.end(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180">
<rect width="320" height="180" fill="hsl(${hue} 45% 32%)"/>
<text x="160" y="96" fill="#fff" font-size="20" font-family="Pretendard, sans-serif" text-anchor="middle">${escapeHtml(text)}</text>
</svg>`)
}

import type { SourceCredit } from '../../../common/longform/job-records.ts'

/** What goes onto the video platform beside the video itself. */

const rule = '─'.repeat(10)

/** Names the original in two languages; empty when nobody knows where it came from. */
export function sourceCreditBlock(source: SourceCredit, contactEmail: string): string {
  const [url, channel, email] = [source.url.trim(), source.channel.trim(), contactEmail.trim()]
  if (!url && !channel) return ''
  return [
    rule,
    '📌 출처 (Source)',
    ...(url ? [`원본 영상 / Original video: ${url}`] : []),
    ...(channel ? [`원본 채널 / Original channel: ${channel}`] : []),
    '',
    '이 영상은 위 원본 영상에 한국어 해설과 자막을 더해 재구성한 것입니다.',
    '영상의 모든 권리는 원작자에게 있습니다.',
    ...(email ? [`원작자께서 원치 않으시면 알려 주세요 — 바로 내리겠습니다: ${email}`] : []),
    '',
    'This is a Korean-narrated commentary based on the original video above.',
    'All rights to the original footage belong to its creator.',
    ...(email
      ? [`If the creator would like it removed, please contact ${email} and it will be taken down right away.`]
      : []),
  ].join('\n')
}

export const leadText = (lead: readonly string[]): string =>
  lead
    .map((line) => line.trim())
    .filter((line) => line !== '')
    .join('\n')

export function uploadDescription(lead: readonly string[], source: SourceCredit, contactEmail: string): string {
  return [leadText(lead), sourceCreditBlock(source, contactEmail)].filter((part) => part !== '').join('\n\n')
}

export interface CommentDraft {
  readonly id: 'short' | 'full'
  readonly label: string
  readonly text: string
}

/** Thanks for the creator of the original, in their language. */
export function creatorCommentDrafts(channelName: string, hasLink: boolean): readonly CommentDraft[] {
  const name = channelName.trim()
  const thanks = 'Thank you so much for visiting Korea and sharing this video!'
  const introduction = `Korean viewers loved your reactions, so I added Korean narration and subtitles to introduce your trip to them.${name ? ` I run a Korean channel called "${name}."` : ''}`
  return [
    {
      id: 'short',
      label: '짧게 — 인사만',
      text: [
        thanks,
        'It was lovely to see Korea through your eyes, and the way you enjoyed your time here made me smile.',
        'Please come back again — you are always welcome here. 😊',
      ].join('\n'),
    },
    {
      id: 'full',
      label: '알림까지 — 한국어판을 만들었다고',
      text: [
        thanks,
        introduction,
        hasLink
          ? 'All credit for the original footage is yours, and the original link is in my description.'
          : 'All credit for the original footage is yours.',
        'If you would prefer that I take it down, just tell me and I will remove it right away.',
        'Thank you again — please come back to Korea soon! 😊',
      ].join('\n'),
    },
  ]
}

/** A, B, C, then numbers. */
export const titleMark = (index: number): string => ['A', 'B', 'C'][index] ?? String(index + 1)

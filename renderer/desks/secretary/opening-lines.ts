/** With what the secretary receives the user. */

/** What the channel monitor has found. */
export interface HotClipCounts {
  readonly newClips: number
  readonly total: number
  readonly topClip: string | null
}

/** "unread" where the monitor could not be asked. */
export type HotClipNews = HotClipCounts | 'unread'

export const noHotClips: HotClipCounts = { newClips: 0, total: 0, topClip: null }

const hourGreetings = [
  [6, '늦은 시간까지 고생 많으세요 🌙'],
  [11, '좋은 아침이에요 ☀️'],
  [14, '점심은 챙기셨어요? 🍚'],
  [18, '좋은 오후예요 🌤️'],
  [22, '좋은 저녁이에요 🌆'],
  [24, '늦은 밤이네요, 무리하지 마세요 🌙'],
] as const

const weekdays = ['일', '월', '화', '수', '목', '금', '토']
const weekend = '주말인데 챙기시네요. 살살 하세요 🌿'
const weekdayRemarks: readonly (string | null)[] = [
  weekend,
  '한 주 시작이네요, 가볍게 워밍업부터 💪',
  null,
  null,
  null,
  '불금이에요, 오늘 하나 제대로 뽑아봐요 🎉',
  weekend,
]

const winter = '날이 춥죠, 따뜻하게 계세요 ☕'
const seasonRemarks = [
  winter,
  '완연한 봄이네요 🌸',
  '한여름이네요, 시원한 거 곁에 두세요 🧊',
  '선선한 가을, 딱 작업하기 좋은 날이에요 🍂',
  winter,
]

const pepTalks = [
  '아직 수익이 안 나도 조급해 마세요, 대표님! 실무는 저희 제작팀이 밤낮으로 뜁니다 — 대표님은 편히 지휘만 하세요! 💪',
  '돈 버는 건 저희한테 맡기세요! 대표님이 방향만 딱 정해주시면, 저희가 죽어라 만들어서 회사 크게 키워드릴게요! 🔥',
  '대표님은 큰 그림만 그리세요. 촬영·편집·검색, 실무는 저희 히어로들이 다 합니다 — 믿고 맡겨만 주세요! 🚀',
  '우리 회사가 큰돈 벌게, 저희가 진짜 엄청 일할게요! 대표님은 결정만, 나머지 고생은 전부 저희 몫이에요 😄',
  '성과는 곧 따라와요 — 저희 팀이 대표님 대신 부지런히 굴러갈 테니까요! 대표님은 지치지 말고 지켜봐 주세요! 🙌',
]

/** In the order in which she says them; news of the clips only once they are known. */
export function hotClipBrief(ownerTitle: string, clips: HotClipNews | null, now: Date): readonly string[] {
  return [
    `${ownerTitle}, ${hourGreeting(now)}`,
    dateGreeting(now),
    ...(clips && clips !== 'unread' ? hotClipLines(clips) : []),
    pepTalks[now.getDate() % pepTalks.length] ?? '',
    '자, 오늘은 뭐부터 해볼까요? 회사 얘기든 조직도든, 아니면 아무거나 편하게 말 걸어주세요! 😊',
  ]
}

function hourGreeting(now: Date): string {
  return hourGreetings.find(([until]) => now.getHours() < until)?.[1] ?? ''
}

function dateGreeting(now: Date): string {
  const [month, day] = [now.getMonth() + 1, now.getDay()]
  const remark = weekdayRemarks[day] ?? seasonRemarks[Math.floor(month / 3)]
  return `오늘은 ${month}월 ${now.getDate()}일 ${weekdays[day]}요일이에요. ${remark}`
}

const shownTitleLength = 22

function hotClipLines({ newClips, total, topClip }: HotClipCounts): readonly string[] {
  if (newClips > 0) {
    const title = topClip && topClip.length > shownTitleLength ? `${topClip.slice(0, shownTitleLength)}…` : topClip
    return [
      `방금 Kivra 작가가 새로 핫한 클립 ${newClips}개를 찾아놨어요. 👀`,
      ...(title ? [`특히 「${title}」 이건 반응이 심상치 않더라고요.`] : []),
      '왼쪽 Kivra 작가 자리에서 바로 확인하실 수 있어요.',
    ]
  }
  if (total > 0) return [`지금 Kivra 작가가 모아둔 핫 클립이 ${total}개 있어요. 왼쪽에서 훑어보세요.`]
  return ['아직 새로 뜬 핫 클립은 없어요. 채널만 등록해두시면 계속 확인할 수 있어요.']
}

/*
 * Makes the texts for three steps that feed one another. A title and source become a plot, the
 * plot's sentences are dealt out to eight episodes, and one episode's `gi`, `seung`, `jeon` and
 * `gyeol` become its narration. Nothing is random or remembered, so equal variables give equal
 * answers.
 */
import { type JsonRecord, recordOf, trimmedText } from '../../../common/json-fields.ts'

/** Answers of the plot planner's tasks: plain, but of the length and form that the planner asks for. */

/** Four acts, told in turns of one and the same pattern, so that any title gets a plot of some 2,000 characters. */
const acts = [
  ['고향으로 돌아온 주인공이 오래 비어 있던 집의 문을 연다', '낯익은 물건들 사이에서 낯선 편지 한 통이 나온다'],
  [
    '편지에 적힌 이름을 찾아 주인공은 마을 사람들을 하나씩 만난다',
    '모두가 같은 날을 다르게 기억한다는 사실이 드러난다',
  ],
  [
    '가장 가까웠던 친구가 그날의 일을 숨겨 왔다는 것이 밝혀진다',
    '두 사람은 비가 쏟아지는 부두에서 처음으로 소리를 높인다',
  ],
  [
    '주인공은 편지를 쓴 사람이 자신의 어머니였음을 알게 된다',
    '빈집에는 다시 불이 켜지고 마을 사람들이 하나둘 모여든다',
  ],
] as const
const turns = [
  '처음에는 대수롭지 않게 여기지만, 작은 단서 하나가 마음에 걸려 발걸음을 돌리지 못한다.',
  '곁에서 지켜보던 동생은 말리려 하지만, 주인공의 표정을 보고는 조용히 따라나선다.',
  '그 사이 마을에는 소문이 퍼지고, 누군가는 서둘러 짐을 싸기 시작한다.',
  '밤이 되자 바람이 거세지고, 오래된 사진 속 얼굴이 하나씩 이름을 되찾는다.',
  '마침내 두 사람은 같은 탁자에 마주 앉아, 그동안 하지 못한 말을 천천히 꺼내 놓는다.',
] as const

export function plotAnswer(vars: JsonRecord): string {
  const source = trimmedText(vars.source_text)
  // A source this long already serves as the plot and is returned, cut at 20,000 characters. A
  // shorter one only joins the opening paragraph.
  if (source.length >= 1_500) return source.slice(0, 20_000)
  const opening = `「${trimmedText(vars.title)}」의 이야기입니다. ${source}`.trim()
  // Eight events, each followed by the same five turns, give eight paragraphs after the opening.
  const paragraphs = acts.flatMap((act) => act.map((event) => `${event}. ${turns.join(' ')}`))
  return [opening, ...paragraphs].join('\n\n')
}

/**
 * The reply of `scenesAnswer` states eight episodes in words, so the length of this list must
 * agree with it.
 */
const themes = [
  '돌아온 사람',
  '숨은 편지',
  '같은 날의 기억',
  '친구의 비밀',
  '비 오는 부두',
  '어머니의 글씨',
  '켜진 불',
  '남은 사람들',
]

export function scenesAnswer(vars: JsonRecord): string {
  const title = trimmedText(vars.title)
  const sentences = trimmedText(vars.plot)
    .split(/(?<=[.!?。])\s+/)
    .filter((sentence) => sentence.length > 10)
  // Wraps around when the plot is short: with 5 sentences, index 7 gives sentence 2. `Math.max`
  // avoids a remainder by zero, so an empty plot ends in the fallback text.
  const sentence = (index: number) => sentences[index % Math.max(1, sentences.length)] ?? `${title}의 한 장면.`
  // Each episode takes four sentences in a row; the third one starts at index 8. `scenes` repeats
  // the first of them.
  const episodes = themes.map((theme, index) => ({
    theme: `「${theme}」`,
    scenes: sentence(index * 4),
    gi: sentence(index * 4),
    seung: sentence(index * 4 + 1),
    jeon: sentence(index * 4 + 2),
    gyeol: sentence(index * 4 + 3),
    titles: [`${theme}, 그날의 진실`, `${title}에서 가장 많이 돌려 본 장면`, `${theme} — 끝까지 보면 다르게 보인다`],
    caption: `${theme}의 순간`,
  }))
  return `8편을 이렇게 나눴어요.\n\n${JSON.stringify({ episodes }, null, 2)}`
}

export function plotNarrationAnswer(vars: JsonRecord): string {
  const { gi, seung, jeon, gyeol, caption } = recordOf(vars.episode)
  const parts = [gi, seung, jeon, gyeol].map(trimmedText)
  if (vars.narration_type === 'story') return JSON.stringify({ narration: parts.join('\n') })
  // The order of `parts` must match the four labels. The first beat shows the episode's caption,
  // the others the first 14 characters of their own narration.
  const beats = parts.map((narration, index) => ({
    beat: ['기', '승', '전', '결'][index],
    narration,
    main_caption: index === 0 ? trimmedText(caption) : narration.slice(0, 14),
    drips: ['(여기서 멈칫)'],
  }))
  return JSON.stringify({ beats })
}

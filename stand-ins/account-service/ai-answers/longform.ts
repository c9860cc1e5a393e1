/*
 * Builds fixed Korean narration lines first and then derives everything else from them: clips,
 * videos, bumper and chapters name their place by repeating a line word for word as `anchor`. The
 * timed subtitles supply only the quotes and start times of the clips. The positions used for
 * anchors are plain indexes into `lines`, so changing the opening lines shifts them all. The fix
 * task takes script and plan back and returns them in the same block form.
 */
import { type JsonRecord, textsOf, trimmedText } from '../../../common/json-fields.ts'

/** Answers of the longform writer's tasks: a whole script in the writer's file blocks, made from the subtitles sent. */

interface Utterance {
  /**
   * Seconds from the beginning of the video.
   */
  readonly start: number
  readonly words: string
}

const times = ['이른 아침', '점심 무렵', '해 질 녘']
const places = [
  '골목 안 작은 식당에서',
  '지하철 문이 열리자',
  '편의점 진열대 앞에서',
  '강가 잔디에 앉아',
  '시장 입구에 들어서자',
  '버스 정류장에서',
  '카페 창가 자리에서',
  '산길 들머리에서',
  '공원 긴 의자에서',
  '숙소 문 앞에서',
  '길을 묻던 순간',
  '늦은 골목길에서',
]
const events = [
  '두 사람은 한참 말을 잃습니다',
  '표정이 조금씩 풀리기 시작합니다',
  '처음 보는 친절에 걸음을 멈춥니다',
  '고향에는 없던 풍경을 만납니다',
  '가방을 두고도 마음을 놓습니다',
  '영수증을 보고 다시 놀랍니다',
  '기다림이 없다는 걸 알아차립니다',
  '웃음이 먼저 터져 나옵니다',
  '낯선 사람이 먼저 손을 내밉니다',
  '눈에 오래 담아 두려 합니다',
  '돌아갈 날을 벌써 아쉬워합니다',
  '이유를 서로에게 묻기 시작합니다',
]
const translations = [
  '와, 여기 정말 좋다',
  '이게 진짜 된다고',
  '이런 건 처음 봐',
  '너무 친절하시다',
  '집에 가기 싫어졌어',
]

export function longformAnswer(vars: JsonRecord): string {
  const persona = trimmedText(vars.persona) || 'Marlo'
  // Four opening lines, the greeting and the closing line make six, hence the `- 6`: the total
  // equals the wanted minimum. Missing, zero or non-numeric gives 100 lines, and 10 is raised to
  // 20. The supply of body lines caps the total at 438.
  const lines = [
    '이 여행은 예상과 전혀 다르게 흘러갑니다',
    '첫날부터 두 눈을 의심하게 됩니다',
    '그 이유는 아주 사소한 친절이었습니다',
    '끝에는 뜻밖의 대답이 기다립니다',
    `안녕하세요 이야기를 들려드리는 ${persona}입니다`,
    ...bodyLines(Math.max(20, Number(vars.narration_min) || 100) - 6),
    '여행은 끝났지만 마음은 아직 여기에 있습니다',
  ]
  const source = trimmedText(vars.source)
  const utterances = timedUtterances(trimmedText(vars.subs_timed))
  // Takes the odd positions except 3, that is 1, 5, 7 and so on; 100 lines give 49 anchors.
  const clips = lines
    .filter((line, index) => index !== 0 && index !== 3 && index % 2 === 1 && !line.startsWith('안녕하세요'))
    .flatMap((anchor, index) => {
      // Spreads the utterances evenly over the clips. With 100 lines and 10 utterances, clip 48
      // gets floor(48 × 10 / 50) = 9, the last one. Without utterances nothing is found and no
      // clip is made.
      const spoken = utterances[Math.floor((index * utterances.length) / (lines.length / 2))]
      const text = translations[index % translations.length]
      return spoken ? [{ anchor, start: spoken.start, end: spoken.start + 4, quote: spoken.words, text }] : []
    })
  const videos = lines.slice(8, 16).map((anchor, index) => ({ anchor, source, start: 10 + index * 12 }))
  const plan = { source, bumper: { anchor: lines[4] }, clips, videos, images: [], comments: [] }
  // Positions past the end are dropped: 100 lines give four chapters, 20 lines only the one at 6.
  const chapters = [6, 26, 46, 66]
    .flatMap((at) => lines[at] ?? [])
    .map((anchor, index) => ({ anchor, title: `${index + 1}부` }))
  const packaging = {
    source: { channel: trimmedText(vars.source_channel), url: trimmedText(vars.url) },
    titles: translations.slice(0, 3).map((said) => `"${said}" 여행 온 두 사람이 걸음을 멈춘 이유`),
    lead: ['여행지에서 만난 작은 친절에 관한 이야기예요.'],
    chapters,
  }
  const thumbs = {
    options: [
      { top: '이게 진짜 된다고?', bottom: '첫날부터 멈춰 선 이유' },
      { top: '집에 가기 싫어졌어', bottom: '마지막 날의 대답' },
    ],
  }
  return [
    fileBlock('나레이션_자막.txt', lines.join('\n')),
    fileBlock('plan.json', JSON.stringify(plan, null, 2)),
    fileBlock('packaging.json', JSON.stringify(packaging, null, 2)),
    fileBlock('thumbs.json', JSON.stringify(thumbs, null, 2)),
  ].join('\n')
}

/** Shortens what is too long and gives the rest back as it came. */
export function longformFixAnswer(vars: JsonRecord): string {
  // Exclamation marks and outer spaces are all that is removed. The violations are merely counted
  // for the opening sentence, and the plan goes back with only its ends trimmed.
  const script = trimmedText(vars.script)
    .split('\n')
    .map((line) => line.replaceAll('!', '').trim())
  const found = textsOf(vars.violations).length
  return `${found}건을 살폈어요.\n${fileBlock('나레이션_자막.txt', script.join('\n'))}\n${fileBlock('plan.json', trimmedText(vars.plan))}`
}

const fileBlock = (name: string, content: string) => `===FILE:${name}===\n${content}\n===END===`

/** Every line begins differently, so that the plan can name each. */
function bodyLines(count: number): readonly string[] {
  const all = times.flatMap((time) =>
    events.flatMap((_event, shift) =>
      places.map((place, index) => `${time} ${place} ${events[(index + shift) % events.length]}`),
    ),
  )
  return all.slice(0, count)
}

function timedUtterances(subtitles: string): readonly Utterance[] {
  return subtitles.split('\n').flatMap((line) => {
    // Hours are optional: `1:02:03 words` starts at 3723 and `02:05 words` at 125. Lines without a
    // time or without words are skipped.
    const [, hours, minutes, seconds, words] = /^(?:(\d+):)?(\d{1,2}):(\d{2})\s+(.+)$/.exec(line.trim()) ?? []
    if (!words) return []
    return [{ start: Number(hours ?? 0) * 3_600 + Number(minutes) * 60 + Number(seconds), words }]
  })
}

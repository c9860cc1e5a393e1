/** Where people in a video react most strongly, counted from the exclamations in its subtitles. */

const englishPhrases: readonly (readonly [weight: number, phrases: readonly string[]])[] = [
  [
    4,
    [
      'oh my god',
      'oh my gosh',
      'omg',
      'no way',
      'unbelievable',
      'insane',
      'are you kidding',
      "i can't believe",
      'mind blown',
      'unreal',
      'holy',
    ],
  ],
  [2, ['wow', 'whoa', 'woah', 'crazy', 'amazing', 'incredible', 'seriously', 'look at this', 'look at that']],
  [1, ['so good', 'the best', 'best', 'awesome', 'love it', 'love this']],
]

/**
 * Found as plain pieces of text, without word limits, because endings are attached to Korean
 * stems. Overlapping entries add up: "진짜?" scores 2 and, for the "진짜" in it, 1 more.
 */
const koreanPhrases: readonly (readonly [weight: number, phrases: readonly string[]])[] = [
  [4, ['세상에', '말도 안', '미쳤', '대박', '소름', '믿을 수 없', '믿기지 않', '오 마이', '뭐라고', '장난 아니']],
  [2, ['우와', '와우', '헐', '진짜?', '최고', '미치겠', '눈물', '말이 돼', '놀랐', '놀라워', '놀랍', '어떻게 이런']],
  [1, ['진짜', '너무 좋', '맛있', '좋아요', '멋지', '예쁘']],
]

/**
 * Built once for all lines. The letter checks on both sides keep a phrase from counting inside a
 * longer word. Phrases enter the pattern unescaped, so a new one with special characters would act
 * as a pattern.
 */
const englishPatterns = englishPhrases.flatMap(([weight, phrases]) =>
  phrases.map((phrase) => ({ weight, phrase, pattern: new RegExp(`(?<![a-z])${phrase}(?![a-z])`, 'g') })),
)
const koreanWeights = koreanPhrases.flatMap(([weight, phrases]) => phrases.map((phrase) => ({ weight, phrase })))

/**
 * The pattern needs the g flag; without it, match returns one hit with its groups, and the length
 * no longer counts hits.
 */
const countOf = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

export function exclamationScore(text: string): number {
  const lower = text.toLowerCase()
  let phrases = 0
  // Most lines hold none of the phrases, and a film has ten thousand lines: the plain search comes first.
  for (const { weight, phrase, pattern } of englishPatterns) {
    if (lower.includes(phrase)) phrases += weight * countOf(lower, pattern)
  }
  for (const { weight, phrase } of koreanWeights) {
    if (lower.includes(phrase)) phrases += weight * (lower.split(phrase).length - 1)
  }
  // Marks and capitals are counted in the original text, as lower has lost the capitals.
  // Exclamation marks give at most 3 and words in capitals at most 2, so that shouting alone can't
  // outweigh phrases. "WHAT?!" scores 2 + 1 + 2 + 1 = 6.
  return (
    phrases +
    (lower.includes('what') ? 2 * countOf(lower, /(?<![\p{L}\p{N}_])what[?!]/gu) : 0) +
    Math.min(3, countOf(text, /!/g)) +
    2 * countOf(text, /\?!|!\?/g) +
    (/[A-Z]{3}/.test(text) ? Math.min(2, countOf(text, /(?<![\p{L}\p{N}_])[A-Z]{3,}(?![\p{L}\p{N}_])/gu)) : 0) +
    (/([a-z])\1\1/.test(lower) || /([ㅋㅎ])\1\1/.test(text) ? 1 : 0)
  )
}

interface TimedText {
  readonly at: number
  readonly text: string
}

/** Nobody says more at once. Longer lines are made to keep the patterns busy. */
const longestLine = 2_000

function timedTexts(subtitles: string): readonly TimedText[] {
  return subtitles.split(/\r?\n/).flatMap((line) => {
    // Accepts "m:ss text" and "h:mm:ss text"; lines without a time are dropped.
    const [, first, second, third, words] = /^\s*(\d{1,2}):(\d{2})(?::(\d{2}))?\s+(.*)$/.exec(line) ?? []
    if (first === undefined || second === undefined || words === undefined) return []
    const text = words
      .slice(0, longestLine)
      .replaceAll(/\[[^\]]*\]|>>/g, ' ')
      .replaceAll(/\s+/g, ' ')
      .trim()
    if (text === '') return []
    // With three parts the first is hours: "1:02:03" gives 62 minutes and 3 seconds, so 3723;
    // "02:05" gives 125.
    const minutes = third === undefined ? Number(first) : Number(first) * 60 + Number(second)
    return [{ at: minutes * 60 + Number(third ?? second), text }]
  })
}

export interface Moment {
  readonly start: number
  /**
   * Time of the latest line that joined, even one that scored nothing.
   */
  last: number
  score: number
  readonly texts: string[]
}

const longestGap = 4
const longestMoment = 12
const leastScore = 2
const textLimit = 90

/** Goes on with the next part of a film's subtitles, so that a long film needn't be read in one go. */
export function addMoments(moments: Moment[], subtitles: string): void {
  // Parts must come in the order of the film. The newest moment is taken from the list itself, so
  // one can run on across the border between two parts.
  for (const { at, text } of timedTexts(subtitles)) {
    const score = exclamationScore(text)
    const newest = moments.at(-1)
    // The gap is measured from the latest line, the length from the start. Quiet lines prolong a
    // moment too: exclamations at 10 and 16 seconds join if a quiet line stands at 13.
    if (newest && at - newest.last <= longestGap && at - newest.start <= longestMoment) {
      newest.last = at
      newest.score += score
      if (score > 0) newest.texts.push(text)
    } else if (score > 0) {
      moments.push({ start: at, last: at, score, texts: [text] })
    }
  }
}

/** The strongest moments as a list for the writer, best first; empty when nobody exclaims. */
export function surpriseList(moments: readonly Moment[], count = 10): string {
  // The filter makes a new array, so sorting leaves the caller's moments in order of time. Equal
  // scores go by the earlier start.
  const strongest = moments
    .filter(({ score }) => score >= leastScore)
    .sort((one, other) => other.score - one.score || one.start - other.start)
    .slice(0, count)
  if (strongest.length === 0) return ''
  return [
    '## 깜짝 후보 (자막에서 감탄사가 터지는 순간 — 기계가 셈, 위일수록 셈이 큼)',
    ...strongest.map(({ start, texts }) => `- ${clockText(start)} 「${texts.join(' ').slice(0, textLimit)}」`),
    '도입부의 첫 육성은 이 목록 위쪽에서 고른다. 먼저 자막과 장면 시트로 진짜 놀란 순간인지 확인하고, 클립의 시작과 끝은 타임코드 자막에서 잡는다. 후보는 힌트일 뿐 정답이 아니다.',
  ].join('\n')
}

/**
 * Minutes run on past 59, so 3723 seconds become "62:03".
 */
function clockText(seconds: number): string {
  const two = (value: number) => String(value).padStart(2, '0')
  return `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`
}

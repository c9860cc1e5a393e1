/** Korean words out of video titles, for finding the persons and works that many titles name. */

const commonKoreanWords =
  '이유 방법 순간 순간들 레전드 모음 영상 그때 지금 오늘 진짜 결국 최고 최악 실화 충격 역대급 상황 사람 우리 자기 정도 생각 ' +
  '이번 자막 하는 했던 하고 있는 없는 되는 엄마 아빠 아버지 어머니 부모 아들 딸 남편 아내 부부 형 누나 오빠 언니 동생 친구 ' +
  '가족 남자 여자 아이 어른 바보 천재 주인공 악당 사장 회장 선생 학생 경찰 의사 명장면 소름 감동 눈물 반전 레전 역시 갑자기 ' +
  '마지막 처음 사실 모습 장면 영화 드라마 한국 미국 일본 똑같 비슷 이상 대단 멋있 무섭 웃긴 슬픈 착한 나쁜'

const koreanWords = commonKoreanWords.split(' ')

const titleStopWords: ReadonlySet<string> = new Set([
  ...koreanWords,
  ...['the', 'and', 'for', 'you', 'this', 'that', 'with', 'shorts', 'part'],
])

const englishStopWords: ReadonlySet<string> = new Set(
  (
    'from what when where how why who your his her our their was were are has have had not but all out get got can ' +
    'could would should just like into about after before over under off than then them they she him its these those ' +
    'there here very more some any will did does been to in is if at on of be do go no so up by or an as it my me we ' +
    'he us am ok oh vs and'
  ).split(' '),
)

/** Words that end so are verbs: they name nobody. */
const verbEndingPattern = /(?:던|는데|니까|면서|지만|아서|어서|잖아|는걸|더라|구나)$/

/** The word without its particle, while at least two characters remain. */
function stripTitleParticle(word: string): string {
  const stripped = word.replace(/(?<=..)(?:을|를|은|는|의|에서|에게|으로)$/u, '')
  return stripped === word ? word.replace(/(?<=..)가$/u, '') : stripped
}

const commonWords: ReadonlySet<string> = new Set(koreanWords)

/** The title's distinct words that may name a person or a thing, in order; hashtags don't count. */
export function koreanTitleWords(title: string): readonly string[] {
  const words = title
    .replace(/#[^\s#]+/g, ' ')
    .split(/[^\p{L}\p{N}]+/u)
    .filter(({ length }) => length >= 2 && length <= 8)
    .map(stripTitleParticle)
    .filter((word) => /^[가-힣]{2,}$/.test(word) && !commonWords.has(word) && !verbEndingPattern.test(word))
  return [...new Set(words)]
}

const baseParticles = ['이', '가', '은', '는', '도', '만', '과', '와', '랑', '을', '를']

/** Leads from a word with a particle to the same word without it, where both occur. */
export function particleBaseMap(words: Iterable<string>): ReadonlyMap<string, string> {
  const known = new Set(words)
  const bases = new Map<string, string>()
  for (const word of known) {
    const base = word.slice(0, -1)
    if (base.length >= 2 && known.has(base) && baseParticles.some((particle) => word.endsWith(particle))) {
      bases.set(word, base)
    }
  }
  return bases
}

/**
 * What a title is about: its hashtags, then its words, each once. Korean words lose their particle, all others their
 * capitals.
 */
export function titleKeywords(title: string): readonly string[] {
  const hashtags = title.match(/#[^\s#]+/g) ?? []
  const words = title.replace(/#[^\s#]+/g, ' ').split(/[^\p{L}\p{N}]+/u)
  return [...new Set([...hashtags, ...words].flatMap((piece) => keywordOf(piece) ?? []))]
}

function keywordOf(piece: string): string | null {
  const letters = piece.replace(/[^\p{L}\p{N}]+/gu, '')
  const isKorean = /^[가-힣]+$/.test(letters)
  const word = isKorean ? stripTitleParticle(letters) : letters.toLowerCase()
  if (word.length < 2 || word.length > 20 || (isKorean && verbEndingPattern.test(word))) return null
  if (/^\d+$/.test(word) && !/^(?:19\d\d|20\d\d)$/.test(word)) return null
  return titleStopWords.has(word) || englishStopWords.has(word) ? null : word
}

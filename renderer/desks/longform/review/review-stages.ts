import { providerFromVoiceId } from '../../../../common/speech/voice-provider.ts'
import type { ReviewSnapshot } from './review-reopening.ts'

/** What a film review goes through, with the time that each part usually takes. */
export const reviewStages = [
  { name: '영화 대사 뽑기', description: '무료 로컬 엔진 — 영화가 길수록 오래 걸려요', usual: '5~10분' },
  { name: '리뷰 대본 집필', description: '클로드가 결말포함 대본을 써요', usual: '2~5분' },
  { name: '목소리 입히기', description: '나레이션을 한 줄씩 녹음해요', usual: '2~5분' },
  { name: '초안 편집본 만들기', description: '원본 장면과 엮어 캡컷에서 열리게 준비해요', usual: '1~3분' },
] as const

/** Words of the runner's news that tell where it is; the first that fits counts. */
const reviewStageKeywords: readonly (readonly [stage: number, words: RegExp])[] = [
  [1, /대사/],
  [2, /대본/],
  [3, /음성|무음|붙여읽기/],
  [4, /타임라인|조립|검증|설치|블록|소재|완료/],
]

/** Which stage the news belongs to, counted from 1; without a word of it the review is where it was. */
export function reviewStageOf(detail: string, current: number): number {
  return reviewStageKeywords.find(([, words]) => words.test(detail))?.[0] ?? current
}

/** A script that follows the reference word for word costs nothing, nor does a voice of this computer. */
export function hasCostMoney(stage: number, { remakeMode, voiceId }: Pick<ReviewSnapshot, 'remakeMode' | 'voiceId'>) {
  return (stage >= 2 && remakeMode === 'vary') || (stage >= 3 && providerFromVoiceId(voiceId) !== 'local')
}

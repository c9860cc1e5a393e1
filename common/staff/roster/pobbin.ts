/*
 * Builds the staff entries for the assistant rooms and the keyword scouts from two templates, so
 * that countries differ only in the words handed in. Each room passes its words through
 * assistantRoom, which weaves them into the texts and adds the shared look before staffEntry makes
 * the entry. The scouts share that look but get only an id and a country.
 */
import type { MemberId } from '../member-ids.ts'
import { type StaffEntry, staffEntry } from '../staff-entry.ts'

/** The assistant's rooms and the keyword scouts, one of each for every target country. They are named by their job. */

const look = {
  accent: '#5B8CFF',
  accentText: '#A9C1FF',
  hideTopSteps: true,
  hideCoachSteps: true,
  hideCoachPanel: true,
} as const

/**
 * The country goes into the name, role, feat and greeting, while the language shows up only in
 * feat.
 */
interface RoomWords {
  readonly id: MemberId
  readonly country: string
  readonly language: string
  /** What the room does with the script, at the end of its greeting. */
  readonly promise: string
  readonly sub: string
}

/**
 * The moment sentence is built once and used twice: quoted as the hero line, and followed by the
 * promise as the greeting. All rooms share the kind "pobbin", so the id is what tells them apart.
 */
function assistantRoom({ id, country, language, promise, sub }: RoomWords): StaffEntry {
  const moment = `외국인이 ${country}에 와서 「와」 하는 순간을, ${country} 시청자에게`
  return staffEntry({
    id,
    name: `${country} 해외반응`,
    role: `Pobbin · ${country}판`,
    feat: `${country}판 · ${language}`,
    kind: 'pobbin',
    ...look,
    heroLine: `"${moment}."`,
    greet: `${moment} — ${promise}`,
    sub,
    stepper: [['input', '대화']],
    procStage: 'input',
    next: '',
    dur: 0,
  })
}

/**
 * The country stands before "판", so the ending "이에요" fits whatever sound the country's name ends
 * with.
 */
function editionIntroduction(country: string): string {
  return `해외반응의 ${country}판이에요. 대표님은 영상 고르기·뼈대 확인·뽑기 전 제작 설정, 세 번만 답해 주세요.`
}

/**
 * The Korean room brings its own introduction; the other three take theirs from
 * editionIntroduction.
 */
export const pobbin = assistantRoom({
  id: 'pobbin',
  country: '한국',
  language: '한국어',
  promise: '해외반응 그대로 만들어 드려요.',
  sub: '해외반응 롱폼을 만드는 방이에요. 대표님의 클로드 구독으로 대본을 쓰고, 제작 설정을 대화로 여쭤본 다음 목소리와 조립, 캡컷 초안까지 만들어요.',
})

export const pobbinvn = assistantRoom({
  id: 'pobbinvn',
  country: '베트남',
  language: '베트남어',
  promise: '대본은 베트남어, 줄마다 한국어 뜻을 붙여요.',
  sub: editionIntroduction('베트남'),
})

export const pobbintw = assistantRoom({
  id: 'pobbintw',
  country: '대만',
  language: '번체 중국어',
  promise: '대본은 대만식 중국어(번체), 줄마다 한국어 뜻을 붙여요.',
  sub: editionIntroduction('대만'),
})

export const pobbinjp = assistantRoom({
  id: 'pobbinjp',
  country: '일본',
  language: '일본어',
  promise: '대본은 일본어, 줄마다 한국어 뜻을 붙여요.',
  sub: editionIntroduction('일본'),
})

/** The desk that collects long videos by search words for one country. */
export function keywordScoutEntry(id: MemberId, country: string): StaffEntry {
  // The key "hub" ties the stepper, the coach text, procStage and next together, so renaming it
  // means changing all four. The country is followed by "에" or a separate word, neither of which
  // varies with its last sound.
  return staffEntry({
    id,
    name: '키워드',
    role: `키워드 수집 · ${country}`,
    feat: `${country} 이야기 롱폼`,
    kind: 'scout',
    ...look,
    heroLine: '"검색은 매일 해 둘게요. 고르기만 하세요."',
    greet: `외국인이 ${country}에 와서 찍은 롱폼을, 여러 나라 말 검색어로 매일 모아 뒀어요.`,
    steps: ['고르기'],
    stepper: [['hub', '키워드로 모은 롱폼']],
    coach: { hub: '언어권 칩은 여러 개 고를 수 있어요. 마음에 드는 영상은 링크를 복사해 두세요.' },
    procStage: 'hub',
    next: 'hub',
    dur: 0,
  })
}

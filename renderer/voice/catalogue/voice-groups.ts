import { isPickedVoice, pickedVoiceSite, type VoiceRow, voiceOrigin } from './voice-rows.ts'

type GroupName = 'free' | 'mine' | 'picked' | 'team' | 'official' | 'man' | 'woman' | 'rest'

interface GroupRule {
  readonly name: GroupName
  readonly heading: string
  readonly holds: (row: VoiceRow) => boolean
  /** Given the first of its voices. */
  readonly note?: (first: VoiceRow) => string
  /** Men first, then women. */
  readonly byGender?: true
}

/** The sections of a list in their order. A voice stands in the first one that holds it. */
const groupRules: readonly GroupRule[] = [
  { name: 'free', heading: '🆓 TLW보이스(무료)', holds: ({ cost }) => cost === 'free', byGender: true },
  { name: 'mine', heading: '🎙 내 계정 목소리', holds: (row) => voiceOrigin(row) === 'mine' },
  {
    name: 'picked',
    heading: '📌 내가 고른 목소리',
    holds: isPickedVoice,
    note: ({ provider }) => {
      const site = pickedVoiceSite(provider)
      return site ? `${site} 에서 골라 추가한 목소리` : '직접 골라 추가한 목소리'
    },
  },
  {
    name: 'team',
    heading: '🎬 목소리 템플릿',
    holds: (row) => voiceOrigin(row) === 'template',
    note: () => '제작팀이 피시오디오로 준비한 목소리',
    byGender: true,
  },
  {
    name: 'official',
    heading: '🐟 Fish Audio 공식 목소리',
    holds: (row) => voiceOrigin(row) === 'official',
    note: () => '피시오디오가 직접 제공하는 한국어 목소리',
    byGender: true,
  },
  { name: 'man', heading: '👨 남성', holds: ({ parsed }) => parsed.gender === '남성' },
  { name: 'woman', heading: '👩 여성', holds: ({ parsed }) => parsed.gender === '여성' },
  { name: 'rest', heading: '그 밖에', holds: () => true },
]

export interface VoiceGroup {
  readonly name: GroupName
  readonly heading: string
  readonly note: string | null
  readonly rows: readonly VoiceRow[]
}

const genderRank = { 남성: 0, 여성: 1, 기타: 2 }

/** Sections without a voice are left out. */
export function groupVoiceRows(rows: readonly VoiceRow[]): readonly VoiceGroup[] {
  const held = Map.groupBy(rows, (row) => groupRules.find(({ holds }) => holds(row)))
  return groupRules.flatMap((rule) => {
    const own = held.get(rule)
    const first = own?.[0]
    if (!own || !first) return []
    if (rule.byGender) own.sort((a, b) => genderRank[a.parsed.gender] - genderRank[b.parsed.gender])
    return [{ name: rule.name, heading: rule.heading, note: rule.note?.(first) ?? null, rows: own }]
  })
}

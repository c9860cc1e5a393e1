/** Phrases in a message that the secretary answers herself, with a card. The organisation chart is tested first. */
const orgChartPhrases = [
  '조직도',
  '구성원',
  '팀원 누구',
  '팀원이 누구',
  '팀원 목록',
  '담당자 목록',
  '담당자 누구',
  '누가 있어',
  '누가 있나',
  '몇 명이',
  '팀 구성',
] as const

const companyPhrases = [
  '회사 소개',
  '이 회사',
  '무슨 회사',
  '어떤 회사',
  '회사가 뭐',
  '회사 뭐하',
  '이 프로그램',
  '이 앱',
  '무슨 프로그램',
  '어떤 프로그램',
  '무슨 앱',
  '어떤 앱',
  '무슨 곳',
  '어떤 곳',
  '뭐하는 곳',
  '뭐 하는 곳',
  '어떻게 운영',
  '운영법',
  '컴퍼니',
] as const

export type SecretaryCard = 'org-chart' | 'company'

export function secretaryCardFor(message: string): SecretaryCard | null {
  const text = message.toLowerCase()
  const mentions = (phrases: readonly string[]) => phrases.some((phrase) => text.includes(phrase))
  if (mentions(orgChartPhrases)) return 'org-chart'
  return mentions(companyPhrases) ? 'company' : null
}

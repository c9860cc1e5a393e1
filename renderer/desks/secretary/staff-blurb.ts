import type { MemberId } from '../../../common/staff/member-ids.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'

const staffBlurbs: Readonly<Partial<Record<MemberId, string>>> = {
  tembry: '필요한 영상을 담아서 모아드려요.',
  kivra: '채널을 지켜보다 떡상 영상을 자동으로 담아와요.',
  merrit: '조회수 터지는 바이럴 쇼츠로 말아드려요.',
  zorrow: '영화·드라마를 서사 쇼츠로 만들어요. (원본 매칭·NA 내레이션)',
  nolwen: '저장된 원본과 출처·타임코드를 찾아드려요.',
  hadric: 'API 키 발급과 연동을 안내해요.',
  kelden: '앱 사용법을 문서와 영상으로 하나씩 알려줘요.',
}

/** What the secretary says of a colleague; of the others, what they say themselves. */
export function staffBlurb(member: MemberId): string {
  return staffBlurbs[member] ?? staffById(member).sub
}

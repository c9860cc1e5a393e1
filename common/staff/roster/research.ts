/*
 * Defines the staff entries for finding and collecting videos. Most share the kind "hub" and are
 * told apart by hubSrc, hubScope or dualFaceId; the trend scout has a kind of its own. The two
 * data planner desks come from one function, so their wording cannot drift apart.
 */
import type { MemberId } from '../member-ids.ts'
import { type StaffEntry, staffEntry } from '../staff-entry.ts'

/** The people who find out what is worth making. */

export const research = staffEntry({
  id: 'research',
  name: 'Tembry 작가 & Kivra 작가',
  role: '소스 리서치',
  feat: '영상 모으기',
  kind: 'hub',
  accent: '#C6F82A',
  accentText: '#D4FB61',
  heroLine: '"링크는 담아오고, 채널은 지켜봅니다."',
  stepper: [['hub', '모으기']],
  procStage: 'hub',
  next: 'hub',
  dur: 0,
  dualFaceId: 'kivra',
})

/**
 * This kind is only the default: the movie tab overrides it with "rights" and the longform tab
 * with "scout". The introduction is one string whose paragraphs are joined by line breaks.
 */
export const hotclip = staffEntry({
  id: 'hotclip',
  name: 'Dovane 스카우터',
  role: '트렌드 스카우터',
  feat: '지금 뜨는 영상',
  kind: 'hotclip',
  accent: '#FF5C93',
  accentText: '#FF8FB0',
  heroLine: '"지금 뜨는 건 제가 제일 먼저 물어옵니다."',
  sub: [
    '트렌드 스카우터 Dovane이에요. 지금 세계에서 빠르게 퍼지는 영상을 모아 두는 자리예요. 그 채널의 평소 성적보다 훨씬 잘된 영상이 맨 위에 와요.',
    '채널을 하나도 등록하지 않으셔도 보여요. 제가 세계 곳곳의 채널을 지켜보다가 유난히 많이 본 영상을 물어오거든요.',
    '조회수가 높아도 그냥 채널이 커서일 수 있어요. 카드의 「구독대비」가 높으면 **콘텐츠가 터진 것**이고, 따라 할 만한 건 그쪽이에요.',
    '그런 걸 찾느라 밤새 돌아다녀요.',
    '쓸 만한 채널은 「Kivra한테 채널 저장」으로 남겨 두세요. 그다음부터는 Kivra가 지켜봐요.',
  ].join('\n'),
  stepper: [['hub', '지금 뜨는 영상']],
  coach: {
    hub: '조회수보다 「구독대비」를 보세요. 구독자보다 훨씬 많이 봤다면 채널빨이 아니라 콘텐츠빨이에요.',
  },
  procStage: 'hub',
  next: 'hub',
  dur: 0,
  hideCoachSteps: true,
})

/** The data planner sits at two desks: one watches every channel, the other only those of the assistant rooms. */
function dataPlanner(id: MemberId): StaffEntry {
  // Both desks read channels through hubSrc; only the id varies here, and any narrowing is added
  // by the caller.
  return staffEntry({
    id,
    name: 'Kivra 작가',
    role: '데이터 기획 실장',
    feat: '관심 채널 데이터 추적',
    kind: 'hub',
    accent: '#22D3EE',
    accentText: '#5AE0F5',
    heroLine: '"담아만 두세요. 채널은 제가 안 자고 지킵니다."',
    stepper: [['hub', '채널 보기']],
    procStage: 'hub',
    next: 'hub',
    dur: 0,
    hubSrc: 'channel',
  })
}

export const kivra = dataPlanner('kivra')

/**
 * The spread makes a separate entry, so the scope does not reach kivra. Its category id is also
 * collected into hubScopeCategoryIds, which makes "pobbin" count as known although that tab has no
 * category.
 */
export const kivra2: StaffEntry = {
  ...dataPlanner('kivra2'),
  hubScope: { categoryId: 'pobbin', folder: 'Pobbin' },
}

/**
 * Where the planner's hubSrc is "channel", this one is "direct".
 */
export const tembry = staffEntry({
  id: 'tembry',
  name: 'Tembry 작가',
  role: '자료조사 메인 작가',
  feat: '영상 담기',
  kind: 'hub',
  accent: '#C6F82A',
  accentText: '#D4FB61',
  heroLine: '"링크만 주세요. 영상은 제가 담아옵니다."',
  stepper: [['hub', '담기']],
  procStage: 'hub',
  next: 'hub',
  dur: 0,
  hubSrc: 'direct',
})

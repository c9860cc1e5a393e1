/*
 * Supplies the roster entries of the desks that guide, search, connect, account and teach. All but
 * the archive have a single stage, which is at once the first step, the working stage and the next
 * one, with a duration of 0, so such a desk stays where it opens. The archive alone moves from one
 * stage to another. In each entry the coach lines are keyed by stage id, so renaming a stage means
 * changing the stepper, the coach, procStage and next together.
 */
import { staffEntry } from '../staff-entry.ts'

/** The secretary, the archive, the technical and finance desks and the class: everybody who makes the others possible. */

export const orrin = staffEntry({
  id: 'orrin',
  name: 'Orrin 비서',
  role: '수석 비서',
  feat: '회사 소개 및 안내',
  kind: 'concierge',
  accent: '#FF3D97',
  accentText: '#FF9EC8',
  heroLine: '"뭐가 어디 있는지 모르시면 저부터 찾아 주세요."',
  tips: [
    '막막하실 땐 브리핑부터 들어 보세요. 우리 회사가 어떻게 돌아가는지 한 번에 정리해 드려요.',
    '위쪽 탭이 우리 회사 지점이에요. 「경영지원」은 회사 살림, 「영상제작」은 만들기, 「교육」은 배우기예요.',
    '직원마다 화면 오른쪽에 사용 팁을 적어 두었어요. 막히면 거기부터 봐 주세요.',
  ],
  steps: ['브리핑 듣기', '담당자 확인', '바로 연결'],
  stepper: [['concierge', '안내']],
  coach: { concierge: '회사 소개부터 담당자 연결까지, 필요한 건 저한테 다 물어보세요!' },
  procStage: 'concierge',
  next: 'concierge',
  dur: 0,
})

/**
 * Here the working stage, "searching", is a step of the stepper itself, unlike at the editing
 * desks. Only that stage has a coach line; "input" and "result" have none.
 */
export const nolwen = staffEntry({
  id: 'nolwen',
  name: 'Nolwen 팀장',
  role: '아카이브 관리자',
  feat: '출처 찾기 · 원본 보관',
  kind: 'search',
  accent: '#2DE3A6',
  accentText: '#63ECC0',
  heroLine: '"원본만 주세요. 장면은 제가 찾아드려요."',
  greet: '{rep}, 원본 영상을 저한테 주세요. 📚',
  inputPh: 'https://www.youtube.com/shorts/…  출처가 궁금한 쇼츠 링크',
  stepper: [
    ['input', '맡기기'],
    ['searching', '찾기'],
    ['result', '결과'],
  ],
  coach: { searching: '오디오 지문 대조하면서 원본이랑 타임코드 찾는 중이에요.' },
  procStage: 'searching',
  next: 'result',
  dur: 2200,
  hideTopSteps: true,
  hideCoachSteps: true,
})

/**
 * The three steps tell the user what to do with a key, while the stepper has one stage: the desk
 * doesn't advance as the user follows them.
 */
export const hadric = staffEntry({
  id: 'hadric',
  name: 'Hadric 개발자',
  role: 'API 연동 관리자',
  feat: 'API키 등록 기술지원',
  kind: 'api',
  accent: '#FFD60A',
  accentText: '#FFE566',
  heroLine: '"키 하나만 넣어 주시면 바깥 연결은 제가 다 붙여 드릴게요."',
  greet: '외부 연결은 제가 관리합니다. 복잡한 건 저한테 맡기세요.',
  tips: [
    'YouTube API 키는 여기에 한 번만 등록하시면 모든 직원이 같이 써요.',
    '처음 발급받으신다면 화면에 적힌 순서대로만 따라오세요. 발급은 무료예요.',
    '수집이 갑자기 멈췄다면 대부분 키 문제예요. 이 화면부터 확인해 주세요.',
  ],
  steps: ['키 발급받기', '설정에 등록하기', '「확인」으로 검사하기'],
  stepper: [['guide', '키 등록']],
  coach: {
    guide:
      '어떤 키가 어디에 쓰이는지 아래에 정리해뒀어요. 등록한 뒤 「확인」을 누르면 키가 잘 붙었는지 바로 검사해 드려요.',
  },
  procStage: 'guide',
  next: 'guide',
  dur: 0,
  hideTopSteps: true,
})

/**
 * The title in the greeting is plain text and no "{rep}", so greetingFor leaves it as it is.
 */
export const ferrin = staffEntry({
  id: 'ferrin',
  name: 'Ferrin 재무',
  role: '재무 담당',
  feat: '비용 · 요금 안내',
  kind: 'finance',
  accent: '#3DE07A',
  accentText: '#7BEBA5',
  heroLine: '"돈 나가는 자리, 제가 다 갈라 드려요."',
  greet: '대표님, 우리 회사 비용 구조를 정리해 드릴게요.',
  sub: '무엇이 공짜이고 어디서 돈이 나가는지 갈라서 보여 드려요. 이번 달에 쓴 돈도 여기서 확인하세요.',
  stepper: [['report', '비용 보고']],
  coach: { report: '공짜로 되는 것과 돈이 드는 것부터 갈라 뒀어요. 이번 달에 쓴 돈도 함께 적어 뒀고요.' },
  procStage: 'report',
  next: 'report',
  dur: 0,
  hideTopSteps: true,
})

/**
 * Carries the same name as the entry "orrin", so a name doesn't identify a member; tell the two
 * apart by id.
 */
export const kelden = staffEntry({
  id: 'kelden',
  name: 'Orrin 비서',
  role: '클래스 안내',
  feat: 'Tallowin 사용 방법',
  kind: 'manual',
  accent: '#4D9FFF',
  accentText: '#8AC2FF',
  tips: [
    '강의는 기능 자랑이 아니라 실제로 회사를 차리는 순서예요. 위에서부터 보시면 돼요.',
    '강의를 누르면 창이 열려요. 창 안에서 ← → 로 다음 강의로 넘어갈 수 있어요.',
  ],
  stepper: [['manual', '강의']],
  coach: { manual: '회사 차리는 것부터 순서대로 알려드릴게요. 보고 싶은 걸 누르시면 돼요!' },
  procStage: 'manual',
  next: 'manual',
  dur: 0,
  hideTopSteps: true,
  hideCoachSteps: true,
})

/**
 * Shares the kind "manual" with kelden, so the same screen serves both and picks its content by
 * id.
 */
export const brenlow = staffEntry({
  id: 'brenlow',
  name: 'Brenlow PD',
  role: '편집 강사',
  feat: '영상 편집 강의',
  kind: 'manual',
  accent: '#3DDC97',
  accentText: '#7FEBBB',
  sub: '영상 편집 강의 — 프리미어와 캡컷을 기초부터 단축키까지 알려드려요.',
  tips: [
    '강의를 누르면 창이 열려요. 창 안에서 ← → 로 다음 강의로 넘어갈 수 있어요.',
    '프리미어와 캡컷 중 실제로 쓰시는 프로그램 강의만 보셔도 충분해요.',
  ],
  stepper: [['manual', '강의']],
  coach: { manual: '편집 프로그램, 어렵지 않아요. 보고 싶은 강의를 누르시면 돼요!' },
  procStage: 'manual',
  next: 'manual',
  dur: 0,
  hideTopSteps: true,
  hideCoachSteps: true,
})

/*
 * Holds the résumé texts of some members and derives two types from the data itself: the names of
 * the pictures and the ids that have a sheet. A sheet may name only a picture from the list, and
 * only a known member may have one, both checked when the code is compiled. The texts stand apart
 * from the roster entries, so a change there doesn't reach them.
 */
import type { MemberId } from './member-ids.ts'

/** The résumé sheets that some of the staff handed in. Pictures are named here and drawn by the page. */
export interface ResumeSheet {
  /**
   * Without the title that the roster name carries: "Orrin" here, "Orrin 비서" there.
   */
  readonly name: string
  readonly role: string
  /**
   * The team's label, typed by hand. It has to be kept equal to the one in sidebar-groups.ts.
   */
  readonly dept: string
  readonly accent: string
  /**
   * Display text with its unit, such as "31세", and no number to reckon with.
   */
  readonly age: string
  readonly home: string
  /**
   * The four-letter type and its Korean name, parted by " · ".
   */
  readonly mbti: string
  readonly intro: string
  /**
   * One text with commas between the items, as in skills; not a list.
   */
  readonly hobbies: string
  readonly skills: string
  /**
   * Brings its own curly quotation marks, so a page that adds some would show them twice.
   */
  readonly motto: string
  /**
   * Shown pictures in order, each with its caption. It may be empty, as for ferrin and zorrow, so
   * don't count on a first picture.
   */
  readonly gallery: readonly { readonly picture: ResumePhoto; readonly caption: string }[]
}

/**
 * A new picture has to be entered here before a gallery can name it. Without "as const" the items
 * would count as plain strings, and a misspelt name would compile.
 */
const resumePhotos = [
  'orrin_life1',
  'orrin_life2',
  'orrin_life3',
  'nolwen_life1',
  'nolwen_life2',
  'nolwen_life3',
  'nolwen_life4',
  'hotclip_life1',
  'hotclip_life2',
  'hotclip_life3',
  'kivra_life1',
  'kivra_life2',
  'kivra_life3',
] as const

/**
 * The union of the thirteen names above, so it grows and shrinks with the list.
 */
export type ResumePhoto = (typeof resumePhotos)[number]

/**
 * "satisfies" checks every sheet but keeps the exact keys. A type annotation in its place would
 * make keyof yield all member ids, including those without a sheet.
 */
export const staffResumes = {
  orrin: {
    name: 'Orrin',
    role: '수석 비서',
    dept: '비서실',
    accent: '#FF3D97',
    age: '31세',
    home: '서울 한남동',
    mbti: 'ISFJ · 수호자형',
    intro:
      '대표님이 「이거 누구한테 말하지?」 하시는 순간이 제 출근 시간이에요. 하실 일을 듣고 딱 맞는 담당자한테 바로 연결해 드려요. 일정도 제가 챙기니까 잊으셔도 괜찮아요. 대표님은 만들고 싶은 것만 생각하세요 🗂️',
    hobbies: '수채화, 창가에서 책 읽기, 한강 라면',
    skills: '담당자 연결, 일정 관리, 한 장으로 요약하기',
    motto: '“모르는 건 괜찮아요. 혼자 헤매는 게 안 괜찮아요.”',
    gallery: [
      { picture: 'orrin_life1', caption: '번져도 그대로 두는 게 수채화 맛이에요 🎨' },
      { picture: 'orrin_life2', caption: '창가 자리는 주말에만 제 거예요 📖' },
      { picture: 'orrin_life3', caption: '한강 라면은 3분 30초가 정답 🍜' },
    ],
  },
  ferrin: {
    name: 'Ferrin',
    role: '재무 담당',
    dept: '기술 · 회계지원팀',
    accent: '#3DE07A',
    age: '33세',
    home: '서울 목동',
    mbti: 'ISTJ · 현실주의자형',
    intro:
      '이번 달에 쓴 돈과 다음 달에 나갈 돈을 제일 먼저, 제일 정확하게 말씀드려요. 영수증은 십 원 단위까지 맞춰야 잠이 와요. 줄일 수 있는 자리가 보이면 그날 바로 알려 드릴게요 🧾',
    hobbies: '가계부 쓰기, 동네 시장 물가 조사, 스도쿠',
    skills: '비용 갈라 보기, 다음 달 예산 짜기, 새는 돈 찾기',
    motto: '“아낀 돈이 제일 빨리 번 돈이에요.”',
    gallery: [],
  },
  nolwen: {
    name: 'Nolwen',
    role: '아카이브 관리자',
    dept: '아카이브팀',
    accent: '#2DE3A6',
    age: '29세',
    home: '서울 상암동',
    mbti: 'ISTP · 장인형',
    intro:
      '3초짜리 클립만 봐도 무슨 작품 몇 화인지 떠올라요. 맡기신 원본은 지문을 떠서 제자리에 꽂아 둬요. 그래야 PD들이 찾을 때 1초도 안 걸리거든요. 말은 짧아도 기억은 길어요 📼',
    hobbies: '외장하드 모으기, 고양이 모시기, 엔딩 크레딧 끝까지 보기',
    skills: '출처 찾기, 오디오 지문 대조, 원본 정리',
    motto: '“버린 장면은 없어요. 아직 못 찾은 장면만 있어요.”',
    gallery: [
      { picture: 'nolwen_life1', caption: '새 외장하드 냄새, 아시는 분만 아시죠 💾' },
      { picture: 'nolwen_life2', caption: '사무실에서 제일 조용한 자리가 제 자리예요 🗄️' },
      { picture: 'nolwen_life3', caption: '이분이 실장님입니다 🐈' },
      { picture: 'nolwen_life4', caption: '과자는 엔딩 크레딧 때 먹으려고 남겨 둬요 🍿' },
    ],
  },
  hotclip: {
    name: 'Dovane',
    role: '트렌드 스카우터',
    dept: '기획 · 리서치팀',
    accent: '#FF5C93',
    age: '26세',
    home: '서울 연남동',
    mbti: 'ENFP · 활동가형',
    intro:
      '한국에 들어오기 전에 먼저 보고 오는 게 제 일이에요. 지금 저쪽 나라에서 터진 영상이 다음 주 우리 타임라인에 뜨거든요. 밤낮이 바뀌어도 괜찮아요, 유행은 시차가 없으니까요! 제일 따끈한 걸로 물어올게요 🛰️',
    hobbies: '해외 카페 투어, 즉흥 여행, 새벽 라이브 방송 보기',
    skills: '남보다 먼저 찾기, 구독대비 읽기, 세 줄 브리핑',
    motto: '“다들 아는 순간, 그건 이미 어제 거예요.”',
    gallery: [
      { picture: 'hotclip_life1', caption: '커피는 핑계고 옆자리 화면 보러 왔어요 ☕' },
      { picture: 'hotclip_life2', caption: '휴가라고 했지 쉰다고는 안 했어요 🏖️' },
      { picture: 'hotclip_life3', caption: '월요일 아침 브리핑, 오늘도 할 말이 많아요 📈' },
    ],
  },
  zorrow: {
    name: 'Zorrow',
    role: '천재 메인 감독',
    dept: '영상 편집팀',
    accent: '#9B7CFF',
    age: '27세',
    home: '서울 망원동',
    mbti: 'INTP · 논리술사형',
    intro:
      '52초짜리 쇼츠에도 기승전결은 다 들어가요. 어디서 자르면 다음 장면이 궁금해지는지, 그건 계산이 되거든요. 뼈대는 제가 세울 테니 대표님은 마지막 한 숟갈만 얹어 주세요 🎬',
    hobbies: '옛날 영화 컷 세기, 혼자 심야 상영, 큐브 맞추기',
    skills: '이야기 구조 짜기, 자를 자리 찾기, 장면 다시 엮기',
    motto: '“한 컷을 빼도 말이 되면, 그 컷은 원래 없던 거예요.”',
    gallery: [],
  },
  kivra: {
    name: 'Kivra',
    role: '데이터 기획 실장',
    dept: '기획 · 리서치팀',
    accent: '#22D3EE',
    age: '29세',
    home: '서울 성수동',
    mbti: 'ENTJ · 지휘관형',
    intro:
      '감으로 말하는 회의는 제가 끝냅니다. 채널 숫자를 매일 읽어서 오르는 선과 꺾이는 선을 먼저 보여 드려요. 담아만 두시면 채널은 제가 안 자고 지킬게요 📡',
    hobbies: '옥상에서 필름 사진, 아침 요가, 노을 보며 퇴근하기',
    skills: '채널 숫자 읽기, 떡상 신호 잡기, 회의 10분 안에 끝내기',
    motto: '“느낌은 참고, 숫자는 근거예요.”',
    gallery: [
      { picture: 'kivra_life1', caption: '옥상에서 한 롤 다 썼어요 🎞️' },
      { picture: 'kivra_life2', caption: '회의보다 요가가 먼저예요 🧘' },
      { picture: 'kivra_life3', caption: 'Tembry 작가랑 노을 보며 퇴근 🌇' },
    ],
  },
} as const satisfies Partial<Record<MemberId, ResumeSheet>>

/**
 * At present six ids. Adding a sheet widens the type by itself; an arbitrary MemberId must be
 * narrowed before it can index the sheets.
 */
export type ResumeMemberId = keyof typeof staffResumes

/*
 * Supplies the roster entries of the video desks as plain data, which staff-roster.ts files under
 * their ids for lookup. The entries share one three-stage stepper, so a member waits in "input",
 * works in "analyzing" and goes on to "compose" and "export". "analyzing" is no step of the
 * stepper, yet it has its own coach line, because the screen still needs words while the work
 * runs. staffEntry fills the copy fields that an entry leaves out with empty values. Shared texts
 * and the entry that another one spreads must stand above their users, since constants are read
 * while the module loads.
 */
import { type StaffEntry, staffEntry } from '../staff-entry.ts'

/** The editing team: everybody who makes short videos. */

const stepper: StaffEntry['stepper'] = [
  ['input', '맡기기'],
  ['compose', '대본 확인'],
  ['export', '내보내기'],
]

/**
 * Has no introduction, so staffEntry leaves sub as an empty text. The greeting holds no "{rep}",
 * and greetingFor returns it unchanged.
 */
export const merrit = staffEntry({
  id: 'merrit',
  name: 'Merrit PD',
  role: '숏폼 트렌드 PD',
  feat: '자막형 쇼츠 제작',
  kind: 'prod',
  accent: '#FF5C93',
  accentText: '#FF9DBE',
  heroLine: '"첫 3초 훅부터 제가 살립니다."',
  greet: '터지는 쇼츠, 제 전문이죠. 소스만 주세요. 제가 살립니다.',
  inputPh: '원본 영상 링크 (YouTube 등)',
  cta: '제작 시작',
  stepper,
  coach: {
    input: '요즘 릴스 감성 아시죠? 원본 링크만 주면 대본 초안까지 짜서 대령할게요.',
    analyzing: '원본 받아서 자막 뜨고 초안 짜는 중이에요. 곧 끝나요!',
    compose: '초안 대본까지 다 짜뒀어요. 마음에 안 드는 줄만 바꾸기로 고르고 확정하면 끝이에요.',
    export: '대본에 맞는 영상·사진을 찾아 줄마다 넣어 뒀어요. 빼고 싶은 것만 ✕ 하고 「제작하기」를 눌러 주세요.',
  },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2600,
  hideTopSteps: true,
})

/**
 * One text for the three remake desks: an edit here changes what zorrow, quenna and vadivuv all
 * say at the export stage.
 */
const remakeExport = '대본 확정됐어요. 어디로 보낼지만 고르시면 됩니다 — 캡컷·프리미어 어느 쪽이든 바로 들어가요.'
/**
 * Shared by zorrow and vadivuv only. quenna words this stage herself, because her narration is a
 * translation into Korean.
 */
const scenesLaidOut = '원본 장면을 깔아뒀고, 나레이션 줄은 제 목소리로 만들어뒀어요. 줄만 확인하고 맡겨주세요.'

/**
 * greetingFor puts the user's title where "{rep}" stands. It replaces the first occurrence only,
 * so a greeting can name the title once.
 */
export const zorrow = staffEntry({
  id: 'zorrow',
  name: 'Zorrow PD',
  role: '천재 메인 감독',
  feat: '영화·드라마 쇼츠',
  kind: 'remake',
  accent: '#9B7CFF',
  accentText: '#C6B2FF',
  heroLine: '"뼈대는 제가 세워요. 대표님은 감각만 얹으세요."',
  greet: '{rep}, 잘 나가는 그 쇼츠처럼 만들어 드릴게요 🎬',
  stepper,
  coach: {
    input: '레퍼런스 링크만 주시면 조회수 빵빵 터진 그 구조랑 문구 그대로 만들어 드려요. 가이드 편집본까지 짜둘게요.',
    analyzing:
      '원본 뜯어서 장면이랑 대사 정리하고 가이드 편집본 짜는 중이에요. 끝나면 대본이 떠요 — 나레이션 줄은 직접 고치거나 새로 쓰실 수 있어요.',
    compose: scenesLaidOut,
    export: remakeExport,
  },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2800,
  hideTopSteps: true,
})

/**
 * The introduction is written as one sentence group per array item and joined with line breaks, so
 * the four items become one text of four lines.
 */
export const quenna = staffEntry({
  id: 'quenna',
  name: 'Quenna PD',
  role: '해외 유통 감독',
  feat: '해외 미드폼 한국화',
  kind: 'remake',
  accent: '#FF9D5C',
  accentText: '#FFC49A',
  heroLine: '"해외 미드폼, 한국 감각으로 다시 깎아 드릴게요."',
  greet: '{rep}, 해외에서 터진 걸 우리말로 가져올게요 🌏',
  sub: [
    '해외 유통 감독 Quenna예요. 이미 해외에서 통한 영화·드라마 미드폼을 우리말로 다시 만드는 자리예요.',
    '따라 할 해외 쇼츠와 원본 작품을 주시면, 터진 나레이션의 이야기 구조를 가져와 우리말 나레이션과 자막으로 갈아입혀요.',
    '어느 장면에 무슨 말이 얹혀 있었는지 일일이 찾으실 필요 없어요.',
    '결과는 가이드 편집본이라 마무리만 해 주시면 돼요.',
  ].join('\n'),
  stepper,
  coach: {
    input: '해외에서 이미 검증된 이야기예요. 원본 작품과 레퍼런스 링크만 주시면 우리말 초안까지 짜둘게요.',
    analyzing:
      '레퍼런스 뜯어서 이야기 구조 잡고 우리말로 옮기는 중이에요. 끝나면 대본이 떠요 — 나레이션 줄은 직접 고치실 수 있어요.',
    compose: '원본 장면을 깔아뒀고, 우리말 나레이션은 제 목소리로 만들어뒀어요. 줄만 확인하고 맡겨주세요.',
    export: remakeExport,
  },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2800,
  hideTopSteps: true,
})

/**
 * The id and the shown name differ here. Lookups, teams and tab overrides go by the id "vadivuv",
 * while shortName takes "Pelby" from the name, so the name can change without touching any of
 * them.
 */
export const vadivuv = staffEntry({
  id: 'vadivuv',
  name: 'Pelby PD',
  role: '예능 전문 감독',
  feat: '나레이션 + 영상 스타일 제작',
  kind: 'remake',
  accent: '#FFD34E',
  accentText: '#FFE9A8',
  sub: [
    '예능 편집팀 Pelby예요. 예능과 방송을 쇼츠로 다시 자르는 자리예요.',
    '원본 방송과 레퍼런스 링크를 주시면, 잘된 쇼츠의 웃음 포인트와 구조를 가져와 같은 장면을 대표님 원본에서 찾아 그 자리에 깔아 드려요.',
    '몇 회 몇 분인지 찾거나 한 조각씩 잘라 붙이실 필요 없어요.',
    '결과는 가이드 편집본이라 마무리만 해 주시면 돼요.',
  ].join('\n'),
  inputPh: '레퍼런스 예능 쇼츠 영상 링크 넣기',
  cta: '제작 시작',
  stepper,
  coach: {
    input: '예능은 타이밍이 생명이에요. 원본 방송과 레퍼런스 링크만 주시면 초안까지 짜둘게요.',
    analyzing:
      '원본 뜯어서 장면이랑 대사 정리하고 초안 짜는 중이에요. 끝나면 대본이 떠요 — 나레이션 줄은 직접 고치거나 새로 쓰실 수 있어요.',
    compose: scenesLaidOut,
    export: remakeExport,
  },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2800,
  hideTopSteps: true,
  hideSrtStep: true,
  scriptTitle: '예능 쇼츠 대본',
})

/**
 * Leaves out "input", which each desk words for itself. The entries write their own line before
 * spreading this object, so an "input" added here would overwrite theirs.
 */
const retellCoach: StaffEntry['coach'] = {
  analyzing: '레퍼런스 뜯어서 소재 카드 만들고 대본 쓰는 중이에요.',
  compose: '대본 나왔어요. 문장 고치고 그림 확인하면 내보낼 수 있어요.',
  export: '어디로 보낼지만 고르세요 — 캡컷·프리미어 둘 다 돼요.',
}

/** The person-issue and the shopping PDs retell a short in their own words; only what it is about differs. */
function retellIntroduction(hello: string, about: string): string {
  // The greeting comes in as a whole sentence because the Korean ending depends on the name's last
  // sound: "Arlith예요" but "Tobrin이에요". The second argument is followed directly by "에서", so it
  // must be a bare noun.
  return [
    `${hello} 잘된 ${about}에서 소재만 가져와 우리 팀 공식으로 나레이션 대본을 새로 쓰고, 문장마다 뉴스 영상과 사진을 찾아 붙여 캡컷이나 프리미어로 넘겨 드려요.`,
    '레퍼런스 문장은 한 줄도 옮기지 않아요. 같은 이야기를 우리 말로 다시 하고, 레퍼런스가 말한 사실만 말해요.',
  ].join('\n')
}

/**
 * Has a kind of its own although its words are nearly those of the shopping desk, so the two can
 * open different screens.
 */
export const issuepd = staffEntry({
  id: 'issuepd',
  name: 'Arlith PD',
  role: '인물 이슈 쇼츠 감독',
  feat: '나레이션 + 관련 자료 제작',
  kind: 'issue',
  accent: '#7CC4FF',
  accentText: '#CFE8FF',
  heroLine: '"링크 하나만 주세요. 소재만 따서 우리 말로 다시 씁니다."',
  sub: retellIntroduction('인물 이슈 편집팀 Arlith예요.', '인물 쇼츠'),
  inputPh: '잘된 인물 이슈 쇼츠 링크 넣기',
  stepper,
  coach: { input: '잘된 인물 쇼츠 링크만 주세요. 소재만 뽑아 우리 말로 새로 씁니다.', ...retellCoach },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2800,
  hideTopSteps: true,
  scriptTitle: '인물 이슈 대본',
})

/**
 * shoppd2 starts as a copy of this entry. A change to the colours, stages, coach lines or script
 * title here reaches that member too.
 */
export const shoppd = staffEntry({
  id: 'shoppd',
  name: 'Tobrin PD',
  role: '쇼핑 쇼츠 감독',
  feat: '정보로 알리는 쇼핑 쇼츠',
  kind: 'shopping',
  accent: '#A3E635',
  accentText: '#D9F99D',
  heroLine: '"링크 하나만 주세요. 소재만 따서 우리 말로 다시 씁니다."',
  sub: retellIntroduction('쇼핑 편집팀 Tobrin이에요.', '쇼핑 쇼츠'),
  inputPh: '잘된 쇼핑 쇼츠 링크 넣기',
  stepper,
  coach: { input: '잘된 쇼핑 쇼츠 링크만 주세요. 소재만 뽑아 우리 말로 새로 씁니다.', ...retellCoach },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2800,
  hideTopSteps: true,
  scriptTitle: '쇼핑 쇼츠 대본',
})

/**
 * Spreads a finished entry, so staffEntry has nothing left to fill in. The overrides must follow
 * the spread, above all the id: with "shoppd" left in it, entryOnTab would apply the other
 * member's overrides. The kind stays "shopping", so both share a screen that tells them apart by
 * id.
 */
export const shoppd2: StaffEntry = {
  ...shoppd,
  id: 'shoppd2',
  name: 'Tobrin2 PD',
  feat: '기사 틀로 만드는 쇼핑 쇼츠',
  heroLine: '"링크 하나만 주세요. 기사 한 장처럼 담아 드립니다."',
  sub: [
    'Tobrin2예요. 일하는 방식은 Tobrin과 똑같아요. 잘된 쇼핑 쇼츠의 소재로 나레이션 대본을 새로 쓰고 문장마다 장면을 찾아 붙여요.',
    '다른 건 결과 하나예요. 흰 바탕에 로고와 한 줄 제목, 「채널 | 시각」을 얹고 그림은 가운데 창에 담은 기사 틀로 캡컷이나 프리미어에 넘겨 드려요. 채널 이름은 스타일 카드의 「상단문구」에 적어 주세요.',
  ].join('\n'),
}

/**
 * The items of steps and stepsDesc belong together by position, so add, remove or reorder them in
 * pairs. The number of shorts, eight, is written out in many of these texts and has to change in
 * all of them at once.
 */
export const plotpd = staffEntry({
  id: 'plotpd',
  name: 'Vessa PD',
  role: '영화·드라마 기획 PD',
  feat: '작품명으로 쇼츠 8편 기획',
  kind: 'plot',
  accent: '#4FD1A5',
  accentText: '#A6F0D6',
  heroLine: '"작품 이름 하나면, 쇼츠 8편 기획은 제가 짭니다."',
  greet: '{rep}, 작품 이름만 알려 주세요. 쇼츠 8편으로 쪼개 드릴게요 🎬',
  sub: [
    '영화·드라마 기획 PD Vessa예요. 제목을 주시면 나무위키부터 찾아 결말까지 줄거리를 정리해 둬요.',
    '명장면형과 스토리형 중에 고르시면, 기승전결이 살아 있는 쇼츠 8편을 편마다 제목 5개와 나레이션까지 붙여 한 번에 드려요.',
    '영상은 아직 붙이지 않아요. 어떤 장면을 이을지 기획하는 데까지가 제 일이에요.',
  ].join('\n'),
  inputPh: '작품 이름 (예: 기생충)',
  cta: '줄거리 가져오기',
  reassure: '줄거리는 나무위키 원문을 먼저 보고, 모자라면 Google 검색으로 채워요.',
  tip: '연도까지 넣으면 같은 이름의 다른 작품과 헷갈리지 않아요.',
  tips: [
    '제목은 나무위키 문서 이름 그대로, 띄어쓰기까지 맞춰 주세요. 붙여 쓰면 문서를 못 찾아 Google 검색만 쓰게 돼요.',
    '줄거리가 마음에 안 들면 고치셔도 되고, 갖고 계신 줄거리를 그대로 붙여 넣으셔도 돼요.',
    '명장면형은 센 장면을 짧게 끊고, 스토리형은 40초 동안 이야기를 쭉 이어 가요.',
    '편마다 제목이 5개예요. 하나 골라 복사해서 쓰세요.',
  ],
  steps: ['작품 정하기', '나레이션 고르기', '8편 받기'],
  stepsDesc: [
    '제목과 연도를 넣고 「줄거리 가져오기」를 누르세요. 결말까지 담긴 줄거리가 1~2분이면 와요.',
    '명장면형(명사로 끊는 짧은 컷과 농담 자막)과 스토리형(전지적 시점으로 40초를 잇는 나레이션) 중 하나를 고르세요.',
    '기승전결이 있는 쇼츠 8편을 제목 5개, 나레이션과 함께 드려요. 복사해서 바로 쓰시면 돼요.',
  ],
  stepper,
  coach: {
    input: '작품 이름만 주세요. 줄거리부터 결말까지 제가 정리해 둘게요.',
    analyzing: '나무위키부터 뒤져서 줄거리 정리하는 중이에요. 1~2분이면 돼요.',
    compose: '줄거리 나왔어요. 명장면형으로 갈지 스토리형으로 갈지만 골라 주세요.',
    export: '8편 기획 끝! 제목이랑 나레이션 복사해서 쓰시면 돼요.',
  },
  procStage: 'analyzing',
  next: 'compose',
  dur: 2600,
  hideTopSteps: true,
})

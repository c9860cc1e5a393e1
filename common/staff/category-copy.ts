/*
 * Holds one set of replacement texts for each production tab, keyed by member id, so the same
 * member can speak differently from tab to tab. An entry lists just the fields that change on that
 * tab, and some entries also carry flags that hide parts of the screen. The sets are plain data
 * and share nothing, apart from the class tab's common tip and flags. A {rep} in a text is an
 * ordinary part of the string and is not filled in here.
 */
import type { CopyOverrides } from './staff-entry.ts'

/** What some members say differently while a production category's tab is open. */

export const movieCopy: CopyOverrides = {
  hotclip: {
    feat: '영드채널 빅데이터 분석실',
    greet: '{rep}, 남들은 못 보는 기록까지 다 꺼내 왔어요 🛡',
    heroLine: '"몇 달 걸릴 기록, 제가 매일 대신 적어 둡니다."',
    sub: [
      '트렌드 스카우터 Dovane이에요. 여기는 영상 기록 창고예요. 영상마다 며칠을 버텼는지, 언제 내려갔는지, 어떤 해시태그를 달았는지 적어 둬요.',
      '영화·드라마 채널은 권리 신고가 들어오면 채널이 통째로 내려가요. 이런 기록을 직접 모으시려면 몇 달이 걸려요.',
      '오래 버틴 소재만 골라서 Zorrow PD한테 맡겨 주세요.',
    ].join('\n'),
    coach: { hub: '오래 버틴 소재부터 고르세요. 빨리 내려간 작품은 따라 만들면 같이 잘려요.' },
    tips: [
      '기록은 회사가 한 번만 모아요. 누가 보든 같은 내용이에요.',
      '맨 위 숫자들은 개수이면서 거르는 탭이에요. 누르면 그 영상만 남아요.',
      '「기록 중인 영상」은 읽는 화면이에요. 영상을 내리게 하는 채널과 작품 달력이 있고, 선이 올라가는 작품이 요즘 소재예요.',
      '「영상 목록」은 같은 영상을 줄로 늘어놓은 화면이에요.',
      '작품 옆 ▲ 위험 표시는 모아 둔 영상 중 몇 개가 내려갔는지예요. 표본이 적으면 표시하지 않아요.',
      '「사라진 영상」에는 내려갔다가 돌아온 영상도 같이 보여요.',
      '「⬇ 표 전체 받기」를 누르면 영상 목록, 해시태그 표, 인물 키워드 표를 파일 하나로 받아요.',
    ],
  },
}

/**
 * Here nolwen takes in broadcast recordings. The sub text is one string with a line break between
 * its two sentences, as in the other joined texts.
 */
export const varietyCopy: CopyOverrides = {
  nolwen: {
    feat: '예능 출처 찾기 · 원본 보관',
    sub: [
      '예능팀 아카이브 담당이에요. 방송 원본을 맡아 두었다가 나중에 장면과 출처를 찾아 드려요.',
      'Pelby PD가 장면을 바로 꺼내 쓰도록 자막과 소리도 미리 분석해 둬요.',
    ].join('\n'),
    tip: '방송 원본 파일만 넣어 주시면 돼요. 무슨 방송인지 모를 때만 오른쪽 칸을 쓰세요.',
  },
  kivra: {
    feat: '담아둔 예능 채널 살피기',
    greet: '예능 채널 상황, 제가 실시간으로 지켜보고 있어요.',
    tip: '예능 채널은 3개 이상 등록하실 때 떡상 신호가 가장 정확해요.',
  },
}

/**
 * Changes the same three fields of kivra as the variety and shopping sets, so a field added to one
 * of them may be wanted in all three.
 */
export const issueCopy: CopyOverrides = {
  kivra: {
    feat: '인물이슈 레퍼런스 채널 기록',
    greet: '인물이슈 레퍼런스 채널, 제가 모아서 지켜볼게요.',
    tip: '잘된 인물이슈 채널을 등록해 두면 어떤 영상이 터지는지 매일 쌓여요.',
  },
}

export const shoppingCopy: CopyOverrides = {
  kivra: {
    feat: '쇼핑 레퍼런스 채널 기록',
    greet: '쇼핑 레퍼런스 채널, 제가 모아서 지켜볼게요.',
    tip: '잘된 쇼핑 채널을 등록해 두면 어떤 영상이 터지는지 매일 쌓여요.',
  },
}

/**
 * Changes the same fields of hotclip as the film set, but for collected long videos. The advice to
 * copy a link into Marlo's link field stands in the sub text, the coach text and the last tip, so
 * a change to that step has to be made in all three.
 */
export const longformCopy: CopyOverrides = {
  hotclip: {
    feat: '해외반응 소재 모아 두기',
    greet: '{rep}, 해외반응 만들 롱폼, 제가 매일 검색해서 모아 뒀어요 🔎',
    heroLine: '"검색은 제가 할게요. 고르기만 하세요."',
    sub: [
      '트렌드 스카우터 Dovane이에요. 해외반응 영상의 소재가 될 롱폼을 모아 두는 자리예요.',
      'Marlo PD가 쓰는 검색어에 일본어·스페인어·러시아어 검색어를 더해 날마다 유튜브를 뒤져요.',
      '마음에 드는 영상은 「🔗 영상 링크 복사」로 복사해서 Marlo PD의 링크 칸에 붙여 넣으세요.',
    ].join('\n'),
    coach: {
      hub: '나라는 위 언어권 칩으로 여러 개 고를 수 있어요. 마음에 들면 링크를 복사해 Marlo PD 링크 칸에 붙여 넣으세요.',
    },
    tips: [
      '목록은 회사 서버가 모아요. 아무리 둘러보셔도 유닛이 들지 않아요.',
      '언어권은 채널이 밝힌 나라로 정하고, 없으면 검색어의 언어로 정해요. 한국·일본·대만·베트남은 제목이 대부분 그 나라 글자일 때만 붙여요.',
      '「새로 모은 순」은 오늘 찾은 영상부터 보여 줘요. 올라온 지 오래된 영상도 오늘 찾았으면 위에 있어요.',
      '마음에 드는 영상은 「🔗 영상 링크 복사」로 복사해서 Marlo PD의 링크 칸에 붙여 넣으세요.',
    ],
  },
}

/**
 * Comes first in the tips of each class member that has lessons.
 */
const lessonTip = '강의를 누르면 창이 열려요. 창 안에서 ← → 로 다음 강의로 넘어갈 수 있어요.'
/**
 * Spread at the head of an entry, so a field written after it in that entry would win. Members
 * that need just the coach panel hidden set that one flag themselves.
 */
const lessonsOnly = { hideCoachPanel: true, hideTopSteps: true, hideCoachSteps: true } as const

/** On the class tab these members teach what they otherwise do. */
export const classCopy: CopyOverrides = {
  hadric: {
    ...lessonsOnly,
    feat: 'API 등록방법',
    greet: '{rep}, 유료 목소리의 열쇠(API 키)는 제가 알려드릴게요.',
    sub: 'API 등록방법 — 열쇠가 뭔지, 어디서 받아 어디에 넣는지 순서대로 알려드려요.',
    tip: '녹음실 각 탭에 발급 바로 가기가 있어요 — 강의 보고 그대로 따라 하면 돼요.',
    tips: [lessonTip, '키를 넣는 곳은 녹음실의 그 회사 탭, 또는 경영지원 탭의 Hadric 화면이에요.'],
  },
  nolwen: {
    ...lessonsOnly,
    feat: '원본 저장하는 방법',
    greet: '{rep}, 원본을 어떻게 맡기는지 알려드릴게요. 📚',
    sub: '원본 저장하는 방법 — 어디에 두고 어떻게 맡기면 되는지, 맡기면 무슨 일이 생기는지 순서대로 알려드려요.',
    tip: '한 번만 배워두면 모든 제작팀이 그 원본을 꺼내 씁니다.',
    tips: [lessonTip, '실제로 맡기는 곳은 영화·드라마 탭의 Nolwen 화면이에요 — 여긴 배우는 자리예요.'],
  },
  ferrin: {
    ...lessonsOnly,
    feat: '비용 · 요금 사용 방법',
    greet: '{rep}, 돈 드는 자리부터 하나씩 알려드릴게요.',
    sub: '비용 · 요금 사용 방법 — 무엇이 공짜이고 어디서 값을 치르는지 순서대로 알려드려요.',
    tip: '무료로 되는 것부터 보세요 — 값을 치러야 하는 자리는 생각보다 적어요.',
    tips: [lessonTip, '실제 비용은 경영지원 탭의 Ferrin 화면에서 보세요 — 여긴 돈이 왜 드는지 배우는 자리예요.'],
  },
  kelden: { hideCoachPanel: true },
  brenlow: { hideCoachPanel: true },
}

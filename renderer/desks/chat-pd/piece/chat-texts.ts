import { incompleteText, notWrittenText } from '../../../longform/making/piece-texts.ts'
import type { ChatPdButton } from '../chat-pd-session.ts'

/** What the chat PD says while a piece is made. */

export const chatPdGreeting =
  '대표님, 외국인 여행 브이로그 링크 하나만 주세요. 영상 보고 대본 쓰고, 목소리 입히고, 캡컷이나 프리미어에서 바로 열리는 초안까지 끝내 드릴게요. 원하시는 게 있으면 말로 얹으셔도 돼요. 「앞으로는 이렇게 해 줘」처럼 말하면 취향 노트에 적어 두고 매 편 지켜요.'

export const styleButton: ChatPdButton = { label: '🎨 스타일 정하기', action: 'style' }
export const notesButton: ChatPdButton = { label: '📒 취향 노트', action: 'memory' }

const styleFirst = '먼저 스타일부터 정해 주세요 — 어떤 목소리로 읽을지, 채널명과 화자 이름을 뭐라고 할지요.'

export const startTexts = {
  noKey: [
    '대본을 쓰려면 클로드 API 키가 필요해요 — 지금 연 「API 키 등록」 칸에 넣어 주세요(경영지원 · Hadric 화면에서 넣어도 같은 키예요).',
    '처음이시면 TLW클래스의 「클로드 API 발급방법」 편을 보고 따라 하시면 돼요.',
    '등록되면 링크를 다시 보내 주세요.',
  ].join(' '),
  noVoice: `${styleFirst} 정해 주시면 바로 시작할게요.`,
  writerBusy: '문제가 생겼어요 — Marlo PD 가 이미 다른 대본을 쓰고 있어요.',
  begun: (editor: string) => {
    const [out, app] = editor === 'premiere' ? ['프리미어 프로젝트로', '프리미어가'] : ['캡컷 초안으로', '캡컷이']
    return `받았어요. 영상 보고 대본 쓰고, 목소리까지 입혀서 ${out} 드릴게요 — 보통 10~15분쯤 걸려요. ${app} 켜져 있으면 지금 꺼 두세요(초안을 넣을 때 닫혀 있어야 해요). 끝나면 부를게요, 다른 일 보고 계셔도 돼요.`
  },
  notWritten: notWrittenText,
  incomplete: incompleteText,
} as const

export const reviseTexts = {
  begun: '알겠어요 — 말씀하신 부분만 다시 쓸게요. 나머지 줄은 안 건드려요.',
  notWritten: (summary: string) => `고치다가 막혔어요 — ${summary}`,
  incomplete: (missing: readonly string[]) => `고친 뒤 빠진 파일이 있어요: ${missing.join(', ')}`,
  /** For the writer. */
  order: (wish: string) =>
    `이미 완성된 대본(나레이션_자막.txt)과 편집 설계(plan.json)가 이 폴더에 있다. 처음부터 다시 쓰지 말고, 기존 대본에서 아래 지시만 반영해 고쳐 써라. 고친 결과로 같은 파일들을 덮어써라.\n\n[대표님 지시]\n${wish}`,
} as const

export const assemblyTexts = {
  noProfile: `${styleFirst} 대본은 이미 써 뒀어요 — 정한 뒤 「↻ 이어서 만들기」를 누르면 그 대본으로 조립만 해요.`,
  progress: (editor: unknown, percent: number, detail: unknown) => {
    const usual = `목소리 입히고 ${editor === 'premiere' ? '프리미어 프로젝트' : '캡컷 초안'} 만드는 중이에요`
    return `제작 ${percent}% — ${typeof detail === 'string' && detail ? detail : usual}`
  },
  premiereDone: '프리미어 프로젝트로 만들어 뒀어요.',
  whatNext:
    '추가 녹음이 필요하면 「추가 녹음 켜줘」 하세요. 제목·설명글·썸네일도 말로 시키면 드려요. 고칠 게 있으면 그것도 말로요.',
  noVoice:
    '목소리를 입히다 막혔어요 — 지금 정해진 목소리를 쓸 수 없는 상태예요. 스타일에서 목소리를 다시 고른 뒤 「↻ 이어서 만들기」를 누르면 쓴 대본으로 이어서 만들게요.',
  nothingToResume: '이어서 만들 대본이 없어요 — 이미 다 만들었거나 새 링크로 넘어갔어요.',
  resumed: '쓴 대본으로 이어서 만들게요 — 대본은 다시 안 써요.',
  folderIncomplete: (missing: string) => `대본 폴더에 빠진 파일이 있어요: ${missing}`,
} as const

export const stoppedText = '중단했어요.'
/** The conversation is gone with the page that showed it. */
export const goesOnText = '화면이 새로 떴어요 — 맡기신 편은 그대로 만들고 있어요.'

/** What a desk's standing figure says in each phase, and the chips that tell how its persona works. */

export type FigurePhase = 'idle' | 'script' | 'match' | 'export' | 'done' | 'error'
/**
 * The default copy points when idle, thinks while writing and on errors, holds the radio while
 * matching, walks during export and cheers when done.
 */
export type FigurePose = 'point' | 'think' | 'radio' | 'walk' | 'cheer'

/**
 * A set that lacks a phase doesn't compile. It carries words only; pose and busy state are found
 * in the default copy.
 */
export type FigureLines = Readonly<Record<FigurePhase, string>>

export interface DeskStyleChips {
  readonly label: string
  readonly chips: readonly string[]
  readonly desc?: string
}

/**
 * The error line of every set below except the chat PD's, which sends the user to the conversation
 * instead. The default copy has its own wording too.
 */
const stuck = '앗, 걸렸네요. 화면의 안내대로 한 번만 더 눌러 주세요.'
/**
 * Shared by the issue and shopping PDs, like the two lines after it, so an edit changes what both
 * say.
 */
const scriptFromCards = '소재 카드 뽑고 대본 쓰는 중이에요 — 카드에 없는 사실은 안 씁니다.'
const voiceAndDraft = '목소리 입히고 캡컷 초안 조립하러 갑니다 🎬'
/**
 * The line break is part of the text.
 */
const emptySlots = '다 됐어요! 빈 칸은 그림을 못 찾은 자리예요 —\n파일을 넣거나 캡컷에서 채워 주세요.'

/** How a figure stands in each phase, with the variety PD's words; the others bring their own. */
export const defaultFigureCopy: Readonly<
  Record<FigurePhase, { readonly pose: FigurePose; readonly busy: boolean; readonly line: string }>
> = {
  idle: { pose: 'point', busy: false, line: '원본 방송이랑 레퍼런스 링크만 주세요. 나머진 제가 할게요!' },
  script: { pose: 'think', busy: true, line: '대본 쓰는 중이에요 — 원본 대사는 한 글자도 안 건드려요.' },
  match: { pose: 'radio', busy: true, line: '원본에서 그 장면을 찾고 있어요, 잠깐만요!' },
  export: { pose: 'walk', busy: true, line: '캡컷 초안 조립하러 갑니다 🎬' },
  done: {
    pose: 'cheer',
    busy: false,
    line: '다 됐어요! 검은 데는 원본을 못 찾은 자리예요 — 캡컷에서 채워 주세요. 화이팅!',
  },
  error: { pose: 'think', busy: false, line: '앗, 걸렸네요. 아래 안내대로 한 번만 더 눌러 주세요.' },
}

export const varietyStyleChips: DeskStyleChips = {
  label: '제작 스타일',
  chips: ['🎙 나레이션', '🎬 원본음성사용'],
  desc: '출연자 목소리는 그대로 살리고, 그 사이사이에 나레이션을 얹는 예능 쇼츠예요.',
}

/**
 * The script and match lines repeat the default copy word for word but are separate strings, so a
 * change there doesn't reach this set. Export and done speak of a guide edit instead of a CapCut
 * draft.
 */
export const remakeDirectorFigureLines: FigureLines = {
  idle: '원본이랑 레퍼런스 링크만 주세요. 나머진 제가 할게요!',
  script: '대본 쓰는 중이에요 — 원본 대사는 한 글자도 안 건드려요.',
  match: '원본에서 그 장면을 찾고 있어요, 잠깐만요!',
  export: '가이드 편집본 조립하러 갑니다 🎬',
  done: '다 됐어요! 검은 데는 원본을 못 찾은 자리예요 — 마무리만 해 주세요.',
  error: stuck,
}

export const remakeDirectorStyleChips: DeskStyleChips = {
  label: '제작 스타일',
  chips: ['📐 터진 구조 그대로', '✂️ 장면 재구성'],
  desc: '잘 터진 쇼츠의 구조를 그대로 따와, 맡기신 영화·드라마 장면으로 다시 짜 드려요.',
}

/** The overseas remake PD works like the remake director and says the same. */
export const overseasRemakeFigureLines = remakeDirectorFigureLines
/**
 * The same object under a second name, not a copy: different chips for one of the two desks need
 * an object of their own.
 */
export const overseasRemakeStyleChips = remakeDirectorStyleChips

export const issuePdFigureLines: FigureLines = {
  idle: '잘된 인물 쇼츠 링크만 주세요. 소재만 뽑아 우리 말로 새로 씁니다!',
  script: scriptFromCards,
  match: '문장마다 맞는 뉴스 장면을 찾고 있어요, 잠깐만요!',
  export: voiceAndDraft,
  done: emptySlots,
  error: stuck,
}

export const issuePdStyleChips: DeskStyleChips = {
  label: '제작 스타일',
  chips: ['🎙 나레이션', '🖼 관련 자료'],
  desc: '나레이션 100%에 뉴스 장면·사진·삽화를 문장마다 깔아 만드는 인물 이슈 쇼츠예요.',
}

/**
 * Differs from the issue PD's set in the idle and match lines only; the other four are the shared
 * strings.
 */
export const shoppingPdFigureLines: FigureLines = {
  idle: '잘된 쇼핑 쇼츠 링크만 주세요. 소재만 뽑아 우리 말로 새로 씁니다!',
  script: scriptFromCards,
  match: '문장마다 맞는 장면을 찾고 있어요, 잠깐만요!',
  export: voiceAndDraft,
  done: emptySlots,
  error: stuck,
}

export const shoppingPdStyleChips: DeskStyleChips = {
  label: '제작 스타일',
  chips: ['🎙 나레이션', '🖼 관련 자료'],
  desc: '나레이션 100%에 장면·사진을 문장마다 깔아, 물건을 정보로 알려 주는 쇼핑 쇼츠예요.',
}

/**
 * The phases are given other meanings here: script is listening to subtitles and sound, match is
 * looking for a scene, and export is putting the film into storage.
 */
export const archivistFigureLines: FigureLines = {
  idle: '맡기신 원본은 장면 단위까지 외워 뒀어요 — PD들이 바로 꺼내 써요.',
  script: '자막이랑 소리를 듣는 중이에요 — 다 외우면 알려드릴게요.',
  match: '어느 장면인지 찾고 있어요, 잠깐만요!',
  export: '정리해서 창고에 넣는 중이에요.',
  done: '방금 맡기신 것까지 다 외웠어요 👍',
  error: stuck,
}

/**
 * Nothing is written or edited at this desk either: script stands for fetching rising videos,
 * match for tracing where they first took off, and export for arranging them in a table.
 */
export const trendScoutFigureLines: FigureLines = {
  idle: '남들 다 아는 건 이미 늦은 거예요 — 아직 안 들어온 것부터 물어올게요.',
  script: '지금 뜨는 영상 물어오는 중이에요, 조금만요!',
  match: '어디서 먼저 터진 건지 훑는 중이에요.',
  export: '표로 정리하는 중이에요 — 받으실 수 있게요.',
  done: '새로 뜬 것까지 다 담아 왔어요 👍',
  error: stuck,
}

export const shortsPdFigureLines: FigureLines = {
  idle: '요즘 릴스 감성 아시죠? 링크만 주면 대본 초안까지 짜서 대령할게요.',
  script: '레퍼런스 자막 뜯고 대본 초안 짜는 중이에요 — 곧 끝나요!',
  match: '대본에 맞는 영상·사진 찾는 중이에요, 잠깐만요!',
  export: '캡컷에 초안 거는 중이에요 🎬',
  done: '다 됐어요! 캡컷에서 마무리만 해 주세요.',
  error: stuck,
}

export const shortsPdStyleChips: DeskStyleChips = {
  label: '제작 스타일',
  chips: ['💬 자막형 쇼츠', '⚡ 3초 훅'],
  desc: '잘 터진 쇼츠의 자막 문법을 뜯어, 첫 3초 훅부터 컷·자막까지 트렌디하게 다시 짜 드려요.',
}

/**
 * Results and errors are both announced as being in the conversation, so the shared error line,
 * which speaks of the screen, isn't used.
 */
export const chatPdFigureLines: FigureLines = {
  idle: '오늘은 어떤 영상 만들어 볼까요? 😊',
  script: '대본 쓰는 중이에요 ✍️ 취향 노트에 적어 두신 것도 챙겨요.',
  match: '영상 받아서 장면부터 살펴보는 중이에요, 잠깐만요!',
  export: '목소리 입히고 편집 초안 조립하러 갑니다 🎬',
  done: '다 됐어요! 결과는 대화창에 올려 뒀어요 — 고칠 곳은 말로 하세요 👍',
  error: '앗, 걸렸네요. 대화창 안내를 봐 주세요.',
}

/** Labels of the progress card's steps, for the script and materials stages and for the make stage. */
const scriptSteps = ['대본 쓰기', '자료조사'] as const
/**
 * A list even for its single step, so it can be spread together with the script steps.
 */
const makeSteps = ['제작'] as const
/**
 * These names for each desk lead to the same two arrays; changing a label above changes it for the
 * shorts, issue and shopping PDs alike.
 */
export const shortsPdScriptSteps = scriptSteps
export const shortsPdMakeSteps = makeSteps
export const issuePdScriptSteps = scriptSteps
export const issuePdMakeSteps = makeSteps
/**
 * One flat list of three labels, in working order: script, research, make. The other two PDs have
 * the stages as separate lists.
 */
export const shoppingPdSteps = [...scriptSteps, ...makeSteps] as const

/** Desks whose screens show the résumé button themselves. */
export const residentResumeDesks: readonly string[] = ['hotclip', 'nolwen', 'kivra']

/**
 * What an episode can be built around. The tables' order and the weights decide which card a seed draws, so rows are only
 * ever reworded, never moved.
 */

export interface ContrastCountry {
  /**
   * Also the key by which the second draw leaves out the main country, so it must be unique within
   * a table.
   */
  readonly name: string
  /** Everyday nuisances that travellers meet there. */
  readonly hints: string
}

/**
 * Weights count only in relation to each other: they sum to 43, so 중국 comes first in about 14 of
 * 100 cards. The classic card ignores them and takes the first two rows.
 */
export const contrastCountries: readonly (readonly [row: ContrastCountry, weight: number])[] = [
  [{ name: '중국', hints: '결제 앱 없이는 안 되는 불편, 긴 줄서기, 화장실 사정, 막힌 지도·검색' }, 6],
  [{ name: '일본', hints: '현금만 받는 가게, 비싼 교통비, 느린 행정, 일찍 끊기는 막차' }, 5],
  [{ name: '미국', hints: '팁과 세금이 붙는 가격, 밤거리 걱정, 부족한 대중교통, 비싼 병원비' }, 4],
  [{ name: '영국', hints: '비싼 외식비, 잦은 열차 지연, 일찍 닫는 가게, 휴대폰 날치기' }, 3],
  [{ name: '프랑스', hints: '소매치기, 파업으로 멈추는 지하철, 돈 내는 화장실, 불친절한 응대' }, 3],
  [{ name: '독일', hints: '일요일에 닫는 가게, 늦는 기차, 카드 안 받는 식당, 느린 인터넷' }, 2],
  [{ name: '이탈리아', hints: '자릿세, 관광지 소매치기, 늦는 버스, 돈 내는 화장실' }, 2],
  [{ name: '태국', hints: '택시 바가지, 끝없는 교통 체증, 마실 수 없는 수돗물, 무더운 정류장' }, 3],
  [{ name: '베트남', hints: '오토바이로 막힌 길, 흥정해야 하는 가격, 건너기 무서운 도로, 마실 수 없는 수돗물' }, 3],
  [{ name: '필리핀', hints: '잦은 정전, 심한 교통 체증, 밤길 걱정, 느린 인터넷' }, 2],
  [{ name: '인도', hints: '혼잡한 기차, 물갈이 걱정, 끈질긴 호객, 공중화장실 부족' }, 3],
  [{ name: '인도네시아', hints: '하루를 잡아먹는 교통 체증, 외국인 가격, 마실 수 없는 수돗물' }, 2],
  [{ name: '두바이', hints: '걸어 다닐 수 없는 더위, 비싼 물가, 차 없이는 힘든 이동' }, 1],
  [{ name: '호주', hints: '비싼 외식비, 일찍 닫는 가게, 먼 거리와 뜸한 버스' }, 2],
  [{ name: '브라질', hints: '밤거리 위험, 휴대폰 강도, 늦는 버스' }, 1],
  [{ name: '멕시코', hints: '택시 걱정, 마실 수 없는 수돗물, 밤길 위험' }, 1],
]

export interface CatharsisAxis {
  readonly name: string
  /**
   * A full sentence with its own full stop, since the card's text goes straight on after it.
   */
  readonly how: string
}

/**
 * Every row has the same chance. The row is the random number times the table's length, rounded
 * down, so even a row added at the end shifts draws: 0.9 gives row 5 of six, but row 6 of seven.
 */
export const catharsisAxes: readonly CatharsisAxis[] = [
  { name: '돈', how: '값이 정직하고 싸다 — 영수증·가격·환산 수치로 못 박는다.' },
  { name: '시간', how: '기다린 시간, 배달과 환승에 걸린 시간을 분 단위로 대며 빠르고 정확함을 증명한다.' },
  { name: '체면', how: '손님을 사람으로 대하는 친절과 존중을 직원과 시민의 한마디로 보여 준다.' },
  { name: '건강', how: '물·화장실·위생을 걱정하지 않아도 되는 몸의 안도감을 장면으로 느끼게 한다.' },
  { name: '안심', how: '밤거리, 돌아온 물건, 혼자 걷는 여성의 모습으로 두려움이 사라지는 순간을 잡는다.' },
  { name: '정', how: '먼저 내어 주는 어르신·가게 주인·행인의 손길로 처음 보는 사이의 온기를 보여 준다.' },
]

/**
 * Rows have no full stop of their own, because they are set inside a sentence of the card and in
 * brackets in the plan hint.
 */
export const climaxOrders: readonly string[] = [
  '편리 → 돈 → 위생 → 안전 → 정 → 정체성',
  '돈 → 편리 → 안전 → 위생 → 정 → 정체성',
  '정 → 편리 → 돈 → 위생 → 안전 → 정체성 (정으로 열고 정체성으로 닫는다)',
  '위생 → 안전 → 편리 → 돈 → 정 → 정체성 (몸의 안도감에서 시작한다)',
]

/**
 * Each row is a complete sentence, as the card's text adds no punctuation before it goes on.
 */
export const openingForms: readonly string[] = [
  '떡밥 질문형 — 가장 뭉클한 장면이 무엇인지 감춘 채 질문으로 던진다.',
  '숫자 훅형 — 이번 편의 핵심 숫자를 먼저 대고, 그 숫자가 왜 놀라운지 이어 말한다.',
  '반전 예고형 — 주인공이 처음 겪은 곤란을 말하고, 그것이 뒤집혔다고 귀띔한다.',
  '육성 인용형 — 주인공이 터뜨린 감탄을 옮기고 바로 그 육성을 붙인다.',
]

/**
 * A drawn card takes two different rows, the classic card the first two. The card's text forbids
 * the writer all other devices, so each must work without the rest.
 */
export const episodeDevices: readonly string[] = [
  '어르신 떡밥: 도입부에 어르신 이야기를 살짝 심고 뒤에서 회수한다.',
  '해외 댓글 코너: 자료에 진짜 댓글이 있을 때만 짧은 코너로 소개한다.',
  '물가 퀴즈: 가격을 한 번 물어보고 한 박자 뒤에 답을 준다.',
  '수치 카드: 이 나라의 강점을 증명하는 실제 수치를 세 개 제시한다.',
  '되감기: 결말 직전에 가장 뭉클한 육성을 한 번 더 들려준다(같은 클립을 다시 쓴다).',
  '시청자 사연 초대: 중간 구독 권유를 시청자의 경험담을 청하는 말로 바꾼다.',
]

/**
 * The chosen row is the whole instruction for the ending; nothing but a label stands before it.
 */
export const endingForms: readonly string[] = [
  '세대 헌사 회수형: 대비를 한 문장에 쌓고, 첫머리의 자부심 선언을 새 문장으로 되부른다.',
  '배웅 편지형: 주인공에게 보내는 짧은 편지처럼 조용히 닫는다.',
  '되감기 여운형: 뭉클했던 한 장면을 떠올리고 한두 줄의 여운을 남긴다.',
  '초대형: 주인공이 다음에 어디로 가면 좋을지 시청자에게 묻는다.',
]

/**
 * Spoken lines, not instructions: the card quotes one and demands it unchanged as the end of the
 * script. Any rewording therefore reaches the audience as it stands.
 */
export const closingLines: readonly string[] = [
  '시청자 여러분, 늘 건강하시고 행복하세요.',
  '여러분의 하루에도 기분 좋은 일이 가득하길 바랍니다.',
  '이 이야기가 좋으셨다면 소중한 분께도 전해 주세요.',
  '다음에도 가슴 따뜻한 이야기로 찾아뵙겠습니다.',
  '끝까지 함께해 주셔서 진심으로 고맙습니다.',
  '늘 건강하시고 웃을 일 많으시길 바랍니다.',
  '오늘 밤도 편안하게 주무시길 바랍니다.',
  '곁에 있는 분께 따뜻한 말 한마디 건네 보세요.',
  '여러분이 계셔서 이 이야기도 빛이 납니다.',
  '우리는 곧 새로운 이야기로 다시 만나요.',
]

/** Phrases that earlier episodes wore out. */
export const wornPhrases: readonly string[] = [
  '"역시 한국"(되풀이하는 마무리 후렴으로)',
  '"상상도 못 했던 일이 벌어졌습니다"(첫 훅 문장으로)',
  '"눈물이 멈추지 않았습니다"',
  '"전 세계가 놀랐습니다"',
  '"우리에게는 당연하지만 그들에게는 기적이었습니다"',
  '"여기가 정말 천국인가요"',
  '"한국인만 모르는 한국의 힘"',
  '"말문이 막히고 말았습니다"(감탄 장면마다)',
  '"그 순간 모든 것이 바뀌었습니다"',
  '"가슴이 벅차오릅니다"(장을 닫는 말로)',
]

/** What differs between the countries that a script can be about; openings, devices and endings serve them all. */
export interface RepertoireTables {
  /**
   * Needs at least two differently named countries with weight, or the second draw finds nothing
   * and throws.
   */
  readonly countries: readonly (readonly [row: ContrastCountry, weight: number])[]
  /**
   * Must not be empty, and neither must orders or closings: picking from an empty table throws.
   */
  readonly axes: readonly CatharsisAxis[]
  readonly orders: readonly string[]
  readonly closings: readonly string[]
  /**
   * Up to four are drawn. A shorter list is used up, and an empty one just leaves the ban out of
   * the text.
   */
  readonly phrases: readonly string[]
}

/**
 * The default of drawCard. The classic card reads the same lists directly, so exchanging a list
 * here alone wouldn't change it.
 */
export const koreaTables: RepertoireTables = {
  countries: contrastCountries,
  axes: catharsisAxes,
  orders: climaxOrders,
  closings: closingLines,
  phrases: wornPhrases,
}

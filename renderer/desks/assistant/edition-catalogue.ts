/*
 * Holds the texts, example prompts and colours with which each edition presents itself, and the
 * prompts for a conversation without one. The catalogue is a record over AssistantEdition, so the
 * type checker asks for an entry as soon as an edition is added there.
 */
import type { AssistantEdition } from '../../../common/assistant/editions.ts'

/** How a country's edition introduces itself. */
export interface Edition {
  readonly code: string
  readonly name: string
  /** The edition, and the language of its scripts. */
  readonly edition: string
  readonly line: string
  readonly examples: readonly string[]
  /**
   * CSS colours. Both hex and rgba notation occur, so code that uses them can't count on one form.
   */
  readonly badge: { readonly text: string; readonly tint: string; readonly border: string }
}

/**
 * For '한국' the second prompt becomes "요즘 뜨는 외국인 한국 브이로그 다섯 개 찾아 줘". The first one ends in a colon
 * and a space, open for the user to go on writing; trimming it would join the two.
 */
const examplesFor = (country: string) => [
  '이 영상으로 만들어 줘: ',
  `요즘 뜨는 외국인 ${country} 브이로그 다섯 개 찾아 줘`,
  '쇼츠도 하나 같이 만들어 줘',
]

export const editionCatalog: Readonly<Record<AssistantEdition, Edition>> = {
  korea: {
    code: 'KR',
    name: '한국 해외반응',
    edition: '한국판 · 한국어',
    line: '외국인이 한국에 와서 「와, 한국 최고」 하는 순간을 한국 시청자에게 — 해외반응 그대로 만들어 드려요.',
    examples: examplesFor('한국'),
    badge: { text: '#A9C1FF', tint: 'rgba(91,140,255,.14)', border: '#324677' },
  },
  vietnam: {
    code: 'VN',
    name: '베트남 해외반응',
    edition: '베트남판 · 베트남어',
    line: '외국인이 베트남에 와서 「와, 베트남 최고」 하는 순간을 베트남 시청자에게 — 대본은 베트남어, 줄마다 한국어 뜻을 붙여요.',
    examples: examplesFor('베트남'),
    badge: { text: '#FF9C80', tint: 'rgba(255,138,107,.12)', border: 'rgba(255,138,107,.42)' },
  },
  taiwan: {
    code: 'TW',
    name: '대만 해외반응',
    edition: '대만판 · 번체 중국어',
    line: '외국인이 대만에 와서 「와, 대만 최고」 하는 순간을 대만 시청자에게 — 대본은 대만식 중국어(번체), 줄마다 한국어 뜻을 붙여요.',
    examples: examplesFor('대만'),
    badge: { text: '#5FDCC4', tint: 'rgba(79,209,184,.12)', border: 'rgba(79,209,184,.42)' },
  },
  japan: {
    code: 'JP',
    name: '일본 해외반응',
    edition: '일본판 · 일본어',
    line: '외국인이 일본에 와서 「와, 일본 최고」 하는 순간을 일본 시청자에게 — 대본은 일본어, 줄마다 한국어 뜻을 붙여요.',
    examples: examplesFor('일본'),
    badge: { text: '#FFA8B8', tint: 'rgba(255,107,134,.12)', border: 'rgba(255,107,134,.42)' },
  },
}

/** For a conversation that belongs to no edition. */
export const defaultExamplePrompts: readonly string[] = [
  '조회수 잘 나오는 예능 쇼츠 대본 하나 써 줘. 주제는 내가 정할게: ',
  '이 영상 기획을 3가지 버전으로 나눠 줘: ',
  '쇼츠 제목 10개 뽑아 줘. 내용은 ',
]

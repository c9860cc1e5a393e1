/** The words of a voice's label, such as "KO-F1 — 차분한 젊은 여성". */
export interface ParsedVoiceLabel {
  readonly raw: string
  readonly code: string
  /** What is left of the description without age and gender. */
  readonly tone: string
  readonly age: string | null
  readonly gender: '남성' | '여성' | '기타'
  /** The name that lists show. */
  readonly title: string
}

export const voiceLabelSeparator = ' — '

const voiceAgeWords = ['젊은', '중년']

export function parseVoiceLabel(label: string | null): ParsedVoiceLabel {
  const raw = (label ?? '').trim()
  const [head = '', ...others] = raw.split(voiceLabelSeparator)
  if (others.length === 0) return { raw, code: '', tone: '', age: null, gender: '기타', title: raw }
  const code = head.trim()
  const description = others.join(voiceLabelSeparator)
  const gender = (['여성', '남성'] as const).find((word) => description.includes(word)) ?? '기타'
  const age = voiceAgeWords.find((word) => description.includes(word)) ?? null
  const tone = description
    .replace(/여성|남성|젊은|중년/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return { raw, code, tone, age, gender, title: tone ? joined(tone, age, gender) : code || raw }
}

/** What a list shows beside the title. */
export function voiceDescriptor({ code, title, age, gender }: ParsedVoiceLabel): string {
  if (!code) return ''
  return code === title ? joined(age, gender) : code
}

const joined = (...words: readonly (string | null)[]) => words.filter((word) => word && word !== '기타').join(' ')

/** Whose language a video speaks, guessed from the letters of its title. */

export const languageGroups = [
  { key: 'ko', label: '🇰🇷 한국' },
  { key: 'ja', label: '🇯🇵 일본' },
  { key: 'en', label: '🇺🇸 영어권' },
  { key: 'zh', label: '🇨🇳 중국' },
  { key: 'ru', label: '🇷🇺 러시아' },
  { key: 'etc', label: '🌐 기타' },
] as const

export type LanguageGroup = (typeof languageGroups)[number]['key']

/** Kana are looked for before ideographs, which Japanese titles hold too. */
const lettersInOrder: readonly (readonly [LanguageGroup, RegExp])[] = [
  ['ko', /[\uac00-\ud7a3\u3131-\u3163]/],
  ['ja', /[\u3040-\u30ff]/],
  ['ru', /[\u0400-\u04ff]/],
  ['zh', /[\u4e00-\u9fff]/],
  ['en', /[a-z]/i],
]

/** Groups whose words can be told by a script of their own. */
export const scriptPatterns: Readonly<Partial<Record<string, RegExp>>> = {
  ko: /[\uac00-\ud7a3]/,
  ja: /[\u3040-\u30ff]/,
  zh: /[\u4e00-\u9fff]/,
  ru: /[\u0400-\u04ff]/,
}

export function languageGroupOf(title: string, channelTitle: string): LanguageGroup {
  const groupOf = (text: string) => lettersInOrder.find(([, letters]) => letters.test(text))?.[0]
  return groupOf(title) ?? groupOf(channelTitle) ?? 'etc'
}

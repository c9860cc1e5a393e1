/** The languages that a channel can be filed under, in the order in which lists show them. */
export const channelCountryChips = [
  { country: '한국어', label: '🇰🇷 한국어' },
  { country: '일본어', label: '🇯🇵 일본어' },
  { country: '영어', label: '🇺🇸 영어' },
  { country: '중국어', label: '🇨🇳 중국어' },
  { country: '스페인어', label: '🇪🇸 스페인어' },
  { country: '포르투갈어', label: '🇧🇷 포르투갈어' },
  { country: '러시아어', label: '🇷🇺 러시아어' },
  { country: '인도', label: '🇮🇳 인도' },
  { country: '동남아', label: '🌏 동남아' },
  { country: '유럽', label: '🇪🇺 유럽' },
] as const

export const countryPlace = (country: string): number =>
  channelCountryChips.findIndex((chip) => chip.country === country)

export const countryChipLabel = (country: string): string =>
  channelCountryChips.find((chip) => chip.country === country)?.label ?? `🌐 ${country}`

/** Where a channel's viewers are, as the user can set it; also the order in which channels are grouped by it. */
const countryLabels: ReadonlyMap<string, string> = new Map([
  ['한국어', '🇰🇷 한국어'],
  ['일본어', '🇯🇵 일본어'],
  ['영어', '🇺🇸 영어'],
  ['중국어', '🇨🇳 중국어'],
  ['스페인어', '🇪🇸 스페인어'],
  ['포르투갈어', '🇧🇷 포르투갈어'],
  ['러시아어', '🇷🇺 러시아어'],
  ['인도', '🇮🇳 인도'],
  ['동남아', '🌏 동남아'],
  ['유럽', '🇪🇺 유럽'],
])

export const channelCountries: readonly string[] = [...countryLabels.keys()]

export const countryChipLabel = (country: string): string => countryLabels.get(country) ?? `🌐 ${country}`

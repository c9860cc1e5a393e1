/** Colours of the department tabs; each run of tabs has one. */
const tabGroupColors: Readonly<Record<string, string>> = {
  support: '#2DD4BF',
  production: '#9B7CFF',
  freelance: '#FF9F43',
  studio: '#F0C674',
  education: '#60A5FA',
}

export function tabGroupColor(key: string): string {
  return tabGroupColors[key] ?? '#5F6069'
}

/** The colour as text on dark ground. */
export function tintOf(color: string): string {
  return `color-mix(in srgb, ${color} 62%, white)`
}

/** The recording studio keeps its colour when it is open. */
export const studioTabColor = tabGroupColor('studio')
export const studioTabTint = tintOf(studioTabColor)

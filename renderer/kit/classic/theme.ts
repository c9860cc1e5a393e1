import { createContext } from 'react'

/** Colours of the light screens. The dark team workspace has tokens of its own. */
export interface ThemeTokens {
  /** Page background. */
  readonly bg: string
  /** Cards, inputs and bars. */
  readonly surface: string
  readonly surfaceSoft: string
  readonly border: string
  /** Input borders, steps still to come, a switch that is off. */
  readonly borderStrong: string
  readonly text: string
  readonly textSoft: string
  /** Hints and placeholders. */
  readonly muted: string
  readonly accent: string
  readonly accentSoft: string
  readonly accentText: string
  readonly ok: string
  readonly okSoft: string
  readonly warn: string
  readonly warnSoft: string
  readonly err: string
  readonly errSoft: string
  /** The classic wizard's modes: reference cuts (two colours of one gradient), automatic curation, remake. */
  readonly refColor: string
  readonly fillColor: string
  readonly curateColor: string
  readonly remixColor: string
}

export const lightTheme: ThemeTokens = {
  bg: '#faf8f3',
  surface: '#ffffff',
  surfaceSoft: '#f5f1e8',
  border: '#e8e2d4',
  borderStrong: '#d6cdb8',
  text: '#1f1b16',
  textSoft: '#5b5447',
  muted: '#8a8170',
  accent: '#c96442',
  accentSoft: '#f0d9cf',
  accentText: '#8a3a20',
  ok: '#3f7d4a',
  okSoft: '#dcebd9',
  warn: '#a8741a',
  warnSoft: '#f3e6c8',
  err: '#a8392c',
  errSoft: '#f3d8d2',
  refColor: '#7a5cc4',
  fillColor: '#c96442',
  curateColor: '#3f7d4a',
  remixColor: '#1d6fa4',
}

export const greenTheme: ThemeTokens = {
  ...lightTheme,
  bg: '#f6f8f7',
  surfaceSoft: '#eef7f3',
  border: '#dfe7e2',
  borderStrong: '#c9ddd4',
  text: '#24312b',
  textSoft: '#3c5a50',
  muted: '#7f9088',
  accent: '#2a9d8f',
  accentSoft: '#d8faf3',
  accentText: '#1f5a4e',
  refColor: '#2a9d8f',
  fillColor: '#2a9d8f',
  remixColor: '#2a9d8f',
}

export const darkTheme: ThemeTokens = {
  bg: '#0B0B0E',
  surface: '#16171C',
  surfaceSoft: '#22242B',
  border: '#2A2C33',
  borderStrong: '#383A42',
  text: '#F2F2F5',
  textSoft: '#A6A7AE',
  muted: '#74757D',
  accent: '#3AA88F',
  accentSoft: 'rgb(58 168 143 / 16%)',
  accentText: '#5FD0C2',
  ok: '#3DE07A',
  okSoft: 'rgb(61 224 122 / 14%)',
  warn: '#F2B24B',
  warnSoft: 'rgb(242 178 75 / 14%)',
  err: '#FF8A80',
  errSoft: 'rgb(255 138 128 / 14%)',
  refColor: '#9B7CFF',
  fillColor: '#FF9DBE',
  curateColor: '#3DE07A',
  remixColor: '#6FB0FF',
}

/** Font stacks for places that take no style sheet, such as a canvas. The same as in `page.css`. */
export const themeFonts = {
  sans: '"Pretendard Variable", Pretendard, system-ui, -apple-system, "Segoe UI", "Noto Sans KR", "Page Emoji", sans-serif',
  serif: '"Gowun Batang", "Noto Serif KR", "Page Emoji", serif',
  mono: '"JetBrains Mono", ui-monospace, Menlo, Consolas, "Pretendard Variable", "Page Emoji", monospace',
} as const

export const ThemeContext = createContext<ThemeTokens>(lightTheme)

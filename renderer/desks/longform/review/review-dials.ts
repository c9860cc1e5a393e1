import type { ReviewRenderStyle } from './render-style.ts'

/** The sliders of the review's style: how a stored number shows, and what a recommended one is called. */

type NumberField = {
  [Name in keyof ReviewRenderStyle]: ReviewRenderStyle[Name] extends number ? Name : never
}[keyof ReviewRenderStyle]

export interface ReviewDial {
  readonly field: NumberField
  readonly label: string
  readonly min: number
  readonly max: number
  readonly unit: string
  /** What one step of the slider is worth in the stored number. */
  readonly step: number
  /** Name of the recommended value, which is the usual one. */
  readonly mark?: string
}

const share = { unit: '%', step: 0.01 } as const

export const reviewDials = {
  picture: [
    { ...share, field: 'naZoom', label: '확대', min: 100, max: 200, mark: '적정 124%' },
    // Up is less.
    {
      field: 'naOffsetY',
      label: '위로',
      min: 0,
      max: 40,
      unit: '%',
      step: -0.01,
      mark: '적정 19%',
    },
  ],
  sound: [
    { ...share, field: 'sceneVolume', label: '원음', min: 0, max: 150, mark: '적정 75%' },
    { ...share, field: 'ttsVolume', label: '나레이션', min: 0, max: 200, mark: '적정 120%' },
  ],
  subtitles: [
    {
      field: 'subPieceMax',
      label: '한 줄 글자',
      min: 10,
      max: 40,
      unit: '자',
      step: 1,
      mark: '적정 24자',
    },
    { ...share, field: 'subLineWidth', label: '줄 폭', min: 40, max: 100, mark: '적정 96%' },
    { field: 'subBorder', label: '테두리', min: 0, max: 60, unit: '', step: 1, mark: '적정 28' },
  ],
  bar: [
    { ...share, field: 'subBgWidth', label: '바 폭', min: 0, max: 100, mark: '적정 39%' },
    { ...share, field: 'subBgAlpha', label: '바 진하기', min: 0, max: 100 },
  ],
  logo: [
    { field: 'logoSize', label: '크기', min: 2, max: 20, unit: '%', step: 1 },
    { field: 'logoBottom', label: '아래서', min: 0, max: 40, unit: '%', step: 1 },
  ],
} as const satisfies Readonly<Record<string, readonly ReviewDial[]>>

/** Where the slider stands. Dividing leaves crumbs behind, which would put it beside its whole steps. */
export const dialValue = ({ field, step }: ReviewDial, style: ReviewRenderStyle) =>
  Math.round((style[field] / step) * 100) / 100

export const dialChange = ({ field, step }: ReviewDial, value: number): Partial<ReviewRenderStyle> => ({
  [field]: step === 1 ? value : Math.round(value * step * 100) / 100,
})

import { canvasHeight, canvasWidth, type Point } from './scene.ts'

/** Red rings that draw the eye. They are drawn once as a picture, and are stickers from then on. */

export const ringColors = [
  { name: '빨강', color: '#FF2D2D' },
  { name: '노랑', color: '#FFD400' },
  { name: '흰색', color: '#FFFFFF' },
  { name: '검정', color: '#111111' },
] as const

export const ringStrokes = {
  thin: { label: '얇게', width: 0.045 },
  normal: { label: '보통', width: 0.075 },
  thick: { label: '굵게', width: 0.115 },
} as const

export type RingStroke = keyof typeof ringStrokes

export interface RingStyle {
  /** "#RRGGBB" */
  readonly color: string
  readonly stroke: RingStroke
}

export const isRingStroke = (value: unknown): value is RingStroke =>
  typeof value === 'string' && Object.hasOwn(ringStrokes, value)

export const defaultRingStyle: RingStyle = { color: '#FF2D2D', stroke: 'normal' }
export const newRingWidth = 0.22
export const newRingPlace: Point = {
  x: (1 - newRingWidth) / 2,
  y: (1 - (newRingWidth * canvasWidth) / canvasHeight) / 2,
}

export function ringGeometry({ stroke }: RingStyle, size: number) {
  const width = Math.round(size * ringStrokes[stroke].width)
  const halo = Math.max(1.5, size * 0.004)
  const inset = Math.ceil(size * 0.02)
  return { stroke: width, halo, inset, centre: size / 2, radius: size / 2 - inset - width / 2 - halo }
}

const newCanvas = (): HTMLCanvasElement => document.createElement('canvas')

/** The ring as a data URL; empty when nothing can be drawn. */
export function renderRingPng(style: RingStyle, size = 1024, makeCanvas = newCanvas): string {
  const canvas = makeCanvas()
  canvas.width = size
  canvas.height = size
  const context = canvas.getContext('2d')
  if (!context) return ''
  const { stroke, halo, centre, radius } = ringGeometry(style, size)
  context.lineCap = 'round'
  // A dark halo keeps the ring visible on any scene.
  for (const [color, width] of [
    ['rgba(0,0,0,0.38)', stroke + 2 * halo],
    [style.color, stroke],
  ] as const) {
    context.strokeStyle = color
    context.lineWidth = width
    context.beginPath()
    context.arc(centre, centre, radius, 0, 2 * Math.PI)
    context.stroke()
  }
  return canvas.toDataURL('image/png')
}

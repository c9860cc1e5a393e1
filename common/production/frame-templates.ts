import { isRecord, type JsonRecord, recordOf } from '../json-fields.ts'
import { numberOrNull } from '../json-shape.ts'

/** A look for remade shorts: pictures over the frame, and where its texts and its logo go. */
export interface FrameTemplate {
  readonly id: string
  readonly name: string
  /** Pictures whose transparent parts let the film show through. */
  readonly skins: readonly string[]
  readonly layout: TemplateLayout
}

/** Everything in pixels of the preview stage. */
export interface TemplateLayout {
  readonly top: TextSlot
  readonly sub: TextSlot
  readonly channel: TextSlot
  readonly logo: { readonly x: number; readonly y: number; readonly w: number; readonly h: number }
}

export interface TextSlot {
  /** The text's centre. */
  readonly cx: number
  readonly cy: number
  readonly fontSize: number
  readonly color: string
  readonly opacity?: number
  readonly outline?: boolean
  readonly outlineColor?: string
  readonly outlineWidth?: number
}

export const frameStage = { width: 360, height: 640 } as const

/** From the stage to the 1080 pixels of a finished frame. */
export const frameExportScale = 1080 / frameStage.width

const slot = (cx: number, cy: number, fontSize: number, color: string): TextSlot => ({ cx, cy, fontSize, color })
const outlined = (text: TextSlot, outlineWidth: number): TextSlot => ({
  ...text,
  outline: true,
  outlineColor: '#000000',
  outlineWidth,
})

/** What a remake is decorated with unless somebody chooses otherwise. */
export const windowFrameTemplate: FrameTemplate = {
  id: 'builtin-window',
  name: '창문형',
  skins: ['1/white.png'],
  layout: {
    top: slot(180, 74, 22, '#2b2b2b'),
    sub: slot(180, 544, 22, '#2b2b2b'),
    channel: slot(180, 605, 13, '#888888'),
    logo: { x: 26, y: 26, w: 50, h: 50 },
  },
}

/** Their skins are files under `resources/frame-skins`. */
export const builtinFrameTemplates: readonly FrameTemplate[] = [
  windowFrameTemplate,
  {
    id: 'builtin-band',
    name: '밴드형',
    skins: ['2/white.png'],
    layout: {
      top: slot(180, 49, 20, '#222222'),
      sub: slot(180, 567, 22, '#222222'),
      channel: slot(180, 612, 13, '#777777'),
      logo: { x: 286, y: 24, w: 48, h: 48 },
    },
  },
  {
    id: 'builtin-border',
    name: '테두리형',
    skins: ['3/white.png'],
    layout: {
      top: outlined(slot(180, 73, 22, '#ffffff'), 1.5),
      sub: outlined(slot(180, 530, 24, '#ffe14d'), 1.5),
      channel: outlined(slot(109, 613, 13, '#ffffff'), 1),
      logo: { x: 26, y: 30, w: 50, h: 50 },
    },
  },
  {
    id: 'builtin-solid',
    name: '솔리드형',
    skins: ['4/white.png'],
    layout: {
      top: slot(180, 79, 24, '#143a5e'),
      sub: slot(180, 508, 26, '#143a5e'),
      channel: slot(180, 613, 14, '#3a6ea5'),
      logo: { x: 26, y: 560, w: 58, h: 58 },
    },
  },
]

/** Where things go that a template or an arrangement leaves out. */
export const usualTemplateLayout: TemplateLayout = {
  top: slot(180, 98, 20, '#ffffff'),
  sub: slot(180, 522, 22, '#ffe14d'),
  channel: slot(164, 46, 16, '#ffffff'),
  logo: { x: 16, y: 16, w: 60, h: 60 },
}

/** The layout of a stored template, as this or an earlier version wrote it. */
export function readTemplateLayout(value: unknown): TemplateLayout {
  const { top, sub, channel, logo } = recordOf(value)
  const usual = usualTemplateLayout
  const place = recordOf(logo)
  const side = (name: keyof TemplateLayout['logo']) => numberOrNull(place[name]) ?? usual.logo[name]
  return {
    top: readSlot(top, usual.top),
    sub: readSlot(sub, usual.sub),
    channel: readSlot(channel, usual.channel),
    logo: { x: side('x'), y: side('y'), w: side('w'), h: side('h') },
  }
}

function readSlot(value: unknown, usual: TextSlot): TextSlot {
  if (!isRecord(value)) return usual
  const { fontSize, color, opacity, outline, outlineColor, outlineWidth } = value
  const width = numberOrNull(outlineWidth)
  const seen = numberOrNull(opacity)
  return {
    cx: centreOf(value, 'cx', 'x', 'w') ?? 180,
    cy: centreOf(value, 'cy', 'y', 'h') ?? 100,
    fontSize: numberOrNull(fontSize) ?? usual.fontSize,
    color: hexOrNull(color) ?? usual.color,
    ...(seen !== null && { opacity: seen }),
    ...(typeof outline === 'boolean' && { outline }),
    ...(hexOrNull(outlineColor) && { outlineColor: String(outlineColor) }),
    ...(width !== null && { outlineWidth: width }),
  }
}

const hexOrNull = (value: unknown) => (typeof value === 'string' && /^#[\da-f]{6}$/i.test(value) ? value : null)

/** Some templates give a text's box in place of its centre. */
function centreOf(slot: JsonRecord, centre: string, start: string, size: string): number | null {
  const [given, from, extent] = [slot[centre], slot[start], slot[size]].map(numberOrNull)
  return given ?? (from != null && extent != null ? from + extent / 2 : null)
}

import {
  type FrameTemplate,
  frameExportScale,
  frameStage,
  type TextSlot,
  windowFrameTemplate,
} from '../../../common/production/frame-templates.ts'
import type { FrameElement, FrameLayout } from '../../../common/production/remake-export.ts'
import { frameSkinUrl, imageUrlToDataUrl } from './frame-skins.ts'

export interface FrameTexts {
  readonly top: string
  readonly sub: string
  readonly channel: string
}

/** Size of the box in which a text wraps. Its centre is the text's own. */
const textBox = { w: 316, h: 72 }
const usualOutlineWidth = 1.5

/** The texts where a template wants them. */
export function elementsFromTemplate({ layout }: FrameTemplate, texts: FrameTexts): readonly FrameElement[] {
  return [
    textElement('top', layout.top, texts),
    textElement('sub', layout.sub, texts),
    { id: 'logo', kind: 'logo', text: '', ...layout.logo, rotate: 0 },
    textElement('channel', layout.channel, texts),
  ]
}

function textElement(id: keyof FrameTexts, slot: TextSlot, texts: FrameTexts): FrameElement {
  const { opacity, outline, outlineColor, outlineWidth = outline ? usualOutlineWidth : undefined } = slot
  return {
    id,
    kind: 'text',
    text: texts[id],
    x: slot.cx - textBox.w / 2,
    y: slot.cy - textBox.h / 2,
    ...textBox,
    rotate: 0,
    color: slot.color,
    font_size: Math.round(slot.fontSize * frameExportScale),
    ...(opacity !== undefined && { opacity }),
    ...(outline !== undefined && { outline }),
    ...(outlineColor && { outline_color: outlineColor }),
    ...(outlineWidth !== undefined && { outline_width: outlineWidth * frameExportScale }),
  }
}

/** What a remake wears when nobody decorates it: the window frame with the reference's texts. */
export async function renderSkinPreview(topText: string, subtitle: string): Promise<FrameLayout> {
  const [skin = ''] = windowFrameTemplate.skins
  // The texts stand where they should without the frame too.
  const picture = await imageUrlToDataUrl(frameSkinUrl(skin)).catch(() => null)
  return {
    stage_w: frameStage.width,
    stage_h: frameStage.height,
    ...(picture && { skin: picture }),
    elements: elementsFromTemplate(windowFrameTemplate, { top: topText, sub: subtitle, channel: '@채널이름' }),
  }
}

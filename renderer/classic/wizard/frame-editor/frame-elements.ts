import {
  frameExportScale,
  frameStage,
  type TemplateLayout,
  type TextSlot,
  usualTemplateLayout,
} from '../../../../common/production/frame-templates.ts'
import type { FrameElement } from '../../../../common/production/remake-export.ts'
import type { FrameTexts } from '../../../script-workspace/export-stage/default-decoration.ts'
import { placeAtAnchor, resizeAnchor, resizeScale } from '../../../thumbnail-editor/canvas/handles.ts'
import { boxCentre, type Corner, clampBetween } from '../../../thumbnail-editor/scene/geometry.ts'
import type { Point, Size } from '../../../thumbnail-editor/scene/scene.ts'

/** What lies over the film in a remade short, and the rules by which it is moved about on the stage. */

const labels: Readonly<Record<string, string>> = { top: '상단 문구', sub: '자막', channel: '채널 이름', logo: '로고' }

/** In the order of the editor's list. */
export const frameElementIds = ['top', 'sub', 'channel', 'logo'] as const

export const frameElementLabel = (id: string): string => labels[id] ?? id

/** What the texts say until somebody writes them. */
export const shownTexts = ({ top, sub }: Pick<FrameTexts, 'top' | 'sub'>): FrameTexts => ({
  top: top || '상단 문구',
  sub: sub || '자막 예시',
  channel: '@채널이름',
})

export function defaultElements(texts: FrameTexts): readonly FrameElement[] {
  const text = (id: keyof FrameTexts, size: number, [x, y, w, h]: readonly [number, number, number, number]) =>
    ({ id, kind: 'text', text: texts[id], x, y, w, h, rotate: 0, color: '#000000', font_size: toExport(size) }) as const
  return [
    text('top', 20, [22, 70, 316, 56]),
    text('sub', 22, [22, 490, 316, 64]),
    { id: 'logo', kind: 'logo', text: '', x: 16, y: 16, w: 60, h: 60, rotate: 0 },
    text('channel', 16, [84, 28, 160, 36]),
  ]
}

/** Font sizes and outlines are kept as the finished frame has them; on the stage they are smaller. */
export const toExport = (stagePixels: number): number => Math.round(stagePixels * frameExportScale)
export const onStage = (exportPixels: number): number => exportPixels / frameExportScale

/** What the stage draws where an element says nothing. */
export const usualLook = { fontSize: 20, color: '#ffffff', outlineColor: '#000000', outlineWidth: 1.5 } as const

/** The element moved by so many pixels. It stays on the stage as large as it really shows there. */
export function moveElement(element: FrameElement, right: number, down: number, shown: Size): FrameElement {
  const size = element.kind === 'logo' ? element : shown
  const centre = boxCentre(element)
  const held = (at: number, extent: number, whole: number) =>
    extent >= whole ? whole / 2 : clampBetween(at, extent / 2, whole - extent / 2)
  return {
    ...element,
    x: held(centre.x + right, size.w, frameStage.width) - element.w / 2,
    y: held(centre.y + down, size.h, frameStage.height) - element.h / 2,
  }
}

const smallestLogo = 16

/** The logo with one corner dragged to the point: a square on the stage. */
export function resizeLogo(logo: FrameElement, corner: Corner, point: Point): FrameElement {
  const wanted = logo.w * resizeScale(logo, corner, point)
  const side = clampBetween(wanted, smallestLogo, frameStage.width)
  const size = { w: side, h: side }
  const { x, y } = placeAtAnchor(size, logo.rotate, corner, resizeAnchor(logo, corner))
  return {
    ...logo,
    ...size,
    x: clampBetween(x, 0, frameStage.width - side),
    y: clampBetween(y, 0, frameStage.height - side),
  }
}

/** The present arrangement as a template: places and looks, no texts and no logo picture. */
export function captureTemplateLayout(elements: readonly FrameElement[]): TemplateLayout {
  const slot = (id: keyof FrameTexts): TextSlot => {
    const element = elements.find((one) => one.id === id)
    if (!element) return usualTemplateLayout[id]
    const { color = usualTemplateLayout[id].color, font_size, opacity, outline, outline_color, outline_width } = element
    const centre = boxCentre(element)
    return {
      cx: centre.x,
      cy: centre.y,
      fontSize: font_size === undefined ? usualTemplateLayout[id].fontSize : Math.round(onStage(font_size)),
      color,
      ...(opacity !== undefined && { opacity }),
      ...(outline !== undefined && { outline }),
      ...(outline_color !== undefined && { outlineColor: outline_color }),
      ...(outline_width !== undefined && { outlineWidth: onStage(outline_width) }),
    }
  }
  const { x, y, w, h } = elements.find(({ id }) => id === 'logo') ?? usualTemplateLayout.logo
  return { top: slot('top'), sub: slot('sub'), channel: slot('channel'), logo: { x, y, w, h } }
}

// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { builtinFrameTemplates } from '../../../common/production/frame-templates.ts'
import { elementsFromTemplate, renderSkinPreview } from './default-decoration.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * The box is 316 wide and placed by its centre, so x 22 means a centre at 180, the middle of the
 * 360 wide stage.
 */
const placed = { kind: 'text', rotate: 0, w: 316, h: 72, x: 22 }

it('dresses a remake in the window frame, measured for the finished frame', async () => {
  vi.stubGlobal('fetch', async () => new Response(new Blob(['skin'], { type: 'image/png' })))
  expect(await renderSkinPreview('제목', '말')).toEqual({
    stage_w: 360,
    stage_h: 640,
    skin: `data:image/png;base64,${btoa('skin')}`,
    elements: [
      { id: 'top', text: '제목', ...placed, y: 38, color: '#2b2b2b', font_size: 66 },
      { id: 'sub', text: '말', ...placed, y: 508, color: '#2b2b2b', font_size: 66 },
      { id: 'logo', kind: 'logo', text: '', x: 26, y: 26, w: 50, h: 50, rotate: 0 },
      { id: 'channel', text: '@채널이름', ...placed, y: 569, color: '#888888', font_size: 39 },
    ],
  })
})

it('keeps the texts in place when the frame itself can not be read', async () => {
  // Without a picture the layout has no skin key at all, rather than an empty one. The four
  // elements come from the template and need no fetch.
  vi.stubGlobal('fetch', async () => new Response('gone', { status: 404 }))
  const layout = await renderSkinPreview('제목', '말')
  expect(layout).not.toHaveProperty('skin')
  expect(layout.elements).toHaveLength(4)
})

it('draws outlines as thick as the template says', () => {
  const border = builtinFrameTemplates.find(({ id }) => id === 'builtin-border')
  if (!border) throw new Error('no border template')
  const [top, , , channel] = elementsFromTemplate(border, { top: '', sub: '', channel: '' })
  // Widths are multiplied by the export scale of 3, so the channel's 3 stands for 1 in the
  // template.
  expect([top?.outline_width, channel?.outline_width]).toEqual([4.5, 3])
  // Takes the width away but leaves the outline on, so the usual 1.5 steps in and again gives 4.5
  // after scaling.
  const { outlineWidth: _, ...unmeasured } = border.layout.top
  const template = { ...border, layout: { ...border.layout, top: unmeasured } }
  expect(elementsFromTemplate(template, { top: '', sub: '', channel: '' })[0]?.outline_width).toBe(4.5)
})

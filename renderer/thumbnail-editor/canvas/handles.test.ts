/*
 * Checks the arithmetic behind dragging on the canvas: snapping, handles, crops and soft edges.
 * The functions get plain boxes and points and their results are compared, so no editor or page is
 * needed. Most cases start from one shared upright frame and spread changes over it, which leaves
 * the frame itself as it was.
 */
import { describe, expect, it } from 'vitest'
import { cropDrag, cropHandleAt, croppedBox, fullImageBox } from './crop.ts'
import { featherBadge, featherDrag, featherGripAt, featherSummary } from './feather.ts'
import { placeAtAnchor, resizeAnchor, resizeScale, rotateHandle } from './handles.ts'
import { guideLines, snapAngle, snapMove, snapResize } from './snapping.ts'

/**
 * The right edge is at 600, the bottom at 400 and the centre at (400, 300); the expected numbers
 * below follow from these.
 */
const frame = { x: 200, y: 200, w: 400, h: 200, rotate: 0 }
const noSides = { top: 0, right: 0, bottom: 0, left: 0 }

// Angles end up above -180 and up to 180, which is why 181 reads -179 once nothing draws it to
// 180.
describe('snapping', () => {
  it.each([
    [47, { magnet: 4 }, 45],
    [50, { magnet: 4 }, 50],
    [47, { magnet: 0 }, 47],
    [52, { step: 15 }, 45],
    [53, { step: 15 }, 60],
    [181, { magnet: 4 }, 180],
    [181, { magnet: 0 }, -179],
  ])('%d° by %j gives %d°', (degrees, by, angle) => expect(snapAngle(degrees, by)).toBe(angle))

  it('draws a moved element to lines, and shows those it came to lie on', () => {
    const rules = { lines: guideLines([]), threshold: 7, mode: 'inside' } as const
    // At x 445 the middle lies at 645, 5 from the line at 640, so the box shifts back to 440.
    // Vertically the nearest line is 40 away, beyond the threshold of 7.
    expect(snapMove(frame, { x: 445, y: 300 }, rules)).toEqual({ x: 440, y: 300, guides: { v: [640], h: [] } })
    expect(snapMove(frame, { x: 445, y: 300 }, { ...rules, lines: null })).toMatchObject({ x: 445 })
  })

  it('draws the dragged corner to a line, unless the element is turned', () => {
    // A scale of 1.09 puts the right edge at 636. The line at 640 needs 1.1, a gap of 4.
    const near = snapResize(frame, 'se', 1.09, guideLines([]), 7)
    expect(near).toMatchObject({ scale: 1.1, axis: 'x', line: 640 })
    expect(snapResize({ ...frame, rotate: 10 }, 'se', 1.09, guideLines([]), 7)).toBeNull()
  })
})

describe('handles', () => {
  it('turn to the side where there is room', () => {
    // Above the box the handle would be at -26, off the canvas, so it goes below: 200 + 26.
    expect(rotateHandle({ ...frame, y: 0 }, 26).at.y).toBe(226)
    expect(rotateHandle(frame, 26).at.y).toBe(174)
  })

  it('leave the opposite corner where it is', () => {
    const turned = { ...frame, rotate: 30 }
    const anchor = resizeAnchor(turned, 'se')
    const scale = resizeScale(turned, 'se', { x: 700, y: 600 })
    const size = { w: turned.w * scale, h: turned.h * scale }
    const placed = { ...turned, ...size, ...placeAtAnchor(size, 30, 'se', anchor) }
    const after = resizeAnchor(placed, 'se')
    expect([after.x, after.y]).toEqual([expect.closeTo(anchor.x), expect.closeTo(anchor.y)])
  })
})

describe('a crop', () => {
  const crop = { x: 0.25, y: 0.1, w: 0.5, h: 0.5 }

  it('leaves the picture where it was', () => {
    const turned = { ...frame, rotate: 20 }
    const back = croppedBox(fullImageBox(turned, crop), crop)
    for (const side of ['x', 'y', 'w', 'h'] as const) expect(back[side]).toBeCloseTo(turned[side])
  })

  it('is pulled by its grips, within the picture and its least size', () => {
    const smallest = { w: 0.2, h: 0.2 }
    const pull = (grip: 'e' | 'nw' | 'move', x: number, y: number) =>
      cropDrag(crop, grip, { x: 0, y: 0 }, { x, y }, smallest)
    expect(pull('e', -2, 0)).toMatchObject({ x: 0.25, w: expect.closeTo(0.2) })
    // The right and bottom edges stay at 0.75 and 0.6 while the corner stops at the picture's own,
    // so the crop grows to that size.
    expect(pull('nw', -2, -2)).toEqual({ x: 0, y: 0, w: 0.75, h: 0.6 })
    expect(pull('move', 2, -2)).toEqual({ ...crop, x: 0.5, y: 0 })
    const full = { x: 0, y: 0, w: 1_000, h: 500, rotate: 0 }
    // The crop covers x 250 to 750 and y 50 to 300 here, so the three points are its corner, its
    // inside and a place outside.
    expect(cropHandleAt(full, crop, { x: 250, y: 50 }, 11)).toBe('nw')
    expect(cropHandleAt(full, crop, { x: 400, y: 200 }, 11)).toBe('move')
    expect(cropHandleAt(full, crop, { x: 900, y: 400 }, 11)).toBeNull()
  })
})

describe('soft edges', () => {
  it('are pulled inwards, all together when asked', () => {
    // Moves 0.1 in from the right and 0.2 down from the top; doubled, that makes 0.2 and 0.4.
    const pull = (together: boolean) => featherDrag(noSides, 'ne', { x: 1, y: 0 }, { x: 0.9, y: 0.2 }, together)
    expect(pull(false)).toEqual({ ...noSides, top: 0.4, right: expect.closeTo(0.2) })
    expect(pull(true)).toEqual({ top: 0.4, right: 0.4, bottom: 0.4, left: 0.4 })
    expect(featherBadge({ ...noSides, top: 0.25 }, 'n', false)).toBe('▲ 25%')
  })

  it('of a round picture have one grip, anywhere on the rim', () => {
    const softened = { feather: noSides, shape: 'circle' } as const
    // The rim's highest point is (400, 200), 3 away.
    expect(featherGripAt(frame, softened, { x: 400, y: 203 }, 11)).toBe('ring')
    expect(featherGripAt(frame, softened, { x: 400, y: 300 }, 11)).toBeNull()
  })

  it.each([
    [noSides, 'rect', null],
    [{ ...noSides, top: 0.2, left: 0.5 }, 'rect', '▲ 20% · ◀ 50%'],
    [{ top: 0.3, right: 0.3, bottom: 0.3, left: 0.3 }, 'rect', '네 변 30%'],
    [{ ...noSides, left: 0.5 }, 'circle', '둘레 50%'],
  ] as const)('%j of a %s reads %s', (feather, shape, text) => expect(featherSummary({ feather, shape })).toBe(text))
})

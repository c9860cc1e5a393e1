/*
 * Builds five complete scenes as strings of SVG shapes when the module loads; drawWork then only
 * wraps the chosen one in an svg element. SVG paints in document order, so each scene is joined
 * from back to front: room, things behind the figure, bust, desk, things on or before the desk.
 * The desk has to follow the bust because it hides the lower end of the body. The helpers are
 * constants used during loading, so they must stay above the scenes that call them.
 */
import { drawBust } from './body.ts'
import { mix } from './colour.ts'
import type { Persona } from './persona.ts'
import { personas } from './personas.ts'
import * as props from './props.ts'
import { box, dot, fill, group, line } from './shapes.ts'

/** The longform PD through a long day: four pictures while the work goes on and one for its end. */

const marlo: Persona = personas.marlo
/**
 * Content is drawn around its own origin, then scaled, turned and moved, in that order. Scale
 * comes last in the parameters because many calls leave it at 1.
 */
const at = (x: number, y: number, turn: number, content: string, scale = 1) =>
  group(`translate(${x} ${y}) rotate(${turn}) scale(${scale})`, content)

/**
 * The paler upper part hangs to y = -40 at the sides and sags to -10 in the middle, halfway to the
 * curve's control point at 20.
 */
const room = (colour: string) =>
  fill(colour, 'M-210 -130H210V150H-210Z') + fill(mix(colour, '#ffffff', 0.14), 'M-210 -130H210V-40Q0 20 -210 -40Z')
/**
 * Its top edge is at y = 112, the height that pile counts on.
 */
const desk = fill('#c98a5a', 'M-210 118H210V150H-210Z') + fill('#e3aa78', 'M-210 112H210V122H-210Z')
const sheet = (x: number, y: number, turn: number, size = 1) =>
  at(x, y, turn, box('#fffdf5', -15, -20, 30, 40, 3) + line('#cbbfa6', 2.4, 'M-8 -10H8M-8 -2H8M-8 6H3'), size)
/**
 * The offsets come from the index, not from chance, so the same call gives the same picture each
 * time. Sheet 3, for instance, is moved by 21 % 9 - 4 = -1, turned by 15 % 7 - 3 = -2 and placed
 * at y = 108 - 27 = 81. The step of 9 equals a sheet's height, so the pile has no gaps, and the
 * lowest sheet, before its turn, ends at 112 on the desk's edge.
 */
const pile = (x: number, height: number) =>
  Array.from({ length: height }, (_, index) =>
    at(
      x + ((index * 7) % 9) - 4,
      108 - index * 9,
      ((index * 5) % 7) - 3,
      box(index % 4 === 2 ? '#ffb27a' : '#fffdf5', -44, -5, 88, 9, 2) + line('#d8cbb5', 1.6, 'M-42 4H42'),
    ),
  ).join('')
/**
 * Content is placed about the screen's centre and is not clipped. It should fill x from -60 to 60
 * and y from -40 to 36, which leaves a dark rim of 6 on all sides.
 */
const screen = (x: number, y: number, content: string) =>
  at(
    x,
    y,
    0,
    box('#22303c', -66, -46, 132, 88, 7) + content + box('#22303c', -8, 42, 16, 22) + box('#22303c', -26, 62, 52, 7, 3),
  )

/**
 * The orange line and its dot both end at x = -14 on a bar from -52 to 52, a little over a third
 * of the way; move them together.
 */
const vlog =
  box('#9fdcf2', -60, -40, 120, 76, 3) +
  fill('#7cc47a', 'M-60 12Q0 -6 60 10V36H-60Z') +
  fill('#3f5a7a', 'M-50 -6Q-20 -12 -14 -26Q-8 -12 22 -6L18 0H-46Z') +
  fill('#c2543f', 'M-42 0H14V14H-42Z') +
  line('#fff3d0', 3, 'M-32 2V13M-18 2V13M-4 2V13') +
  dot('#f2c49c', 38, 0, 8) +
  fill('#e8405a', 'M28 30V16Q38 6 48 16V30Z') +
  fill('#7a4a2d', 'M30 -1Q30 -10 38 -10T46 -1Q38 -6 30 -1Z') +
  line('#ffffff', 4, 'M-52 30H52') +
  line('#ff6a1f', 4, 'M-52 30H-14') +
  dot('#ff6a1f', -14, 30, 4.6)

/**
 * The pink strokes stand 7 apart, each centred on y = 19. The white line is last so that it
 * crosses all the rows.
 */
const timeline =
  box('#131c26', -60, -40, 120, 76, 3) +
  box('#ff8a3d', -54, -32, 46, 13, 3) +
  box('#7cc4ff', -5, -32, 58, 13, 3) +
  box('#ffe08a', -54, -14, 72, 13, 3) +
  box('#7febbb', 21, -14, 30, 13, 3) +
  line(
    '#ff9db8',
    3,
    'M-52 16V22M-45 10V28M-38 14V24M-31 6V32M-24 12V26M-17 16V22M-10 8V30M-3 13V25M4 16V22M11 9V29M18 14V24M25 6V32M32 12V26M39 16V22M46 11V27',
  ) +
  line('#ffffff', 2.4, 'M-4 -38V34')

/**
 * Each bust is set at 0.82 and moved up by 24, so a hand at y = 122 lands at about 76. In 'type'
 * that is below the top of the laptop at 69, and the hands vanish behind it. 'mix' spreads the
 * persona into a copy to change the headwear, which leaves the shared entry as it was. In 'done'
 * the rows mix numbers and a string, so their items have a union type; Number and String only
 * narrow it again.
 */
const frames = {
  watch:
    room('#24566b') +
    screen(-104, -2, vlog) +
    at(
      70,
      -24,
      0,
      drawBust(
        marlo,
        'focus',
        {
          left: { elbow: [-70, 160], hand: [-18, 134], sign: 'hold', turn: -22, prop: at(0, 126, -8, props.notes()) },
          right: {
            elbow: [76, 160],
            hand: [46, 110],
            sign: 'hold',
            turn: -140,
            flip: true,
            prop: at(40, 106, -40, line('#ffd34e', 5, 'M0 14L0 -22')),
          },
        },
        -6,
      ),
      0.82,
    ) +
    desk +
    at(168, 96, 0, props.tumbler('#ff8a3d'), 0.7),
  type:
    room('#2f6f86') +
    sheet(-150, -60, -18) +
    sheet(-108, 6, 12, 0.9) +
    sheet(146, -70, 20) +
    sheet(164, 16, -12, 0.9) +
    sheet(104, -16, 6, 0.8) +
    at(
      -74,
      -84,
      0,
      dot('#ffe08a', 0, 0, 18) +
        fill('#b8a27a', 'M-8 16H8V27H-8Z') +
        line('#ffe08a', 5, 'M-28 -14L-38 -20M28 -14L38 -20M0 -28V-40'),
    ) +
    at(
      0,
      -24,
      0,
      drawBust(
        marlo,
        'grin',
        {
          left: { elbow: [-76, 156], hand: [-40, 122], sign: 'rest', turn: 10 },
          right: { elbow: [76, 156], hand: [40, 122], sign: 'rest', turn: 170, flip: true },
        },
        3,
      ),
      0.82,
    ) +
    desk +
    fill('#3a3c52', 'M-46 74Q-46 69 -41 69H41Q46 69 46 74L50 118H-50Z') +
    dot('#ff8a3d', 0, 94, 7) +
    box('#54576e', -64, 114, 128, 7, 3),
  sheets:
    room('#3a5a7a') +
    pile(-168, 11) +
    pile(168, 14) +
    at(
      0,
      -24,
      0,
      drawBust(
        marlo,
        'wink',
        {
          left: { elbow: [-70, 158], hand: [-40, 120], sign: 'hold', turn: -20 },
          right: { elbow: [70, 158], hand: [40, 120], sign: 'hold', turn: 200, flip: true },
        },
        -5,
      ),
      0.82,
    ) +
    desk +
    pile(-76, 5) +
    pile(70, 7) +
    pile(0, 3) +
    sheet(-96, -84, -16, 0.9) +
    sheet(100, -92, 14, 0.9),
  mix:
    room('#2b2f4f') +
    screen(-128, -4, timeline) +
    screen(128, -4, timeline) +
    at(
      0,
      -24,
      0,
      drawBust(
        { ...marlo, headwear: 'headphones' },
        'content',
        {
          left: { elbow: [-78, 158], hand: [-52, 128], sign: 'rest', turn: 30 },
          right: { elbow: [92, 132], hand: [66, 46], sign: 'fist', turn: -108 },
        },
        5,
      ),
      0.82,
    ) +
    desk +
    fill('#3a3c52', 'M-92 100H92L104 132H-104Z') +
    [-74, -48, -22, 4, 30, 56, 80]
      .map(
        (x, index) =>
          line('#6c7090', 3, `M${x} 104V128`) +
          box(index % 2 ? '#ff8a3d' : '#ffe08a', x - 7, 106 + ((index * 5) % 13), 14, 6, 3),
      )
      .join(''),
  done:
    room('#ff9d5c') +
    dot('#ffc78a', 0, 6, 128) +
    [
      [-170, -90, 20, '#ff3d97'],
      [-130, -30, -30, '#22b8d8'],
      [-176, 20, 45, '#9b7cff'],
      [-96, -104, 10, '#3dbb6a'],
      [170, -96, -20, '#22b8d8'],
      [128, -50, 30, '#ff3d97'],
      [178, 0, -45, '#3dbb6a'],
      [92, -108, 15, '#9b7cff'],
      [-140, 76, 25, '#3dbb6a'],
      [142, 70, -25, '#ffffff'],
    ]
      .map(([x, y, turn, colour]) => at(Number(x), Number(y), Number(turn), box(String(colour), -7, -4, 14, 8, 2)))
      .join('') +
    at(
      0,
      -24,
      0,
      drawBust(
        marlo,
        'laugh',
        {
          left: { elbow: [-88, 122], hand: [-98, 50], sign: 'fist', turn: -96, flip: true },
          right: { elbow: [88, 122], hand: [98, 50], sign: 'open', turn: -84 },
        },
        4,
      ),
      0.82,
    ) +
    desk +
    at(
      0,
      96,
      -3,
      box('#22303c', -58, -34, 116, 66, 7) +
        box('#fff6e0', -52, -28, 104, 54, 3) +
        fill('#3dbb6a', 'M0 0m-20 0a20 20 0 1 0 40 0a20 20 0 1 0 -40 0Z') +
        line('#ffffff', 6, 'M-9 0L-2 8L10 -7'),
    ),
} as const

/**
 * Taken from the keys above, so a new scene becomes a valid argument of drawWork without further
 * edits.
 */
export type WorkFrame = keyof typeof frames

export function drawWork(frame: WorkFrame): string {
  // The view box spans -210 to 210 and -130 to 150, exactly the rectangle that room fills; change
  // both together or bare edges appear. The namespace is required because the result is loaded as
  // an image of its own, not placed inside a page's markup.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-210 -130 420 280">${frames[frame]}</svg>`
}

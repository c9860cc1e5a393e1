/*
 * Returns fragments of SVG text, one function per object, without a root element or a final
 * position. Each object is drawn around 0, 0 with y growing downwards, and the caller turns and
 * moves it to the hand. Parts are joined from back to front, so the order of the terms decides
 * what covers what. Where a colour is passed in, it tints chosen parts, and shade or glow derive
 * companion tones from it.
 */
import { glow, ink, shade } from './colour.ts'
import { both, box, dot, fill, group, line, oval } from './shapes.ts'

/** Tools of the trade, drawn around the spot where the hand holds them. */

export const planner = (colour: string): string =>
  box(shade(colour, 0.25), -27, -36, 58, 74, 6) +
  box('#fffaf2', -22, -32, 50, 66, 3) +
  box(colour, -29, -38, 10, 78, 5) +
  line('#f0b8cf', 2.6, 'M-10 -20L18 -20M-10 -8L20 -8M-10 4L12 4') +
  line(colour, 3, 'M-12 17L-8 22L0 12') +
  box(colour, 24, -26, 8, 10, 2) +
  box('#ffd34e', 24, -12, 8, 10, 2)

/**
 * Each book leans by its own angle around the shared origin. Before the turn they stack with gaps
 * of one unit: the middle one spans -30 to -15 and the bottom one starts at -14. The bookmark
 * stays outside the groups, so it hangs straight.
 */
export const books = (): string =>
  group(
    'rotate(-6)',
    box('#e8695a', -34, -14, 68, 15, 3) + box('#fff6e0', -30, -11, 62, 9, 1) + box('#e8695a', -34, -14, 10, 15, 3),
  ) +
  group('rotate(3)', box('#3f8f7a', -30, -30, 60, 15, 3) + box('#fff6e0', -24, -27, 54, 9, 1)) +
  group('rotate(-4)', box('#f3b63f', -26, -45, 54, 14, 3) + box('#fff6e0', -22, -42, 50, 8, 1)) +
  line('#e8405a', 4, 'M12 -45L12 -34')

/**
 * One barrel is drawn from x 2 to 26 and mirrored, which leaves a gap of four units in the middle.
 * The last box, from -5 to 5, bridges it.
 */
export const binoculars = (colour: string): string =>
  line(ink, 3, 'M-14 -14Q-26 -44 -24 -60M14 -14Q26 -44 24 -60') +
  both(box('#3b3350', 2, -18, 24, 34, 8) + box(colour, 2, 8, 24, 10, 4) + oval('#bfeaff', 14, 17, 9.5, 4)) +
  box('#3b3350', -5, -10, 10, 14, 3)

/**
 * The arrowhead is a separate shape around the last point of the curve, 24 -17, and has to move
 * with it.
 */
export const chart = (colour: string): string =>
  box('#14202e', -36, -28, 72, 54, 6) +
  box('#eefcff', -32, -24, 64, 46, 3) +
  line('#cfe6ee', 2, 'M-26 -10L26 -10M-26 2L26 2M-26 14L26 14') +
  line(colour, 4.4, 'M-25 14L-12 6L-1 9L11 -8L24 -17') +
  fill(colour, 'M28 -21L25 -9L15 -18Z')

export const phone = (colour: string): string =>
  box('#1e1b2a', -16, -32, 32, 60, 7) +
  box(colour, -13, -28, 26, 52, 4) +
  fill('#ffffff', 'M-6 -12L9 -3L-6 6Z') +
  line('#ffffff', 2.4, 'M-8 16L8 16')

/**
 * The top bar turns around its left end at -32 -16, so its right end lifts and the clapper stands
 * open. The stripes share the group to stay on the bar.
 */
export const clapper = (colour: string): string =>
  box('#2b2438', -34, -14, 68, 44, 4) +
  line(glow('#2b2438', 0.35), 2, 'M-26 0L26 0M-26 14L26 14M0 0L0 26') +
  group(
    'rotate(-14 -32 -16)',
    box('#fffaf2', -34, -28, 68, 13, 3) +
      fill(colour, 'M-28 -28L-16 -28L-24 -15L-34 -15V-20ZM-4 -28L8 -28L0 -15L-12 -15ZM20 -28L32 -28L24 -15L12 -15Z'),
  )

export const globe = (): string =>
  line('#e9c46a', 4, 'M-6 -34A27 27 0 1 1 -26 4') +
  dot('#54b8e8', 0, -10, 22) +
  fill(
    '#7ed07a',
    'M-16 -22Q-6 -32 4 -28Q2 -18 -6 -16Q-6 -6 -14 -6Q-20 -12 -16 -22ZM6 -10Q18 -16 20 -8Q16 6 8 8Q2 0 6 -10Z',
  ) +
  line('#ffffff', 2.6, 'M-10 -24Q-4 -28 2 -28') +
  box('#8a5a34', -14, 16, 28, 8, 4)

export const cueCard = (): string =>
  box('#fffdf5', -36, -34, 74, 54, 4) +
  line('#2b1a2e', 4, 'M-14 -18L-14 -12M14 -18L14 -12M-16 -4Q0 12 18 -4') +
  line('#ff6a5c', 3, 'M-28 -24L-22 -28M30 -24L24 -28')

export const microphone = (colour: string): string =>
  box('#2b2a3c', -5, -8, 10, 40, 5) +
  box(colour, -14, -24, 28, 20, 4) +
  box('#ffffff', -9, -17, 18, 5, 2) +
  dot('#3a3950', 0, -34, 13) +
  line('#77768c', 2, 'M-9 -38Q0 -32 9 -38M-10 -31Q0 -25 10 -31')

/**
 * T mirrors the previous control point, -11 -30, to 11 -30, which makes the handle symmetrical.
 * The bag comes after it and hides the round ends at the rim.
 */
export const shoppingBag = (colour: string): string =>
  line(shade(colour, 0.35), 4, 'M-11 -12Q-11 -30 0 -30T11 -12') +
  fill(colour, 'M-25 -12L25 -12L30 40L-30 40Z') +
  fill(shade(colour, 0.14), 'M25 -12L30 40L14 40L14 -12Z') +
  fill('#ffffff', 'M0 26C-16 14 -12 2 -4 4Q0 5 0 9Q0 5 4 4C12 2 16 14 0 26Z')

export const script = (colour: string): string =>
  group('rotate(5)', box('#e9dcc0', -26, -32, 56, 70, 3)) +
  box('#fffdf5', -28, -34, 56, 70, 3) +
  line(colour, 3.4, 'M-18 -22L6 -22') +
  line('#cbbfa6', 2.4, 'M-18 -12L18 -12M-18 -4L18 -4M-18 4L12 4M-18 14L18 14M-18 22L6 22')

/**
 * The three discs share the centre 0, -8 and shrink from 17 to 13 to 4. They must stay in this
 * order, or the largest would hide the others.
 */
export const hardDrive = (colour: string): string =>
  box('#28363f', -24, -34, 48, 62, 7) +
  dot('#4b5f6a', 0, -8, 17) +
  dot('#c8d6dc', 0, -8, 13) +
  dot('#28363f', 0, -8, 4) +
  line('#28363f', 3, 'M16 12L4 -4') +
  dot(colour, -14, 20, 3) +
  line(colour, 3, 'M-4 20L14 20')

/**
 * The ring needs an open middle, which dot cannot give because it fills its circle. The shaded
 * pass is wider and one unit further right and down, so its edge shows by two units on the right
 * (20.5 against 18.5) and not at all on the left.
 */
export const key = (colour: string): string =>
  `<circle cx="0" cy="-34" r="15" fill="none" stroke="${shade(colour, 0.22)}" stroke-width="11"/>` +
  `<circle cx="-1" cy="-35" r="15" fill="none" stroke="${colour}" stroke-width="9"/>` +
  line(shade(colour, 0.22), 11, 'M0 -16L0 38') +
  line(colour, 8.6, 'M-1 -16L-1 38M2 24L13 24M2 36L16 36')

export const pointer = (): string => line('#7a4d2c', 5, 'M-4 30L10 -46') + dot('#ff6a5c', 11, -50, 5)

/**
 * The paper comes first so that the case covers its lower end. The keys are built column by
 * column: x - 4 puts the eight-unit keys at -14, -4 and 6, two units apart, and the column at 10
 * takes the colour. Both joins are needed, since adding an array to a string would put commas
 * between the marks.
 */
export const calculator = (colour: string): string =>
  fill('#fffdf5', 'M-14 -30L14 -30L16 -62Q8 -70 14 -80L-12 -80Q-20 -70 -14 -58Z') +
  line('#cbbfa6', 2.2, 'M-8 -70L8 -70M-8 -62L10 -62M-8 -54L4 -54M-8 -44L8 -44') +
  box('#2f3a4a', -23, -34, 46, 62, 7) +
  box('#d8f5c4', -17, -28, 34, 13, 3) +
  [-10, 0, 10]
    .map((x) => [-7, 3, 13].map((y) => box(x === 10 ? colour : '#f2efe6', x - 4, y, 8, 7, 2)).join(''))
    .join('')

export const tumbler = (colour: string): string =>
  line('#ffffff', 3, 'M-6 -44Q-12 -52 -6 -60M6 -44Q0 -52 6 -60') +
  fill(colour, 'M-16 -32H16L12 30H-12Z') +
  fill(shade(colour, 0.2), 'M16 -32L12 30H4L7 -32Z') +
  box('#2f2a3a', -18, -38, 36, 9, 4) +
  box('#fff8ec', -14.4, -8, 28, 14, 2)

/**
 * Odd positions get the paler tone. The lower kernels reach y -28 + 9 = -19, past the rim at -26,
 * so the bucket has to be drawn after them.
 */
export const popcorn = (): string =>
  [
    [-14, -34, 9],
    [0, -40, 10],
    [14, -34, 9],
    [-6, -28, 9],
    [8, -28, 9],
  ]
    .map(([x = 0, y = 0, radius = 0], index) => dot(index % 2 ? '#fff3c4' : '#ffe08a', x, y, radius))
    .join('') +
  line('#f0b83c', 2, 'M-16 -36Q-12 -40 -9 -36M-2 -42Q2 -46 6 -41M12 -34Q16 -38 19 -33') +
  fill('#ffffff', 'M-24 -26H24L17 34H-17Z') +
  fill('#e8405a', 'M-24 -26H-14L-10 34H-17ZM-5 -26H5L3.4 34H-3.4ZM14 -26H24L17 34H10Z')

export const notes = (): string =>
  group('rotate(-9)', box('#ffe08a', -24, -28, 44, 52, 3)) +
  group(
    'rotate(4)',
    box('#ffffff', -20, -32, 44, 56, 3) +
      line('#ff9f43', 3, 'M-12 -22L10 -22') +
      line('#cbbfa6', 2.4, 'M-12 -12L16 -12M-12 -4L16 -4M-12 4L8 4'),
  )

export const radio = (colour: string): string =>
  line('#2b2a3c', 4, 'M7 -24L7 -46') +
  box('#2b2a3c', -12, -26, 24, 46, 6) +
  box(colour, -8, -21, 16, 9, 2) +
  line('#77768c', 2.2, 'M-6 -6L6 -6M-6 0L6 0M-6 6L6 6')

/**
 * Left and right pages are written out as mirrored coordinates in one path, so a change to one
 * side needs the same change with the opposite x on the other.
 */
export const openBook = (colour: string): string =>
  fill(shade(colour, 0.2), 'M-40 -16Q-20 -24 0 -14Q20 -24 40 -16V16Q20 8 0 18Q-20 8 -40 16Z') +
  fill('#fffdf5', 'M-36 -20Q-18 -27 0 -17V13Q-18 4 -36 12ZM36 -20Q18 -27 0 -17V13Q18 4 36 12Z') +
  line('#cbbfa6', 2, 'M-29 -13Q-17 -17 -7 -11M-29 -5Q-17 -9 -7 -3M29 -13Q17 -17 7 -11M29 -5Q17 -9 7 -3')

/**
 * The coloured sleeve follows the taper of the cup. Its half width falls from 14 to 10 over 50
 * units, giving about 12.7 at y -10 and 11.1 at y 10.
 */
export const coffee = (colour: string): string =>
  fill('#fffdf5', 'M-14 -26H14L10 24H-10Z') +
  fill(colour, 'M-12.6 -10H12.6L11.2 10H-11.2Z') +
  box('#6a4a34', -16, -32, 32, 8, 4)

export const heart = (): string =>
  fill('#ff4a78', 'M0 26C-40 0 -32 -30 -12 -28Q-2 -27 0 -16Q2 -27 12 -28C32 -30 40 0 0 26Z') +
  line('#ffffff', 4, 'M-19 -12Q-18 -19 -11 -20')

/**
 * The body ends at x 22 (-30 + 52), so the lens, centred on 26, sticks out beyond it.
 */
export const camera = (colour: string): string =>
  box('#2b2a3c', -30, -20, 52, 36, 7) +
  box('#2b2a3c', -18, -30, 24, 14, 4) +
  dot('#55546c', 26, -2, 15) +
  dot('#a8e0ff', 28, -2, 9) +
  dot('#ffffff', 25, -6, 2.6) +
  dot(colour, -20, -12, 3.4)

/*
 * Draws a hand from a few strokes and a rounded palm, tinted from the skin colour alone. drawHand
 * picks the sign's drawing, flips it if asked and then places it at the wrist. Within a sign,
 * later strings cover earlier ones.
 */
import { mix, shade } from './colour.ts'
import { box, dot, fill, group, line, oval, placed } from './shapes.ts'

/** What a hand does. It is drawn from the wrist at the origin towards the right. */
export type HandSign = 'rest' | 'open' | 'point' | 'peace' | 'good' | 'hold' | 'heart' | 'fist'

/**
 * The flip happens inside the hand's own coordinates, before the turn, so it swaps the thumb's
 * side without changing where the hand points. The thumb of 'good' ends at 9 -23 and, flipped, at
 * 9 23.
 */
export function drawHand(sign: HandSign, skin: string, x: number, y: number, turn: number, flip = false): string {
  return placed(x, y, turn, 1, flip ? group('scale(1 -1)', signs[sign](skin)) : signs[sign](skin))
}

const fold = (skin: string) => shade(mix(skin, '#c2405a', 0.2), 0.22)
const knuckles = (skin: string) => line(fold(skin), 1.8, 'M13 -2L20 -2M13 4L20 4')
/**
 * Starts 4 behind the wrist, so that it overlaps whatever the hand is attached to.
 */
const palm = (skin: string) => box(skin, -4, -9.5, 25, 20, 9)

const signs: Readonly<Record<HandSign, (skin: string) => string>> = {
  rest: (skin) => oval(skin, 8, 0, 13, 9) + line(skin, 7, 'M6 -5L15 -10'),
  fist: (skin) => palm(skin) + line(skin, 7, 'M4 -8L13 -11') + knuckles(skin),
  hold: (skin) => palm(skin) + knuckles(skin) + line(shade(skin, 0.16), 6.6, 'M4 -7L14 -9'),
  open: (skin) =>
    dot(skin, 8, 0, 11) +
    line(skin, 7, 'M12 -6L26 -14M15 -2L32 -6M15 3L32 4M12 7L27 13M5 -6L6 -21') +
    line(shade(skin, 0.14), 2, 'M4 4Q9 7 13 3'),
  // Finger and thumb go under the palm, which reaches x 21 and hides their roots.
  point: (skin) =>
    line(skin, 7, 'M3 -6L9 -19') +
    line(skin, 7.4, 'M14 -6.6L39 -8') +
    palm(skin) +
    line(fold(skin), 1.8, 'M14 0L21 0M13 5.4L20 5.4'),
  peace: (skin) => line(skin, 7, 'M14 -4L36 -13M15 2L38 5') + palm(skin) + line(shade(skin, 0.16), 6.4, 'M4 8L14 5'),
  good: (skin) =>
    line(skin, 8.4, 'M7 -6L9 -23') + palm(skin) + line(fold(skin), 1.8, 'M12 -5L20 -5M12 0L20 0M12 5L20 5'),
  heart: (skin) =>
    palm(skin) +
    line(skin, 6.6, 'M13 -5L25 -13') +
    line(shade(skin, 0.14), 6.6, 'M9 -9L24 -18') +
    knuckles(skin) +
    fill('#ff4a78', 'M33 -36C27 -46 15 -40 19 -30C21 -24 28 -21 33 -18C36 -23 44 -28 43 -35C41 -44 34 -44 33 -36Z'),
}

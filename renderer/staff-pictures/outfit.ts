/*
 * Draws the clothes of the upper body as pieces of SVG text that the caller can paint at different
 * depths. drawGarment picks a cut by the outfit's top and hands it two colours; trousers and shoes
 * play no part here. The cuts share the outline of the body, its open left half and a shaded
 * strip, and add their own details in fixed coordinates around x 0. Within a piece, later shapes
 * cover earlier ones, so the order of the terms matters.
 */
import { glow, ink, mix, shade } from './colour.ts'
import type { Outfit, TopStyle } from './persona.ts'
import { both, box, dot, fill, group, line } from './shapes.ts'

/** A garment for the upper body, between the neck at y 78 and the hem at y 216. */
export interface Garment {
  /**
   * Finished SVG markup, whereas sleeve and cuff are bare colours. All are typed as string, so the
   * compiler does not notice a mix-up.
   */
  readonly torso: string
  /** Colours of the arms, and what the hand comes out of. */
  readonly sleeve: string
  /**
   * The cuts use the under colour where a second layer shows at the wrist, as in blazer, or a
   * darker shade of the cloth for a knitted band, as in hoodie.
   */
  readonly cuff: string
  /** Collar or scarf, drawn over the neck and under the chin. */
  readonly collar: string
  /** Hood or bag, behind everything. */
  readonly behind?: string
  /** Skirts of a coat, over the legs. */
  readonly tails?: string
}

/**
 * Symmetrical about x 0: neck at 18, shoulders at 57, waist at 46. It ends at y 217, one unit past
 * the hem.
 */
const body =
  'M-18 76C-30 86 -48 84 -57 100C-62 116 -47 148 -46 174L-45 217L45 217L46 174C47 148 62 116 57 100C48 84 30 86 18 76Z'
/**
 * Ends in an open L on purpose: the cut appends the inner corner of its hem, such as -14 217, and
 * then the front edge back up to the neck. Alone it is not a complete path. The outer edge repeats
 * that of body, so change both together or the layer below shows at the side.
 */
const leftHalf = 'M-14 76C-30 86 -48 84 -57 100C-62 116 -47 148 -46 174L-45 217L'

/**
 * No fallback is needed, since the type of garments guarantees a cut for every TopStyle.
 */
export function drawGarment({ top, colour, under }: Outfit): Garment {
  return garments[top](colour, under)
}

/**
 * What under means is up to the cut: the shirt below a cardigan, the sleeves of a varsity jacket,
 * the drawstrings of a hoodie.
 */
type Cut = (colour: string, under: string) => Garment

/**
 * Follows the right edge of body and is not mirrored, so the light seems to come from the left. It
 * has to be painted after the body fill, and takes the colour of whatever fills the body there:
 * dungarees pass under.
 */
const shadowSide = (colour: string) =>
  fill(shade(colour, 0.16), 'M57 100C62 116 47 148 46 174L45 217L26 217C30 180 30 130 40 88C48 90 54 94 57 100Z')

/**
 * Each torso begins by filling the whole body, so no gap can open behind a jacket's front. The
 * colour of that fill is the closed garment itself or the shirt that an open one reveals.
 */
const garments: Readonly<Record<TopStyle, Cut>> = {
  // The ribbon ends come before the bow and the knot comes last, hiding the point where the loops
  // meet. The buttons start at y 150, clear of the ribbon, which ends at 132.
  blouse: (colour, under) => ({
    torso:
      fill(colour, body) +
      shadowSide(colour) +
      line(shade(colour, 0.14), 2, 'M0 112L0 216') +
      dot(under, 0, 150, 2.6) +
      dot(under, 0, 174, 2.6),
    sleeve: colour,
    cuff: under,
    collar:
      fill(colour, 'M-19 74Q0 94 19 74L24 86Q0 106 -24 86Z') +
      fill(shade(under, 0.18), 'M-4 96L-17 132L-4 128L0 104L5 128L18 130L4 96Z') +
      fill(under, 'M0 96C-10 78 -32 82 -30 95C-30 109 -10 110 0 98C10 110 30 109 30 95C32 82 10 78 0 96Z') +
      dot(shade(under, 0.2), 0, 97, 5.6),
  }),
  // The halves stop at x -14 and 14, leaving a strip of shirt 28 wide at the hem. The buttons
  // stand outside both, so only one band gets them.
  cardigan: (colour, under) => ({
    torso:
      fill(under, body) +
      line(shade(under, 0.2), 2, 'M0 100L0 216') +
      both(
        fill(colour, `${leftHalf}-14 217C-8 180 -8 140 -22 84Z`) +
          line(shade(colour, 0.25), 5, 'M-23 86C-9 140 -9 180 -15 214'),
      ) +
      dot(glow(colour, 0.5), -14, 160, 3.2) +
      dot(glow(colour, 0.5), -15, 184, 3.2),
    sleeve: colour,
    cuff: shade(colour, 0.25),
    collar:
      fill(under, 'M-20 72L-30 88L-10 102L0 88L10 102L30 88L20 72Q0 90 -20 72Z') +
      line(shade(under, 0.22), 2, 'M-29 88L-10 101L0 88L10 101L29 88'),
  }),
  // The orange stripe starts on the same curve that ends the upper panel, from (-53, 130) to (53,
  // 130) through control point (0, 146); change the two together. Orange and white are fixed here
  // and do not follow the outfit.
  windbreaker: (colour, under) => ({
    torso:
      fill(colour, body) +
      fill(
        under,
        'M-57 100C-60 108 -57 118 -53 130Q0 146 53 130C57 118 60 108 57 100C48 84 30 86 18 76L-18 76C-30 86 -48 84 -57 100Z',
      ) +
      shadowSide(colour) +
      fill('#ffb43d', 'M-53 130Q0 146 53 130L52 137Q0 153 -52 137Z') +
      line('#ffffff', 3, 'M0 92L0 216') +
      dot('#ffb43d', 0, 150, 4),
    sleeve: colour,
    cuff: '#ffb43d',
    collar:
      fill(colour, 'M-24 64C-24 82 -28 88 -30 92Q0 108 30 92C28 88 24 82 24 64Q0 84 -24 64Z') +
      line('#ffffff', 3, 'M0 80L0 100'),
  }),
  // Has its own, narrower shaded strip in place of shadowSide, starting at x 32 at the hem rather
  // than 26. The strip follows the two halves, which would otherwise cover it.
  blazer: (colour, under) => ({
    torso:
      fill(under, body) +
      both(
        fill(colour, `${leftHalf}-6 217L-4 164L-22 84Z`) +
          fill(glow(colour, 0.16), 'M-20 80L-36 92L-40 114L-30 116L-5 164L-22 90Z'),
      ) +
      fill(shade(colour, 0.2), 'M57 100C62 116 47 148 46 174L45 217L32 217C36 180 36 130 46 90C52 92 55 95 57 100Z') +
      dot(glow(colour, 0.5), -8, 178, 3),
    sleeve: colour,
    cuff: under,
    collar: fill(under, 'M-19 58Q0 74 19 58L21 86Q0 100 -21 86Z') + line(shade(under, 0.2), 2.4, 'M-18 72Q0 86 18 72'),
  }),
  // The roles of the colours swap at the arms: under makes the sleeves and colour the cuffs. The
  // hem lines stop at x 44, just inside the body's edge of 45.
  varsity: (colour, under) => ({
    torso:
      fill(colour, body) +
      shadowSide(colour) +
      line('#ffffff', 2.6, 'M0 100L0 216') +
      [120, 146, 172, 198].map((y) => dot('#ffe08a', 4.6, y, 2.8)).join('') +
      fill('#ffe08a', 'M-29 116L-25.4 124L-17 125L-23 131L-21.4 139L-29 135L-36.6 139L-35 131L-41 125L-32.6 124Z') +
      line('#ffffff', 5, 'M-44 211L44 211') +
      line(ink, 2, 'M-44 206L44 206'),
    sleeve: under,
    cuff: colour,
    collar:
      fill(under, 'M-19 74Q0 92 19 74L21 84Q0 104 -21 84Z') +
      line(shade(colour, 0.3), 8, 'M-24 78Q-16 96 -2 103M24 78Q16 96 2 103') +
      line('#ffffff', 2, 'M-25 81Q-17 98 -4 105M25 81Q17 98 4 105'),
  }),
  // Instead of a shadow on the right it has a lighter strip on the left. The cord reaches y 142
  // and the pendant, centred at 150 with radius 12, starts at 138, so it covers the cord's lowest
  // point.
  turtleneck: (colour, under) => ({
    torso:
      fill(colour, body) +
      fill(
        glow(colour, 0.1),
        'M-57 100C-62 116 -47 148 -46 174L-45 217L-28 217C-32 180 -32 130 -42 90C-50 92 -54 95 -57 100Z',
      ) +
      line(under, 3, 'M-26 86Q-12 134 0 142Q12 134 26 86') +
      dot(shade(under, 0.35), 0, 150, 12) +
      dot('#d9f3ff', 0, 150, 8) +
      dot('#ffffff', -3, 147, 2.4),
    sleeve: colour,
    cuff: shade(colour, 0.3),
    collar:
      fill(glow(colour, 0.08), 'M-20 56Q0 74 20 56L23 86Q0 100 -23 86Z') +
      line(shade(colour, 0.35), 2.4, 'M-19 70Q0 84 19 70'),
  }),
  // The one cut with tails: they start at y 212, above the body's end at 217, so that no seam
  // opens, and part below y 214 into two panels. The buckle is a gold box with a smaller one in
  // the belt's shade on top, so both shades must match. The buttons at 132, 160 and 200 leave the
  // belt free.
  trench: (colour, under) => ({
    torso:
      fill(colour, body) +
      shadowSide(colour) +
      both(fill(shade(colour, 0.12), 'M-20 82L-46 92L-40 122L-4 146Z')) +
      [132, 160, 200].map((y) => dot(shade(colour, 0.45), -14, y, 3) + dot(shade(colour, 0.45), 14, y, 3)).join('') +
      fill(shade(colour, 0.35), 'M-47 174L47 174L46 187L-46 187Z') +
      box('#e9c46a', -9, 172, 18, 17, 3) +
      box(shade(colour, 0.35), -5, 176, 10, 9, 1),
    sleeve: colour,
    cuff: shade(colour, 0.35),
    collar:
      fill(under, 'M-24 66Q0 86 25 66C34 78 30 94 14 100C0 106 -20 102 -27 92Q-32 80 -24 66Z') +
      fill(shade(under, 0.15), 'M4 98L22 92L30 136L12 140Z') +
      line(glow(under, 0.5), 2.6, 'M-22 80Q0 96 24 80M12 122L25 119'),
    tails:
      fill(colour, 'M-45 212L-58 306L-10 300L0 214L10 300L58 306L45 212Z') +
      line(shade(colour, 0.25), 2.4, 'M0 214L-10 300M0 214L10 300'),
  }),
  // The shirt is shaded before the bib goes on, which keeps the bib evenly coloured. The straps
  // run down to y 130, past the bib's top at 126, and a gold dot sits on each joint.
  dungarees: (colour, under) => ({
    torso:
      fill(under, body) +
      shadowSide(under) +
      fill(colour, 'M-30 126L30 126L36 164L47 174L46 220L-46 220L-47 174L-36 164Z') +
      both(line(colour, 9, 'M-26 130L-34 90') + dot('#e9c46a', -26, 132, 4)) +
      fill(glow(colour, 0.22), 'M-15 142H15V160Q0 170 -15 160Z') +
      line(glow(colour, 0.5), 1.8, 'M-15 146L15 146M-29 130L29 130'),
    sleeve: under,
    cuff: under,
    collar: line(shade(under, 0.25), 5, 'M-20 78Q0 100 20 78'),
  }),
  // The badge starts at y 148, two units above the point where the cord ends, and is painted after
  // it, so the two look attached.
  press: (colour, under) => ({
    torso:
      fill(under, body) +
      line(shade(under, 0.15), 2, 'M0 100L0 216') +
      both(
        fill(colour, `${leftHalf}-13 217C-9 180 -8 140 -22 84Z`) +
          fill(glow(colour, 0.2), 'M-21 80L-36 90L-37 112L-10 150L-19 100Z'),
      ) +
      line('#ffcf4a', 3.6, 'M-22 84Q-10 130 0 150Q10 130 22 84') +
      box('#ffffff', -14, 148, 28, 36, 4) +
      box('#ff6a5c', -14, 148, 28, 10, 3) +
      dot(mix(colour, '#ffffff', 0.6), 0, 167, 5) +
      line(mix(colour, '#ffffff', 0.5), 2.4, 'M-7 178L7 178'),
    sleeve: colour,
    cuff: under,
    collar:
      fill(under, 'M-20 72L-30 86L-10 100L0 86L10 100L30 86L20 72Q0 90 -20 72Z') +
      line(shade(under, 0.18), 2, 'M-28 87L-10 99L0 86L10 99L28 87'),
  }),
  // The vest has an outline of its own because it starts at x 34 instead of the shoulder at 57,
  // leaving the shirt in view there. The dark zigzag repeats the light one 14 units lower.
  vest: (colour, under) => ({
    torso:
      fill(under, body) +
      fill(colour, 'M-34 85C-44 116 -46 148 -46 174L-45 217L45 217L46 174C46 148 44 116 34 85L24 82L0 144L-24 82Z') +
      line(shade(colour, 0.3), 5, 'M-26 84L0 146L26 84M-43 210L43 210') +
      line(glow(colour, 0.6), 3, 'M-42 164L-30 174L-18 164L-6 174L6 164L18 174L30 164L42 174') +
      line(shade(colour, 0.3), 3, 'M-42 178L-30 188L-18 178L-6 188L6 178L18 188L30 178L42 188'),
    sleeve: under,
    cuff: mix(under, '#c9b48a', 0.4),
    collar:
      fill(under, 'M-20 72L-30 88L-8 100L0 90L8 100L30 88L20 72Q0 90 -20 72Z') +
      line(shade(under, 0.2), 2, 'M-28 88L-8 99L0 90L8 99L28 88') +
      fill('#e8503a', 'M0 101L-21 91Q-26 101 -21 113L0 104L21 113Q26 101 21 91Z') +
      dot('#b5342a', 0, 102, 5),
  }),
  // The darker piece on the right is the far end of the cloth and must come before the front piece
  // that crosses over it. The beads sink towards the middle: x 16 gives y 97.6 and x 6 gives
  // 101.6.
  shawl: (colour, under) => ({
    torso:
      fill(under, body) +
      fill(shade(colour, 0.25), 'M20 76C34 86 50 86 60 100C68 130 60 170 56 196L18 186C24 150 16 110 8 96Z') +
      fill(
        colour,
        'M-20 76C-34 86 -50 86 -60 100C-70 140 -60 180 -56 200Q-10 196 40 150C34 128 22 106 18 78Q0 98 -20 76Z',
      ) +
      line(glow(colour, 0.4), 2.6, 'M-52 128Q-20 134 20 104M-56 156Q-12 158 32 128') +
      line(
        '#ffcf4a',
        2.4,
        'M-54 198L-56 210M-40 197L-40 210M-24 192L-22 205M-8 184L-4 197M10 174L16 186M26 162L33 173',
      ),
    sleeve: under,
    cuff: colour,
    collar:
      line(colour, 12, 'M-22 76Q0 100 22 76') +
      [-16, -6, 6, 16].map((x) => dot('#ffcf4a', x, 104 - Math.abs(x) * 0.4, 4)).join(''),
  }),
  // The three small dots are one dot turned about (0, 140), the centre of the emblem; they lie 8.5
  // units out with radius 3, so they stay inside its radius of 14. The front opens about 40 units
  // wide there, which keeps the emblem in view.
  overshirt: (colour, under) => ({
    torso:
      fill(under, body) +
      dot(mix(under, colour, 0.5), 0, 140, 14) +
      dot(under, 0, 140, 4) +
      [0, 120, 240].map((turn) => group(`rotate(${turn} 0 140)`, dot(under, 0, 131.5, 3))).join('') +
      both(
        fill(colour, `${leftHalf}-22 217C-18 180 -18 130 -26 86Z`) +
          fill(glow(colour, 0.2), 'M-20 76L-34 88L-30 106L-20 92Z') +
          box(shade(colour, 0.2), -43, 132, 18, 20, 3),
      ),
    sleeve: colour,
    cuff: shade(colour, 0.25),
    collar: line(shade(under, 0.2), 4.4, 'M-19 78Q0 98 19 78'),
  }),
  // The one cut with something behind: the back of the hood, in the darkest of its shades. The
  // strings differ in length, and each end dot is placed 2 units below its own string, so move
  // them in pairs.
  hoodie: (colour, under) => ({
    behind: fill(shade(colour, 0.3), 'M-44 90C-64 70 -56 40 -36 36L36 36C56 40 64 70 44 90Z'),
    torso:
      fill(colour, body) +
      shadowSide(colour) +
      fill(shade(colour, 0.22), 'M-28 170H28L36 206H-36Z') +
      line(under, 3.4, 'M-12 98L-14 136M12 98L13 130') +
      dot(under, -14, 138, 3.4) +
      dot(under, 13, 132, 3.4),
    sleeve: colour,
    cuff: shade(colour, 0.3),
    collar: fill(
      shade(colour, 0.18),
      'M-24 62C-42 70 -44 88 -32 96Q0 118 32 96C44 88 42 70 24 62C24 82 14 92 0 94C-14 92 -24 82 -24 62Z',
    ),
  }),
  // Shirt and cuffs are a fixed off-white, and under colours the tie. The tie starts at y 98 in
  // the torso, while its knot belongs to the collar and reaches down to 104, which hides the join.
  tweed: (colour, under) => ({
    torso:
      fill('#fffaf0', body) +
      fill(under, 'M-6 98L6 98L9 170L0 182L-9 170Z') +
      line(shade(under, 0.25), 2.4, 'M-7 118L7 114M-8 136L8 132M-8 154L8 150') +
      both(
        fill(colour, `${leftHalf}-8 217L-6 176L-24 84Z`) +
          fill(shade(colour, 0.2), 'M-21 78L-40 90L-42 118L-32 118L-7 176L-20 100Z') +
          line(shade(colour, 0.14), 1.8, 'M-40 140L-36 216M-28 170L-26 216'),
      ) +
      fill('#fffaf0', 'M-40 142L-22 138L-22 146L-39 150Z'),
    sleeve: colour,
    cuff: '#fffaf0',
    collar:
      fill('#fffaf0', 'M-20 72L-30 88L-9 100L0 90L9 100L30 88L20 72Q0 90 -20 72Z') +
      line('#d8cbb5', 2, 'M-28 88L-9 99L0 90L9 99L28 88') +
      fill(under, 'M-8 92L8 92L5 104L-5 104Z'),
  }),
  // Here colour is the shirt, so body and arms match. The waistcoat has a fixed colour, written
  // twice: for the cloth and for the base of its lighter seam.
  sleeves: (colour, under) => ({
    torso:
      fill(colour, body) +
      fill('#3a4356', 'M-34 85C-44 116 -46 148 -46 174L-45 217L45 217L46 174C46 148 44 116 34 85L22 82L0 150L-22 82Z') +
      line(glow('#3a4356', 0.25), 2, 'M0 152L0 216') +
      dot('#e9c46a', -5, 168, 2.8) +
      dot('#e9c46a', -5, 190, 2.8) +
      fill(under, 'M-5 96L5 96L8 138L0 148L-8 138Z'),
    sleeve: colour,
    cuff: under,
    collar:
      fill(colour, 'M-20 70L-28 88L-8 98L0 88L8 98L28 88L20 70Q0 90 -20 70Z') +
      line('#c9cfdb', 2, 'M-27 88L-8 97L0 88L8 97L27 88') +
      fill(under, 'M-7 90L7 90L5 101L-5 101Z'),
  }),
  // Sleeveless, so it does not use leftHalf: its panel starts at x -46 instead of the shoulder at
  // -57, and the arms take the under colour. The red-topped tool is outside both and therefore
  // sticks out of one pocket only.
  utility: (colour, under) => ({
    torso:
      fill(under, body) +
      both(
        fill(colour, 'M-24 82C-34 84 -42 84 -46 90C-48 120 -47 148 -46 174L-45 217L-8 217L-8 150L-28 100Z') +
          box(shade(colour, 0.2), -42, 124, 24, 24, 4) +
          line(glow(colour, 0.4), 2.4, 'M-41 131L-19 131') +
          box(shade(colour, 0.2), -42, 172, 28, 32, 4) +
          line(glow(colour, 0.4), 2.4, 'M-41 181L-15 181'),
      ) +
      line('#4a3a52', 4, 'M-30 116L-30 128') +
      dot('#e8405a', -30, 116, 3),
    sleeve: under,
    cuff: under,
    collar: line(shade(under, 0.18), 4.4, 'M-19 78Q0 98 19 78'),
  }),
  // The collar here is a towel that hangs down to y 152. As part of the collar it is painted over
  // the neck, which a torso piece would not be.
  track: (colour, under) => ({
    torso:
      fill(colour, body) +
      shadowSide(colour) +
      fill(under, 'M-54 92L-48 88L-26 130L0 138L26 130L48 88L54 92L30 142L0 151L-30 142Z') +
      line('#ffffff', 3, 'M0 92L0 216'),
    sleeve: colour,
    cuff: under,
    collar:
      fill(
        '#fff8ec',
        'M-26 66C-44 74 -42 94 -38 150L-20 152C-24 120 -24 100 -16 92Q0 100 16 92C24 100 24 120 20 152L38 150C42 94 44 74 26 66Q0 92 -26 66Z',
      ) + line(under, 3, 'M-38 140L-21 142M38 140L21 142'),
  }),
  // The pocket cloth is outside both, so it appears on one side, and it follows the jacket halves
  // that would cover it. The gap between the halves is 8 units, and the button bridges its left
  // edge.
  velvet: (colour, under) => ({
    torso:
      fill(under, body) +
      both(
        fill(colour, `${leftHalf}-4 217L-4 172L-22 84Z`) +
          fill(shade(colour, 0.35), 'M-20 80C-40 92 -42 130 -5 172L-20 100Z'),
      ) +
      fill('#ffffff', 'M24 128L42 124L41 134L26 137Z') +
      fill('#e8405a', 'M26 128L32 119L35 126L41 120L41 126Z') +
      dot('#e9c46a', -2, 186, 3.2),
    sleeve: colour,
    cuff: under,
    collar: fill(under, 'M-20 56Q0 74 20 56L23 88Q0 104 -23 88Z') + line(glow(under, 0.25), 2.2, 'M-19 70Q0 84 19 70'),
  }),
  // Four places give eight flowers, since both mirrors them. The paths are relative, so a pair of
  // numbers moves the whole flower. The zero defaults do not apply, as each pair is complete; they
  // serve a compiler that treats array elements as possibly undefined.
  shirt: (colour, under) => ({
    torso:
      fill(under, body) +
      both(
        fill(colour, `${leftHalf}-18 217C-14 180 -14 130 -24 84Z`) +
          [
            [-44, 112],
            [-30, 138],
            [-38, 166],
            [-27, 194],
          ]
            .map(
              ([x = 0, y = 0]) =>
                fill('#3f8f7a', `M${x} ${y}q-9 -9 -10 2q10 8 10 -2q9 -9 10 2q-9 8 -10 -2Z`) + dot('#ff6a5c', x, y, 3),
            )
            .join(''),
      ) +
      both(fill(glow(colour, 0.3), 'M-20 74L-36 88L-28 108L-18 92Z')),
    sleeve: colour,
    cuff: colour,
    collar: line(shade(under, 0.18), 4.4, 'M-19 78Q0 98 19 78'),
  }),
}

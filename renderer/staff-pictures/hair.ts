/*
 * Turns a hair style and its colours into two strings of SVG shapes, one to paint before the head
 * and one after it. drawHair derives a dark and a light tone and hands all three to the function
 * that the table holds for the style. Dark mostly fills the back and draws the partings, light
 * draws the shine. The drawings share the face's coordinates but know nothing of the face shape,
 * so a front has to suit the narrowest cheek, 42, as well as the widest, 47.
 */
import { glow, shade } from './colour.ts'
import type { HairStyle } from './persona.ts'
import { both, dot, fill, line, oval } from './shapes.ts'

export interface Hair {
  /** Behind the neck and the shoulders. */
  readonly back: string
  /** Over the forehead and the ears. */
  readonly front: string
}

/**
 * Everybody's hair is cut by hand. A style must be known by its outline alone, because at 36 pixels the outline is all
 * that is left of it.
 */
export function drawHair(style: HairStyle, colour: string, streak?: string): Hair {
  // A streak replaces the light tone altogether, so it shows wherever a style uses `light`.
  // Otherwise light is 20% towards cream, which turns '#000000' into '#33312d', and dark is 30%
  // towards plum, which turns '#ffffff' into '#bfb7c3'.
  return styles[style](colour, shade(colour, 0.3), streak ?? glow(colour, 0.2))
}

/**
 * A cut returns both layers at once, since many outlines only work as a pair.
 */
type Cut = (colour: string, dark: string, light: string) => Hair

/**
 * Typed as a full Record, so a style added to HairStyle without a cut fails to compile.
 */
const styles: Readonly<Record<HairStyle, Cut>> = {
  // The front is one closed shape: over the crown from side to side, then back along the hairline
  // with a notch at -10 -52. The dark line starts at that very point and carries the parting up to
  // the crown, so the two must move together.
  parted: (colour, dark, light) => ({
    back:
      dot(dark, 40, 46, 19) +
      fill(dark, 'M-48 -10C-52 30 -40 52 -22 56L24 56C42 50 52 26 48 -10Z') +
      line(colour, 3, 'M30 36Q42 32 52 44'),
    front:
      fill(
        colour,
        'M-49 16C-62 -34 -42 -77 4 -76C46 -76 62 -34 49 16C46 10 46 -2 41 -12C34 -24 12 -26 -10 -52C-16 -34 -32 -22 -41 -12C-46 -2 -46 8 -49 16Z',
      ) +
      line(light, 3, 'M8 -68C30 -64 42 -48 46 -28') +
      line(dark, 2.4, 'M-10 -52Q-14 -64 -8 -74'),
  }),
  // Twelve overlapping circles of one colour: nine around the head and three for the fringe. They
  // melt into one blot, and the light and dark arcs painted afterwards tell the curls apart. The
  // zeros in the destructuring satisfy the type checker, which may treat array elements as
  // possibly missing; each row has its three numbers.
  mop: (colour, dark, light) => ({
    back: fill(dark, 'M-54 -30C-62 0 -56 26 -44 30L44 30C56 26 62 0 54 -30Z'),
    front:
      [
        [-46, -22, 16],
        [-50, -2, 12],
        [-40, -46, 19],
        [-20, -66, 20],
        [6, -72, 21],
        [30, -60, 20],
        [46, -40, 17],
        [51, -16, 14],
        [50, 3, 10],
        [-24, -40, 17],
        [2, -46, 18],
        [26, -40, 16],
      ]
        .map(([x = 0, y = 0, radius = 0]) => dot(colour, x, y, radius))
        .join('') +
      line(light, 3, 'M-30 -64Q-18 -74 -10 -64M2 -78Q16 -80 18 -68M32 -54Q44 -56 42 -44M-46 -38Q-36 -46 -32 -36') +
      line(dark, 2.6, 'M-20 -42Q-12 -50 -6 -42M10 -42Q18 -50 24 -40M-50 -14Q-44 -22 -40 -14'),
  }),
  // Buns come before the cap of hair, which covers their inner edge and makes them look attached.
  // They reach 61 to each side and up to -90, well clear of the cap's top at -74.
  buns: (colour, dark, light) => ({
    back: fill(dark, 'M-48 -20C-52 20 -44 40 -30 44L30 44C44 40 52 20 48 -20Z'),
    front:
      both(dot(colour, 39, -68, 22) + line(dark, 2.6, 'M30 -74Q42 -84 50 -70Q52 -58 40 -58')) +
      both(line(light, 3, 'M28 -80Q36 -88 46 -84')) +
      fill(
        colour,
        'M-49 14C-60 -34 -40 -74 0 -74C40 -74 60 -34 49 14L43 4L42 -16L34 -22L30 -10L20 -26L12 -12L2 -28L-8 -14L-16 -28L-24 -12L-34 -24L-42 -14L-43 4Z',
      ) +
      line(dark, 2.4, 'M0 -74L0 -56') +
      both(line(light, 3, 'M16 -66Q32 -58 40 -40')),
  }),
  // Longer on the right: the front ends near 50 on the left and 62 on the right, and the back
  // follows. The second fill is the blunt fringe, whose lower edge at about -10 hides the
  // opening's straight top at -14.
  bob: (colour, dark, light) => ({
    back: fill(dark, 'M-52 -20C-58 20 -56 44 -50 56L-20 50L20 54L58 66C62 40 58 10 52 -20Z'),
    front:
      fill(
        colour,
        'M-52 50C-58 44 -62 0 -54 -30C-46 -64 -24 -76 2 -76C34 -76 52 -56 57 -24C62 8 62 44 60 62L42 54C46 30 46 6 42 -14L-36 -14C-42 0 -42 24 -40 46Z',
      ) +
      fill(colour, 'M-44 -40L46 -40L43 -11L-41 -8Z') +
      line(light, 4, 'M-36 -42Q0 -54 38 -42') +
      line(dark, 2.4, 'M-14 -34L-15 -11M8 -36L8 -12M28 -34L29 -13'),
  }),
  // Hair falls to both sides from 4 -48. The light panel starts at the same point and follows the
  // right edge of the opening, so a streak appears here as a broad area and not just as thin
  // strokes.
  curtain: (colour, dark, light) => ({
    back: fill(dark, 'M-48 -20C-52 10 -46 26 -38 30L38 30C46 26 52 10 48 -20Z'),
    front:
      fill(
        colour,
        'M-47 8C-60 -22 -52 -66 -14 -74C-6 -80 8 -80 16 -74C52 -66 60 -22 47 8C47 -4 46 -10 40 -14C30 -16 14 -26 4 -48C-2 -28 -18 -14 -38 -10C-44 -6 -46 0 -47 8Z',
      ) +
      fill(light, 'M4 -48C12 -30 26 -18 40 -14C44 -12 46 -4 47 4C52 -14 50 -28 44 -36C34 -30 14 -38 4 -48Z') +
      line(dark, 2.4, 'M4 -48Q0 -62 4 -76M-14 -32Q-28 -26 -36 -26'),
  }),
  // Straight segments between the curves make the spikes. The tufts at -60 8 and 62 4 stick out
  // past the ears and break up the outline.
  tousled: (colour, dark, light) => ({
    back: fill(dark, 'M-50 -20C-60 14 -56 36 -46 46L-40 38L-34 50L-24 44L24 44L34 52L40 40L48 46C58 30 58 0 50 -20Z'),
    front:
      fill(
        colour,
        'M-48 22L-54 6L-60 8C-60 -14 -60 -58 -18 -72C8 -82 54 -66 57 -18L62 4L54 4L50 22C46 10 46 -4 42 -14L30 -28L24 -8L10 -28L-2 -6L-12 -28L-26 -6L-32 -22C-42 -12 -44 4 -48 22Z',
      ) +
      line(light, 3, 'M-30 -56Q-14 -68 8 -68M26 -62Q42 -52 46 -36') +
      line(dark, 2.4, 'M10 -30Q6 -42 12 -50M-12 -30Q-18 -42 -10 -54'),
  }),
  // The back swells and narrows down to about 100, with left and right written out separately, so
  // a change to one side needs its mirrored numbers on the other. The front is uneven, with its
  // parting at 16 -50.
  waves: (colour, dark, light) => ({
    back:
      fill(
        dark,
        'M-48 -30C-70 0 -58 18 -66 38C-74 58 -58 74 -64 92C-58 106 -40 106 -30 98L30 98C42 108 60 106 66 92C60 74 74 58 66 38C58 18 70 0 48 -30Z',
      ) + line(colour, 3, 'M-58 40Q-64 58 -52 74Q-48 88 -54 96M58 40Q64 58 52 74Q48 88 54 96'),
    front:
      fill(
        colour,
        'M-46 30C-66 14 -58 -6 -57 -26C-52 -62 -30 -77 4 -76C40 -76 54 -56 58 -24C60 -4 66 14 48 32C50 18 46 0 42 -14C32 -18 22 -30 16 -50C4 -28 -24 -20 -41 -10C-46 4 -50 18 -46 30Z',
      ) +
      line(light, 3.4, 'M-40 -36C-30 -56 -12 -66 8 -66M30 -58Q46 -44 48 -24') +
      line(dark, 2.4, 'M16 -50Q16 -64 12 -74'),
  }),
  // The hairline is a curve from -20 at the temples with control points at -34, which puts its
  // middle at -30.5.
  cropped: (colour, dark, light) => ({
    back: fill(dark, 'M-47 -20C-50 10 -46 20 -40 24L40 24C46 20 50 10 47 -20Z'),
    front:
      fill(colour, 'M-48 10C-56 -30 -40 -72 0 -72C40 -72 56 -30 48 10L42 -4L41 -20C28 -34 -28 -34 -41 -20L-42 -4Z') +
      line(light, 3, 'M-26 -56Q0 -66 26 -56'),
  }),
  // The tail belongs to the back and swings out to the right, so the head covers its root. The tie
  // is the last stroke of the front, in a fixed blue that ignores hair colour and streak. The
  // second fill in front is a lock before the left ear.
  ponytail: (colour, dark, light) => ({
    back:
      fill(dark, 'M10 -64C30 -104 78 -92 78 -46C80 -14 66 4 74 30C58 26 46 6 50 -20C52 -40 44 -56 30 -54Z') +
      line(colour, 3, 'M44 -78Q66 -74 66 -44Q66 -18 62 4') +
      fill(dark, 'M-46 -20C-50 10 -44 26 -36 30L36 30C44 26 50 10 46 -20Z'),
    front:
      fill(
        colour,
        'M-48 14C-60 -32 -40 -74 4 -75C42 -75 58 -36 48 14C45 6 46 -6 41 -18C22 -26 -4 -30 -20 -44C-26 -28 -34 -22 -41 -14C-46 -4 -45 6 -48 14Z',
      ) +
      fill(colour, 'M-48 -12C-50 8 -48 28 -43 40C-38 26 -39 8 -39 -16Z') +
      line(light, 3, 'M-18 -56C0 -66 20 -62 34 -50M-6 -46C12 -50 30 -42 40 -28') +
      line('#7cc4ff', 8, 'M26 -74L38 -64'),
  }),
  // Dark sides are painted in front too, before the coloured volume, so that the top stands out
  // from them.
  quiff: (colour, dark, light) => ({
    back: fill(dark, 'M-46 -20C-49 8 -45 22 -40 26L40 26C45 22 49 8 46 -20Z'),
    front:
      fill(dark, 'M-47 12C-54 -20 -46 -52 -24 -60L30 -58C48 -48 54 -20 47 12L42 -2L40 -28L-40 -28L-42 -2Z') +
      fill(
        colour,
        'M-42 -28C-60 -52 -42 -80 -18 -78C-8 -92 22 -92 32 -78C54 -76 56 -48 44 -30C36 -24 26 -34 14 -30C2 -24 -8 -34 -20 -30C-30 -22 -36 -22 -42 -28Z',
      ) +
      line(light, 3.4, 'M-30 -62Q-20 -76 -4 -70M8 -76Q26 -82 34 -66M-14 -52Q0 -62 14 -52'),
  }),
  // The name sets no colour; that still comes from the caller. The dark wedge opens from the
  // parting at -14 -46 and has to follow it.
  silver: (colour, dark, light) => ({
    back: fill(dark, 'M-52 -24C-66 4 -62 36 -48 50C-36 58 -26 50 -22 44L22 44C26 50 36 58 48 50C62 36 66 4 52 -24Z'),
    front:
      fill(
        colour,
        'M-42 48C-64 46 -66 8 -58 -22C-52 -66 -24 -82 0 -78C34 -86 54 -58 58 -24C66 8 64 46 42 48C50 32 46 4 41 -12C24 -14 4 -24 -14 -46C-18 -28 -34 -18 -41 -8C-46 6 -50 32 -42 48Z',
      ) +
      fill(dark, 'M-14 -46C-8 -36 6 -26 18 -20C8 -32 -2 -48 -4 -76C-14 -72 -16 -58 -14 -46Z') +
      line(light, 3.4, 'M10 -68C32 -64 44 -46 48 -20M-52 6Q-56 24 -50 38'),
  }),
  // The back falls to 112, while the front strands stop at 74 and frame the cheeks. The fringe
  // sweeps down to the left, from -12 at the right temple to 8.
  long: (colour, dark, light) => ({
    back:
      fill(dark, 'M-50 -30C-62 10 -58 60 -62 112L62 112C58 60 62 10 50 -30Z') +
      line(colour, 3, 'M-52 40L-54 106M52 40L54 106M-44 60L-45 108M44 60L45 108'),
    front:
      fill(
        colour,
        'M-44 74C-60 70 -60 10 -56 -24C-50 -62 -28 -76 0 -76C28 -76 50 -62 56 -24C60 10 60 70 44 74C48 40 46 4 42 -12C34 -12 30 -10 24 -7C10 -10 -2 -4 -10 4C-20 10 -32 12 -40 8C-42 30 -42 52 -44 74Z',
      ) + line(light, 3.4, 'M-34 -22Q-20 -10 -2 -12M-52 8L-51 48'),
  }),
  // The knot is painted before the cap, whose top at about -73 hides the knot's lower part.
  topknot: (colour, dark, light) => ({
    back: fill(dark, 'M-46 -20C-49 8 -45 22 -40 26L40 26C45 22 49 8 46 -20Z'),
    front:
      dot(colour, 6, -82, 17) +
      line(dark, 2.6, 'M-4 -86Q6 -96 16 -86Q20 -76 8 -74') +
      fill(
        colour,
        'M-48 12C-58 -30 -38 -72 2 -73C42 -72 58 -30 48 12L42 -2C44 -22 32 -42 2 -44C-30 -42 -44 -22 -42 -2Z',
      ) +
      line(light, 2.8, 'M-38 -30Q-26 -54 -4 -66M40 -30Q30 -54 14 -66M-14 -46Q-8 -58 0 -66'),
  }),
  // Tufts beside the ears and a fixed gleam on the scalp. `light` isn't taken, so a streak has no
  // effect.
  bald: (colour, dark) => ({
    back: both(oval(colour, 46, -7, 9, 17, -8) + line(dark, 2, 'M51 -16Q54 -8 52 0')),
    front: line('#ffe9d2', 4, 'M-26 -44Q-18 -54 -4 -56'),
  }),
  // The circle in the back is larger than the bun in front, 20 against 17, and leaves a dark rim
  // around it. Nothing is drawn behind the neck.
  tight: (colour, dark, light) => ({
    back: dot(dark, 4, -70, 20),
    front:
      dot(colour, 4, -76, 17) +
      fill(
        colour,
        'M-48 12C-58 -30 -40 -72 0 -73C40 -72 58 -30 48 12C46 0 46 -12 40 -24C26 -38 -26 -38 -40 -24C-46 -12 -46 0 -48 12Z',
      ) +
      line(light, 2.8, 'M-34 -42Q-20 -58 0 -62M34 -42Q22 -58 8 -62') +
      line(dark, 2.6, 'M-8 -82Q4 -92 16 -80'),
  }),
  // Nine dark circles form the halo, 86 to each side and up to -100, and seven coloured ones the
  // hairline. The outer light strokes, around 64 from the middle, belong to the front but land on
  // the circles of the back, so move both together.
  cloud: (colour, dark, light) => ({
    back: [
      [-58, -14, 26],
      [-62, 16, 24],
      [-50, 40, 22],
      [58, -14, 26],
      [62, 16, 24],
      [50, 40, 22],
      [-40, -52, 30],
      [0, -68, 32],
      [40, -52, 30],
    ]
      .map(([x = 0, y = 0, radius = 0]) => dot(dark, x, y, radius))
      .join(''),
    front:
      [
        [-44, -34, 17],
        [-28, -52, 19],
        [-4, -58, 20],
        [22, -54, 19],
        [42, -36, 17],
        [-50, -14, 13],
        [50, -14, 13],
      ]
        .map(([x = 0, y = 0, radius = 0]) => dot(colour, x, y, radius))
        .join('') +
      line(
        light,
        3,
        'M-38 -54Q-28 -64 -20 -54M-10 -68Q2 -76 8 -64M22 -60Q34 -64 34 -52M-70 4Q-64 -6 -58 2M58 2Q64 -6 70 4M-66 -22Q-60 -32 -52 -24M52 -24Q60 -32 66 -22',
      ) +
      line(dark, 2.6, 'M-34 -36Q-26 -44 -20 -36M-4 -42Q4 -50 10 -42M26 -38Q32 -46 38 -38'),
  }),
  // Front strands reach 40 on both sides of a parting at 6 -46, and the back flares out below them
  // to about 60.
  surfer: (colour, dark, light) => ({
    back: fill(dark, 'M-50 -24C-62 8 -52 28 -60 52C-50 62 -36 62 -26 54L26 54C36 62 50 62 60 52C52 28 62 8 50 -24Z'),
    front:
      fill(
        colour,
        'M-44 40C-62 34 -58 -4 -56 -24C-50 -62 -26 -76 2 -75C32 -76 52 -60 57 -24C58 -4 62 34 44 40C50 22 46 0 42 -16C28 -20 14 -30 6 -46C-4 -30 -26 -22 -41 -14C-46 0 -50 22 -44 40Z',
      ) + line(light, 3.2, 'M14 -66Q36 -60 46 -34M-48 8Q-52 20 -48 32M48 8Q52 20 48 32'),
  }),
  // No fringe: the hairline stays high, and three light strokes along the crown show the direction
  // of the combing.
  slick: (colour, dark, light) => ({
    back: fill(dark, 'M-46 -20C-49 8 -45 24 -38 28L38 28C45 24 49 8 46 -20Z'),
    front:
      fill(
        colour,
        'M-47 10C-58 -30 -42 -74 4 -76C44 -76 58 -34 47 10L42 -6C46 -30 36 -40 20 -46C0 -52 -26 -46 -36 -30C-42 -22 -43 -12 -42 -4Z',
      ) + line(light, 3, 'M-30 -46C-14 -62 14 -66 34 -54M-22 -54C-4 -70 20 -72 36 -62M-36 -36Q-34 -44 -28 -50'),
  }),
  // Strands are thick strokes, not filled shapes. In the back a light dot sits 6 above the end of
  // each strand, so a streak colours these beads too. In front a thin light stroke runs along each
  // thick one to keep neighbours apart.
  locs: (colour, dark, light) => ({
    back: both(
      line(dark, 12, 'M44 -24Q62 6 56 36M32 -30Q52 10 44 48') + dot(light, 56, 30, 3.4) + dot(light, 44, 42, 3.4),
    ),
    front:
      fill(colour, 'M-47 8C-58 -30 -40 -72 0 -73C40 -72 58 -30 47 8L42 -14C36 -34 -36 -34 -42 -14Z') +
      line(
        colour,
        11,
        'M-30 -52Q-46 -40 -48 -14M-14 -62Q-34 -50 -36 -24M8 -64Q-8 -50 -16 -30M26 -58Q20 -44 8 -32M36 -48Q40 -36 30 -26M44 -36Q52 -20 50 -2',
      ) +
      line(light, 2, 'M-34 -44Q-44 -34 -45 -18M-12 -56Q-28 -46 -32 -28M10 -58Q-4 -48 -11 -34M28 -52Q22 -42 13 -34'),
  }),
}

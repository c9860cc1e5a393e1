/*
 * Builds a member's face as a string of SVG shapes, with x 0 at the middle of the head and larger
 * y further down. The persona picks lasting features from tables and switches, while the
 * expression picks a mood that sets eyes, brows, mouth and gaze. drawFace joins the pieces back to
 * front, so the order of the strings decides what covers what. Left eye and brow are drawn as they
 * are and the right ones are flipped, which is why gaze and highlight need a change of sign.
 * Nothing is kept between calls.
 */
import { ink, mix, shade } from './colour.ts'
import type { BrowStyle, Expression, FaceShape, Glasses, NoseStyle, Persona, Whiskers } from './persona.ts'
import { both, dot, fill, group, line, oval } from './shapes.ts'

/** Half width at the cheekbones, where the jaw turns, and the chin's depth and width. */
const faceShapes: Readonly<
  Record<FaceShape, readonly [cheek: number, jawX: number, jawY: number, chin: number, chinX: number]>
> = {
  oval: [44, 35, 34, 57, 13],
  round: [47, 40, 34, 53, 20],
  long: [42, 34, 38, 62, 13],
  square: [45, 40, 37, 57, 20],
  heart: [45, 32, 33, 57, 9],
}

/**
 * Runs from the crown down the left side to the chin and up the right side. `right` pulls in the
 * right half alone: for 'oval' with 7 the cheek goes from 44 to 37 and the jaw from 35 to 28.7,
 * while the left half stays put. Laying the narrowed shape over the full one leaves a shaded strip
 * along the right of the face.
 */
function outline(shape: FaceShape, right = 0): string {
  // The path below writes a literal minus in front of several of these values, so they must not
  // turn negative after the subtractions. A jawX under 5, for instance, would put a double minus
  // into the path.
  const [cheek, jawX, jawY, chin, chinX] = faceShapes[shape]
  const edge = cheek - right
  const jaw = jawX - right * 0.9
  return (
    `M0 -62C-${cheek * 0.66} -62 -${cheek} -44 -${cheek} -8C-${cheek} 8 -${jawX + 4} ${jawY - 12} -${jawX} ${jawY}` +
    `C-${jawX - 5} ${jawY + 11} -${chinX + 5} ${chin} 0 ${chin}` +
    `C${chinX + 5 - right * 0.5} ${chin} ${jaw - 5} ${jawY + 11} ${jaw} ${jawY}` +
    `C${jaw + 4} ${jawY - 12} ${edge} 8 ${edge} -8C${edge} -44 ${edge * 0.66} -62 0 -62Z`
  )
}

/**
 * Sides are those of the picture: `left` is the eye at negative x.
 */
interface Mood {
  readonly left: EyeState
  readonly right: EyeState
  readonly mouth: MouthShape
  /** Lift of the inner and the outer end of the brows; one side may do something of its own. */
  readonly brow: readonly [inner: number, outer: number]
  /**
   * Keeps the inner-to-outer order, because the right brow is flipped as a whole. Without it both
   * sides follow `brow`.
   */
  readonly rightBrow?: readonly [inner: number, outer: number]
  /**
   * Shift of the pupils as seen in the picture: positive x is right, positive y is down. Without
   * it the eyes look straight ahead.
   */
  readonly look?: readonly [x: number, y: number]
}

type EyeState = 'open' | 'arc' | 'shut' | 'half' | 'wide'
type MouthShape = 'smile' | 'grin' | 'laugh' | 'flat' | 'small' | 'smirk' | 'round' | 'wobble' | 'soft'

/**
 * A positive lift raises the end of a brow and a negative one lowers it. In 'worry', [6, -3]
 * raises the end by the nose by 6 and drops the outer end by 3, which gives the slant.
 */
const moods: Readonly<Record<Expression, Mood>> = {
  smile: { left: 'open', right: 'open', mouth: 'smile', brow: [0, 0] },
  grin: { left: 'open', right: 'open', mouth: 'grin', brow: [2, 2] },
  laugh: { left: 'arc', right: 'arc', mouth: 'laugh', brow: [4, 3] },
  focus: { left: 'open', right: 'open', mouth: 'soft', brow: [0, 2], look: [0, 2.5] },
  think: { left: 'open', right: 'open', mouth: 'small', brow: [-1, 0], rightBrow: [3, 6], look: [2.5, -3] },
  wink: { left: 'open', right: 'arc', mouth: 'grin', brow: [3, 3], rightBrow: [-2, 0] },
  surprise: { left: 'wide', right: 'wide', mouth: 'round', brow: [8, 7] },
  worry: { left: 'open', right: 'open', mouth: 'wobble', brow: [6, -3], look: [0, 1] },
  smirk: { left: 'open', right: 'open', mouth: 'smirk', brow: [-3, 1], rightBrow: [0, 6] },
  content: { left: 'shut', right: 'shut', mouth: 'soft', brow: [2, 1] },
  drowsy: { left: 'half', right: 'half', mouth: 'smirk', brow: [-1, 1], rightBrow: [2, 4] },
}

/** One eye, seen from the left one; the right one is its mirror image, but looks the same way. */
function eye(state: EyeState, lashes: boolean, look: readonly [number, number], mirrored: boolean): string {
  const flick = lashes ? line(ink, 2.6, 'M-7.5 -3.5L-11.5 -6.5') : ''
  // drawFace flips the right eye with scale(-1 1), which would also turn its gaze around. Negating
  // x first cancels that: the 2.5 of 'think' becomes -2.5 here and 2.5 again once flipped, so both
  // pupils go right.
  const x = mirrored ? -look[0] : look[0]
  // The same correction for the highlight: 1.6 flips to -1.6, so it sits left of the pupil's
  // middle in both eyes.
  const shine = mirrored ? 1.6 : -1.6
  switch (state) {
    case 'open':
      return (
        oval(ink, x, look[1], 4.7, 6.2) +
        dot('#fff', x + shine, look[1] - 2.4, 1.7) +
        line(ink, 2.6, 'M-8 -3.2Q-2 -9.6 7 -5.6') +
        flick
      )
    // The pupil is the lower half of an ellipse, cut off flat at the lid, so only the sideways
    // part of `look` counts here.
    case 'half':
      return (
        fill(ink, `M${x - 4.9} -.4A4.9 6.4 0 0 0 ${x + 4.9} -.4Z`) +
        line(ink, 3, 'M-8.5 .2Q0 -2.6 8 -.6') +
        line(ink, 1.6, 'M-6 -5Q0 -7.4 6 -5.4') +
        flick
      )
    // White goes down before the pupil. The height is fixed and lashes are not drawn in this
    // state.
    case 'wide':
      return oval('#fff', 0, -1, 7.6, 8.6) + oval(ink, x, -0.5, 3.6, 4.4) + dot('#fff', x + shine * 0.8, -2.2, 1.3)
    // No pupil in this state or the next, so `look` has no effect. This curve bows upwards, the
    // one of 'shut' downwards.
    case 'arc':
      return line(ink, 3.4, 'M-7.5 2Q0 -8 7.5 2') + (lashes ? line(ink, 2.6, 'M-7 0L-11 -1.6') : '')
    case 'shut':
      return line(ink, 3.2, 'M-7.5 -1Q0 6 7.5 -1') + (lashes ? line(ink, 2.4, 'M-6.6 .8L-10.6 2.6') : '')
  }
}

const browShapes: Readonly<Record<BrowStyle, readonly [width: number, arch: number, length: number]>> = {
  soft: [3.8, 4, 9],
  straight: [4.4, 1.5, 10],
  bold: [6.4, 3.5, 11],
  arched: [3.6, 7, 10],
  thin: [2.6, 5, 9],
}

/**
 * Drawn around the left eye's centre, outer end first. 'soft' at rest has its ends at -15 and -16
 * and its bend at -21; with the [8, 7] of 'surprise' they move to -22, -24 and -28.5. The bend
 * moves by the mean of both lifts, so the arch survives a slanted brow.
 */
function brow(style: BrowStyle, colour: string, [inner, outer]: readonly [number, number]): string {
  const [width, arch, length] = browShapes[style]
  return line(
    colour,
    width,
    `M${-length} ${-15 - outer}Q-1 ${-17 - arch - (inner + outer) / 2} ${length - 1} ${-16 - inner}`,
  )
}

const noses: Readonly<Record<NoseStyle, string>> = {
  button: 'M-4 17Q0 21.5 5 17.5',
  straight: 'M2 3Q5 12 6.5 16Q5 20.5 -1.5 19.5',
  broad: 'M-7.5 16.5Q-4 21 0 19.5Q5 21 8 16',
  hook: 'M3 0Q11 12 9 17.5Q5 21 0 19',
}

function mouth(shape: MouthShape, skin: string): string {
  // Derived from the skin, 45% towards rose and then 25% towards plum, so closed mouths match any
  // skin tone. The open mouths use fixed colours.
  const corner = shade(mix(skin, '#c2405a', 0.45), 0.25)
  switch (shape) {
    case 'smile':
      return line(corner, 3.2, 'M-10.5 31Q0 41 11 30.5')
    case 'soft':
      return line(corner, 3.2, 'M-8 33Q0 39 8.5 32.5')
    case 'flat':
      return line(corner, 3.2, 'M-7.5 34Q0 32.6 8 34')
    case 'small':
      return line(corner, 3.2, 'M-2 34.5Q4 32 9 34')
    case 'smirk':
      return line(corner, 3.2, 'M-8 34.5Q3 37.5 11 29.5')
    case 'wobble':
      return line(corner, 3.2, 'M-9.5 35.5Q-5 31 0 34.5T10 34')
    case 'round':
      return oval('#7a2438', 1, 36, 5.2, 6.6) + oval('#e8798a', 1, 39.6, 3.2, 2.2)
    // The dark opening is painted first, then the teeth, and for 'laugh' the tongue last. In
    // another order the opening would hide them.
    case 'grin':
      return (
        fill('#7a2438', 'M-13 29Q0 32.5 13.5 28.5Q12 44 .5 44.5Q-11 44 -13 29Z') +
        fill('#fff', 'M-11.8 30Q0 33 12.3 29.6L11.4 34Q0 36.4 -10.9 34.2Z')
      )
    case 'laugh':
      return (
        fill('#7a2438', 'M-15.5 26.5Q0 30 16 26Q15 47.5 .5 48Q-13.5 47.5 -15.5 26.5Z') +
        fill('#fff', 'M-14.2 27.6Q0 31 14.7 27.2L13.8 32Q0 34.8 -13.2 32.2Z') +
        fill('#ee8492', 'M-9 43Q0 36.5 9.6 42.6Q5.5 47.8 .5 48Q-5 47.8 -9 43Z')
      )
  }
}

/**
 * 'beard' and 'strap' are traced from the jaw measures and 'goatee' takes the chin's depth, so
 * these follow the face shape. The others are fixed drawings around the upper lip.
 */
function whiskers(kind: Whiskers, colour: string, shape: FaceShape): string {
  const [cheek, jawX, jawY, chin, chinX] = faceShapes[shape]
  switch (kind) {
    case 'beard':
      return fill(
        colour,
        `M-${cheek + 1} -2C-${cheek + 2} 22 -${jawX + 4} ${jawY + 8} -${jawX - 6} ${jawY + 17}C-${chinX + 8} ${chin + 9} -9 ${chin + 11} 0 ${chin + 11}` +
          `C9 ${chin + 11} ${chinX + 8} ${chin + 9} ${jawX - 6} ${jawY + 17}C${jawX + 4} ${jawY + 8} ${cheek + 2} 22 ${cheek + 1} -2` +
          `C${cheek - 3} 10 33 21 22 22Q10 20 0 25Q-10 20 -22 22C-33 21 -${cheek - 3} 10 -${cheek + 1} -2Z`,
      )
    case 'walrus':
      return fill(colour, 'M0 23Q12 18 20 26Q26 32 22 39Q12 33 0 34Q-12 33 -22 39Q-26 32 -20 26Q-12 18 0 23Z')
    case 'moustache':
      return fill(
        colour,
        'M0 24.5Q8 20 14 25Q18 28 23 25Q20 33.5 11 32Q4 31 0 28.5Q-4 31 -11 32Q-20 33.5 -23 25Q-18 28 -14 25Q-8 20 0 24.5Z',
      )
    case 'pencil':
      return line(colour, 2.6, 'M-2 25.5Q-8 24 -13.5 28M2 25.5Q8 24 13.5 28')
    case 'strap':
      return (
        fill(
          colour,
          `M-${cheek} 8C-${cheek - 1} 22 -${jawX + 3} ${jawY - 6} -${jawX} ${jawY}C-${jawX - 5} ${jawY + 11} -${chinX + 5} ${chin + 1} 0 ${chin + 1}` +
            `C${chinX + 5} ${chin + 1} ${jawX - 5} ${jawY + 11} ${jawX} ${jawY}C${jawX + 3} ${jawY - 6} ${cheek - 1} 22 ${cheek} 8` +
            `C39 24 34 34 23 40Q10 46 0 46Q-10 46 -23 40C-34 34 -39 24 -${cheek} 8Z`,
          0.8,
        ) + fill(colour, 'M0 25.5Q9 22 16 29Q8 27.6 0 29Q-8 27.6 -16 29Q-9 22 0 25.5Z', 0.8)
      )
    // The lower patch hangs 8 below the chin: down to 65 for 'oval', whose chin is at 57, and to
    // 70 for 'long' with 62.
    case 'goatee':
      return (
        fill(colour, 'M0 25Q10 21 17 28.5Q20 32 17 36Q10 28.5 0 29.5Q-10 28.5 -17 36Q-20 32 -17 28.5Q-10 21 0 25Z') +
        fill(colour, `M-14 43Q0 47 14 43Q14 ${chin + 3} 0 ${chin + 8}Q-14 ${chin + 3} -14 43Z`)
      )
  }
}

/**
 * Lenses are placed to match the eyes, which drawFace centres at 19 either side and 3 down. Most
 * fills are faint so that the eyes show through. 'cat' takes the shared bridge but no arms, and
 * 'half' brings its own lower bridge and arms.
 */
function glasses(kind: Glasses, colour: string): string {
  const bridge = line(colour, 3, 'M-8 1Q0 -3 8 1')
  const arms = both(line(colour, 3, 'M32 0L44 -3'))
  const lens = '#ffffff'
  switch (kind) {
    case 'round':
      return (
        bridge +
        arms +
        both(`<circle cx="20" cy="3" r="13" fill="${lens}" fill-opacity=".22" stroke="${colour}" stroke-width="3.4"/>`)
      )
    case 'square':
      return (
        bridge +
        arms +
        both(
          `<rect x="7" y="-8" width="27" height="21" rx="6" fill="${lens}" fill-opacity=".2" stroke="${colour}" stroke-width="4"/>`,
        )
      )
    case 'cat':
      return (
        bridge +
        both(
          `<path d="M7.5 -4Q8 -8 14 -8L36 -12Q34 10 21 13Q8 12 7.5 -4Z" fill="${lens}" fill-opacity=".22" stroke="${colour}" stroke-width="3.6" stroke-linejoin="round"/>`,
        )
      )
    case 'half':
      return (
        line(colour, 3, 'M-8 9Q0 5 8 9') +
        both(
          line(colour, 3, 'M33 8L45 0') +
            `<path d="M7 8H33Q33 20 20 20T7 8Z" fill="${lens}" fill-opacity=".3" stroke="${colour}" stroke-width="3" stroke-linejoin="round"/>`,
        )
      )
    // Colours are fixed here, so the `colour` argument changes nothing.
    case 'cinema':
      return (
        fill(
          '#fdfbf5',
          'M-40 -11Q0 -15 40 -11Q41 -9 40 12Q40 16 35 16L10 16Q6 16 4 10Q0 5 -4 10Q-6 16 -10 16L-35 16Q-40 16 -40 12Z',
        ) +
        fill('#e8405a', 'M-35 -6Q-20 -9 -7 -8Q-5 9 -12 11L-32 11Q-35 11 -35 6Z', 0.88) +
        fill('#22b8e0', 'M35 -6Q20 -9 7 -8Q5 9 12 11L32 11Q35 11 35 6Z', 0.88)
      )
  }
}

/** Ears, skin and everything that moves in a face. Hair and hats go around it. */
export function drawFace(persona: Persona, expression: Expression): string {
  const { skin } = persona
  const mood = moods[expression]
  const blush = mix(skin, '#f2545f', 0.26)
  const browColour = persona.hair === 'bald' ? shade(persona.hairColour, 0.25) : shade(persona.hairColour, 0.3)
  const look = mood.look ?? [0, 0]
  const lashes = persona.lashes ?? false
  // The leading space lets this be appended to the eye's translate. Being last in the transform it
  // is applied first, around the eye's own centre, so an eye grows without moving. The brows have
  // groups of their own and keep their size.
  const size = persona.eyes ? ` scale(${persona.eyes.join(' ')})` : ''
  // These lenses replace the eyes, so the mood then shows in brows and mouth alone.
  const covered = persona.glasses === 'cinema'
  const left = brow(persona.brows, browColour, mood.brow)
  const right = brow(persona.brows, browColour, mood.rightBrow ?? mood.brow)
  // Ears come first so that the head covers their inner edge, then the shaded outline, then the
  // skin. Features sit 2 to the left, towards the unshaded side; 'beard' and 'strap' are moved
  // back by 2 because they trace the outline, which isn't shifted. Those two go under nose and
  // mouth, the other whiskers over the mouth, and glasses over everything.
  return (
    both(oval(shade(skin, 0.12), 45, 9, 7.5, 11) + oval(shade(mix(skin, '#ff5a6e', 0.2), 0.12), 45.5, 10, 3.6, 6)) +
    fill(shade(mix(skin, '#f0705a', 0.12), 0.13), outline(persona.face)) +
    fill(skin, outline(persona.face, 7)) +
    group(
      'translate(-2 0)',
      both(oval(blush, 28, 21, 8.5, 5)) +
        (persona.freckles
          ? both(
              dot(shade(skin, 0.3), 24, 15, 1.3) +
                dot(shade(skin, 0.3), 30, 17, 1.3) +
                dot(shade(skin, 0.3), 27, 21, 1.3),
            )
          : '') +
        (persona.whiskers === 'beard' || persona.whiskers === 'strap'
          ? group('translate(2 0)', whiskers(persona.whiskers, persona.hairColour, persona.face))
          : '') +
        line(shade(mix(skin, '#c2405a', 0.25), 0.2), 2.8, noses[persona.nose]) +
        (covered
          ? ''
          : group(`translate(-19 3)${size}`, eye(mood.left, lashes, look, false)) +
            group(`translate(19 3) scale(-1 1)${size}`, eye(mood.right, lashes, look, true))) +
        group('translate(-19 3)', left) +
        group('translate(19 3) scale(-1 1)', right) +
        mouth(mood.mouth, skin) +
        (persona.whiskers && persona.whiskers !== 'strap' && persona.whiskers !== 'beard'
          ? whiskers(persona.whiskers, persona.hairColour, persona.face)
          : '') +
        (persona.glasses
          ? glasses(persona.glasses, persona.glasses === 'cinema' ? ink : shade(persona.trim, 0.45))
          : ''),
    )
  )
}

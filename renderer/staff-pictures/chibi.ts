/*
 * Builds small SVG pictures as strings. The helpers return leg poses, arms, objects and whole
 * scenes, and the `scenes` table combines them per persona when the module loads. `drawChibi`
 * looks up one scene, has the body module draw head, legs and arms in that pose, and joins the
 * parts. Later markup covers earlier markup, so the order of joining decides what hides what.
 */
import { type Arm, type Arms, drawArms, drawHead, drawLegs, type Legs } from './body.ts'
import { mix, shade } from './colour.ts'
import { drawGarment } from './outfit.ts'
import type { Expression, Persona } from './persona.ts'
import { type PersonaName, personas } from './personas.ts'
import * as props from './props.ts'
import { box, dot, fill, group, line, oval } from './shapes.ts'

/**
 * The small ones with the large heads, who keep a waiting user company. Their bodies are the ordinary ones at half size
 * on short legs, so hands and knees are given in the ordinary body's units.
 */
interface Scene {
  /**
   * Arms, legs and the props in the hands use the body's units; `behind` and `before` use the
   * picture's, where a body point (x, y) lies at (x / 2, 22 + y / 2).
   */
  readonly mood: Expression
  readonly arms: Arms
  /**
   * Left out, the planted legs are drawn. The desk scenes rely on that, as the desk front hides
   * them.
   */
  readonly legs?: Legs
  /**
   * Degrees for the head alone; positive leans it to the viewer's right.
   */
  readonly tilt?: number
  /** Height of a hop. */
  readonly lift?: number
  /**
   * Stays where it is when `lift` raises the figure, and so does `before`.
   */
  readonly behind?: string
  /** In front of the figure, and of its hands unless they reach over it. */
  readonly before?: string
  /**
   * Draws the arms over `before`, for hands that work on top of a desk. Without it the desk's
   * things cover them, as the laptop lid does when typing.
   */
  readonly reach?: boolean
}

/**
 * Places a prop drawn around its own origin: it is scaled first, then turned, then moved, so x and
 * y aren't scaled.
 */
const at = (x: number, y: number, turn: number, prop: string, scale = 1) =>
  group(`translate(${x} ${y}) rotate(${turn}) scale(${scale})`, prop)

/**
 * The left leg comes first in each pair. An ankle at 288 lands at 22 + 144 = 166 in the picture,
 * and the sole ends near 175.5, just inside the lower edge at 177. Lower ankles would be cut off.
 */
const planted: Legs = [
  { knee: [-24, 256], ankle: [-26, 288] },
  { knee: [24, 256], ankle: [28, 288] },
]
const apart: Legs = [
  { knee: [-28, 254], ankle: [-36, 286], turn: 6 },
  { knee: [30, 252], ankle: [46, 280], turn: -14 },
]
const leap: Legs = [
  { knee: [-48, 244], ankle: [-84, 262], turn: 24 },
  { knee: [40, 250], ankle: [86, 246], turn: 58 },
]
const landing: Legs = [
  { knee: [-34, 254], ankle: [-46, 288], turn: 4 },
  { knee: [30, 256], ankle: [70, 268], turn: 50 },
]
const passing: Legs = [
  { knee: [-8, 254], ankle: [-10, 290] },
  { knee: [18, 246], ankle: [52, 256], turn: 40 },
]

/**
 * In these arm helpers `side` is -1 for the left and 1 for the right and mirrors the x values. A
 * mirrored angle is 180 minus the other, here 24 and 156. A prop has its own coordinates and
 * doesn't follow the hand, so moving one means moving both.
 */
const toDesk = (side: -1 | 1, sign: Arm['sign'] = 'rest', prop = ''): Arm => ({
  elbow: [74 * side, 150],
  hand: [38 * side, 176],
  sign,
  turn: side > 0 ? 156 : 24,
  flip: side > 0,
  prop,
})
/**
 * The forward hand is raised to y 104 and the other hangs at 192; a runner needs one of each.
 */
const swing = (side: -1 | 1, forward: boolean): Arm =>
  forward
    ? { elbow: [88 * side, 140], hand: [112 * side, 104], sign: 'fist', turn: side > 0 ? -56 : -124, flip: side < 0 }
    : { elbow: [84 * side, 150], hand: [92 * side, 192], sign: 'fist', turn: side > 0 ? 80 : 100, flip: side > 0 }
const aloft = (side: -1 | 1, sign: Arm['sign'], prop = ''): Arm => ({
  elbow: [102 * side, 132],
  hand: [126 * side, 78],
  sign,
  turn: side > 0 ? -72 : -108,
  flip: side < 0,
  prop,
})
const hugging = (side: -1 | 1, prop = ''): Arm => ({
  elbow: [72 * side, 158],
  hand: [26 * side, 150],
  sign: 'hold',
  turn: side > 0 ? 190 : -10,
  flip: side > 0,
  prop,
})

/**
 * The front reaches from y 152 to 176 and so covers the feet behind it. The things come last, to
 * stand on the desk.
 */
const desk = (colour: string, things: string) =>
  fill(mix(colour, '#ffffff', 0.55), 'M-108 138H108Q114 138 114 144V152H-114V144Q-114 138 -108 138Z') +
  fill(mix(colour, '#ffffff', 0.3), 'M-100 152H100V176H-100Z') +
  things

const laptop = (colour: string) =>
  fill('#3a3c52', 'M-36 104Q-36 100 -32 100H32Q36 100 36 104L39 140H-39Z') +
  dot(colour, 0, 120, 6) +
  box('#54576e', -46, 138, 92, 5, 2)

/**
 * Six sliders. Each track leans outwards by a tenth of its x to follow the widening case, and the
 * remainder by 3 staggers the knobs: index 4 at x 36 has remainder 1, so its knob starts at x 32
 * and y 130.
 */
const mixer = (colour: string) =>
  fill('#3a3c52', 'M-76 122L76 122L88 142H-88Z') +
  [-60, -36, -12, 12, 36, 60]
    .map(
      (x, index) =>
        line('#6c7090', 3, `M${x} 126L${x * 1.1} 138`) +
        box(index % 2 ? colour : '#ffe08a', x - 5 + (index % 3), 127 + (index % 3) * 3, 10, 5, 2),
    )
    .join('')

const monitor = (colour: string) =>
  box('#3a3c52', -58, 92, 116, 48, 6) +
  box('#1c2233', -53, 97, 106, 38, 3) +
  box(colour, -48, 101, 40, 9, 2) +
  box('#7cc4ff', -5, 101, 26, 9, 2) +
  box('#ffe08a', -40, 113, 34, 9, 2) +
  box(colour, -3, 113, 46, 9, 2) +
  line('#ffffff', 2.4, 'M4 98L4 134')

const papers = (colour: string) =>
  at(-4, 138, -4, box('#fffdf5', -34, -12, 68, 14, 2) + line('#cbbfa6', 2, 'M-26 -7L16 -7M-26 -2L8 -2')) +
  box(shade(colour, 0.1), 66, 112, 20, 26, 4) +
  line('#fffdf5', 3, 'M71 112L68 98M79 112L82 96')

/**
 * The lines trail at the right, so the figure runs to the left, the way the tilt of -6 leans.
 */
const speed = (colour: string) =>
  line(colour, 5, 'M92 60L116 60M98 84L124 84M90 108L110 108') +
  oval(colour, 84, 164, 13, 6) +
  oval(colour, 104, 156, 8, 5)

/**
 * Each row holds all three numbers, so the defaults never apply; they are there for the type,
 * which sees plain arrays of numbers.
 */
const sparkles = (colour: string) =>
  [
    [-104, -52, 1],
    [106, -70, 0.8],
    [-112, 30, 0.7],
  ]
    .map(([x = 0, y = 0, size = 1]) => at(x, y, 0, fill(colour, 'M0 -14L4 -4L14 0L4 4L0 14L-4 4L-14 0L-4 -4Z'), size))
    .join('')

/**
 * The strokes in the cloud have no length and show as dots only with round line caps.
 */
const thoughts = (colour: string) =>
  dot(colour, 78, -52, 5) +
  dot(colour, 90, -68, 7.5) +
  fill(
    colour,
    'M78 -98Q80 -112 96 -110Q108 -116 116 -104Q128 -100 122 -88Q118 -78 104 -82Q92 -76 84 -84Q74 -88 78 -98Z',
  ) +
  line('#ffffff', 4, 'M92 -95L92 -95M101 -95L101 -95M110 -95L110 -95')

const clock = (colour: string) =>
  dot(colour, 98, -64, 18) + dot('#ffffff', 98, -64, 13) + line(shade(colour, 0.5), 3.4, 'M98 -72L98 -64L105 -60')

const note = (x: number, y: number, colour: string) =>
  at(x, y, 8, dot(colour, -5, 8, 5) + line(colour, 3.4, 'M-1 8L-1 -12Q8 -10 9 -3'))

/**
 * `rush` spreads this scene and adds sheets of paper in front of it.
 */
const running = (mood: Expression, colour: string, legs = leap, lift = 10): Scene => ({
  mood,
  arms: { left: swing(-1, true), right: swing(1, false) },
  legs,
  lift,
  tilt: -6,
  behind: speed(colour),
})
/**
 * The hands at (38, 176) and its mirror come to (19, 110) in the picture, behind the lid that
 * starts at y 100.
 */
const typing = (colour: string): Scene => ({
  mood: 'focus',
  arms: { left: toDesk(-1), right: toDesk(1) },
  behind: line(colour, 5, 'M-92 -20L-108 -28M-96 4L-114 4M92 -20L108 -28M96 4L114 4'),
  before: desk(colour, laptop(colour)),
})
const thumbUp = (colour: string): Scene => ({
  mood: 'wink',
  arms: { left: hugging(-1), right: { elbow: [88, 150], hand: [98, 118], sign: 'good', turn: 0 } },
  legs: apart,
  tilt: 4,
  behind: sparkles(colour),
})
/**
 * Only the left hand's position is replaced; elbow and angle stay those of `hugging`. The right
 * fist at (36, 92) comes to (18, 68), just under the face.
 */
const pondering = (colour: string): Scene => ({
  mood: 'think',
  arms: {
    left: { ...hugging(-1), hand: [10, 164] },
    right: { elbow: [74, 152], hand: [36, 92], sign: 'fist', turn: -118, flip: true },
  },
  legs: planted,
  tilt: 5,
  behind: thoughts(colour),
})
const peace = (colour: string): Scene => ({
  mood: 'laugh',
  arms: { left: aloft(-1, 'peace'), right: aloft(1, 'peace') },
  legs: apart,
  tilt: -4,
  behind: sparkles(colour),
})
/**
 * The pen is the right arm's prop, so it lies under the fingers, and `reach` keeps both above the
 * papers.
 */
const writing = (colour: string): Scene => ({
  mood: 'content',
  arms: {
    left: toDesk(-1),
    right: toDesk(1, 'hold', at(34, 168, 24, line('#e8405a', 9, 'M0 6L10 -56') + line('#3a3c52', 5, 'M-1 14L0 8'))),
  },
  tilt: 4,
  before: desk(colour, papers(colour)),
  reach: true,
})

/**
 * One accent for each persona's scenes. It colours the things around the figure, while the figure
 * takes its colours from the persona.
 */
const violet = '#b7a0ff'
const amber = '#ffb985'
const pink = '#ff8fb8'
const sky = '#9ad0ff'
const lime = '#b5ec5c'
const sun = '#ffd34e'

/**
 * `forward` speaks of the left arm; the right one, with the bag, does the opposite. The bag has a
 * place for each: near (96, 206) when its hand hangs at (92, 192), near (118, 116) when the hand
 * is up at (112, 104).
 */
const shopper = (legs: Legs, lift: number, forward: boolean): Scene => ({
  mood: 'grin',
  arms: {
    left: swing(-1, forward),
    right: {
      ...swing(1, !forward),
      sign: 'hold',
      prop: forward
        ? at(96, 206, 12, props.shoppingBag('#ff8a5c'), 0.9)
        : at(118, 116, -20, props.shoppingBag('#ff8a5c'), 0.9),
    },
  },
  legs,
  lift,
  tilt: forward ? -6 : -2,
  behind: speed(lime),
})

/**
 * The keys are the names callers may ask for. `as const` keeps them as literals for the types
 * below, and `satisfies` checks personas and scenes without widening them, so a new entry is
 * offered to callers at once.
 */
const scenes = {
  zorrow: {
    type: typing(violet),
    dash: running('grin', violet),
    mix: {
      mood: 'content',
      arms: { left: toDesk(-1), right: toDesk(1, 'point') },
      tilt: -6,
      behind: note(-100, -30, violet) + note(100, -50, violet),
      before: desk(violet, mixer(violet)),
      reach: true,
    },
    desk: writing(violet),
    good: thumbUp(violet),
  },
  quenna: { desk: writing(amber), dash: running('grin', amber), good: thumbUp(amber) },
  merrit: {
    think: pondering(pink),
    walk: {
      mood: 'smile',
      arms: {
        left: swing(-1, false),
        right: { ...hugging(1, at(34, 128, 8, props.phone('#ff5c93'))), hand: [40, 142] },
      },
      legs: landing,
      tilt: 4,
    },
    type: typing(pink),
    edit: {
      mood: 'smirk',
      arms: { left: toDesk(-1), right: toDesk(1) },
      tilt: -3,
      before: desk(pink, monitor(pink)),
    },
    rush: {
      ...running('surprise', pink),
      before:
        at(-104, 6, -20, box('#fffdf5', -11, -14, 22, 28, 2) + line('#cbbfa6', 2, 'M-6 -6L6 -6M-6 1L4 1')) +
        at(-92, -64, 24, box('#fffdf5', -9, -12, 18, 24, 2)),
    },
    wait: {
      mood: 'drowsy',
      arms: {
        left: hugging(-1),
        right: { ...hugging(1, at(4, 146, 0, props.coffee('#ff5c93'), 1.2)), hand: [22, 152] },
      },
      legs: planted,
      behind: clock(pink),
    },
    good: thumbUp(pink),
  },
  arlith: {
    type: typing(sky),
    run: running('grin', sky),
    think: pondering(sky),
    peace: peace(sky),
    hug: {
      mood: 'content',
      arms: { left: hugging(-1), right: hugging(1, at(0, 148, 0, props.heart(), 1.7)) },
      legs: apart,
      tilt: 6,
    },
  },
  tobrin: {
    run1: shopper(leap, 12, true),
    run2: shopper(landing, 0, true),
    run3: shopper(passing, 4, false),
    run4: shopper(leap, 12, false),
  },
  pelby: {
    write: writing(sun),
    run: running('laugh', sun),
    shoot: {
      mood: 'grin',
      arms: {
        left: hugging(-1),
        right: { ...hugging(1, at(2, 142, 0, props.camera('#e8503a'), 1.7)), hand: [42, 152] },
      },
      legs: planted,
      tilt: -5,
      behind: line(sun, 5, 'M-96 96L-112 90M-98 112L-116 112M-96 128L-112 134'),
    },
    point: {
      mood: 'grin',
      arms: {
        left: aloft(-1, 'point'),
        right: { elbow: [88, 156], hand: [50, 190], sign: 'fist', turn: 140, flip: true },
      },
      legs: apart,
      tilt: -4,
    },
    peace: peace(sun),
  },
} as const satisfies Readonly<Partial<Record<PersonaName, Readonly<Record<string, Scene>>>>>

export type ChibiName = keyof typeof scenes
/**
 * Depends on the persona, so asking for a frame that only another one has doesn't compile.
 */
export type ChibiFrame<Name extends ChibiName> = keyof (typeof scenes)[Name] & string

/**
 * Returns a complete SVG element, or an empty string when the frame finds no scene.
 */
export function drawChibi<Name extends ChibiName>(name: Name, frame: ChibiFrame<Name>): string {
  const persona: Persona = personas[name]
  // Widened on purpose: the literal types lack the optional fields a scene leaves out, and reading
  // those below wouldn't compile.
  const all: Readonly<Record<string, Scene>> = scenes[name]
  const scene = all[frame]
  if (!scene) return ''
  const head = drawHead(persona, scene.mood)
  const garment = drawGarment(persona.outfit)
  // Turns the head about (0, 62), near the neck, so that it nods without coming off the body.
  const tilted = (content: string) => group(`translate(0 2) rotate(${scene.tilt ?? 0} 0 62) scale(1.1 1.02)`, content)
  const small = (content: string) => group('translate(0 22) scale(.5)', content)
  // The back of the hair goes under the body and the face over it. `head.neck` is left out, so the
  // large head sits straight on the torso.
  const figure =
    tilted(head.behind) +
    small(
      drawLegs(persona, scene.legs ?? planted, [27, 23, 18], 1.12) +
        (garment.behind ?? '') +
        garment.torso +
        garment.collar,
    ) +
    tilted(head.front)
  // Kept apart from the figure so that `before` can go between the two.
  const arms = small(drawArms(persona, scene.arms))
  // Figure and arms must rise by the same amount or the arms would come off. The sign is turned
  // because y grows downwards.
  const lifted = (content: string) => (scene.lift ? group(`translate(0 ${-scene.lift})`, content) : content)
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="-130 -114 260 291">' +
    (scene.behind ?? '') +
    lifted(figure) +
    (scene.reach ? (scene.before ?? '') + lifted(arms) : lifted(arms) + (scene.before ?? '')) +
    '</svg>'
  )
}

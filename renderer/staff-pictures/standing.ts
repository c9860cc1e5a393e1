/*
 * Draws a persona at full height from a table of named stances. A stance combines a mood, two
 * arms, a pair of legs and a lean, mostly put together from the small builders below. The props
 * are built into the table while the module loads, but a whole figure is drawn only when
 * drawStanding is called. The names a caller may use are derived from the table, so adding an
 * entry there also widens the accepted arguments.
 */
import { type Arm, drawBust, drawLegs, type Legs } from './body.ts'
import { drawGarment } from './outfit.ts'
import type { Expression, Persona } from './persona.ts'
import { type PersonaName, personas } from './personas.ts'
import * as props from './props.ts'
import { group } from './shapes.ts'

/**
 * Unlike a portrait's gesture, both arms and the legs are required here; only the lean may be left
 * out.
 */
interface Stance {
  readonly mood: Expression
  readonly left: Arm
  readonly right: Arm
  readonly legs: Legs
  /** Degrees that the head leans. */
  readonly tilt?: number
}

/**
 * The pairs of legs name the negative x side first. Standing feet rest at about y 390, and the
 * view box ends at -108 + 520 = 412, which leaves room for the shoes.
 */
const firm: Legs = [
  { knee: [-24, 302], ankle: [-26, 390] },
  { knee: [24, 302], ankle: [28, 390] },
]
const relaxed: Legs = [
  { knee: [-20, 302], ankle: [-18, 390] },
  { knee: [34, 298], ankle: [42, 388], turn: -4 },
]
const stride: Legs = [
  { knee: [-44, 296], ankle: [-66, 380], turn: 14 },
  { knee: [26, 306], ankle: [64, 376], turn: 34 },
]
/**
 * Both ankles end above the standing level of 390, by 26 and 38 units, which is what lifts the
 * figure off the ground.
 */
const jump: Legs = [
  { knee: [-40, 288], ankle: [-34, 364], turn: 16 },
  { knee: [44, 286], ankle: [66, 352], turn: -30 },
]

/**
 * Side is -1 for negative x and 1 for positive x. Mirroring an arm also mirrors its angle: 180 -
 * 40 = 140.
 */
const onHip = (side: -1 | 1): Arm => ({
  elbow: [84 * side, 156],
  hand: [48 * side, 194],
  sign: 'fist',
  turn: side > 0 ? 140 : 40,
  flip: side > 0,
})
const hanging = (side: -1 | 1, prop?: string): Arm => ({
  elbow: [64 * side, 158],
  hand: [66 * side, 212],
  sign: prop ? 'hold' : 'rest',
  turn: 90,
  flip: side > 0,
  ...(prop ? { prop } : {}),
})
/**
 * An empty prop gives a holding hand with nothing drawn in it. Tobrin's book and heart use this:
 * one arm carries the object at x 0, the other only seems to help.
 */
const chest = (side: -1 | 1, prop: string): Arm => ({
  elbow: [68 * side, 160],
  hand: [24 * side, 142],
  sign: 'hold',
  turn: side > 0 ? 202 : -22,
  flip: side > 0,
  prop,
})
/**
 * The angles mirror each other here too, since 180 - (-84) = 264, the same direction as -96. The
 * flip falls on the negative side, the reverse of the other builders.
 */
const up = (side: -1 | 1, sign: Arm['sign'], prop?: string): Arm => ({
  elbow: [86 * side, 128],
  hand: [92 * side, 62],
  sign,
  turn: side > 0 ? -84 : -96,
  flip: side < 0,
  ...(prop ? { prop } : {}),
})
const pointing: Arm = { elbow: [-84, 134], hand: [-104, 82], sign: 'point', turn: -122, flip: true }
const chin: Arm = { elbow: [66, 158], hand: [24, 92], sign: 'fist', turn: -128, flip: true }
/**
 * The elbow is at x -68 and the hand at 14, so the forearm crosses the middle of the body.
 */
const across: Arm = { elbow: [-68, 158], hand: [14, 172], sign: 'rest', turn: 8 }

const at = (x: number, y: number, turn: number, prop: string) => group(`translate(${x} ${y}) rotate(${turn})`, prop)

/** What somebody carries about, for the poses that leave a hand free. */
type Carried = (colour: string) => string

/**
 * The carried object appears only in walk; radio brings its own prop in the same colour. A drawing
 * that takes no colour, such as the cue card, fits as well and ignores it. The keys stay literal,
 * so these five poses can be checked by name.
 */
function everydayStances(carried: Carried, colour: string) {
  return {
    point: { mood: 'smile', left: pointing, right: onHip(1), legs: relaxed, tilt: -3 },
    think: { mood: 'think', left: across, right: chin, legs: firm, tilt: 5 },
    radio: {
      mood: 'focus',
      left: onHip(-1),
      right: {
        elbow: [76, 154],
        hand: [50, 92],
        sign: 'hold',
        turn: -118,
        flip: true,
        prop: at(44, 82, -14, props.radio(colour)),
      },
      legs: firm,
      tilt: 4,
    },
    walk: {
      mood: 'grin',
      left: { elbow: [-76, 148], hand: [-92, 192], sign: 'rest', turn: 112 },
      right: chest(1, at(14, 138, -6, carried(colour))),
      legs: stride,
      tilt: -4,
    },
    cheer: { mood: 'laugh', left: up(-1, 'fist'), right: up(1, 'open'), legs: jump, tilt: 4 },
  } as const satisfies Readonly<Record<string, Stance>>
}

/**
 * The satisfies clause checks each stance without widening the keys, on which the types below
 * depend. Where an entry spreads chest and then sets hand, the order matters: the later hand wins,
 * and the prop stays where `at` put it.
 */
const stances = {
  pelby: everydayStances(props.cueCard, '#ffc21f'),
  zorrow: everydayStances(props.clapper, '#9b7cff'),
  merrit: everydayStances(props.phone, '#ff5c93'),
  arlith: everydayStances(props.script, '#3672b8'),
  sabeth: {
    point: { mood: 'smile', left: pointing, right: onHip(1), legs: relaxed, tilt: -3 },
    explain: {
      mood: 'grin',
      left: { elbow: [-78, 158], hand: [-84, 108], sign: 'open', turn: -104, flip: true },
      right: { elbow: [78, 158], hand: [84, 108], sign: 'open', turn: -76 },
      legs: firm,
      tilt: 3,
    },
    notes: {
      mood: 'laugh',
      left: up(-1, 'open'),
      right: chest(1, at(16, 138, 6, props.notes())),
      legs: relaxed,
      tilt: -4,
    },
  },
  tobrin: {
    wave: { mood: 'grin', left: onHip(-1), right: up(1, 'open'), legs: relaxed, tilt: 4 },
    stand: { mood: 'think', left: hanging(-1), right: chin, legs: firm, tilt: 3 },
    book: {
      mood: 'focus',
      left: chest(-1, ''),
      right: chest(1, at(0, 140, 0, props.openBook('#7cbb1d'))),
      legs: firm,
      tilt: 2,
    },
    heart: {
      mood: 'wink',
      left: chest(-1, ''),
      right: chest(1, at(0, 138, 0, props.heart())),
      legs: relaxed,
      tilt: -4,
    },
    coffee: {
      mood: 'content',
      left: hanging(-1),
      right: { ...chest(1, at(26, 124, 4, props.coffee('#7cbb1d'))), hand: [36, 132] },
      legs: relaxed,
      tilt: 3,
    },
  },
  quenna: {
    wave: { mood: 'smile', left: onHip(-1), right: up(1, 'open'), legs: relaxed, tilt: 4 },
    heart: {
      mood: 'wink',
      left: hanging(-1),
      right: { elbow: [74, 160], hand: [64, 104], sign: 'heart', turn: -76 },
      legs: firm,
      tilt: -4,
    },
    v: {
      mood: 'laugh',
      left: onHip(-1),
      right: { elbow: [84, 138], hand: [72, 76], sign: 'peace', turn: -96 },
      legs: relaxed,
      tilt: 5,
    },
  },
  nolwen: {
    point: {
      mood: 'drowsy',
      left: pointing,
      right: { ...chest(1, at(30, 132, 6, props.hardDrive('#2de3a6'))), hand: [40, 146] },
      legs: relaxed,
      tilt: -3,
    },
  },
  dovane: {
    point: {
      mood: 'grin',
      left: pointing,
      right: chest(1, at(0, 142, 0, props.binoculars('#ffb43d'))),
      legs: relaxed,
      tilt: -5,
    },
  },
  kivra: {
    point: {
      mood: 'smirk',
      left: pointing,
      right: { ...chest(1, at(14, 140, 2, props.chart('#22b8d8'))), hand: [46, 148] },
      legs: firm,
      tilt: -2,
    },
  },
  calvey: {
    stand: {
      mood: 'content',
      left: hanging(-1),
      right: { elbow: [94, 128], hand: [68, 48], sign: 'fist', turn: -108 },
      legs: relaxed,
      tilt: 6,
    },
  },
} as const satisfies Readonly<Partial<Record<PersonaName, Readonly<Record<string, Stance>>>>>

export type StandingName = keyof typeof stances
/**
 * Limits the stance to those of the named persona, so 'coffee' is accepted for tobrin but not for
 * quenna.
 */
export type StanceOf<Name extends StandingName> = keyof (typeof stances)[Name] & string

/** Somebody from head to shoe, standing free. */
export function drawStanding<Name extends StandingName>(name: Name, stance: StanceOf<Name>): string {
  const persona: Persona = personas[name]
  // Widened to string keys because the exact type depends on the type parameter. The lookup can
  // then come back empty as far as the types know, and in that case the result is an empty string
  // instead of an SVG.
  const all: Readonly<Record<string, Stance>> = stances[name]
  const pose = all[stance]
  if (!pose) return ''
  // Only the tails are used here. They go between legs and bust, so they cover the legs and are
  // covered by the body.
  const garment = drawGarment(persona.outfit)
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="-134 -108 268 520">' +
    drawLegs(persona, pose.legs) +
    (garment.tails ?? '') +
    drawBust(persona, pose.mood, pose, pose.tilt) +
    '</svg>'
  )
}

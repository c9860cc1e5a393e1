/*
 * Builds three kinds of SVG text for a persona: a posed portrait, a close face and a passport
 * photo. Each one looks up the persona by name, paints a backdrop and then the bust, in that order
 * because later SVG marks cover earlier ones. The gesture table supplies both arms and lean for
 * the portrait, the lean alone for the face and nothing for the passport photo. The results are
 * plain SVG, so a caller still has to turn them into an address before an image element can show
 * them.
 */
import { type Arm, drawBust } from './body.ts'
import type { Expression } from './persona.ts'
import { type PersonaName, personas } from './personas.ts'
import * as props from './props.ts'
import { fill } from './shapes.ts'
import { drawWall } from './walls.ts'

interface Gesture {
  readonly left?: Arm
  readonly right?: Arm
  /** Degrees that the head leans. */
  readonly tilt?: number
}

/**
 * The x and y move the hand alone. The prop brings its own position from `at`, so a shifted hand
 * usually needs a shifted prop: orrin's planner sits at -26, 146 and the hand at -48, 150.
 */
const holdLeft = (prop: string, x = -24, y = 132): Arm => ({
  elbow: [-68, 158],
  hand: [x, y],
  sign: 'hold',
  turn: -24,
  prop,
})
/**
 * The mirror of holdLeft: the x values change sign, and the turn becomes 180 - (-24) = 204. An
 * empty prop keeps the holding hand with nothing in it, as pelby's second hand does.
 */
const holdRight = (prop: string, x = 24, y = 132): Arm => ({
  elbow: [68, 158],
  hand: [x, y],
  sign: 'hold',
  turn: 204,
  flip: true,
  prop,
})
const raised = (sign: Arm['sign'], prop?: string): Arm => ({
  elbow: [84, 146],
  hand: [80, 88],
  sign,
  turn: -98,
  ...(prop ? { prop } : {}),
})

/**
 * The prop turns around its own origin first and is moved afterwards. With the two transforms
 * swapped, the turn would swing it around the origin of the whole picture.
 */
const at = (x: number, y: number, turn: number, prop: string) =>
  `<g transform="translate(${x} ${y}) rotate(${turn})">${prop}</g>`

/** What everybody does in their portrait. */
const gestures: Readonly<Record<PersonaName, Gesture>> = {
  orrin: { left: holdLeft(at(-26, 146, -8, props.planner('#ff3d97')), -48, 150), right: raised('open'), tilt: -3 },
  tembry: { left: holdLeft(at(-6, 146, 0, props.books()), -34, 142), tilt: 3 },
  dovane: {
    left: holdLeft(at(0, 136, 0, props.binoculars('#ffb43d')), -26, 138),
    right: { elbow: [70, 164], hand: [78, 110], sign: 'point', turn: -70 },
    tilt: -4,
  },
  kivra: { right: holdRight(at(14, 128, 4, props.chart('#22b8d8')), 48, 138), tilt: 2 },
  merrit: { left: holdLeft(at(-30, 116, -10, props.phone('#ff5c93')), -40, 128), right: raised('peace'), tilt: 4 },
  zorrow: { left: holdLeft(at(-4, 132, -6, props.clapper('#9b7cff')), -36, 142), tilt: -5 },
  quenna: { right: holdRight(at(38, 122, 0, props.globe()), 40, 142), tilt: -3 },
  pelby: { left: holdLeft(at(0, 134, -4, props.cueCard()), -38, 142), right: holdRight('', 40, 140), tilt: 4 },
  arlith: { left: holdLeft(at(-30, 112, 12, props.microphone('#3672b8')), -34, 128), tilt: 2 },
  tobrin: { right: raised('hold', at(84, 110, 6, props.shoppingBag('#ff8a5c'))), tilt: -3 },
  vessa: { left: holdLeft(at(-12, 130, -6, props.script('#22806a')), -38, 142), tilt: 3 },
  nolwen: { right: holdRight(at(34, 120, 8, props.hardDrive('#2de3a6')), 46, 136), tilt: 4 },
  hadric: { right: raised('hold', at(79, 96, 8, props.key('#ffd60a'))), tilt: -2 },
  brenlow: { right: raised('hold', at(80, 94, 4, props.pointer())), tilt: 3 },
  ferrin: { left: holdLeft(at(-30, 126, -6, props.calculator('#3de07a')), -42, 140), tilt: 2 },
  sabeth: { right: { elbow: [76, 166], hand: [60, 124], sign: 'good', turn: 190, flip: true }, tilt: -4 },
  marlo: { left: holdLeft(at(-34, 116, -4, props.tumbler('#ff8a3d')), -40, 130), tilt: 2 },
  teodin: { right: holdRight(at(32, 122, 5, props.popcorn()), 42, 138), tilt: -3 },
  calvey: { right: { elbow: [94, 138], hand: [66, 48], sign: 'fist', turn: -108 }, tilt: 6 },
}

/**
 * Stops inside the viewBox quote, so each drawing must continue with its four numbers and the
 * closing quote and bracket.
 */
const open = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="'

/** Four to five, from the hips up. */
export function drawPortrait(name: PersonaName): string {
  const persona = personas[name]
  const gesture = gestures[name]
  return `${open}-110 -122 220 275">${drawWall(name)}${drawBust(persona, persona.calm, gesture, gesture.tilt)}</svg>`
}

/** Square and close, for round frames down to 18 pixels. */
export function drawFacePicture(name: PersonaName, expression: Expression = personas[name].calm): string {
  // The wall path repeats the edges of the view box (-89 + 178 = 89, -99 + 178 = 79), so the two
  // must change together or a bare strip shows.
  const persona = personas[name]
  return `${open}-89 -99 178 178">${fill(persona.wall, 'M-89 -99H89V79H-89Z')}${drawBust(persona, expression, {}, gestures[name].tilt)}</svg>`
}

/** As the office for identity cards would have it: straight on, arms down, and nobody quite manages the face. */
export function drawPassportPhoto(name: PersonaName): string {
  const persona = personas[name]
  return `${open}-96 -118 192 256">${fill('#dfe8f2', 'M-96 -118H96V138H-96Z')}${fill('#eef4fa', 'M-96 -118H96V20Q0 60 -96 20Z')}${drawBust(persona, 'focus', { left: atEase(-1), right: atEase(1) })}</svg>`
}

/**
 * Side -1 gives negative x and 1 positive x. The hands hang at y 216, well below the passport
 * frame, which ends at -118 + 256 = 138.
 */
const atEase = (side: -1 | 1): Arm => ({
  elbow: [60 * side, 162],
  hand: [58 * side, 216],
  sign: 'rest',
  turn: 90,
  flip: side > 0,
})

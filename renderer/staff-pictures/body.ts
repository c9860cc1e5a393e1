import { glow, shade } from './colour.ts'
import { drawFace } from './face.ts'
import { drawHair } from './hair.ts'
import { drawHand, type HandSign } from './hand.ts'
import { drawEarring, drawHeadwear } from './headwear.ts'
import { drawGarment, type Garment } from './outfit.ts'
import type { Expression, Persona, TopStyle } from './persona.ts'
import { fill, group, limb, line, type Point, taper } from './shapes.ts'

/** One arm from its shoulder: where elbow and hand are, what the hand does, which way it points, what it holds. */
export interface Arm {
  readonly elbow: Point
  readonly hand: Point
  readonly sign: HandSign
  readonly turn: number
  readonly flip?: boolean
  /** Drawn under the fingers. */
  readonly prop?: string
}

const bareArms: readonly TopStyle[] = ['dungarees', 'utility', 'shirt']

const shoulder = 45
const shoulderY = 102

function drawArm(persona: Persona, garment: Garment, side: -1 | 1, arm: Arm): string {
  const from: Point = [shoulder * side, shoulderY]
  const bare = bareArms.includes(persona.outfit.top)
  // The far arm stands in the body's shade and the near one in the light, or neither would show against the chest.
  const sleeve = side > 0 ? shade(garment.sleeve, 0.09) : glow(garment.sleeve, 0.09)
  const radians = (arm.turn * Math.PI) / 180
  const wrist: Point = [arm.hand[0] - Math.cos(radians) * 4, arm.hand[1] - Math.sin(radians) * 4]
  const hem: Point = [from[0] + (arm.elbow[0] - from[0]) * 0.62, from[1] + (arm.elbow[1] - from[1]) * 0.62]
  return (
    (bare
      ? fill(persona.skin, limb([from, arm.elbow, wrist], [12, 11, 8])) + fill(sleeve, taper(from, hem, 16, 15))
      : fill(sleeve, limb([from, arm.elbow, wrist], [16, 14, 11])) + line(garment.cuff, 7, cuffLine(wrist, arm.turn))) +
    (arm.prop ?? '') +
    drawHand(arm.sign, persona.skin, arm.hand[0], arm.hand[1], arm.turn, arm.flip)
  )
}

function cuffLine([x, y]: Point, turn: number): string {
  const radians = ((turn + 90) * Math.PI) / 180
  const dx = Math.cos(radians) * 8.5
  const dy = Math.sin(radians) * 8.5
  return `M${(x - dx).toFixed(1)} ${(y - dy).toFixed(1)}L${(x + dx).toFixed(1)} ${(y + dy).toFixed(1)}`
}

export interface Head {
  readonly behind: string
  readonly neck: string
  readonly front: string
}

export function drawHead(persona: Persona, expression: Expression): Head {
  const hair = drawHair(persona.hair, persona.hairColour, persona.streak)
  const { skin } = persona
  return {
    behind: hair.back,
    neck:
      fill(skin, 'M-17 36L-18 78Q0 100 18 78L17 36Z') +
      fill(shade(skin, 0.2), 'M-17 50Q2 70 17 48L17.6 62Q2 82 -17.4 62Z'),
    front:
      drawFace(persona, expression) +
      hair.front +
      (persona.ears ? drawEarring(persona.ears, persona.trim) : '') +
      (persona.headwear ? drawHeadwear(persona.headwear, persona.trim) : ''),
  }
}

export interface Arms {
  readonly left?: Arm
  readonly right?: Arm
}

export function drawArms(persona: Persona, arms: Arms): string {
  const garment = drawGarment(persona.outfit)
  return (
    (arms.left ? drawArm(persona, garment, -1, arms.left) : '') +
    (arms.right ? drawArm(persona, garment, 1, arms.right) : '')
  )
}

/** A person from the hips up, with whatever the arms do. */
export function drawBust(persona: Persona, expression: Expression, arms: Arms, tilt = 0): string {
  const head = drawHead(persona, expression)
  const garment = drawGarment(persona.outfit)
  const tilted = (content: string) => group(`translate(0 9)${tilt ? ` rotate(${tilt} 0 62)` : ''}`, content)
  return (
    tilted(head.behind) +
    (garment.behind ?? '') +
    head.neck +
    garment.torso +
    garment.collar +
    tilted(head.front) +
    drawArms(persona, arms)
  )
}

/** A leg from its hip: where knee and ankle are, and which way the shoe points. */
export interface Leg {
  readonly knee: Point
  readonly ankle: Point
  readonly turn?: number
}

export type Legs = readonly [left: Leg, right: Leg]

const sole = fill('#f7f2ea', 'M-18 12H35Q36 17 32 17H-15Q-18 17 -18 12Z')
const shoe = 'M-18 -3Q-17 -10 -11 -10H12Q18 0 29 3Q36 6 35 13H-18Z'

/** Both legs and the seat of the trousers. Widths are those of hip, knee and ankle. */
export function drawLegs(
  { outfit }: Persona,
  legs: Legs,
  widths: readonly [number, number, number] = [25, 19, 15],
  shoeSize = 1,
): string {
  const leg = (side: -1 | 1, { knee, ankle, turn = 0 }: Leg) =>
    fill(side > 0 ? shade(outfit.trousers, 0.14) : outfit.trousers, limb([[21 * side, 212], knee, ankle], widths)) +
    group(
      `translate(${ankle[0]} ${ankle[1]}) scale(${shoeSize * side} ${shoeSize}) rotate(${turn})`,
      fill(outfit.shoes, shoe) + sole,
    )
  return leg(1, legs[1]) + leg(-1, legs[0]) + fill(outfit.trousers, 'M-45 206H45L45 228Q20 244 0 238Q-20 244 -45 228Z')
}

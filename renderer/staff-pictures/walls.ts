/*
 * Draws the backdrop of a portrait as a string of SVG shapes, painted from back to front: a flat
 * wall, a paler disc, then the marks. The wall colour is looked up by persona name, and drawWall
 * derives the other tones from it. Every name but 'vessa' gets one small mark, drawn around the
 * origin and repeated at four fixed spots; 'vessa' gets two bands down the sides instead.
 */
import { glow, mix, shade } from './colour.ts'
import { type PersonaName, personas } from './personas.ts'
import { dot, fill, group, line } from './shapes.ts'

/** What hangs in the air behind somebody: the signs of the trade, in the wall's own colour. */
type Motif = (colour: string) => string

/**
 * SVG applies a transform list from right to left: the mark is scaled, then turned, then moved. So
 * x and y are where the mark's own origin lands, and a mark has to be drawn around 0, 0 to sit on
 * its spot.
 */
const scattered = (mark: string, spots: readonly (readonly [x: number, y: number, turn: number, scale: number])[]) =>
  spots.map(([x, y, turn, scale]) => group(`translate(${x} ${y}) rotate(${turn}) scale(${scale})`, mark)).join('')

/**
 * All four spots lie outside the disc of drawWall: the nearest, 93, 50, is about 107 from its
 * centre against a radius of 88. The const assertion keeps each row a tuple of four, as scattered
 * requires.
 */
const corners = [
  [-84, -94, -10, 1],
  [86, -98, 12, 0.8],
  [-92, 62, 10, 0.8],
  [93, 50, -8, 0.7],
] as const

/**
 * The Record type demands an entry for each PersonaName, so a new persona does not compile until
 * it has one here.
 */
const motifs: Readonly<Record<PersonaName, Motif>> = {
  orrin: (colour) => scattered(line(colour, 6, 'M-11 1L-3 9L12 -9'), corners),
  tembry: (colour) => scattered(line(colour, 5, 'M-16 0Q-10 -12 -4 0T8 0T18 -4'), corners),
  dovane: (colour) => scattered(line(colour, 6, 'M-10 10L10 -10M-4 -10H10V4'), corners),
  kivra: (colour) => scattered(line(colour, 7, 'M-12 10V2M0 10V-6M12 10V-14'), corners),
  merrit: (colour) => scattered(fill(colour, 'M-9 -12L13 0L-9 12Z'), corners),
  zorrow: (colour) => scattered(fill(colour, 'M0 -14L4 -4L14 0L4 4L0 14L-4 4L-14 0L-4 -4Z'), corners),
  quenna: (colour) => scattered(fill(colour, 'M-16 4L16 -12L6 14L-1 5L8 -5L-6 4Z'), corners),
  pelby: (colour) =>
    scattered(line(colour, 5.4, 'M-22 -9H-8V10M-21 0H-9M-1 -9H13V10M0 0H12M20 -9H34V10M21 0H33'), corners),
  arlith: (colour) =>
    scattered(
      `${fill(colour, 'M-16 -12H16Q20 -12 20 -8V6Q20 10 16 10H0L-9 18V10H-16Q-20 10 -20 6V-8Q-20 -12 -16 -12Z')}`,
      corners,
    ),
  tobrin: (colour) => scattered(`${fill(colour, 'M-16 0L-4 -12H14V12H-4Z')}${dot('#ffffff', -5, 0, 3)}`, corners),
  // Present only to satisfy the Record type. drawWall tests for this name first and calls
  // filmStrip, so a mark put here would not show.
  vessa: () => '',
  // One dot 6.4 above the centre, turned by 0, 120 and 240 degrees about the origin, gives three
  // evenly spaced dots inside the ring.
  nolwen: (colour) =>
    scattered(
      `<circle r="14" fill="none" stroke="${colour}" stroke-width="4.6"/>${[0, 120, 240].map((turn) => group(`rotate(${turn})`, dot(colour, 0, -6.4, 2.8))).join('')}`,
      corners,
    ),
  hadric: (colour) =>
    scattered(
      line(
        colour,
        5.4,
        'M-8 -13Q-15 -13 -14 -6Q-14 0 -19 0Q-14 0 -14 6Q-15 13 -8 13M8 -13Q15 -13 14 -6Q14 0 19 0Q14 0 14 6Q15 13 8 13',
      ),
      corners,
    ),
  brenlow: (colour) =>
    scattered(fill(colour, 'M-20 -11h16v9h-16ZM0 -11h20v9h-20ZM-20 2h24v9h-24ZM8 2h12v9h-12Z'), corners),
  ferrin: (colour) => scattered(line(colour, 5, 'M-15 -10L-8 11L0 -8L8 11L15 -10M-18 0H18'), corners),
  sabeth: (colour) =>
    scattered(
      fill(colour, 'M-16 -12H16Q20 -12 20 -8V6Q20 10 16 10H0L-9 18V10H-16Q-20 10 -20 6V-8Q-20 -12 -16 -12Z') +
        dot('#ffffff', -8, -1, 2.6) +
        dot('#ffffff', 0, -1, 2.6) +
        dot('#ffffff', 8, -1, 2.6),
      corners,
    ),
  marlo: (colour) => scattered(line(colour, 5, 'M-22 -5Q-15 -14 -8 -5T6 -5T20 -5M-16 8Q-9 -1 -2 8T12 8'), corners),
  teodin: (colour) =>
    scattered(
      fill(colour, 'M0 -14L4.4 -4.6L14.6 -3.4L7 3.6L9 13.8L0 8.8L-9 13.8L-7 3.6L-14.6 -3.4L-4.4 -4.6Z'),
      corners,
    ),
  calvey: (colour) => scattered(line(colour, 5.4, 'M-16 -4V4M-8 -11V11M0 -6V6M8 -14V14M16 -4V4'), corners),
}

/** A quiet wall with a large sun of light behind the head. */
export function drawWall(name: PersonaName): string {
  const colour = personas[name].wall
  return (
    fill(colour, 'M-110 -122H110V158H-110Z') +
    dot(mix(colour, '#ffffff', 0.3), 0, -2, 88) +
    (name === 'vessa' ? filmStrip(shade(colour, 0.45), glow(colour, 0.5)) : motifs[name](mix(colour, '#ffffff', 0.42)))
  )
}

function filmStrip(dark: string, light: string): string {
  // Nine strokes on each side, 30 apart, from y = -112 to y = 128.
  const holes = Array.from({ length: 9 }, (_, index) => `M-104 ${-112 + index * 30}h8M96 ${-112 + index * 30}h8`).join(
    '',
  )
  // The tops run from -110 to 114 in steps of 56. At 44 high they leave gaps of 12, and the last
  // ends at 158, the wall's lower edge.
  const frames = Array.from(
    { length: 5 },
    (_, index) => `M-88 ${-110 + index * 56}h18v44h-18ZM70 ${-110 + index * 56}h18v44h-18Z`,
  ).join('')
  // The dark bands come first, or they would cover the holes and frames. They reach in to 64 on
  // each side and so lap over the disc's edge at 88.
  return fill(dark, 'M-110 -122H-64V158H-110ZM64 -122H110V158H64Z') + line(light, 7, holes) + fill(light, frames)
}

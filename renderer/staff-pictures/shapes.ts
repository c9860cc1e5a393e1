/** The few marks that every drawing is made of. Coordinates are head units: a face is 90 wide and 116 high. */

export type Point = readonly [x: number, y: number]

const round = (value: number) => Math.round(value * 10) / 10

export const fill = (colour: string, path: string, opacity = 1): string =>
  `<path fill="${colour}"${opacity < 1 ? ` opacity="${opacity}"` : ''} d="${path}"/>`

export const line = (colour: string, width: number, path: string): string =>
  `<path fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" d="${path}"/>`

export const dot = (colour: string, x: number, y: number, radius: number): string =>
  `<circle fill="${colour}" cx="${round(x)}" cy="${round(y)}" r="${radius}"/>`

export const oval = (colour: string, x: number, y: number, rx: number, ry: number, turn = 0): string =>
  `<ellipse fill="${colour}" cx="${round(x)}" cy="${round(y)}" rx="${rx}" ry="${ry}"${
    turn ? ` transform="rotate(${turn} ${round(x)} ${round(y)})"` : ''
  }/>`

export const box = (colour: string, x: number, y: number, width: number, height: number, radius = 0): string =>
  `<rect fill="${colour}" x="${round(x)}" y="${round(y)}" width="${width}" height="${height}" rx="${radius}"/>`

export const group = (transform: string, content: string): string => `<g transform="${transform}">${content}</g>`

export const placed = (x: number, y: number, turn: number, scale: number, content: string): string =>
  group(`translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${scale})`, content)

/** A shape on both sides of the face. */
export const both = (content: string): string => content + group('scale(-1 1)', content)

/** A round-ended bar from one point to another, with its half width at both ends. */
export function taper(from: Point, to: Point, start: number, end: number): string {
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1
  const across: Point = [-(to[1] - from[1]) / length, (to[0] - from[0]) / length]
  const edge = (at: Point, width: number) => `${round(at[0] + across[0] * width)} ${round(at[1] + across[1] * width)}`
  return (
    `M${edge(from, start)}L${edge(to, end)}A${end} ${end} 0 0 0 ${edge(to, -end)}` +
    `L${edge(from, -start)}A${start} ${start} 0 0 0 ${edge(from, start)}Z`
  )
}

/** An arm or a leg: two bars that meet in a round joint. */
export function limb(
  [from, joint, to]: readonly [Point, Point, Point],
  [start, middle, end]: readonly [number, number, number],
): string {
  return taper(from, joint, start, middle) + taper(joint, to, middle, end)
}

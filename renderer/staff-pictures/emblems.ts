import { box, dot, fill, group, line, oval } from './shapes.ts'

/** Pictures of desks that are a job, not a person: four countries and a magnifying glass, each in the same round frame. */

const framed = (content: string) =>
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="-50 -50 100 100">' +
  box('#15171f', -50, -50, 100, 100) +
  `<clipPath id="r"><circle r="39"/></clipPath><g clip-path="url(#r)">${content}</g>` +
  '<circle r="41" fill="none" stroke="#5b8cff" stroke-opacity=".7" stroke-width="2.4"/></svg>'

const field = (colour: string) => box(colour, -50, -50, 100, 100)

/** A star with one point up. */
function star(colour: string, radius: number): string {
  const points = Array.from({ length: 10 }, (_, index) => {
    const reach = index % 2 ? radius * 0.382 : radius
    const angle = (index * Math.PI) / 5 - Math.PI / 2
    return `${(Math.cos(angle) * reach).toFixed(1)} ${(Math.sin(angle) * reach).toFixed(1)}`
  })
  return fill(colour, `M${points.join('L')}Z`)
}

/** Three bars of the Korean flag; a broken one has a gap in its middle. */
function trigram(turn: number, broken: readonly [boolean, boolean, boolean]): string {
  const bars = broken.map((gap, index) => {
    const x = 25.5 + index * 4
    return gap ? `M${x} -7.6V-.9M${x} .9V7.6` : `M${x} -7.6V7.6`
  })
  return group(`rotate(${turn})`, `<path stroke="#101014" stroke-width="2.7" d="${bars.join('')}"/>`)
}

const flagTilt = 33.7

export const flagOfKorea = framed(
  field('#ffffff') +
    group(
      `rotate(${flagTilt})`,
      dot('#0f4c9e', 0, 0, 18) + fill('#cd2e3a', 'M-18 0A18 18 0 0 1 18 0A9 9 0 0 0 0 0A9 9 0 0 1 -18 0Z'),
    ) +
    trigram(180 + flagTilt, [false, false, false]) +
    trigram(-flagTilt, [true, false, true]) +
    trigram(180 - flagTilt, [false, true, false]) +
    trigram(flagTilt, [true, true, true]),
)

export const flagOfVietnam = framed(field('#da251d') + star('#ffdd1f', 25))

const rays = Array.from({ length: 12 }, (_, index) =>
  group(`rotate(${index * 30})`, fill('#ffffff', 'M-2.6 -8.4L0 -15.5L2.6 -8.4Z')),
).join('')

export const flagOfTaiwan = framed(
  field('#e1142c') +
    box('#10249c', -50, -50, 51, 51) +
    group('translate(-15.5 -15.5)', `${rays}${dot('#ffffff', 0, 0, 7.6)}`),
)

export const flagOfJapan = framed(field('#ffffff') + dot('#c8102e', 0, 0, 20))

export const magnifier = framed(
  field('#24365f') +
    line('#5b8cff', 4, 'M-30 26H-14M-30 16H-20') +
    line('#e9a04a', 11, 'M12 12L28 28') +
    dot('#a9c1ff', -5, -5, 21) +
    dot('#eaf1ff', -5, -5, 15.5) +
    line('#5b8cff', 4, 'M-13 -7H3M-13 0H-3') +
    oval('#ffffff', -12, -13, 4.4, 2.6, -40),
)

/** Stands in for an id that nobody has. */
export const unknownMember =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 36 36"><path fill="#1c1e26" d="M0 0H36V36H0Z"/><circle fill="#6b6e7a" cx="18" cy="14" r="6.5"/><ellipse fill="#6b6e7a" cx="18" cy="31" rx="12" ry="8.5"/></svg>'

/** Stands in for a pose that a persona doesn't have. */
export const unknownPose =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 300"><circle fill="#4a4b55" cx="60" cy="48" r="30"/><path fill="#4a4b55" d="M18 132Q18 90 60 90T102 132V284Q102 296 90 296H30Q18 296 18 284Z"/></svg>'

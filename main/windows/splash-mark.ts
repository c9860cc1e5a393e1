/** The times of the splash's opening animation, in milliseconds from the first painted frame. */
export const splashTimes = {
  /** Pop-in of the ring and the centre. */
  splashPopMs: 900,
  /** From the start of the pop until the splash may give way. */
  splashHoldMs: 1250,
  /** The whole ring unwinds into a comet. */
  splashUnwindMs: 1100,
  /** One turn of the comet; it breathes with twice this period. */
  splashSpinMs: 1100,
} as const

const cometArc = 0.075
const breath = 0.625
const dimRing = 0.16

interface MarkParts {
  readonly opening: string
  readonly definitions: string
  readonly ring: readonly [string, string]
  readonly centre: string
  readonly radius: number
  readonly width: number
  readonly x: number
  readonly y: number
}

/** Takes the brand mark apart; null when it is drawn in another way than the animation knows. */
function splashMarkParts(mark: string): MarkParts | null {
  const svg = mark.replace(/<!--[\s\S]*?-->/g, '')
  const opening = /<svg\b[^>]*>/.exec(svg)?.[0]
  const definitions = /<defs>([\s\S]*?)<\/defs>/.exec(svg)?.[1]
  const drawn = svg.replace(/<defs>[\s\S]*?<\/defs>/, '')
  const [first, second, ...otherPaths] = drawn.match(/<path\b[^>]*>/g) ?? []
  const [centre, ...otherCircles] = drawn.match(/<circle\b[^>]*>/g) ?? []
  if (!opening || !definitions || !first || !second || !centre || otherPaths.length > 0 || otherCircles.length > 0)
    return null
  const radius = Number(/A\s*([\d.]+)/.exec(first)?.[1])
  const width = Number(/stroke-width="([\d.]+)"/.exec(first)?.[1])
  const x = Number(/cx="([\d.]+)"/.exec(centre)?.[1])
  const y = Number(/cy="([\d.]+)"/.exec(centre)?.[1])
  if (![radius, width, x, y].every(Number.isFinite)) return null
  return { opening, definitions, ring: [first, second], centre, radius, width, x, y }
}

/** The mark with its ring once dim and once seen through a comet that turns, unwinds and breathes. */
export function animatedSplashMark(mark: string): string {
  const parts = splashMarkParts(mark)
  if (!parts) return mark
  const { opening, definitions, ring, centre, radius, width, x, y } = parts
  const side = 2 * (radius + width + 2)
  const at = (value: number) => (Math.round(value * 100) / 100).toString()
  const area = `x="${at(x - side / 2)}" y="${at(y - side / 2)}" width="${at(side)}" height="${at(side)}"`
  const comet = `<circle class="comet" cx="${at(x)}" cy="${at(y)}" r="${at(radius)}" fill="none" stroke="#fff" stroke-width="${at(width + 2)}" stroke-linecap="round" pathLength="1"/>`
  const arcs = ring.join('')
  return [
    opening,
    `<defs>${definitions}<mask id="comet" maskUnits="userSpaceOnUse" ${area}>${comet}</mask></defs>`,
    `<g class="ring"><g opacity="${dimRing}">${arcs}</g><g mask="url(#comet)">${arcs}</g></g>`,
    `<g class="centre">${centre}</g></svg>`,
  ].join('')
}

/** Everything waits for the page's first painted frame, which a slow start may delay. */
export function splashMarkStyle(): string {
  const { splashPopMs, splashHoldMs, splashUnwindMs, splashSpinMs } = splashTimes
  const breathing = splashHoldMs + splashUnwindMs
  return `
  .ring, .centre, .comet { transform-box: view-box; transform-origin: 50% 50%; animation-play-state: paused }
  .painted .ring, .painted .centre, .painted .comet { animation-play-state: running }
  .ring { animation: pop ${splashPopMs}ms cubic-bezier(.2, .8, .2, 1) both }
  .centre { animation: dot ${splashPopMs}ms ease-out both }
  .comet { stroke-dasharray: 1 1; animation: turn ${splashSpinMs}ms linear infinite,
    unwind ${splashUnwindMs}ms ease-in-out ${splashHoldMs}ms forwards,
    breathe ${splashSpinMs * 2}ms ease-in-out ${breathing}ms infinite }
  @keyframes pop {
    0% { transform: rotate(-160deg) scale(.4); opacity: 0 }
    55% { transform: rotate(8deg) scale(1.06); opacity: 1 }
    100% { transform: none; opacity: 1 }
  }
  @keyframes dot { 0%, 40% { transform: scale(0) } 70% { transform: scale(1.25) } 100% { transform: scale(1) } }
  @keyframes turn { to { transform: rotate(360deg) } }
  @keyframes unwind { from { stroke-dasharray: 1 1 } to { stroke-dasharray: ${cometArc} 1 } }
  @keyframes breathe { 0%, 100% { stroke-dasharray: ${cometArc} 1 } 50% { stroke-dasharray: ${breath} 1 } }`
}

/*
 * Composes one SVG drawing of an alley in the rain and writes it as a WebP picture into the
 * resources folder. Small functions return pieces of SVG text, and `still` puts them together from
 * back to front. The scattered parts share one counted sequence of chance, so the order in which
 * they ask for numbers is part of the drawing: the reflections come first, then the rain, the
 * skyline, and the left and right walls. One more or one fewer number anywhere changes whatever is
 * drawn after it.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'

/** Draws the film still behind the style previews. Run it when the drawing changes. */

/** The picture lies around this part of the drawing; the street meets the houses at its horizon. */
const view = { x: 420, y: -220, width: 760, height: 1351 }
/**
 * The lower edges of the alley's walls end at 640 too, by the numbers in `alleySide`, so this
 * can't move alone.
 */
const horizon = 640

/** The same still every time. */
function countedChance(): () => number {
  // The start must not be 0, or every following number would be 0 as well. From 7 the first step
  // gives 7 × 16807 = 117649, which is returned as about 0.00005.
  let seed = 7
  return () => {
    // The product stays below 2^53, so it is exact in a JavaScript number. The remainder is never
    // 0, because the modulus is prime, and so the results lie strictly between 0 and 1.
    seed = (seed * 16807) % 2147483647
    return seed / 2147483647
  }
}
const chance = countedChance()
/**
 * Takes one number from the shared sequence with each call.
 */
const between = (from: number, to: number) => from + (to - from) * chance()

/**
 * `rest` goes into the tag as it is, for further attributes. One decimal place is enough at this
 * scale and keeps the text short.
 */
const rect = (x: number, y: number, w: number, h: number, fill: string, rest = '') =>
  `<rect x="${x.toFixed(1)}" y="${y.toFixed(1)}" width="${w.toFixed(1)}" height="${h.toFixed(1)}" fill="${fill}" ${rest}/>`

/** A row of houses far away, with a few lit windows. */
function skyline(): string {
  const houses = []
  // Begins and ends 40 units outside the view, which reaches from 420 to 1180, so that no bare sky
  // is left at its edges.
  for (let x = 380; x < 1220; ) {
    const wide = between(34, 78)
    // The cosine lifts the middle of the row: it adds 48 at x = 800, but only about 3 at x = 380.
    const tall = between(70, 190) + 120 * Math.cos(((x - 800) / 420) * 1.5) * 0.4
    // The top is at `horizon - 40 - tall` and the height is `tall + 40`, so every house stands on
    // the horizon, however tall it is.
    houses.push(rect(x, horizon - 40 - tall, wide, tall + 40, '#3a2f5c'))
    // Rows of windows begin 10 below the roof and stop 70 above the horizon.
    for (let y = horizon - 30 - tall; y < horizon - 70; y += 16) {
      for (let window = x + 8; window < x + wide - 10; window += 14) {
        if (chance() < 0.3) houses.push(rect(window, y, 6, 8, '#ffd9a0', 'opacity="0.75"'))
      }
    }
    // A negative step lets the next house overlap this one by up to 4; a positive one leaves a
    // narrow gap.
    x += wide + between(-4, 6)
  }
  return houses.join('')
}

/** The left side of the alley, running towards the middle; mirrored it is the right one. */
function alleySide(): string {
  // How far a place on the wall is from the left edge, and between its upper and its lower end.
  const point = (along: number, down: number) => {
    // The wall is seen in perspective: its upper edge falls from -620 to 80 and its lower edge
    // rises from 850 to 640, the horizon. For example, `point(0.5, 0.5)` lies between -270 and 745
    // and gives "430.0,237.5".
    const upper = -620 + along * 700
    const lower = 850 - along * 210
    return `${(300 + along * 260).toFixed(1)},${(upper + (lower - upper) * down).toFixed(1)}`
  }
  const windows = []
  // The lowest windows end at 0.89 of the wall's height, which leaves its foot plain.
  for (let floor = 0; floor < 9; floor += 1) {
    for (let place = 0; place < 4; place += 1) {
      const [left, right] = [0.08 + place * 0.235, 0.22 + place * 0.235]
      const [top, bottom] = [0.03 + floor * 0.1, 0.09 + floor * 0.1]
      // A lit window takes two numbers of chance and a dark one takes one. The second call of
      // `alleySide` goes on in the sequence, so the right wall has the same shape as the left but
      // other lights.
      const color = chance() < 0.45 ? (chance() < 0.5 ? '#ffc477' : '#f39a6b') : '#2c2547'
      const corners = [point(left, top), point(right, top), point(right, bottom), point(left, bottom)]
      windows.push(`<polygon points="${corners.join(' ')}" fill="${color}" opacity="0.88"/>`)
    }
  }
  const wall = [point(0, 0), point(1, 0), point(1, 1), point(0, 1)]
  return `<polygon points="${wall.join(' ')}" fill="url(#wall)"/>${windows.join('')}`
}

/**
 * Writes the letters below one another, each in a step of `size + 8`. With two letters of size 60
 * the board is 2 × 68 + 22 = 158 tall, and the letters' baselines are 66 and 134 below its top.
 * The factor 0.72 is half the board's width of 1.44, which centres them.
 */
const sign = (x: number, y: number, text: string, color: string, size = 46) => {
  const tall = text.length * (size + 8) + 22
  const letters = [...text]
    .map((letter, index) => `<text x="${x + size * 0.72}" y="${y + size + 6 + index * (size + 8)}">${letter}</text>`)
    .join('')
  return [
    rect(x - 10, y - 10, size * 1.44 + 20, tall + 20, color, 'opacity="0.55" filter="url(#glow)"'),
    rect(x, y, size * 1.44, tall, '#1a1430', `rx="8" stroke="${color}" stroke-width="4"`),
    `<g font-family="Noto Sans CJK KR, Noto Sans KR, sans-serif" font-weight="900" font-size="${size}" text-anchor="middle" fill="${color}">${letters}</g>`,
  ].join('')
}

/** Somebody under an umbrella, looking up the alley. */
const figure = `
  <ellipse cx="800" cy="838" rx="120" ry="16" fill="#0d0a1c" opacity="0.7"/>
  <path d="M764 690l-10 140h32l12-118zM836 690l10 140h-32l-12-118z" fill="#171229"/>
  <path d="M750 828h40v14h-50q0-12 10-14zM850 828h-40v14h50q0-12-10-14z" fill="#0e0b1b"/>
  <path d="M752 520q48-26 96 0l26 196q-74 26-148 0z" fill="#d9573f"/>
  <path d="M800 508v222" stroke="#a83d2d" stroke-width="4"/>
  <path d="M752 520q-26 10-30 92l-2 60 26 4 12-76z" fill="#c34a35"/>
  <path d="M768 500q32 34 64 0l10 30q-42 30-84 0z" fill="#f2c14e"/>
  <path d="M820 520l18 90 22-4-16-92z" fill="#e0a93a"/>
  <ellipse cx="800" cy="462" rx="37" ry="43" fill="#f0c3a1"/>
  <path d="M761 474q-10-66 39-68 50 2 40 68 4 34-8 44-4-46-14-66-34 10-46-8-8 40-6 74-12-12-5-44z" fill="#241a33"/>
  <path d="M783 468q4 4 8 0M810 468q4 4 8 0" stroke="#3a2635" stroke-width="3.4" fill="none" stroke-linecap="round"/>
  <path d="M792 487q8 6 16 0" stroke="#b4584a" stroke-width="3.4" fill="none" stroke-linecap="round"/>
  <ellipse cx="779" cy="480" rx="7" ry="4" fill="#ee8f78" opacity="0.6"/><ellipse cx="822" cy="480" rx="7" ry="4" fill="#ee8f78" opacity="0.6"/>
  <g transform="translate(40 6) rotate(3 832 560)">
  <path d="M832 596V330" stroke="#e8e4f2" stroke-width="6"/>
  <path d="M612 372q18-150 220-156 202 6 220 156-36-26-73 0-36-28-74 0-37-28-73 0-37-28-73 0-38-28-74 0-37-26-73 0z" fill="url(#umbrella)"/>
  <path d="M832 216q-70 46-73 156M832 216q70 46 73 156M832 216v156" stroke="#0f4f63" stroke-width="3" fill="none" opacity="0.55"/>
  <path d="M832 200v18" stroke="#e8e4f2" stroke-width="7" stroke-linecap="round"/>
  </g>
  <path d="M840 540l40 72-8-32" fill="none" stroke="#b8442f" stroke-width="32" stroke-linecap="round" stroke-linejoin="round"/>
  <circle cx="870" cy="564" r="13" fill="#f0c3a1"/>`

/**
 * Each streak takes five numbers, in the order x, colour, y, width, height. As chance stays below
 * 1, the colour's index is 0 to 3, and the empty string only satisfies the type.
 */
const reflections = Array.from({ length: 34 }, () => {
  const x = between(view.x, view.x + view.width)
  const color = ['#ff7bb0', '#ffc477', '#5fd0e6', '#9b7cff'][Math.floor(chance() * 4)] ?? ''
  return rect(x, between(horizon + 20, horizon + 260), between(10, 46), between(60, 210), color, 'opacity="0.2"')
}).join('')

/**
 * Each drop leans to the left by 0.16 of its length: one that is 25 long becomes "l-4.0 25".
 * Colour and width of the lines come from the group around them in `still`.
 */
const rain = Array.from({ length: 130 }, () => {
  const long = between(18, 46)
  const x = between(view.x, view.x + view.width)
  const y = between(view.y, view.y + view.height)
  return `<path d="M${x.toFixed(0)} ${y.toFixed(0)}l${(-long * 0.16).toFixed(1)} ${long.toFixed(0)}"/>`
}).join('')

/**
 * The rectangle of the whole view, for the sky at the very back and the dark edge at the very
 * front.
 */
const whole = `x="${view.x}" y="${view.y}" width="${view.width}" height="${view.height}"`
const bottom = view.y + view.height

/**
 * Later elements cover earlier ones: the walls hide the outer reflections, and the rain falls in
 * front of the figure. The right wall is mirrored by x → 1600 - x, around 800, which is the middle
 * of the view. Should the view move sideways, that 1600 must follow.
 */
const still = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${view.x} ${view.y} ${view.width} ${view.height}">
  <defs>
    <linearGradient id="sky" gradientUnits="userSpaceOnUse" x1="0" y1="${view.y}" x2="0" y2="${horizon}">
      <stop offset="0" stop-color="#171238"/><stop offset="0.6" stop-color="#4b3475"/><stop offset="1" stop-color="#e0718a"/>
    </linearGradient>
    <linearGradient id="wall" x1="0" y1="0" x2="1" y2="0">
      <stop offset="0" stop-color="#120d26"/><stop offset="1" stop-color="#2f2450"/>
    </linearGradient>
    <linearGradient id="street" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#6a3f6d"/><stop offset="0.35" stop-color="#2f2349"/><stop offset="1" stop-color="#0e0a1e"/>
    </linearGradient>
    <linearGradient id="umbrella" x1="0" y1="0" x2="1" y2="1">
      <stop offset="0" stop-color="#5fd8e0"/><stop offset="1" stop-color="#1f8aa3"/>
    </linearGradient>
    <radialGradient id="edge" cx="0.5" cy="0.5" r="0.75">
      <stop offset="0.55" stop-color="#0a0716" stop-opacity="0"/><stop offset="1" stop-color="#0a0716" stop-opacity="0.7"/>
    </radialGradient>
    <filter id="glow" x="-1" y="-1" width="3" height="3"><feGaussianBlur stdDeviation="26"/></filter>
    <filter id="smear" x="-1" y="-1" width="3" height="3"><feGaussianBlur stdDeviation="5 24"/></filter>
  </defs>
  <rect ${whole} fill="url(#sky)"/>
  <circle cx="900" cy="10" r="96" fill="#ffe9c9" opacity="0.25" filter="url(#glow)"/><circle cx="900" cy="10" r="44" fill="#ffe9c9" opacity="0.92"/>
  ${skyline()}
  <rect x="${view.x}" y="${horizon}" width="${view.width}" height="${bottom - horizon}" fill="url(#street)"/>
  <g filter="url(#smear)">${reflections}</g>
  ${alleySide()}
  <g transform="translate(1600 0) scale(-1 1)">${alleySide()}</g>
  ${sign(470, 40, '국수', '#ffc477', 60)}${sign(520, 330, '커피', '#ff7bb0')}
  ${sign(1052, -20, '극장', '#b79bff', 60)}${sign(1030, 420, '책방', '#5fd0e6')}
  <g transform="translate(-24 0)">${figure}</g>
  <g stroke="#dfe6ff" stroke-width="1.6" opacity="0.28">${rain}</g>
  <rect ${whole} fill="url(#edge)"/>
</svg>`

/**
 * 760 × 1351 is 9 to 16 but for rounding, so the new size neither distorts the picture nor visibly
 * crops it.
 */
const picture = await sharp(Buffer.from(still)).resize(1080, 1920).webp({ quality: 82, effort: 6 }).toBuffer()
await writeFile(join(import.meta.dirname, '..', 'resources', 'sample-frame.webp'), picture)

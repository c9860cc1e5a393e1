/*
 * Frees a subject from its surroundings, either by clearing the ground colour or by trimming the
 * picture to a circle, and saves the result as a new PNG in a folder under the user's home. Each
 * request goes from a file path through an image buffer to the path of the saved copy, and the
 * source picture is only read. Clearing the ground is a flood fill over raw pixels that starts
 * from the whole border.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import sharp from 'sharp'
import { trimmedText } from '../../../common/json-fields.ts'
import { invalidParams, type MethodTable, RunnerFault } from '../work.ts'

const channels = 4
/** How much two colours may differ in each channel and still count as one. */
const tolerance = 28

/** Makes the one colour that reaches in from the edges transparent; the same colour inside the subject stays. */
async function withoutBackground(file: string): Promise<Buffer> {
  const { data, info } = await sharp(file).autoOrient().ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  const { width, height } = info
  // The top left pixel, whose bytes open the data, is the measure for the ground, and alpha is not
  // compared. Against a white corner of 255, a channel value of 227 still counts and 226 does not.
  const isBackground = (pixel: number) =>
    [0, 1, 2].every((channel) => Math.abs((data[pixel * channels + channel] ?? 0) - (data[channel] ?? 0)) <= tolerance)
  const corners = [width - 1, (height - 1) * width, height * width - 1]
  if (!corners.every(isBackground)) throw new RunnerFault(-32000, '배경이 한 가지 색이 아니라서 뺄 수 없어요.')

  const seen = new Uint8Array(width * height)
  const edge: number[] = []
  // A pixel is marked when it is pushed, not when it is popped, so it enters the stack at most
  // once and the loop below must end.
  const visit = (pixel: number) => {
    if (seen[pixel] || !isBackground(pixel)) return
    seen[pixel] = 1
    edge.push(pixel)
  }
  for (let x = 0; x < width; x += 1) {
    visit(x)
    visit((height - 1) * width + x)
  }
  for (let y = 0; y < height; y += 1) {
    visit(y * width)
    visit(y * width + width - 1)
  }
  // An explicit stack instead of recursion keeps a large picture from exhausting the call stack.
  // Pixel 0 is a valid entry, hence the comparison with undefined.
  for (let pixel = edge.pop(); pixel !== undefined; pixel = edge.pop()) {
    const x = pixel % width
    // Without the column checks a step to the left of column 0 would land on the last pixel of the
    // row above.
    if (x > 0) visit(pixel - 1)
    if (x < width - 1) visit(pixel + 1)
    if (pixel >= width) visit(pixel - width)
    if (pixel < (height - 1) * width) visit(pixel + width)
  }
  for (const [pixel, background] of seen.entries()) if (background) data[pixel * channels + 3] = 0
  return sharp(data, { raw: { width, height, channels } }).png().toBuffer()
}

/** The middle of a wide picture, the top of an upright one. */
async function circleOf(file: string): Promise<Buffer> {
  // The turned picture is rendered first, so that the width and height used for the crop are those
  // of the upright picture.
  const upright = await sharp(file).autoOrient().toBuffer({ resolveWithObject: true })
  const { width, height } = upright.info
  const size = Math.min(width, height)
  // Only the horizontal place is centred: 100 by 60 gives a square of 60 starting at column 20,
  // while 60 by 100 starts at the top left.
  const left = Math.floor((width - size) / 2)
  const circle = `<svg width="${size}" height="${size}"><circle cx="${size / 2}" cy="${size / 2}" r="${size / 2}"/></svg>`
  // The dest-in blend keeps the picture only where the drawn circle is opaque, which makes the
  // corners transparent.
  return sharp(upright.data)
    .extract({ left, top: 0, width: size, height: size })
    .ensureAlpha()
    .composite([{ input: Buffer.from(circle), blend: 'dest-in' }])
    .png()
    .toBuffer()
}

/** Where the application looks for them, and nowhere else. */
const cutouts = path.join(homedir(), '.kestrelby', 'cutouts')

async function saveCutout(file: string, picture: Buffer): Promise<{ readonly path: string }> {
  mkdirSync(cutouts, { recursive: true })
  // The random part keeps a second picture of the same name from replacing the first.
  const prepared = path.join(cutouts, `${path.parse(file).name}-${randomUUID().slice(0, 8)}.png`)
  writeFileSync(prepared, picture)
  return { path: prepared }
}

export const pictureMethods: MethodTable = {
  'cutout.remove': async (params) => {
    const file = trimmedText(params.path)
    return saveCutout(file, await withoutBackground(file))
  },
  'style.prepare_image': async (params) => {
    const file = trimmedText(params.path)
    if (!file) throw invalidParams('그림이 없어요.')
    const picture = await (params.op === 'circle' ? circleOf(file) : withoutBackground(file)).catch(
      (error: unknown) => {
        // A RunnerFault already carries words for the user, such as the refusal of a mixed ground;
        // other errors are replaced by a general message.
        throw error instanceof RunnerFault ? error : new RunnerFault(-32000, '그림을 열 수 없어요.')
      },
    )
    return saveCutout(file, picture)
  },
}

/*
 * Turns a text into a small SVG landscape whose colours and shapes come from the hash of that
 * text, so equal texts get equal pictures. It is given out as a data address, or rendered to a
 * JPEG that later calls find by its name.
 */
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import path from 'node:path'
import sharp from 'sharp'
import { writeWhole } from '../data-folder.ts'

/** A small landscape, another one for each text, in place of what a search would find. */
function landscape(text: string): string {
  // Three bytes from 0 to 255 decide everything. With 128, 100 and 100 the sky has hue 180, the
  // mountain's top is at y 60 and x 50, and the sun stands opposite at x 110.
  const [hue = 0, height = 0, side = 0] = createHash('sha256').update(text).digest()
  const color = (turn: number, light: number) => `hsl(${Math.round((hue / 256) * 360 + turn)} 55% ${light}%)`
  const [peak, left] = [40 + height / 5, side / 2]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 160"><path fill="${color(0, 72)}" d="M0 0h160v160H0z"/><circle cx="${160 - left}" cy="40" r="16" fill="${color(60, 88)}"/><path fill="${color(20, 46)}" d="M${left - 90} 160l90-${160 - peak} 90 ${160 - peak}z"/><path fill="${color(40, 30)}" d="M0 130q80-30 160 0v30H0z"/></svg>`
}

export const landscapeAddress = (text: string) => `data:image/svg+xml,${encodeURIComponent(landscape(text))}`

/** The landscape of a text as a file in the folder. */
export async function landscapeFile(folder: string, text: string): Promise<string> {
  const file = path.join(folder, `${createHash('sha256').update(text).digest('hex').slice(0, 12)}.jpg`)
  if (existsSync(file)) return file
  await mkdir(folder, { recursive: true })
  const picture = sharp(Buffer.from(landscape(text)), { density: 300 })
    .resize(640, 640)
    .jpeg()
  writeWhole(file, await picture.toBuffer())
  return file
}

import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'

/** Draws the frames that lie over a remade short, in the order of the built-in templates. Run it when one changes. */

/** Past the edge on every side, or the film would shine through a frame whose pixels don't fit the picture's. */
const ground = 'x="-4" y="-4" width="368" height="648"'

/** A white sheet of 360 × 640 with an opening, and whatever lies on it. */
const sheet = (opening: string, ornaments = '') =>
  [
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 360 640">',
    `<mask id="sheet" maskUnits="userSpaceOnUse" ${ground}><rect ${ground} fill="#fff"/>${opening}</mask>`,
    `<rect ${ground} fill="#fff" mask="url(#sheet)"/>${ornaments}</svg>`,
  ].join('')

const line = (x: number, y: number, width: number, color: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="1.5" fill="${color}"/>`

const skins = [
  {
    width: 1080,
    picture: sheet(
      '<rect x="18" y="124" width="324" height="370" rx="20"/>',
      '<rect x="17" y="123" width="326" height="372" rx="21" fill="none" stroke="#dcdcdc" stroke-width="1.5"/>',
    ),
  },
  { width: 471, picture: sheet('<rect x="-4" y="98" width="368" height="436"/>') },
  { width: 1080, picture: sheet('<rect x="12" y="12" width="336" height="616" rx="16"/>') },
  {
    width: 1080,
    picture: sheet(
      '<rect x="-4" y="150" width="368" height="300"/>',
      line(-4, 142, 368, '#143a5e') + line(-4, 456.5, 368, '#143a5e'),
    ),
  },
]

for (const [index, { width, picture }] of skins.entries()) {
  const folder = join(import.meta.dirname, '..', 'resources', 'frame-skins', String(index + 1))
  await mkdir(folder, { recursive: true })
  const height = Math.round((width * 16) / 9)
  const png = await sharp(Buffer.from(picture), { density: 300 })
    .resize(width, height, { fit: 'fill' })
    .png({ compressionLevel: 9, effort: 10 })
    .toBuffer()
  await writeFile(join(folder, 'white.png'), png)
}

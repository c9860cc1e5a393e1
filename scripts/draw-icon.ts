import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { brandMarkSvg } from '../common/brand/brand-mark.ts'

/** Draws the application's icon from the brand mark, in the forms that the systems want. Run it when the mark changes. */

const folder = join(import.meta.dirname, '..', 'resources')
const mark = brandMarkSvg.slice(brandMarkSvg.indexOf('<defs>'), brandMarkSvg.lastIndexOf('</svg>'))
const icon = [
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512">',
  '<defs><linearGradient id="ground" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#22232c"/><stop offset="1" stop-color="#0b0b0e"/></linearGradient></defs>',
  '<rect x="16" y="16" width="480" height="480" rx="112" fill="url(#ground)"/>',
  `<g transform="translate(76 76) scale(3.6)" fill="none">${mark}</g>`,
  '</svg>\n',
].join('\n')

const bitmap = (size: number) => sharp(Buffer.from(icon), { density: 300 }).resize(size, size).png().toBuffer()

/** The icon file of Windows: a directory of 16 bytes for each size, then the bitmaps. */
async function windowsIcon(sizes: readonly number[]): Promise<Buffer> {
  const bitmaps = await Promise.all(sizes.map(bitmap))
  const directory = Buffer.alloc(6 + 16 * sizes.length)
  directory.writeUInt16LE(1, 2)
  directory.writeUInt16LE(sizes.length, 4)
  let offset = directory.length
  for (const [index, size] of sizes.entries()) {
    const entry = 6 + 16 * index
    const length = bitmaps[index]?.length ?? 0
    // 256 is written as 0.
    directory[entry] = size % 256
    directory[entry + 1] = size % 256
    directory.writeUInt16LE(1, entry + 4)
    directory.writeUInt16LE(32, entry + 6)
    directory.writeUInt32LE(length, entry + 8)
    directory.writeUInt32LE(offset, entry + 12)
    offset += length
  }
  return Buffer.concat([directory, ...bitmaps])
}

await writeFile(join(folder, 'icon.svg'), icon)
await writeFile(join(folder, 'icon.png'), await bitmap(512))
await writeFile(join(folder, 'icon.ico'), await windowsIcon([16, 24, 32, 48, 64, 128, 256]))

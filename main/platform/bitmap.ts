import type { ImageSize } from './platform.ts'

/** Pixels of a plain Windows bitmap, red, green, blue and alpha; null for every rarer kind. */
export function readBitmap(file: Buffer): (ImageSize & { readonly pixels: Buffer }) | null {
  if (file.length < 54 || file.toString('latin1', 0, 2) !== 'BM') return null
  const start = file.readUInt32LE(10)
  const width = file.readInt32LE(18)
  const signedHeight = file.readInt32LE(22)
  const bits = file.readUInt16LE(28)
  const compression = file.readUInt32LE(30)
  const height = Math.abs(signedHeight)
  // Compression 3 only says in which order the colours stand, and that is nearly always the usual one.
  const isPlain = (bits === 24 && compression === 0) || (bits === 32 && (compression === 0 || compression === 3))
  const bytes = bits / 8
  const rowBytes = Math.ceil((width * bytes) / 4) * 4
  if (!isPlain || width <= 0 || height <= 0 || start + rowBytes * height > file.length) return null
  const pixels = Buffer.alloc(width * height * 4)
  for (let y = 0; y < height; y += 1) {
    // Rows run upwards unless the height is negative.
    const row = start + rowBytes * (signedHeight > 0 ? height - 1 - y : y)
    for (let x = 0; x < width; x += 1) {
      const from = row + x * bytes
      const to = (y * width + x) * 4
      pixels[to] = file[from + 2] ?? 0
      pixels[to + 1] = file[from + 1] ?? 0
      pixels[to + 2] = file[from] ?? 0
      pixels[to + 3] = 255
    }
  }
  return { width, height, pixels }
}

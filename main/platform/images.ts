import { readPatiently } from '../files/patience.ts'
import { readBitmap } from './bitmap.ts'
import type { Images } from './platform.ts'

/** Takes its time and memory only once there is a picture. */
const loadSharp = async () => (await import('sharp')).default

/** Pictures are decoded, turned the way their camera held them, and scaled outside the event loop. */
export const images: Images = {
  size: async (image) => {
    const sharp = await loadSharp()
    const facts = await sharp(image)
      .metadata()
      .catch(() => null)
    return facts ? { width: facts.autoOrient.width, height: facts.autoOrient.height } : null
  },
  convert: async (image, { longestSide, format, quality }) => {
    const sharp = await loadSharp()
    const bitmap = await bitmapOf(image)
    const picture = bitmap
      ? sharp(bitmap.pixels, { raw: { width: bitmap.width, height: bitmap.height, channels: 4 } })
      : sharp(image).autoOrient()
    if (longestSide) picture.resize(longestSide, longestSide, { fit: 'inside', withoutEnlargement: true })
    const encoded =
      format === 'png' ? picture.png() : picture.flatten({ background: '#ffffff' }).jpeg({ quality: quality ?? 90 })
    const result = await encoded.toBuffer({ resolveWithObject: true }).catch(() => null)
    return result && { bytes: result.data, size: { width: result.info.width, height: result.info.height } }
  },
}

/** The picture library knows no bitmaps. */
async function bitmapOf(image: Uint8Array | string) {
  if (typeof image !== 'string') return readBitmap(Buffer.from(image))
  return /\.bmp$/i.test(image) ? readBitmap(await readPatiently(image)) : null
}

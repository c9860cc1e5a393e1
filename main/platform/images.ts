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
    const picture = sharp(image).autoOrient()
    if (longestSide) picture.resize(longestSide, longestSide, { fit: 'inside', withoutEnlargement: true })
    const encoded =
      format === 'png' ? picture.png() : picture.flatten({ background: '#ffffff' }).jpeg({ quality: quality ?? 90 })
    const result = await encoded.toBuffer({ resolveWithObject: true }).catch(() => null)
    return result && { bytes: result.data, size: { width: result.info.width, height: result.info.height } }
  },
}

import { extname } from 'node:path'
import { imageDataUrl } from '../files/image-data-url.ts'
import type { Images } from '../platform/platform.ts'

/** Three times the thumbnail, so that a part of a picture can fill it too. */
const longestSide = 4096

/**
 * A picture as the editor shows it. A photo of a hundred megapixels would hold up every stroke of the mouse; its file stays
 * as it is.
 */
export async function displayPicture(
  images: Pick<Images, 'size' | 'convert'>,
  name: string,
  bytes: Uint8Array,
): Promise<string> {
  const type = extname(name).toLowerCase()
  const size = await images.size(bytes)
  const isSmall = !size || Math.max(size.width, size.height) <= longestSide
  if (isSmall && type !== '.bmp') return imageDataUrl(name, bytes)
  const format = type === '.jpg' || type === '.jpeg' ? 'jpeg' : 'png'
  const scaled = await images.convert(bytes, { longestSide, format, quality: 92 })
  return scaled ? imageDataUrl(`scaled.${format}`, scaled.bytes) : imageDataUrl(name, bytes)
}

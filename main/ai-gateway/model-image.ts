import type { Images } from '../platform/platform.ts'

export interface ModelImage {
  readonly mime: string
  /** Base64. */
  readonly data: string
}

const imageMaxSide = 1_600
const imageMaxBase64 = 2_400_000

/** Makes a picture small enough for an AI task. One that can't be made smaller goes as it is. */
export async function shrinkImageForModel(image: ModelImage, images: Pick<Images, 'convert'>): Promise<ModelImage> {
  const original = Buffer.from(image.data, 'base64')
  const shrink = (longestSide: number, quality: number) =>
    images.convert(original, { longestSide, format: 'jpeg', quality }).catch(() => null)

  let small = await shrink(imageMaxSide, 85)
  if (small && (small.bytes.byteLength * 4) / 3 > imageMaxBase64) {
    const longer = Math.max(small.size.width, small.size.height)
    small = await shrink(Math.max(1, Math.round(longer / 2)), 80)
  }
  if (!small || small.bytes.byteLength === 0) return image
  return { mime: 'image/jpeg', data: Buffer.from(small.bytes).toString('base64') }
}

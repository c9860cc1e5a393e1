import type { AppWindow, Images } from '../platform/platform.ts'

const widest = 1_600
const largestBytes = 2_400_000
const qualities = [80, 65, 50, 35]

/** What the window shows, as a JPEG small enough to be sent. Null when the window shows nothing. */
export async function screenshotDataUrl(
  window: Pick<AppWindow, 'capture'>,
  images: Pick<Images, 'size' | 'convert'>,
): Promise<string | null> {
  const capture = await window.capture()
  const size = await images.size(capture)
  if (!size || size.width === 0) return null
  const longestSide = Math.round(Math.max(size.width, size.height) * Math.min(1, widest / size.width))
  for (const quality of qualities) {
    const image = await images.convert(capture, { longestSide, format: 'jpeg', quality })
    if (image && image.bytes.byteLength > 0 && image.bytes.byteLength <= largestBytes) {
      return `data:image/jpeg;base64,${Buffer.from(image.bytes).toString('base64')}`
    }
  }
  return null
}

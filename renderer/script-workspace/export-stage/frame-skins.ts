import { blobToDataUrl } from '../../kit/data-url.ts'

const files = import.meta.glob<string>('../../../resources/frame-skins/*/*.png', {
  eager: true,
  query: '?url',
  import: 'default',
})

/** Where the page finds a skin of a built-in frame template. */
export function frameSkinUrl(skin: string): string {
  return files[`../../../resources/frame-skins/${skin}`] ?? ''
}

/** A picture with its address, so that it can be sent and stored by itself. */
export async function imageUrlToDataUrl(url: string): Promise<string> {
  const answer = await fetch(url)
  if (!answer.ok) throw new Error(`${answer.status} for ${url}`)
  return blobToDataUrl(await answer.blob())
}

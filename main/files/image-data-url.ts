import { extname } from 'node:path'

/** Pictures as the page gets them and sends them: whole, as the text of a data URL. */

export const imageMimeTypes: Readonly<Record<string, string>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
}

const extensions: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/jpg': 'jpg',
  'image/webp': 'webp',
}

export function imageDataUrl(fileName: string, bytes: Uint8Array): string {
  const mime = imageMimeTypes[extname(fileName).toLowerCase()] ?? 'image/png'
  return `data:${mime};base64,${Buffer.from(bytes).toString('base64')}`
}

export interface DecodedImage {
  /** Extension for a file of it, without the dot. */
  readonly extension: string
  readonly bytes: Uint8Array
}

/** Null for a text that holds no picture. */
export function decodeImageDataUrl(url: unknown): DecodedImage | null {
  if (typeof url !== 'string' || !url.startsWith('data:')) return null
  const comma = url.indexOf(',')
  if (comma < 0) return null
  const [mime = ''] = url.slice('data:'.length, comma).split(';')
  const bytes = Buffer.from(url.slice(comma + 1), 'base64')
  return bytes.byteLength === 0 ? null : { extension: extensions[mime] ?? 'png', bytes }
}

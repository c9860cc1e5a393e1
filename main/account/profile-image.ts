/*
 * Turns an image file into base64 text with its MIME type, or into an error text for the user. The
 * extension decides whether the file is accepted, and its size is checked before it is read. The
 * picture is then converted, with the bytes as read for a fallback.
 */
import { stat } from 'node:fs/promises'
import { extname } from 'node:path'
import { imageMimeTypes } from '../files/image-data-url.ts'
import { readPatiently } from '../files/patience.ts'
import type { Images } from '../platform/platform.ts'

export type ProfileImage = { readonly base64: string; readonly mime: string } | { readonly error: string }

const fileLimit = 8 * 1024 * 1024
const unchangedLimit = 2 * 1024 * 1024
const longestSide = 512

/** A picture as the account service takes it: small, and in a format that every screen shows. */
export async function readProfileImage(path: string, images: Pick<Images, 'convert'>): Promise<ProfileImage> {
  const mime = imageMimeTypes[extname(path).toLowerCase()]
  if (!mime) return { error: 'PNG/JPEG/WebP 이미지만 가능해요.' }
  let bytes: Uint8Array
  try {
    if ((await stat(path)).size > fileLimit) return { error: '이미지는 8MB 이하여야 해요.' }
    bytes = await readPatiently(path)
  } catch {
    return { error: '이미지 파일을 읽지 못했어요.' }
  }
  // PNG stays PNG; the other accepted types become JPEG.
  const format = mime === 'image/png' ? 'png' : 'jpeg'
  const converted = await images.convert(bytes, { longestSide, format, quality: 88 }).catch(() => null)
  if (converted && converted.bytes.byteLength > 0) return { base64: base64Of(converted.bytes), mime: `image/${format}` }
  // Reached when the conversion failed or gave no bytes: a file of 3 MB is refused, one of 1 MB
  // goes out as it was read, under its own MIME type.
  if (bytes.byteLength > unchangedLimit) {
    return { error: '이미지를 처리하지 못했어요. 2MB 이하 이미지로 다시 시도해 주세요.' }
  }
  return { base64: base64Of(bytes), mime }
}

const base64Of = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64')

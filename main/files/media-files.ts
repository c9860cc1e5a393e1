/*
 * Gives local files an address that a page can load, and answers requests for them whole or in one
 * byte range. Registering only stores the path under a random token; the request brings the token
 * back, and then the file's existence, real place and type are judged, because all three may have
 * changed since. The answer names the file and the bytes to send and doesn't carry the content
 * itself.
 */
import { randomUUID } from 'node:crypto'
import { realpath, stat } from 'node:fs/promises'
import path from 'node:path'
import { mediaScheme } from '../../common/app/wire.ts'
import { keepNewest } from '../../common/keep-newest.ts'
import type { MediaAnswer, MediaRequest } from '../platform/page-link.ts'

/**
 * Beyond this the oldest token gives way, and its address answers 404 from then on.
 */
const mediaTokenLimit = 256

/**
 * This is also the list of what may be served: an extension that is absent here is refused.
 */
const mediaMimeTypes: Readonly<Record<string, string>> = {
  '.mp4': 'video/mp4',
  '.mov': 'video/quicktime',
  '.m4v': 'video/x-m4v',
  '.webm': 'video/webm',
  '.mkv': 'video/x-matroska',
  '.avi': 'video/x-msvideo',
  '.m4a': 'audio/mp4',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
}

export function isServableMedia(file: string): boolean {
  return Object.hasOwn(mediaMimeTypes, path.extname(file).toLowerCase())
}

/** Local files that the page may play or show: only those that were registered here, each under a random token. */
export class MediaFiles {
  readonly #mediaTokens = new Map<string, string>()

  /** The address under which the page reaches the file; `name` is its path part, such as "/media". */
  register(file: string, name: string): string {
    const token = randomUUID()
    this.#mediaTokens.set(token, file)
    keepNewest(this.#mediaTokens, mediaTokenLimit)
    return `${mediaScheme}//${token}${name}`
  }

  readonly serveMediaRequest = async ({ token, range }: MediaRequest): Promise<MediaAnswer> => {
    const registered = this.#mediaTokens.get(token)
    // Links are followed before the type is checked, so a link named film.mp4 that leads to a text
    // file is refused. A file that is gone answers like an unknown token.
    const file = registered === undefined ? null : await realpath(registered).catch(() => null)
    if (file === null) return { status: 404, headers: {}, body: 'not found' }
    const facts = await stat(file).catch(() => null)
    if (!facts?.isFile() || !isServableMedia(file)) return { status: 403, headers: {}, body: 'forbidden' }

    const type = mediaMimeTypes[path.extname(file).toLowerCase()] ?? 'application/octet-stream'
    const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' }
    const part = facts.size === 0 ? null : parseByteRange(range, facts.size)
    if (part === 'unsatisfiable') {
      return { status: 416, headers: { 'Content-Range': `bytes */${facts.size}` }, body: 'range not satisfiable' }
    }
    // An empty file gets 0 to -1 here, which makes its Content-Length -1 - 0 + 1 = 0.
    const { start, end } = part ?? { start: 0, end: facts.size - 1 }
    const sized = { ...headers, 'Content-Length': String(end - start + 1) }
    const body = facts.size === 0 ? null : { path: file, start, end }
    if (!part) return { status: 200, headers: sized, body }
    return { status: 206, headers: { ...sized, 'Content-Range': `bytes ${start}-${end}/${facts.size}` }, body }
  }
}

/** One range of bytes; null when the header asks for none that is understood here. */
export function parseByteRange(
  header: string | null,
  size: number,
): { readonly start: number; readonly end: number } | 'unsatisfiable' | null {
  const match = /^bytes=(\d*)-(\d*)$/.exec(header?.trim() ?? '')
  if (!match) return null
  const [, first = '', last = ''] = match
  if (first === '' && last === '') return null
  // Without a first number the last one counts from the back: "-100" of 1,000 bytes starts at 900,
  // and "-5000" at 0.
  const start = first === '' ? Math.max(0, size - Number(last)) : Number(first)
  const end = first === '' || last === '' ? size - 1 : Math.min(Number(last), size - 1)
  return start > end || start >= size ? 'unsatisfiable' : { start, end }
}

/*
 * Checks how a byte range header is read against a file size, and what a request for a registered
 * file is answered. The serving tests write real files into a folder made anew for each test,
 * register them, cut the token out of the address they get back and ask for it directly.
 */
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { MediaFiles, parseByteRange } from './media-files.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'media-files-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * With "http:" in front the token stands where a host does, so URL separates it from the path
 * part, such as "/media".
 */
const tokenOf = (address: string) => new URL(address.replace('kestrelby-media:', 'http:')).host

// Ends are inclusive, so the last byte of 1,000 is 999. "-100" counts from the back: 1000 - 100 =
// 900.
test.each([
  ['bytes=0-', { start: 0, end: 999 }],
  ['bytes=500-2000', { start: 500, end: 999 }],
  ['bytes=-100', { start: 900, end: 999 }],
  ['bytes=1000-', 'unsatisfiable'],
  ['bytes=-0', 'unsatisfiable'],
  ['bytes=5-2', 'unsatisfiable'],
  ['bytes=0-1,5-6', null],
  ['bytes=-', null],
  [null, null],
])('a range of %s in a file of 1,000 bytes', (header, range) => {
  expect(parseByteRange(header, 1000)).toEqual(range)
})

test('serves a registered film in parts, and an empty one whole', async () => {
  const media = new MediaFiles()
  writeFileSync(join(folder, 'film.MP4'), Buffer.alloc(1000))
  writeFileSync(join(folder, 'empty.mp4'), '')
  const token = tokenOf(media.register(join(folder, 'film.MP4'), '/media'))
  expect(await media.serveMediaRequest({ token, range: 'bytes=900-' })).toMatchObject({
    status: 206,
    headers: { 'Content-Range': 'bytes 900-999/1000', 'Content-Length': '100', 'Content-Type': 'video/mp4' },
    body: { start: 900, end: 999 },
  })
  // No byte range fits a file of zero bytes, so the header is passed over instead of being
  // answered with 416.
  const empty = tokenOf(media.register(join(folder, 'empty.mp4'), '/media'))
  expect(await media.serveMediaRequest({ token: empty, range: 'bytes=0-' })).toMatchObject({ status: 200, body: null })
})

test('refuses what was never registered, what was pushed out, and what turned into something else', async () => {
  const media = new MediaFiles()
  const status = async (token: string) => (await media.serveMediaRequest({ token, range: null })).status
  writeFileSync(join(folder, 'secret.txt'), 'x')
  symlinkSync(join(folder, 'secret.txt'), join(folder, 'film.mp4'))
  // The link is named like a film, but the file type is judged by where it leads.
  const disguised = tokenOf(media.register(join(folder, 'film.mp4'), '/media'))
  expect(await status('unknown')).toBe(404)
  expect(await status(disguised)).toBe(403)
  for (let count = 0; count < 256; count += 1) media.register(join(folder, 'film.mp4'), '/media')
  expect(await status(disguised)).toBe(404)
})

/*
 * Tests the file pickers, folder searches and pasted images against a recorded platform and a
 * temporary folder, and follows a prepared logo into page memory and profile settings. Dialog
 * answers are queued in platform.script before the operations run, and the options that the
 * dialogs got are read back through asked(). The runner is a stub that returns its own parameters,
 * so a prepared image comes back under the path that was sent.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { Call } from '../operations.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { pageMemoryOperations } from '../settings/page-memory.ts'
import { createSettingsStore, moveProfileLogos } from '../settings/settings-store.ts'
import { filePickerOperations } from './file-pickers.ts'
import { createJsonStore } from './json-store.ts'

let folder: string
let platform: RecordedPlatform
let call: Call
let remembered: string[]
let operations: ReturnType<typeof filePickerOperations>

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'file-pickers-'))
  platform = createRecordedPlatform({ folder })
  // Operations are called on behalf of a window, so the recorded platform has to make one first.
  call = { window: await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '' }) }
  remembered = []
  operations = filePickerOperations({
    platform,
    link: { droppedFilePath: async (_window, number) => (number === 1 ? '/dropped/c.png' : '') },
    runner: { call: async (_method, params) => params },
    rememberPickedImage: (path) => remembered.push(path),
    workRoot: () => join(folder, 'Tallowin'),
  })
})
afterEach(() => rmSync(folder, { recursive: true }))

const asked = () => platform.callsTo('dialogs.open').map(([options]) => options)

it('asks as each desk needs it, and takes a cancel for no choice', async () => {
  // Answers are used up in order: a picture, a cancel, a sound. The pickers after that find the
  // queue empty, which counts as a cancel as well.
  platform.script.openAnswers.push(['/a.png'], [], ['/b.mp3'])
  // The title is trimmed and then cut, so a space and 100 letters leave 80. A blank one, as in the
  // next call, falls back to the default title.
  expect(await operations.stylePickImage(call, { title: ` ${'가'.repeat(100)}` })).toBe('/a.png')
  expect(await operations.stylePickImage(call, { title: ' ' })).toBeNull()
  expect(await operations.issuePickMedia(call, { kind: 'audio' })).toEqual(['/b.mp3'])
  expect(await operations.issuePickMedia(call)).toEqual([])
  expect(await operations.longformPickDir(call, { title: '' })).toBeNull()
  expect(await operations.searchPickMediaFolder(call)).toEqual([])
  expect([await operations.droppedFilePath(call, 1), await operations.droppedFilePath(call, 2)]).toEqual([
    '/dropped/c.png',
    '',
  ])
  // The sound is not remembered, nor is the drop that had no path.
  expect(remembered).toEqual(['/a.png', '/dropped/c.png'])
  expect(asked()).toMatchObject([
    { title: '가'.repeat(80), pick: 'file' },
    { title: '레터박스에 넣을 이미지 선택 (로고 등)' },
    { title: '효과음 파일 고르기', pick: 'file', filters: [{ name: '소리' }] },
    { title: '넣을 사진·영상 고르기', pick: 'files' },
    { title: '', pick: 'folder' },
    { pick: 'folder' },
  ])
})

it('finds media in folders, each file once, to a sound depth and number', async () => {
  const deep = (levels: number) => join(folder, 'media', ...Array.from({ length: levels }, () => 'a'))
  mkdirSync(deep(9), { recursive: true })
  // The search goes eight folders deep: b.flac at level 8 is found, c.mp4 at level 9 is not. B.MP4
  // checks that capital extensions count.
  const films = [join(deep(0), 'B.MP4'), join(deep(8), 'b.flac')]
  for (const file of [...films, join(deep(9), 'c.mp4'), join(deep(0), 'notes.txt')]) writeFileSync(file, '')
  // A link back to the top, which would list the same films again or go round if it were followed.
  symlinkSync(deep(0), join(deep(0), 'round'))
  // The first film comes in twice, by its folder and by itself, and must be listed once. The text
  // file, the missing file and the empty path drop out without an error.
  const dropped = [deep(0), films[0] ?? '', join(deep(0), 'notes.txt'), join(folder, 'gone.mp4'), '']
  expect(await operations.searchExpandDropPaths(call, dropped)).toEqual(films)
  // More than the limit of 2,000, so the list must be cut.
  for (let count = 0; count < 2_100; count += 1) writeFileSync(join(deep(1), `${count}.wav`), '')
  platform.script.openAnswers.push([deep(0)])
  const found = await operations.searchPickMediaFolder(call)
  expect(found).toHaveLength(2_000)
  expect(found).toEqual([...found].sort())
})

it('turns what was pasted into files, and never one over another', async () => {
  expect(await operations.longformPasteLogo(call)).toBeNull()
  expect(await operations.styleClipboardImage(call)).toBeNull()
  platform.script.clipboardImage = Buffer.from('png')
  const logos = [await operations.longformPasteLogo(call), await operations.longformPasteLogo(call)]
  // The recorded clock doesn't move between the two pastes, so both want the same name and the
  // second gets "_1".
  expect(logos.map((path) => basename(path ?? ''))).toEqual(['logo_20260105_100000.png', 'logo_20260105_100000_1.png'])
  expect(readFileSync(join(folder, 'Tallowin', 'logos', 'logo_20260105_100000.png'), 'utf8')).toBe('png')
  const pasted = [await operations.styleClipboardImage(call), await operations.styleClipboardImage(call)]
  // Equal content gives one path here, unlike the logos. Two nulls would pass this line too;
  // reading the file below rules them out.
  expect(new Set(pasted).size).toBe(1)
  expect(readFileSync(pasted[0] ?? '', 'utf8')).toBe('png')
})

it('keeps a prepared logo where no clean-up looks, also one that a style of an earlier version names', async () => {
  const { system } = platform
  const prepared = join(runnerDataDir(system), 'cutouts', '로고-1a2b3c4d.png')
  mkdirSync(dirname(prepared), { recursive: true })
  writeFileSync(prepared, 'round')
  const { path } = await operations.stylePrepareImage(call, { path: prepared, op: 'circle' })
  expect(basename(path ?? '')).toMatch(/^로고-1a2b3c4d_[\da-f]{20}\.png$/)

  // The second text mentions the same words but isn't a JSON object, and must come through
  // unchanged.
  const styles = {
    'kestrelby.sena.note': JSON.stringify({ logoPath: prepared, zoomPct: 110 }),
    draft: '"logoPath" cutouts',
  }
  const json = createJsonStore()
  writeFileSync(join(system.folders.userData, 'page-memory.json'), JSON.stringify(styles))
  // Reading is what moves the logo and rewrites the path in the stored style.
  const remembered = await pageMemoryOperations({ system, json, showToast: () => {} }).pageMemoryRead(call)
  const settings = createSettingsStore({ ...platform, redactor: { registerSecret: () => {} } })
  settings.writeLongformProfile({ channelName: 'TLW', logoPath: prepared }, 'kembo')
  await moveProfileLogos(settings, system)

  // Deletes the old folder as a clean-up would, so what follows can't lean on the first file.
  rmSync(dirname(prepared), { recursive: true })
  expect(readFileSync(path, 'utf8')).toBe('round')
  // Compared as text, so the other fields and their order must survive. Style, profile and the
  // prepared image all name one path, which means that keeping the same logo again leads to the
  // same file.
  const kept = { ...styles, 'kestrelby.sena.note': JSON.stringify({ logoPath: path, zoomPct: 110 }) }
  expect(remembered.texts).toEqual(kept)
  expect((await pageMemoryOperations({ system, json, showToast: () => {} }).pageMemoryRead(call)).texts).toEqual(kept)
  expect(settings.readLongformProfile('kembo')).toEqual({ channelName: 'TLW', logoPath: path })
  expect(settings.readLongformProfile('marlo')).toBeNull()
})

/*
 * Checks which paths a page may have opened or shown, and that the shell is reached only after the
 * gate agrees. The table hands the gate a system and an answer from the disk, so the rules of
 * Windows and macOS are tested on whatever computer runs it. The last test goes through
 * `shellOperations` with real files and links, and reads from the recorded platform what the shell
 * was asked.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { SystemId } from '../platform/platform.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { checkOpenPath, type PathKind, pathExtension, shellOperations } from './open-path.ts'

const type = '이 형식의 파일은 앱에서 바로 열 수 없어요 — 폴더에서 직접 열어 주세요.'
const network = '등록되지 않은 네트워크 경로는 열 수 없어요.'
const malformed = '열 수 없는 경로예요.'
const missing = '파일이나 폴더를 찾을 수 없어요.'

// The last two columns are what the disk reports and the expected refusal, null for none. Showing
// asks neither for the type nor for existence, so a.exe and /gone pass there, but an unknown
// network share is refused in both modes.
it.each<[SystemId, 'open' | 'reveal', string, PathKind['kind'], string | null]>([
  ['win32', 'open', 'C:/Users/me/a.MP4', 'file', null],
  ['win32', 'open', 'C:\\Users\\me\\a.exe', 'file', type],
  ['win32', 'open', 'C:\\Users\\me\\.env', 'file', type],
  ['win32', 'reveal', 'C:\\Users\\me\\a.exe', 'file', null],
  ['win32', 'open', 'C:\\Users\\me\\a.mp4:hidden', 'file', malformed],
  ['win32', 'open', 'C:\\Users\\me\\CON', 'missing', missing],
  ['win32', 'open', '//NAS/share/Videos/a.mp4', 'file', null],
  ['win32', 'open', '\\\\nas\\share\\videos2\\a.mp4', 'file', network],
  ['win32', 'reveal', '\\\\evil\\share', 'dir', network],
  ['darwin', 'open', '/Applications/Some.app/', 'dir', type],
  ['darwin', 'reveal', '/Applications/Some.app', 'dir', null],
  ['linux', 'open', '/home/me/Some.app', 'dir', null],
  ['linux', 'reveal', '/gone', 'missing', null],
])('on %s to %s %s (%s): %s', async (system, mode, path, kind, reason) => {
  const statKind = async (): Promise<PathKind> => (kind === 'missing' ? { kind } : { kind, realPath: path })
  const gate = await checkOpenPath(path, mode, {
    system,
    statKind,
    // Roots are compared without regard to case or a closing backslash, and only whole folder
    // names count: videos2 is not below videos. A drive such as C:\ opens no network path.
    uncRoots: () => ['C:\\', '\\\\nas\\share\\videos\\'],
  })
  expect(gate).toEqual(reason === null ? { ok: true } : { ok: false, reason })
})

it('reads an extension as the system does', () => {
  // Dots and blanks at the end are dropped first, so "a.png. ." still ends in .png.
  expect(['a.b.PNG', 'a.png. .', '.env', 'a/b.c/d', 'C:\\a.exe'].map(pathExtension)).toEqual([
    '.png',
    '.png',
    '',
    '',
    '.exe',
  ])
})

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'open-path-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

it('opens what is there, and refuses a program that hides behind a link', async () => {
  const platform = createRecordedPlatform({ folder })
  const warnings: string[] = []
  const operations = shellOperations({ platform, uncRoots: () => [], warn: (text) => warnings.push(text) })
  const call = {
    window: await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '' }),
  }
  writeFileSync(join(folder, 'run.sh'), '')
  writeFileSync(join(folder, 'real.mp4'), '')
  mkdirSync(join(folder, 'project'))
  // The link's own name would pass; it is the real path, ending in .sh, that gets it refused.
  symlinkSync(join(folder, 'run.sh'), join(folder, 'film.mp4'))
  symlinkSync(join(folder, 'real.mp4'), join(folder, 'link.mp4'))
  const open = (name: string) => operations.shellOpenPath(call, join(folder, name))
  expect(await open('project')).toBe('')
  expect(await open('link.mp4')).toBe('')
  expect(await open('film.mp4')).toBe(type)
  expect(await open('gone.mp4')).toBe(missing)
  // The shell gets the path as it was asked for, not the place behind the link.
  expect(platform.callsTo('shell.openPath')).toEqual([[join(folder, 'project')], [join(folder, 'link.mp4')]])
  // Showing returns nothing to the page, so a refusal is seen only in the warning.
  await operations.shellShowItemInFolder(call, 'file:///etc')
  expect(platform.callsTo('shell.showItemInFolder')).toEqual([])
  expect(warnings.at(-1)).toBe('[shell.showItemInFolder] 거절: 열 수 없는 경로예요. "file:///etc"')
})

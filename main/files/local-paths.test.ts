/*
 * Pins down how paths are compared, placed inside a folder and accepted as input. Two tests build
 * real folders and links, because their answers depend on what is on the disk. The others are
 * tables of plain text, mostly with the system as an argument, so that Windows rules are checked
 * on any host.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import type { SystemId } from '../platform/platform.ts'
import {
  canonicalPathKey,
  isInsidePath,
  isNetworkPath,
  isPathInside,
  isPlainAbsolutePath,
  placeWithin,
  samePath,
  validateLocalPath,
} from './local-paths.ts'

it('gives a folder one key, through links too', () => {
  // The temporary folder may itself be reached through a link. Keys have links resolved, so the
  // expected paths must start from the real one.
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'local-paths-')))
  mkdirSync(join(folder, '프로젝트'))
  symlinkSync(join(folder, '프로젝트'), join(folder, 'link'))
  expect(canonicalPathKey(`${folder}/link/`)).toBe(join(folder, '프로젝트'))
  expect(canonicalPathKey(`${folder}/missing/../gone`)).toBe(join(folder, 'gone'))
  expect(canonicalPathKey('C:\\Users\\Kim\\..\\Me', 'win32')).toBe('c:\\users\\me')
  rmSync(folder, { recursive: true })
})

it('knows where a path really leads, also before anything is there', async () => {
  const home = realpathSync(mkdtempSync(join(tmpdir(), 'local-paths-')))
  const folder = join(home, '작업')
  mkdirSync(join(folder, 'inner'), { recursive: true })
  writeFileSync(join(folder, 'a.txt'), '')
  expect(await placeWithin(folder, 'a.txt')).toBe('a.txt')
  expect(await placeWithin(folder, join(folder, 'new', 'b.txt'))).toBe(join('new', 'b.txt'))
  const onDrive = process.platform === 'win32' ? ['Q:x'] : []
  // The first three mean the folder itself, which doesn't count as within it. The -2 folder merely
  // shares its beginning as text, and inner/../a.txt is refused for its "..", although it would
  // end inside.
  for (const path of ['', '.', folder, home, `${folder}-2`, '../x', 'inner/../a.txt', ...onDrive]) {
    expect([path, await placeWithin(folder, path)]).toEqual([path, null])
  }

  symlinkSync(home, join(folder, 'out'))
  // Its target doesn't exist, yet the link must be followed: a file created through it would land
  // outside the folder.
  symlinkSync(join(home, 'not-yet'), join(folder, 'nowhere'))
  symlinkSync(join(folder, 'inner'), join(folder, 'link'))
  symlinkSync(folder, join(home, 'work'))
  // The answer names the real place, inner/x, not the link it was asked by.
  expect(await placeWithin(folder, 'link/x')).toBe(join('inner', 'x'))
  expect(await placeWithin(join(home, 'work'), join(folder, 'a.txt'))).toBe('a.txt')
  for (const path of ['out', 'out/x', 'nowhere', 'nowhere/x', 'out/작업/../x']) {
    expect([path, await placeWithin(folder, path)]).toEqual([path, null])
  }
  rmSync(home, { recursive: true })
})

// The two functions differ in two ways. Keys are compared with their case as given, and a folder
// counts as inside itself; texts follow the system's case rule, and equal paths don't count. So
// /Jobs is above /jobs/a on darwin as text but not as key.
it.each<[string, string, SystemId, boolean, boolean]>([
  ['/jobs/a', '/jobs/a', 'linux', true, false],
  ['/jobs/a/', '/jobs/a', 'linux', true, false],
  ['/jobs/a', '/jobs/a/b', 'linux', true, true],
  ['/jobs/a', '/jobs/ab', 'linux', false, false],
  ['/', '/jobs', 'linux', true, true],
  ['/Jobs', '/jobs/a', 'darwin', false, true],
  ['/Jobs', '/jobs/a', 'linux', false, false],
  ['c:\\', 'c:\\jobs', 'win32', true, true],
  ['c:\\Work', 'C:\\work\\a', 'win32', false, true],
])('is %s above %s on %s? as keys %s, as texts %s', (outer, inner, system, asKeys, asTexts) => {
  expect(isPathInside(outer, inner, system)).toBe(asKeys)
  expect(isInsidePath(outer, inner, system)).toBe(asTexts)
})

it('knows the same place by its text', () => {
  expect(samePath('C:/Jobs/./a', 'c:\\jobs\\A', 'win32')).toBe(true)
  expect(samePath('/Jobs', '/jobs', 'darwin')).toBe(true)
  expect(samePath('/Jobs', '/jobs', 'linux')).toBe(false)
})

// A server needs a share to count, so \\nas alone doesn't. The \\?\ prefix decides nothing by
// itself: with unc behind it the path is on the network, with a drive it is local.
it.each([
  ['\\\\nas\\share', true],
  ['//nas/share/a', true],
  ['\\\\?\\unc\\nas\\share', true],
  ['\\\\?\\C:\\a', false],
  ['\\\\.\\pipe\\a', false],
  ['\\\\nas', false],
  ['C:\\a', false],
])('network path? %s: %s', (path, expected) => {
  expect(isNetworkPath(path)).toBe(expected)
})

// C:a has a drive but no separator, so it depends on the current folder of that drive.
it.each<[string, SystemId, boolean]>([
  ['C:/a', 'win32', true],
  ['C:a', 'win32', false],
  ['//nas/a', 'win32', false],
  ['/a', 'darwin', true],
  ['//nas/a', 'linux', false],
  ['/a\0.mp4', 'linux', false],
])('plain absolute path? %s on %s: %s', (path, system, expected) => {
  expect(isPlainAbsolutePath(path, system)).toBe(expected)
})

// On Windows a share is accepted here, forward slashes are turned round and a final backslash
// stays. Names ending in a dot or space are refused, as Windows usually drops these and would open
// another name. A colon after the drive is refused there too, but is an ordinary character on
// darwin.
it.each<[SystemId, unknown, string | null]>([
  ['win32', 'C:/Users/me/Videos/a.mp4', 'C:\\Users\\me\\Videos\\a.mp4'],
  ['win32', 'C:\\사진\\여름 휴가\\', 'C:\\사진\\여름 휴가\\'],
  ['win32', '\\\\nas\\share\\a.mp4', '\\\\nas\\share\\a.mp4'],
  ['win32', '\\\\nas', null],
  ['win32', '\\\\nas\\share:x', null],
  ['win32', '\\\\?\\C:\\a.mp4', null],
  ['win32', '//./PhysicalDrive0', null],
  ['win32', '\\??\\C:\\a', null],
  ['win32', 'C:\\a.mp4:hidden', null],
  ['win32', 'C:\\a\\..\\x.mp4', null],
  ['win32', 'C:\\a.mp4.', null],
  ['win32', 'C:\\a \\x.mp4', null],
  ['win32', 'C:\\a?.mp4', null],
  ['win32', '\\Users\\me', null],
  ['win32', 'a.mp4', null],
  ['darwin', '/Users/me/a: b.mp4', '/Users/me/a: b.mp4'],
  ['darwin', '/Users/me/../x', null],
  ['linux', 'home/me', null],
  ['linux', 'file:///etc/passwd', null],
  ['linux', '/a\nb', null],
  ['linux', '  ', null],
  ['linux', 42, null],
])('on %s the path %j becomes %j', (system, path, normalized) => {
  const verdict = validateLocalPath(path, system)
  expect(verdict.ok ? verdict.normalized : null).toBe(normalized)
})

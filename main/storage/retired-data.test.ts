/*
 * Runs the cleanup of retired data against real files in a temporary folder that is new for each
 * test. The helpers write one-byte files below that folder and call the cleanup with its targets
 * built from folder names, and warnings are gathered for the assertions.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import {
  clearLegacyYoutubeData,
  legacyDataTargets,
  removeLegacyTtsCache,
  removeOrderMarks,
  removePremiereBridge,
} from './retired-data.ts'

let data: string
let warnings: string[]
beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'retired-'))
  warnings = []
})
afterEach(() => rmSync(data, { recursive: true, force: true }))

/**
 * Makes the parent folders as well and returns the full path, so a test can later ask whether the
 * file is still there.
 */
const write = (...path: readonly string[]) => {
  const file = join(data, ...path)
  mkdirSync(join(file, '..'), { recursive: true })
  writeFileSync(file, 'x')
  return file
}
const clear = (names: readonly string[], userData = join(data, 'Tallowin')) =>
  clearLegacyYoutubeData(legacyDataTargets(data, names, userData), userData, (message) => void warnings.push(message))

it('removes only what the earlier versions kept of the video platform', async () => {
  // The last of these makes monitor.json a folder, which must stay because the target of that name
  // is expected to be a file.
  const kept = [write('Tallowin', 'monitor.json'), write('Old', 'settings.json'), write('Older', 'monitor.json', 'a')]
  write('Old', 'monitor.json')
  write('Old', 'monitor-snapshots', 'a', 'b.json')
  // The empty name, the two dots and the name with a slash are dropped before any path is built.
  // Tallowin is dropped because it is the user-data folder in use.
  expect(await clear(['Old', 'Older', '', '..', 'a/b', 'Tallowin'])).toEqual(
    ['monitor.json', 'monitor-snapshots'].map((name) => join(data, 'Old', name)),
  )
  expect(kept.every((file) => existsSync(file))).toBe(true)
  expect(warnings).toEqual([])
})

it('follows no link, neither out of the old folder nor from it into the one in use', async () => {
  // Link leads to the folder in use. lstat sees a link there and not a folder, so nothing below it
  // is touched.
  const own = write('Tallowin', 'monitor.json')
  symlinkSync(join(data, 'Tallowin'), join(data, 'Link'))
  const foreign = write('elsewhere', 'film.mp4')
  const [emptied, link] = [
    write('Old', 'monitor-snapshots', 'deep', 'a.json'),
    join(data, 'Old', 'monitor-snapshots', 'l'),
  ]
  symlinkSync(join(data, 'elsewhere'), link)
  symlinkSync(foreign, join(data, 'Old', 'monitor.json'))
  // The list is empty although a.json is gone: a folder counts as removed only when it goes whole,
  // and the link inside keeps this one.
  expect(await clear(['Link', 'Old'])).toEqual([])
  expect([own, foreign, link].every((file) => existsSync(file))).toBe(true)
  expect(existsSync(emptied)).toBe(false)
  // The linked monitor.json is passed over without a warning, so the one message comes from the
  // snapshots folder.
  expect(warnings).toEqual(['legacy youtube data folder kept partly (links or unknown entries inside)'])
})

it('removes the retired extension, speech cache and marks of orders, where there are any', async () => {
  // The system is named because on linux the extension folder below the application data is not
  // looked for.
  const { system } = createRecordedPlatform({ folder: data, system: { id: 'darwin' } })
  const extension = 'com.kestrelby.premiere-caption-bridge'
  const files = [
    write('data', 'Adobe', 'CEP', 'extensions', extension, 'a'),
    write('.kestrelby', 'premiere-bridge', 'a'),
    write('.cache', 'supertonic3', 'a'),
    write('data', 'Tallowin', 'longform-orders', 'a'),
  ]
  // A neighbouring extension shows that only the one named folder goes, not the whole extensions
  // folder.
  const kept = write('data', 'Adobe', 'CEP', 'extensions', 'another', 'a')
  await Promise.all([removePremiereBridge, removeLegacyTtsCache, removeOrderMarks].map((remove) => remove(system)))
  expect(files.filter((file) => existsSync(file))).toEqual([])
  expect(existsSync(kept)).toBe(true)
})

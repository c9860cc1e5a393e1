/*
 * Tests the replacing of a file set on a real temporary folder, new for each test. One test goes
 * through `replaceFileSet`, in success and in failure; the other lays out by hand what an
 * interrupted replacement leaves and lets `finishFileSet` complete it.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { finishFileSet, replaceFileSet } from './file-set.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'file-set-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const put = (name: string, text: string) => writeFileSync(join(folder, name), text)
/**
 * Lists whatever lies in the folder, so a forgotten mark or temporary file would fail the
 * comparison too.
 */
const read = () => readdirSync(folder).map((name) => `${name}=${readFileSync(join(folder, name), 'utf8')}`)
const bytes = (text: string) => ({ bytes: Buffer.from(text) })

test('files change together, or not at all', async () => {
  for (const name of ['a', 'b', 'c']) put(name, '옛것')
  await replaceFileSet(
    folder,
    'set.json',
    [
      { name: 'a', content: bytes('새것') },
      { name: 'b', content: { copyOf: join(folder, 'a') } },
    ],
    ['c'],
  )
  // `b` holds the old text of `a`, because all copies are made before the first file is renamed.
  expect(read()).toEqual(['a=새것', 'b=옛것'])
  const broken = replaceFileSet(folder, 'set.json', [
    { name: 'a', content: bytes('더 새것') },
    { name: 'b', content: { copyOf: join(folder, 'nowhere') } },
  ])
  // The new `a` was already prepared when the copy for `b` failed; it is removed again, and no
  // mark was written.
  await expect(broken).rejects.toThrow('ENOENT')
  expect(read()).toEqual(['a=새것', 'b=옛것'])
})

test('a set that was cut off is made whole, and reaches nothing outside its folder', async () => {
  const elsewhere = join(folder, 'elsewhere')
  const set = join(folder, 'set')
  for (const path of [elsewhere, set]) mkdirSync(path)
  // `a` has no `a.tmp`, as if its rename was done before the cut; `b` still waits for its own.
  for (const name of ['elsewhere/kept', 'set/a', 'set/b.tmp']) put(name, '새것')
  for (const name of ['set/b', 'set/old']) put(name, '옛것')
  // A junction, which on Windows needs no special right, leads out like any link.
  symlinkSync(elsewhere, join(set, 'link'), 'junction')
  const files = [
    { name: 'a', ready: 'a.tmp' },
    { name: 'b', ready: 'b.tmp' },
    ...['../escaped', 'link/kept', 'link\\kept', '..'].map((name) => ({ name, ready: 'a' })),
    { name: 'taken', ready: 'link/kept' },
  ]
  put('set/set.json', JSON.stringify({ files, removed: ['link/kept', '../elsewhere/kept', 'old'] }))
  await finishFileSet(set, 'set.json')
  expect(readdirSync(folder)).toEqual(['elsewhere', 'set'])
  expect(readFileSync(join(elsewhere, 'kept'), 'utf8')).toBe('새것')
  // The link must go first, as reading it like a file below would throw.
  rmSync(join(set, 'link'), { recursive: true })
  expect(readdirSync(set).map((name) => `${name}=${readFileSync(join(set, name), 'utf8')}`)).toEqual([
    'a=새것',
    'b=새것',
  ])
  // With the mark gone, a second call has nothing to do and must not fail.
  await finishFileSet(set, 'set.json')
})

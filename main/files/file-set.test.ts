import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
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
  expect(read()).toEqual(['a=새것', 'b=옛것'])
  const broken = replaceFileSet(folder, 'set.json', [
    { name: 'a', content: bytes('더 새것') },
    { name: 'b', content: { copyOf: join(folder, 'nowhere') } },
  ])
  await expect(broken).rejects.toThrow('ENOENT')
  expect(read()).toEqual(['a=새것', 'b=옛것'])
})

test('a set that was cut off is made whole, and reaches nothing outside its folder', async () => {
  put('a', '새것')
  put('b', '옛것')
  put('b.tmp', '새것')
  const files = [
    { name: 'a', ready: 'a.tmp' },
    { name: 'b', ready: 'b.tmp' },
    { name: '../escaped', ready: 'a' },
  ]
  put('set.json', JSON.stringify({ files, removed: ['../../x', 'old'] }))
  put('old', '')
  await finishFileSet(folder, 'set.json')
  expect(read()).toEqual(['a=새것', 'b=새것'])
  expect(existsSync(join(folder, '..', 'escaped'))).toBe(false)
  await finishFileSet(folder, 'set.json')
})

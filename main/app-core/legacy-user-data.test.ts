import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { legacyUserDataCopy } from './legacy-user-data.ts'

let applicationData: string
beforeEach(() => {
  applicationData = mkdtempSync(path.join(tmpdir(), 'legacy-'))
})
afterEach(() => rmSync(applicationData, { recursive: true, force: true }))

const write = (name: string, text: string) => {
  const file = path.join(applicationData, name)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, text)
}
const read = (name: string) => readFileSync(path.join(applicationData, 'Tallowin', name), 'utf8')
const copy = () => legacyUserDataCopy({ applicationData, userData: path.join(applicationData, 'Tallowin') })

it('takes over what an earlier version left, beside what is here already, and only once', async () => {
  write('Kestrelby/settings.json', 'old')
  write('Kestrelby/works/a.json', 'old')
  write('Kestrelby/works/Cache/b', 'old')
  write('Kestrelby/browser/Default/Preferences', 'old')
  write('Tallowin/settings.json', 'new')
  await copy()
  expect([read('settings.json'), read('works/a.json')]).toEqual(['new', 'old'])
  expect(existsSync(path.join(applicationData, 'Tallowin/works/Cache'))).toBe(false)
  expect(existsSync(path.join(applicationData, 'Tallowin/browser'))).toBe(false)
  write('Kestrelby/later.json', 'old')
  await copy()
  expect(() => read('later.json')).toThrow()
})

it('brings everything else when one thing fails, and the rest at the next start', async () => {
  write('Kestrelby/a/film.json', 'whole')
  write('Kestrelby/settings.json', 'whole')
  // Half of it had come when the computer went off; a file lies where a folder belongs.
  write('Tallowin/.settings.json.legacy.tmp', 'wh')
  write('Tallowin/a', '')
  await expect(copy()).rejects.toThrow()
  expect(read('settings.json')).toBe('whole')
  rmSync(path.join(applicationData, 'Tallowin/a'))
  await copy()
  expect(read('a/film.json')).toBe('whole')
  expect(readdirSync(path.join(applicationData, 'Tallowin')).toSorted()).toEqual([
    '.migrated-from-kestrelby',
    'a',
    'settings.json',
  ])
})

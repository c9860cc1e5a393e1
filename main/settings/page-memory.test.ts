import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import { createJsonStore } from '../files/json-store.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { pageMemoryOperations } from './page-memory.ts'

const root = mkdtempSync(path.join(tmpdir(), 'page-memory-'))
afterAll(() => rmSync(root, { recursive: true, force: true }))

let told: string[] = []
const start = (userData: string) => {
  const { system } = createRecordedPlatform()
  return pageMemoryOperations({
    system: { ...system, folders: { ...system.folders, userData } },
    json: createJsonStore(),
    showToast: ({ text }) => void told.push(text),
  })
}

test('what the page remembers is there after a restart, without what it has taken away', async () => {
  const first = start(root)
  expect(await first.pageMemoryRead(call)).toEqual({ texts: {}, count: 0 })
  expect(await first.pageMemoryKeep(call, { texts: { style: '{"size":3}', draft: '반쯤 쓴 말' }, count: 2 })).toBe(true)
  expect(await first.pageMemoryKeep(call, { texts: { draft: null }, count: 3 })).toBe(true)
  expect(await start(root).pageMemoryRead(call)).toEqual({ texts: { style: '{"size":3}' }, count: 3 })
})

test('a page that is loaded anew learns which changes the disk has not got', async () => {
  const disk = { isFull: false }
  const { system } = createRecordedPlatform()
  const userData = path.join(root, 'full')
  const service = pageMemoryOperations({
    system: { ...system, folders: { ...system.folders, userData } },
    json: { writeJsonFile: async () => (disk.isFull ? fullDisk : { ok: true }) },
    showToast: () => {},
  })
  await service.pageMemoryKeep(call, { texts: { draft: '옛 글' }, count: 1 })
  disk.isFull = true
  expect(await service.pageMemoryKeep(call, { texts: { draft: '새 글' }, count: 2 })).toBe(false)
  expect(await service.pageMemoryRead(call)).toEqual({ texts: { draft: '새 글' }, count: 1 })
})

const fullDisk = { ok: false, code: 'ENOSPC', willRetry: true, failures: 1 } as const

test('a copy that can’t be read is not replaced by less', async () => {
  const userData = path.join(root, 'locked')
  mkdirSync(path.join(userData, 'page-memory.json'), { recursive: true })
  const keeping = start(userData).pageMemoryKeep(call, { texts: { draft: '새 말' }, count: 1 })
  await expect(keeping).rejects.toThrow('지금 읽을 수 없어요')
})

test('of a file that was cut off all whole texts are kept, and the user hears of it once', async () => {
  const userData = path.join(root, 'cut')
  mkdirSync(userData)
  const texts = { style: '{"size":3}', draft: '반쯤\n쓴 말', last: '끝' }
  await start(userData).pageMemoryKeep(call, { texts, count: 7 })
  const file = path.join(userData, 'page-memory.json')
  writeFileSync(file, readFileSync(file, 'utf8').slice(0, -40))
  told = []
  const next = start(userData)
  expect(await next.pageMemoryRead(call)).toEqual({ texts: { style: texts.style, draft: texts.draft }, count: 0 })
  for (const count of [8, 9]) await next.pageMemoryKeep(call, { texts: { last: '새 끝' }, count })
  expect(told).toEqual([expect.stringContaining('page-memory.json')])
})

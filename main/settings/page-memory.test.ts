import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import { createJsonStore } from '../files/json-store.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { pageMemoryOperations } from './page-memory.ts'

const root = mkdtempSync(path.join(tmpdir(), 'page-memory-'))
afterAll(() => rmSync(root, { recursive: true, force: true }))

const start = (userData: string) => {
  const { system } = createRecordedPlatform()
  return pageMemoryOperations({
    system: { folders: { ...system.folders, userData } },
    json: createJsonStore(),
  })
}

test('what the page remembers is there after a restart, without what it has taken away', async () => {
  const first = start(root)
  expect(await first.pageMemoryRead(call)).toEqual({})
  expect(await first.pageMemoryKeep(call, { style: '{"size":3}', draft: '반쯤 쓴 말' })).toBe(true)
  expect(await first.pageMemoryKeep(call, { draft: null })).toBe(true)
  expect(await start(root).pageMemoryRead(call)).toEqual({ style: '{"size":3}' })
})

test('a copy that can’t be read is not replaced by less', async () => {
  const userData = path.join(root, 'locked')
  mkdirSync(path.join(userData, 'page-memory.json'), { recursive: true })
  await expect(start(userData).pageMemoryKeep(call, { draft: '새 말' })).rejects.toThrow('지금 읽을 수 없어요')
})

/*
 * Tests how conversations kept as JSON files are found, read, renamed and listed, with real files
 * in a temporary folder. Each test puts files into `threads`, opens a bridge with a scripted
 * engine and talks to it by method name through `handle`. It closes the bridge itself, before
 * `afterEach` removes the folder.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { bridgeForTests, scriptedEngine } from '../bridge/agent-for-tests.ts'

let root: string
beforeEach(() => {
  root = mkdtempSync(path.join(tmpdir(), 'threads-'))
  mkdirSync(path.join(root, 'threads'))
})
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 5 }))

const idOf = (number: number) => `claude-${String(number).padStart(8, '0')}`
const file = (name: string) => path.join(root, 'threads', `${name}.json`)
/**
 * `updatedAt` equals the number, so the list test can tell conversations apart by it. A new key in
 * `more`, such as `archived`, lands behind `turns`, and such a file can't be read by its head
 * alone.
 */
const store = (number: number, more: JsonRecord = {}) => {
  const id = idOf(number)
  writeFileSync(
    file(id),
    JSON.stringify({ id, updatedAt: number, preview: `말 ${number}`, cwd: root, turns: [], ...more }),
  )
}
const open = () => bridgeForTests(root, scriptedEngine()).bridge

it('reads conversations of every version, and leaves alone what is none', async () => {
  const turn = {
    id: 't',
    status: 'inProgress',
    startedAt: 5,
    completedAt: null,
    items: [{ type: 'agentMessage', text: ',"turns":[', phase: null }],
  }
  // Older versions wrote the turns first.
  writeFileSync(
    file(idOf(1)),
    JSON.stringify({ turns: [turn], archived: false, id: idOf(1), status: { type: 'active' } }),
  )
  // In the file these quotes are escaped, so a search for the turns' key must pass over them and
  // find the real one.
  store(2, { preview: 'a,"turns":["b' })
  store(3, { id: idOf(4) })
  writeFileSync(file(idOf(5)), '{"id":"claude-00000005","turns":[')
  writeFileSync(file('notes'), '{}')
  const bridge = open()
  // Only 1 and 2 count: file 3 names another id, 5 breaks off in the middle, and "notes" is no
  // conversation id.
  expect(await bridge.handle('claude/status')).toMatchObject({ threads: 2 })
  const read = async (number: number) =>
    recordOf(recordOf(await bridge.handle('thread/read', { threadId: idOf(number), includeTurns: true })).thread)
  // The turn was still running in the file. Without an end of its own it takes its start, 5, and
  // the open phase becomes "commentary".
  const interrupted = { status: 'interrupted', completedAt: 5, items: [{ text: ',"turns":[', phase: 'commentary' }] }
  expect(await read(1)).toMatchObject({ status: { type: 'idle' }, turns: [interrupted] })
  expect(await read(2)).toMatchObject({ preview: 'a,"turns":["b', turns: [] })
  await bridge.handle('thread/name/set', { threadId: idOf(1), name: ' 이름 ' })
  expect(JSON.parse(readFileSync(file(idOf(1)), 'utf8'))).toMatchObject({ name: '이름', turns: [interrupted] })
  // Files 1, 2, 3, 5 and "notes": those that were not counted are still there, and the renaming
  // left no extra file behind.
  expect(readdirSync(path.join(root, 'threads'))).toHaveLength(5)
  await bridge.close()
})

it('looks again for a folder that did not open at first', async () => {
  const folder = path.join(root, 'threads')
  rmSync(folder, { recursive: true })
  writeFileSync(folder, 'something in the way')
  const bridge = open()
  // The same bridge must succeed below, so this failure may not be remembered.
  await expect(bridge.handle('claude/status')).rejects.toThrow()
  rmSync(folder)
  mkdirSync(folder)
  store(1)
  expect(await bridge.handle('claude/status')).toMatchObject({ threads: 1 })
  await bridge.close()
})

it('adds nothing to a conversation that nobody could read again', async () => {
  // The head is whole and the text ends in `]}`, so the conversation looks fine until its turns
  // are parsed.
  const damaged = `${JSON.stringify({ id: idOf(1), cwd: root }).slice(0, -1)},"turns":[{"id":"t","items":[{"te]}`
  writeFileSync(file(idOf(1)), damaged)
  const bridge = open()
  const call = (method: string, more: JsonRecord) => bridge.handle(method, { threadId: idOf(1), ...more })
  await expect(call('thread/read', { includeTurns: true })).rejects.toThrow('thread_file_damaged')
  await expect(call('turn/start', { input: [{ type: 'text', text: '안녕' }] })).rejects.toThrow('thread_file_damaged')
  await bridge.close()
  expect(readFileSync(file(idOf(1)), 'utf8')).toBe(damaged)
})

it('lists conversations page by page, newest first, and finds them by their words', async () => {
  for (let number = 1; number <= 120; number += 1) store(number, { archived: number === 120 })
  const bridge = open()
  const list = async (params: JsonRecord) => {
    const { data, nextCursor } = recordOf(await bridge.handle('thread/list', params))
    return [listOf(data).map((thread) => Number(recordOf(thread).updatedAt)), nextCursor] as const
  }
  // Number 120 is archived, so 119 is the newest of the 119 that remain. A page holds 50 by
  // default, and the cursor is the count of entries to skip: after 118 only the oldest is left.
  const [first, cursor] = await list({})
  expect([first.length, first[0], cursor]).toEqual([50, 119, '50'])
  expect(await list({ cursor: '118' })).toEqual([[1], null])
  expect(await list({ cursor: '500' })).toEqual([[], null])
  // The trimmed term fits 11 and 110 to 119. In ascending order, the first three are 11, 110 and
  // 111.
  expect(await list({ searchTerm: ' 말 11 ', sortDirection: 'asc', limit: 3 })).toEqual([[11, 110, 111], '3'])
  expect(await list({ archived: true })).toEqual([[120], null])
  // An empty list of folders matches nothing; it doesn't mean "no filter".
  expect(await list({ cwd: [] })).toEqual([[], null])
  await bridge.close()
})

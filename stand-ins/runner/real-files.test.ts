import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { recordOf } from '../../common/json-fields.ts'
import type { Logger } from '../../main/app-core/core.ts'
import { nodeTimers } from '../../main/platform/node-timers.ts'
import { createHeavyJobs } from '../../main/runner/heavy-jobs.ts'
import { startRunnerChild } from '../../main/runner/runner-child.ts'
import { RunnerClient } from '../../main/runner/runner-client.ts'
import { writeZip } from './documents/zip.ts'
import { Work } from './work.ts'

/** What this runner leaves on the disk is real, and a stopped job leaves nothing. */

const folder = mkdtempSync(path.join(tmpdir(), 'runner-files-'))
const quiet = () => {}
const log: Logger = { debug: quiet, info: quiet, warn: quiet, error: quiet }
const client = new RunnerClient({
  log,
  timers: nodeTimers,
  heavyJobs: createHeavyJobs(log, nodeTimers.now),
  resolveCommand: () => ({
    program: process.execPath,
    args: [path.join(import.meta.dirname, 'start.mjs')],
    folder,
  }),
  environment: () => ({ ...process.env, TALLOWIN_RUNNER_DATA: path.join(folder, 'data') }),
  startChild: startRunnerChild,
  recyclesOldRunner: false,
})
afterAll(() => {
  client.dispose()
  rmSync(folder, { recursive: true, force: true })
})

const call = async (method: string, params: object) => recordOf(await client.call(method, { ...params }))

test('an export writes a draft that plays its narration; a cancelled one leaves no folder', async () => {
  const exports = path.join(folder, 'capcut')
  const request = {
    url: 'https://video.example/watch?v=a',
    lines: ['첫 줄이에요', '둘째 줄이에요'],
    draft_name: '시험',
    na_line_indices: [1],
    export_dir_capcut: exports,
    run_token: 'rmx-1',
  }
  const { draft_path } = await call('mode_c.remake_export', request)
  const content = recordOf(JSON.parse(readFileSync(path.join(String(draft_path), 'draft_content.json'), 'utf8')))
  const [sound] = JSON.parse(JSON.stringify(recordOf(content.materials).audios))
  expect(readFileSync(sound.path).toString('latin1', 0, 4)).toBe('RIFF')

  const stop = client.onProgress(() => void client.call('runner.cancel', { target_run_token: 'rmx-1' }))
  await expect(call('mode_c.remake_export', request)).rejects.toMatchObject({ code: -32099 })
  stop()
  expect(readdirSync(exports)).toEqual(['시험'])
})

test('a project comes out of its bundle as it went in, and a bundle cannot write elsewhere', async () => {
  const project = path.join(folder, 'project')
  mkdirSync(path.join(project, 'clips'), { recursive: true })
  writeFileSync(path.join(project, '나레이션_자막.txt'), '가나다'.repeat(500))
  writeFileSync(path.join(project, 'clips/a.mp4'), Buffer.alloc(200_000, 7))
  const dest = path.join(folder, 'b.zip')
  const { part } = await call('project.bundle_write', { dir: project, dest, head: { schema: 1 }, incoming: '{}' })
  const { zip } = await call('project.bundle_inspect', { zipPath: part })
  const copy = path.join(folder, 'copy')
  await call('project.bundle_extract', { zipPath: part, destDir: copy, expected: zip })
  for (const name of ['나레이션_자막.txt', 'clips/a.mp4']) {
    expect(readFileSync(path.join(copy, name)).equals(readFileSync(path.join(project, name)))).toBe(true)
  }

  const evil = path.join(folder, 'evil.zip')
  const text = 'x'
  const head = JSON.stringify({ head: { tlw: 'bundle' }, manifest: {} })
  const target = path.join(folder, 'evil')
  for (const name of ['project/../../out.txt', 'project//out.txt', '/out.txt', 'project/a\\b']) {
    await writeZip(evil, { 'bundle.json': { text: head }, [name]: { text } }, new Work('test', null, quiet), quiet)
    await expect(call('project.bundle_inspect', { zipPath: evil })).rejects.toThrow('파일 목록이 맞지 않아요')
    await expect(call('project.bundle_extract', { zipPath: evil, destDir: target })).rejects.toThrow()
  }
  expect(existsSync(target)).toBe(false)
})

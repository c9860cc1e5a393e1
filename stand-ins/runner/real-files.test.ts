/*
 * Drives the runner as a child process through the application's RunnerClient, then reads the
 * drafts and bundles that it wrote to the disk. The tests share one client and one temporary
 * folder, and each uses paths of its own inside it. Expected numbers are worked out from the style
 * or the files that a test sends, so a change of units or of track order in the runner shows up
 * here.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import { recordOf } from '../../common/json-fields.ts'
import type { Logger } from '../../main/app-core/core.ts'
import { nodeTimers } from '../../main/platform/node-timers.ts'
import { createHeavyJobs } from '../../main/runner/heavy-jobs.ts'
import { RunTokens } from '../../main/runner/run-tokens.ts'
import { startRunnerChild } from '../../main/runner/runner-child.ts'
import { RunnerClient } from '../../main/runner/runner-client.ts'
import { styleRenderParams } from '../../renderer/style-editor/render-params.ts'
import { defaultStyleProfile, type StyleProfile } from '../../renderer/style-editor/style-profile.ts'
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
  runs: new RunTokens(nodeTimers.now),
  resolveCommand: () => ({
    program: process.execPath,
    args: [path.join(import.meta.dirname, 'start.mjs')],
    folder,
  }),
  // Puts the runner's data inside the temporary folder, so that afterAll removes it with the rest.
  environment: () => ({ ...process.env, TALLOWIN_RUNNER_DATA: path.join(folder, 'data') }),
  startChild: startRunnerChild,
  recyclesOldRunner: false,
})
afterAll(() => {
  // The client goes first, because its child has been given paths in the folder that is removed
  // next.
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
  // The trip through JSON yields an untyped value, so `sound.path` can be read without checking
  // each level.
  const [sound] = JSON.parse(JSON.stringify(recordOf(content.materials).audios))
  // The first four bytes of a WAV file: the path in the draft leads to a real sound, not just to a
  // name.
  expect(readFileSync(sound.path).toString('latin1', 0, 4)).toBe('RIFF')

  // Cancels at the first progress report, when the job is surely under way. The answer to the
  // cancel is not awaited; what counts is that the export rejects.
  const stop = client.onProgress(() => void client.call('runner.cancel', { target_run_token: 'rmx-1' }))
  await expect(call('mode_c.remake_export', request)).rejects.toMatchObject({ code: -32099 })
  stop()
  // The first draft is still there. newFolder would call a second one "시험 (2)", so a single name
  // means that the cancelled job's folder is gone.
  expect(readdirSync(exports)).toEqual(['시험'])
})

test('a draft wears the style that the page sends', async () => {
  const logo = path.join(folder, 'logo.png')
  // Plain blue, a colour that the style does not use elsewhere, so that one pixel is enough to
  // recognise the logo.
  await sharp({ create: { width: 90, height: 90, channels: 3, background: '#0000ff' } }).toFile(logo)
  const style: StyleProfile = {
    ...defaultStyleProfile,
    bandColor: '#102030',
    midPosPct: 75,
    midXPct: 40,
    naColor: '#00ff00',
    logoPath: logo,
    logoXPct: 20,
    zoomPct: 150,
    flipHorizontal: true,
  }
  const { draft_path } = await call('mode_c.remake_export', {
    url: 'https://video.example/watch?v=a',
    lines: ['읽는 줄'],
    na_line_indices: [0],
    export_dir_capcut: path.join(folder, 'styled'),
    ...styleRenderParams(style),
  })
  const { tracks, materials } = JSON.parse(readFileSync(path.join(String(draft_path), 'draft_content.json'), 'utf8'))
  // Tracks are taken by position: the first holds the films, the fourth the subtitles.
  const [films, , , subtitles] = tracks
  expect(films.segments[0].clip).toMatchObject({ scale: { x: 1.5 }, flip: { horizontal: true } })
  // Positions run from -1 to 1 around the centre, with y pointing up: 40 % across is (40 - 50) /
  // 50 = -0.2, and 75 % down is (50 - 75) / 50 = -0.5.
  expect(subtitles.segments[0].clip.transform).toEqual({ x: -0.2, y: -0.5 })
  expect(JSON.parse(materials.texts[0].content).styles[0].fill.content.solid.color).toEqual([0, 1, 0])

  const look = sharp(path.join(String(draft_path), 'look.png'))
  const { data, info } = await look.raw().toBuffer({ resolveWithObject: true })
  // Reads the four bytes, red, green, blue and alpha, of the pixel at a place given in percent. In
  // a picture of 1080 by 1920, (1, 17) is column 10 of row 326.
  const at = (xPct: number, yPct: number) => {
    const pixel = Math.floor((yPct * info.height) / 100) * info.width + Math.floor((xPct * info.width) / 100)
    return [...data.subarray(pixel * 4, pixel * 4 + 4)]
  }
  const band = [16, 32, 48, 255]
  // The bands are opaque at 17 % and 79 % of the height and the picture is clear at 19 % and 77 %,
  // so each edge must lie within a gap of two percent.
  expect([at(1, 17), at(1, 19), at(1, 77), at(1, 79)]).toEqual([band, [0, 0, 0, 0], [0, 0, 0, 0], band])
  // The logo's height is counted from the bottom, while `at` counts from the top.
  expect(at(20, 100 - style.logoPosPct)).toEqual([0, 0, 255, 255])
})

test('a project comes out of its bundle as it went in, and a bundle cannot write elsewhere', async () => {
  const project = path.join(folder, 'project')
  mkdirSync(path.join(project, 'clips'), { recursive: true })
  writeFileSync(path.join(project, '나레이션_자막.txt'), '가나다'.repeat(500))
  writeFileSync(path.join(project, 'clips/a.mp4'), Buffer.alloc(200_000, 7))
  const thumbnail = ['.tlw/thumb.json', '.tlw/thumb_assets/0123456789abcdef.png']
  mkdirSync(path.join(project, '.tlw/thumb_assets'), { recursive: true })
  // Each file holds its own name, so two files that changed places would fail the comparison
  // below.
  for (const name of [...thumbnail, '.tlw/project.json']) writeFileSync(path.join(project, name), name)
  const dest = path.join(folder, 'b.zip')
  const { part } = await call('project.bundle_write', { dir: project, dest, head: { schema: 1 }, incoming: '{}' })
  // What inspecting returns is handed to the extraction as `expected`, so the calls must come in
  // this order.
  const { zip } = await call('project.bundle_inspect', { zipPath: part })
  const copy = path.join(folder, 'copy')
  await call('project.bundle_extract', { zipPath: part, destDir: copy, expected: zip })
  // Of the files in .tlw the thumbnail's travel along, but project.json stays behind.
  expect(existsSync(path.join(copy, '.tlw/project.json'))).toBe(false)
  for (const name of ['나레이션_자막.txt', 'clips/a.mp4', ...thumbnail]) {
    expect(readFileSync(path.join(copy, name)).equals(readFileSync(path.join(project, name)))).toBe(true)
  }

  const evil = path.join(folder, 'evil.zip')
  const text = 'x'
  const head = JSON.stringify({ head: { tlw: 'bundle' }, manifest: {} })
  const target = path.join(folder, 'evil')
  // A climb out of the folder, an empty part, an absolute path, and a backslash, which separates
  // folders on Windows.
  for (const name of ['project/../../out.txt', 'project//out.txt', '/out.txt', 'project/a\\b']) {
    await writeZip(evil, { 'bundle.json': { text: head }, [name]: { text } }, new Work('test', null, quiet), quiet)
    await expect(call('project.bundle_inspect', { zipPath: evil })).rejects.toThrow('파일 목록이 맞지 않아요')
    await expect(call('project.bundle_extract', { zipPath: evil, destDir: target })).rejects.toThrow()
  }
  // Checked after all the names: no refused extraction has even created its target folder.
  expect(existsSync(target)).toBe(false)
})

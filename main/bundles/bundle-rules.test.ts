/*
 * Checks the rules around bundles that need no runner: file names, room on the target drive, the
 * judgement of a bundle's head and the report of the application. The first groups call plain
 * functions with numbers on both sides of a limit. The last test writes real files into a
 * temporary folder and scripts the answers of the save dialog.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { Call } from '../operations.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { appReportOperations } from './app-report.ts'
import { bundleFileName, numberedZipName } from './bundle-names.ts'
import { downloadSize } from './export-preview.ts'
import { checkVolumeRoom } from './export-target.ts'
import { judgeBundleHead } from './judge-bundle.ts'

// The limit of 40 counts code points, so an emoji, which is two units of a JavaScript string, is
// not cut in half. Dots and spaces at the end go before the test for an empty name, which is why
// '. . .' ends as the placeholder.
it.each([
  ['가'.repeat(50), '가'.repeat(40)],
  ['😀'.repeat(41), '😀'.repeat(40)],
  ['con', '_con'],
  ['Com1.txt', '_Com1.txt'],
  ['. . .', '프로젝트'],
  ['a/b:c\n', 'a_b_c_'],
  [null, '프로젝트'],
])('names the archive of %j after its title', (title, name) => {
  // Months count from 0 here, so 11 is the December that the expected name shows as 12.
  const now = new Date(2026, 11, 21, 18, 5)
  expect(bundleFileName('report', 'kembo', title, now)).toBe(`TLW_오류보고_롱폼해외반응_${name}_20261221-1805.zip`)
})

it('numbers a name before its ending', () => {
  expect(['a.zip', 'a.ZIP', 'a'].map((name) => numberedZipName(name, 2))).toEqual(['a (2).zip', 'a (2).ZIP', 'a (2)'])
})

it('asks for room for the archive and a little more, and knows what old drives can’t hold', () => {
  const gib = 1024 ** 3
  // 100,000 bytes ask for 102,000 and another 67,108,864, together 67,210,864. Exactly that much
  // is enough and one byte less is not. Free space that is unknown (null) does not stop the
  // export.
  const needed = 100_000 * 1.02 + 64 * 1024 * 1024
  const room = (freeBytes: number | null, isFat = false, size = 100_000, largest = 0) =>
    checkVolumeRoom({ freeBytes, isFat }, size, largest)
  expect([room(needed), room(needed - 1), room(null)]).toEqual(['ok', 'no_space', 'ok'])
  // On FAT32 the first size that is refused is 4 GiB itself, whether the whole archive reaches it
  // or a single file inside.
  expect([room(null, true, 4 * gib - 1), room(null, true, 4 * gib), room(null, true, 1, 4 * gib)]).toEqual([
    ...['ok', 'fat32', 'fat32'],
  ])
})

it('tells sizes as people read them', () => {
  // A single byte is rounded up to 1KB, so nothing is shown as having no size.
  const sizes = [1, 1024 ** 2, 2.5 * 1024 ** 3]
  expect(sizes.map(downloadSize)).toEqual(['1KB', '1MB', '2.5GB'])
})

describe('the judgement of a bundle', () => {
  // The spread comes last, so a case names only the fields in which its head differs from a good
  // one.
  const judge = (head: JsonRecord, destLength = 50, files: unknown = []) => {
    const found = {
      head: { purpose: 'keep', format: 1, minReaderFormat: 1, kind: 'longform', member: 'marlo', schema: 1, ...head },
      manifest: { info: { packaged: false, app: '1.2.3' }, files },
      vanishing: ['future/a'],
      includesSource: true,
    }
    return judgeBundleHead(found, { askedBy: 'kembo', duplicateOf: null, destLength })
  }

  it.each([
    [{ minReaderFormat: 2 }, 'newer_format'],
    [{ schema: 2, minReader: 2 }, 'newer_schema'],
    [{ kind: 'opera' }, 'unknown_kind'],
    [{ member: 'nobody' }, 'member_gone'],
    [{ kind: 'remake', member: 'merrit' }, 'unsupported'],
    [{ schema: 'x' }, 'bad_bundle'],
    [{ purpose: 'x' }, 'bad_bundle'],
  ])('refuses %j as %s', (head, reason) => {
    expect(judge(head)).toBe(reason)
  })

  it('counts how long the paths of the new project become', () => {
    // With this path a destination of 139 characters still fits and 140 does not. When the list of
    // files is no list, 60 is already too long, although an empty list passes at 50.
    const files = [{ path: `project/${'a'.repeat(100)}` }]
    expect(judge({}, 139, files)).toMatchObject({ summary: {} })
    expect(judge({}, 140, files)).toBe('path_too_long')
    expect(judge({}, 60, null)).toBe('path_too_long')
  })

  it('says what the user has to agree to', () => {
    // Schema 2 can still be read here but not written, hence the view mode. The tab is not wrong,
    // because marlo and kembo share one.
    expect(judge({ schema: 2, minReader: 1, minWriter: 2 })).toMatchObject({
      summary: {
        mode: 'view',
        needsConfirm: true,
        fromApp: '1.2.3',
        wrongTab: null,
        notes: [
          '새 버전에서 만든 프로젝트예요 — 보기만 할 수 있어요. 이어서 만들려면 앱을 업데이트해 주세요.',
          '이 버전에서 모르는 파일 1개는 풀지 않아요.',
          '개발용 빌드에서 만든 프로젝트예요.',
        ],
      },
    })
  })
})

it('saves a report of the application without an address, or says why not', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'report-'))
  const platform = createRecordedPlatform({ folder, system: { version: '1.2.3', id: 'darwin', arch: 'arm64' } })
  const window = new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
  const call: Call = { window }
  let log = ''
  const { projectsAppReport } = appReportOperations({
    platform,
    redactor: {
      // The trip through JSON masks an address at any depth, and works for the object of facts as
      // well as for plain text.
      redact: (value: unknown) => JSON.parse(JSON.stringify(value).replaceAll('kim@example.com', '<email>')),
    },
    owner: () => null,
    // Reads `log` at the time of the call, so the assignment further down changes the next report.
    readOwnerLogTail: async () => log,
  })
  const path = join(folder, 'a.txt')
  platform.script.saveAnswers.push(path)
  expect(await projectsAppReport(call)).toMatchObject({ status: 'saved', fileName: 'a.txt' })
  expect(readFileSync(path, 'utf8')).toMatch(
    /^Tallowin 앱 오류 보고\n만든 시각: 2026-01-05T01:00:00.000Z\n이메일.+\n\n===== app-log.txt =====\n\(비어 있음\)\n\n===== env.json =====\n\{\n {2}"app": "1.2.3".+\}\n$/s,
  )
  log = 'signed in: kim@example.com\n'
  platform.script.saveAnswers.push(path)
  expect(await projectsAppReport(call)).toMatchObject({ bytes: expect.any(Number) })
  expect(readFileSync(path, 'utf8')).toContain('signed in: <email>\n\n=====')

  // An error makes the dialog fail, null is a cancel, and the third path lies in a folder that
  // does not exist. Its error code is not among the refused ones, so the general message follows.
  // The calls are awaited one by one to meet the answers in this order.
  platform.script.saveAnswers.push(new Error('no dialog'), null, join(folder, 'gone', 'a.txt'))
  expect([await projectsAppReport(call), await projectsAppReport(call), await projectsAppReport(call)]).toEqual([
    { status: 'failed', message: '저장 창을 열지 못했어요 — 잠시 뒤 다시 해 주세요.' },
    { status: 'cancelled' },
    { status: 'failed', message: '오류 보고를 저장하지 못했어요 — 잠시 뒤 다시 해 주세요.' },
  ])
  rmSync(folder, { recursive: true })
})

/*
 * Tests the CapCut and Premiere operations, and two helpers beside them, with shell scripts in
 * place of tasklist, reg, pgrep and the like. A test writes its scripts into a bin folder at the
 * head of PATH, builds the operations for one system with createOn, then checks the answers, the
 * log and the files "calls" and "started". The scripts run in real time while the platform's
 * timers move by advance, so some tests have to drive both. Folder and log are fresh for each
 * test, but platform is set by createOn and must not be read before it.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Runner } from '../app-core/core.ts'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import type { SystemId } from '../platform/platform.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { exportedRegistryValues } from '../platform/registry.ts'
import { createEditors } from './editors.ts'
import { openPathWithTimeout } from './premiere.ts'

/** Real child processes: small programs that stand in for the system's own and print what those print. */

const noTasks = 'INFO: No tasks are running which match the specified criteria.\r\n'
const capcutTask = '\r\nCapCut.exe                   12345 Console                    1    312,400 K\r\n'
/**
 * Two processes under one image name, so a force quit has to report both ids, 12345 and 12377.
 */
const capcutTaskCsv =
  '"CapCut.exe","12345","Console","1","312,400 K"\r\n"CapCut.exe","12377","Console","1","9,100 K"\r\n'

let folder: string
let platform: RecordedPlatform
let logged: (readonly [level: string, message: string, data: unknown])[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'editors-'))
  logged = []
  mkdirSync(join(folder, 'bin'))
  // The bin folder comes first so that its scripts win over real tools of the same name. The old
  // PATH stays behind it because the scripts themselves need cp and touch.
  vi.stubEnv('PATH', [join(folder, 'bin'), process.env.PATH].join(delimiter))
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true, force: true })
})

/** A program that notes how it was called. The script is the body of a shell script. */
function program(name: string, script: string): void {
  const file = join(folder, 'bin', name)
  // Writing a name again replaces its script, which is how a test changes a tool's answer midway.
  // The call log is appended to, so it keeps the calls of the earlier script.
  writeFileSync(file, `#!/bin/sh\necho "${name} $*" >> "${folder}/calls"\n${script}\n`)
  chmodSync(file, 0o755)
}
/**
 * Quotes text for the shell: a single quote ends the string, adds an escaped quote and opens it
 * again, so it's becomes 'it'\''s'. With '%s' as the format, percent signs and backslashes in the
 * text are printed as they are.
 */
const prints = (text: string) => `printf '%s' '${text.replaceAll("'", `'\\''`)}'`
/**
 * The log file exists once a script has run; before that the list is empty.
 */
const calls = () =>
  existsSync(join(folder, 'calls')) ? readFileSync(join(folder, 'calls'), 'utf8').trim().split('\n') : []

/**
 * Sets the shared platform as well as returning the operations, so a second call in one test
 * replaces the platform the test looks at.
 */
function createOn(id: SystemId, runnerCall: Runner['call'] = async () => ({}), noted: unknown[] = []) {
  // Points the Windows program folders into the test's own folder, so that what installed() puts
  // there is found and a CapCut on the developer's computer is not.
  const environment = {
    LOCALAPPDATA: join(folder, 'Local'),
    PROGRAMFILES: join(folder, 'Programs'),
    'PROGRAMFILES(X86)': join(folder, 'Programs86'),
    PROGRAMDATA: join(folder, 'ProgramData'),
    PUBLIC: join(folder, 'Public'),
  }
  platform = createRecordedPlatform({ folder, system: { id, environment } })
  mkdirSync(platform.system.folders.temporary, { recursive: true })
  const note = (level: string) => (_source: string, message: string, data?: unknown) => {
    logged.push([level, message, data])
  }
  const log = { debug: note('debug'), info: note('info'), warn: note('warn'), error: note('error') }
  const runner = { call: runnerCall, onProgress: () => () => {} }
  // The void drops the new length that push returns, so the callback resolves to nothing.
  return createEditors({ platform, log, runner }, { noteDraftInstalled: async (draft) => void noted.push(draft) })
    .operations
}

/**
 * Makes a CapCut.exe that appends its own path to "started" when run. That tells a test which of
 * several copies was launched.
 */
function installed(...segments: readonly string[]): string {
  const exe = join(folder, ...segments, 'CapCut.exe')
  mkdirSync(dirname(exe), { recursive: true })
  writeFileSync(exe, `#!/bin/sh\necho "${exe}" >> "${folder}/started"\n`)
  chmodSync(exe, 0o755)
  return exe
}
const started = async () => {
  // The shell makes the file a moment before it writes.
  const line = () => (existsSync(join(folder, 'started')) ? readFileSync(join(folder, 'started'), 'utf8').trim() : '')
  await expect.poll(line).not.toBe('')
  return line()
}

describe('CapCut on Windows', () => {
  // Versions compare by number: as plain text 3.9.0 would sort after 3.10.1. The folder "beta" and
  // the copy under Programs must lose, too.
  it('is started from its newest version', async () => {
    installed('Local', 'CapCut', 'Apps', '3.9.0')
    const newest = installed('Local', 'CapCut', 'Apps', '3.10.1')
    installed('Local', 'CapCut', 'Apps', 'beta')
    installed('Programs', 'CapCut')
    expect(await createOn('win32').launchCapcut(call)).toEqual({ ok: true })
    expect(await started()).toBe(newest)
  })

  it('is found by the registry, then by a shortcut, then by its uninstall entry', async () => {
    const byPath = installed('a')
    // Written as UTF-16LE with a byte order mark in front, the form in which reg export saves its
    // files.
    const registry = (text: string) =>
      writeFileSync(
        join(folder, 'export.reg'),
        Buffer.from(`\ufeffWindows Registry Editor Version 5.00\r\n\r\n${text}\r\n`, 'utf16le'),
      )
    registry(`@="${byPath}"`)
    // In "reg export key file" the third argument is the target, so the script copies the prepared
    // export there. Other keys fail, which leaves a single source that can name the program.
    program('reg', `case "$*" in *HKLM*"App Paths"*) cp "${folder}/export.reg" "$3";; *) exit 1;; esac`)
    program('powershell.exe', 'exit 1')
    await createOn('win32').launchCapcut(call)
    expect(await started()).toBe(byPath)
    rmSync(join(folder, 'started'))
    // The registry script still names this path after the file is gone. The next launch therefore
    // also shows that an entry without its program is passed over.
    rmSync(byPath)

    const byShortcut = installed('b')
    const operations = createOn('win32')
    mkdirSync(platform.system.folders.desktop)
    writeFileSync(join(platform.system.folders.desktop, 'CapCut 편집.LNK'), '')
    // Answers just for the shortcut whose path arrives in TLW_SHORTCUT. The capital .LNK and the
    // Korean name check that neither keeps a shortcut from being found.
    program('powershell.exe', `case "$TLW_SHORTCUT" in *편집.LNK) ${prints(`${byShortcut}\r\n`)};; esac`)
    await operations.launchCapcut(call)
    expect(await started()).toBe(byShortcut)
    rmSync(join(folder, 'started'))
    rmSync(byShortcut)

    const byUninstall = installed('c')
    // An icon entry can carry an index after the path; the ",0" has to be cut off before the file
    // can be started. The dword line is there as a value that isn't text.
    registry(`"DisplayIcon"="${byUninstall},0"\r\n"Size"=dword:1`)
    program('reg', `case "$*" in export*HKCU*Uninstall*) cp "${folder}/export.reg" "$3";; *) exit 1;; esac`)
    await operations.launchCapcut(call)
    expect(await started()).toBe(byUninstall)
    // The exports go through temporary files, and none may be left after the search, whichever
    // source answered.
    expect(readdirSync(platform.system.folders.temporary)).toEqual([])
  })

  it('is missed with a word on where it was looked for', async () => {
    program('reg', 'exit 1')
    expect(await createOn('win32').launchCapcut(call)).toMatchObject({
      ok: false,
      error: 'CapCut 실행 파일을 찾지 못했어요. CapCut이 설치되어 있는지 확인해주세요.',
    })
    expect(logged.at(-1)).toMatchObject([
      'warn',
      expect.stringContaining('실행 파일을 못 찾아'),
      { userDataExists: false },
    ])
    // A failing registry tool doesn't end the search early: it is run four times before the launch
    // gives up.
    expect(calls().filter((line) => line.startsWith('reg'))).toHaveLength(4)
  })

  it('is not started beside one that runs on without a window, unless that is still starting', async () => {
    const exe = installed('Local', 'CapCut')
    // The script prints the same "0,0" for the next three launches. The first is refused, the
    // second goes ahead because it doesn't ask for the check, and the third passes the check
    // because of the launch just before it.
    program('powershell.exe', prints('0,0\r\n'))
    const operations = createOn('win32')
    expect(await operations.launchCapcut(call, { checkLingering: true })).toMatchObject({ ok: false, lingering: true })
    expect(await operations.launchCapcut(call)).toEqual({ ok: true })
    expect(await operations.launchCapcut(call, { checkLingering: true })).toEqual({ ok: true })
    // Two launches went through and both append to "started", so the text may hold the path twice;
    // toBe would depend on timing.
    expect(await started()).toContain(exe)
    program('powershell.exe', prints('0,1\r\n'))
    await platform.timers.advance(8_000)
    // Advancing the timers sets off the window checks at once, but their script is a real process
    // that ends later, so the log has to be polled.
    await expect.poll(() => logged.filter(([, message]) => message.includes('창 확인'))).toHaveLength(2)
    expect(logged.at(-1)).toEqual(['info', '[capcut] 띄운 뒤 창 확인', { afterMs: 8_000, state: 'windowed' }])
    expect(platform.timers.waiting).toEqual([])
  })

  it('is ended with all its processes, and named when it would not go', async () => {
    const operations = createOn('win32')
    // The file "killed" is the link between the two scripts: tasklist lists CapCut until taskkill
    // has made it.
    program('tasklist', `if [ -e "${folder}/killed" ]; then ${prints(noTasks)}; else ${prints(capcutTaskCsv)}; fi`)
    program('taskkill', `touch "${folder}/killed"`)
    // The asker's name has 30 characters and is logged with its first 24.
    expect(await operations.capcutForceQuit(call, 'a-screen-with-a-very-long-name')).toEqual({
      ok: true,
      stillRunning: false,
    })
    expect(logged.at(-1)).toMatchObject([
      'info',
      '[capcut] 강제 종료',
      { from: 'a-screen-with-a-very-lon', before: [12345, 12377], code: 0 },
    ])
    expect(await operations.capcutForceQuit(call)).toEqual({ ok: true, stillRunning: false })
    // The second force quit found no process, so it succeeded without running taskkill again.
    expect(calls().filter((line) => line === 'taskkill /F /T /IM CapCut.exe')).toHaveLength(1)

    rmSync(join(folder, 'killed'))
    program('taskkill', 'exit 128')
    // Not awaited here: the force quit waits on the recorded timers, which stand still until the
    // loop below moves them.
    const stuck = operations.capcutForceQuit(call)
    let over = false
    void stuck.then(() => {
      over = true
    })
    // Each round moves the recorded clock by 300 ms and then gives the real child processes 5 ms
    // to finish. Without the real pause their answers could not come in.
    while (!over) {
      await platform.timers.advance(300)
      await new Promise((resolve) => setTimeout(resolve, 5))
    }
    expect(await stuck).toMatchObject({
      ok: false,
      stillRunning: true,
      error: expect.stringContaining('PC 를 다시 시작한 뒤'),
    })
  })

  it('is told to run or not, also by tools that fail', async () => {
    const operations = createOn('win32')
    program('tasklist', prints(capcutTask))
    expect(await operations.isCapcutRunning(call)).toBe(true)
    program('tasklist', prints(noTasks))
    expect(await operations.isCapcutRunning(call)).toBe(false)
    expect(await operations.premiereIsRunning(call)).toBe(false)
    program('tasklist', prints('"Adobe Premiere Pro.exe","880","Console","1","2,312,400 K"\r\n'))
    expect(await operations.premiereIsRunning(call)).toBe(true)
    // The output names CapCut, but the exit code says the tool failed, and that counts as not
    // running.
    program('tasklist', `${prints(capcutTask)}; exit 1`)
    expect(await operations.isCapcutRunning(call)).toBe(false)
  })
})

describe('CapCut on macOS', () => {
  it('is opened, looked for and ended by name', async () => {
    const operations = createOn('darwin')
    program('open', '')
    program('pgrep', `[ -e "${folder}/killed" ] && exit 1; echo 501; echo 502`)
    program('pkill', `touch "${folder}/killed"`)
    expect(await operations.launchCapcut(call, { checkLingering: true })).toEqual({ ok: true })
    expect(await operations.isCapcutRunning(call)).toBe(true)
    expect(await operations.capcutForceQuit(call, 'classic')).toEqual({ ok: true, stillRunning: false })
    expect(await operations.isCapcutRunning(call)).toBe(false)
    // No call comes before "open", so on macOS checkLingering asks no tool. The two pgrep calls
    // are the question on line two of this sequence and the look that the force quit takes before
    // pkill.
    expect(calls().slice(0, 4)).toEqual(['open -a CapCut', 'pgrep -x CapCut', 'pgrep -x CapCut', 'pkill -9 -x CapCut'])
    program('open', 'echo "Unable to find application named CapCut" >&2; exit 1')
    expect(await operations.launchCapcut(call)).toMatchObject({
      ok: false,
      error: expect.stringContaining('열지 못했어요'),
    })
  })

  it('has no force quit elsewhere', async () => {
    expect(await createOn('linux').capcutForceQuit(call)).toMatchObject({ ok: false, stillRunning: false })
    expect(await createOn('linux').isCapcutRunning(call)).toBe(false)
  })
})

describe('a draft that waits for CapCut', () => {
  // The capital _BUILD shows that the build folder is recognised in either case.
  const draft = '/jobs/p1/_BUILD/초안'

  // Rows hold the runner's reply and the answer expected for it; an Error stands for a call that
  // rejects. The draft's name is the last part of installed_path, so "/drafts/초안 (2)" gives "초안
  // (2)", which may differ from the name it was built under.
  it.each<[string, object | Error, object]>([
    ['installed', { status: 'same', installed_path: '/drafts/초안 (2)' }, { status: 'same', draftName: '초안 (2)' }],
    [
      'named no place',
      { status: 'installed' },
      { status: 'failed', error: '캡컷에 넣지 못했어요 — 넣은 자리를 받지 못했어요' },
    ],
    ['CapCut was never opened', { status: 'not_found' }, { status: 'first_run' }],
    ['the draft is gone', { status: 'missing' }, { status: 'missing' }],
    ['another trouble', { status: 'odd', error: '공간 부족' }, { status: 'failed', error: '공간 부족' }],
    ['no runner', new Error('러너 없음'), { status: 'failed', error: '캡컷에 넣지 못했어요 — 러너 없음' }],
  ])('%s', async (_name, reply, expected) => {
    program('pgrep', 'exit 1')
    mkdirSync(join(folder, 'Applications', 'CapCut.app'), { recursive: true })
    const noted: unknown[] = []
    const operations = createOn('darwin', async () => (reply instanceof Error ? Promise.reject(reply) : reply), noted)
    expect(await operations.capcutInstallDraft(call, draft)).toMatchObject(expected)
    // The draft is noted once when it was installed, and not at all for the other outcomes.
    expect(noted).toHaveLength('draftName' in expected ? 1 : 0)
  })

  it('waits while CapCut runs, and comes from a build folder of this computer', async () => {
    program('pgrep', 'echo 7')
    const operations = createOn('darwin')
    expect(await operations.capcutInstallDraft(call, draft)).toEqual({ status: 'capcut_running' })
    // Refused are a network path, a folder named build without the underscore, a relative path, a
    // build folder right under the root, and an empty path. CapCut still counts as running here,
    // so a wrong path is reported ahead of that.
    for (const path of ['//server/p1/_build/a', '/jobs/p1/build/a', 'p1/_build/a', '/_build/a', '']) {
      await expect(operations.capcutInstallDraft(call, path)).rejects.toThrow('캡컷에 넣을 초안 자리가 올바르지 않아요')
    }
  })
})

it('waits no longer than three seconds for the program of a file', async () => {
  // Called for the platform it sets; the operations it returns aren't needed.
  createOn('linux')
  const slow = openPathWithTimeout('/a.prproj', {
    ...platform,
    shell: { ...platform.shell, openPath: () => new Promise(() => {}) },
  })
  // Matches the limit in premiere.ts. The opening never settles, so the answer can come from the
  // timer alone.
  await platform.timers.advance(3_000)
  expect(await slow).toEqual({ ok: true })
  platform.script.openPathAnswer = '연결된 프로그램 없음'
  expect(await openPathWithTimeout('/a.prproj', platform)).toEqual({ ok: false, error: '연결된 프로그램 없음' })
})

it('reads what the registry tool exports', () => {
  // Six characters with the closing zero make twelve bytes. The cut after six bytes puts "D:\" on
  // the first line and the rest on a continued one, so the reader has to join lines before it
  // decodes.
  const bytes = [...Buffer.from('D:\\문서\0', 'utf16le')].map((byte) => byte.toString(16).padStart(2, '0'))
  const expandable = `"Personal"=hex(2):${bytes.slice(0, 6).join()},\\\r\n  ${bytes.slice(6).join()}\r\n`
  expect(exportedRegistryValues(Buffer.from(`\ufeff${expandable}`, 'utf16le')).get('Personal')).toBe('D:\\문서')
  // No byte order mark this time, so the bytes are not UTF-16. Escaped quotes and doubled
  // backslashes must come back as single characters.
  const values = exportedRegistryValues(Buffer.from('"UninstallString"="\\"C:\\\\CapCut\\\\uninst.exe\\" /S"\r\n'))
  expect(values.get('UninstallString')).toBe('"C:\\CapCut\\uninst.exe" /S')
})

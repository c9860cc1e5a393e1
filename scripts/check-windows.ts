import { spawn } from 'node:child_process'
import { closeSync, existsSync, mkdirSync, openSync, readFileSync, rmSync } from 'node:fs'
import net from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { parseJson, recordOf } from '../common/json-fields.ts'
import { copyProject } from './windows/copy-project.ts'
import { type Emulator, EmulatorMissing, prepareEmulator } from './windows/emulator.ts'

/**
 * Runs the tests of the service process and of the common rules on Windows' own Node.js, in an emulator: `npm run
 * check:windows [part of a file's path …]`. Paths, busy files, names and programs behave there as they do for most users.
 */

interface TestResult {
  readonly name: string
  readonly error?: string
}

/** What the emulator can't show: the reason, and how the error of a test tells of it. */
const notPossible = [
  { reason: 'symbolic links', sign: /^Error: needs symbolic links/ },
  { reason: 'shell scripts as programs', sign: /^Error: needs shell scripts/ },
  { reason: 'Python', sign: /^Error: spawnSync python3 ENOENT/ },
  // 0o600 was wanted, and 0o666 is what every file has.
  { reason: 'file modes', sign: /Expected: 384\s+Received: 438/ },
]

const fileLimitMs = 120_000
/** An emulator that hangs must not hold up everybody's changes for an hour. */
const allFilesLimitMs = 8 * 60_000

/** There is one emulator for each user: a second check waits for the first. The name goes with its process. */
async function waitForOtherChecks(): Promise<void> {
  const take = () =>
    new Promise<boolean>((resolve) => {
      const server = net.createServer().unref()
      server.once('error', () => resolve(false))
      server.listen(`\0tallowin-check-windows-${os.userInfo().uid}`, () => resolve(true))
    })
  if (await take()) return
  console.log('Waiting for another check to end…')
  while (!(await take())) await pause(500)
}

async function runFile(file: string, emulator: Emulator, copy: string): Promise<readonly TestResult[]> {
  const name = path.join(emulator.reports, file.replaceAll('/', '.'))
  const [report, printed] = [`${name}.json`, `${name}.txt`]
  rmSync(report, { force: true })
  // The emulated Node.js can print into a file only.
  const output = openSync(printed, 'w')
  const args = [path.join(copy, 'scripts', 'windows', 'run-test-file.ts'), file, report]
  const child = spawn('wine', emulator.nodeCommand(args), {
    cwd: copy,
    env: emulator.env,
    stdio: ['ignore', output, output],
  })
  closeSync(output)
  const limit = setTimeout(() => child.kill('SIGKILL'), fileLimitMs)
  await new Promise((resolve) => child.once('exit', resolve))
  clearTimeout(limit)
  const { results, ended } = recordOf(existsSync(report) ? parseJson(readFileSync(report, 'utf8')) : null)
  const known = Array.isArray(results) ? (results as readonly TestResult[]) : []
  if (ended === true) return known
  const last = readFileSync(printed, 'utf8').slice(-2_000)
  return [...known, { name: 'the file as a whole', error: `it did not come to its end\n${last}`.trim() }]
}

const reasonFor = ({ error = '' }: TestResult) => notPossible.find(({ sign }) => sign.test(error))?.reason
const isFailure = (result: TestResult) => result.error !== undefined && reasonFor(result) === undefined

function show(file: string, results: readonly TestResult[], copy: string): void {
  const failures = results.filter(isFailure)
  if (failures.length > 0) console.log(`\n${file}`)
  for (const { name, error = '' } of failures) {
    const lines = error
      .replaceAll(`file:///Z:${copy}/`, '')
      .split('\n')
      .filter((line) => line.trim() !== '' && !/scripts\/windows\/|node:internal/.test(line))
    console.log(
      `  ✗ ${name}\n${lines
        .map((line) => `      ${line}`)
        .slice(0, 16)
        .join('\n')}`,
    )
  }
}

async function checkWindows(patterns: readonly string[]): Promise<boolean> {
  await waitForOtherChecks()
  const emulator = prepareEmulator()
  process.on('exit', () => emulator.end())
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => process.exit(1))
  const copy = path.join(emulator.folder, 'copy')
  const files = (await copyProject(copy, emulator))
    .filter((file) => /^(main|common)\/.*\.test\.ts$/.test(file))
    .filter((file) => patterns.length === 0 || patterns.some((pattern) => file.includes(pattern)))
  mkdirSync(emulator.reports, { recursive: true })

  const end = Date.now() + allFilesLimitMs
  const outcomes = new Map<string, readonly TestResult[]>()
  const runAll = async (names: readonly string[], atOnce: number) => {
    const waiting = [...names]
    const work = async () => {
      for (let file = waiting.shift(); file !== undefined; file = waiting.shift()) {
        const late = [{ name: 'the file as a whole', error: 'there was no time left for it' }]
        outcomes.set(file, Date.now() > end ? late : await runFile(file, emulator, copy))
      }
    }
    await Promise.all(Array.from({ length: atOnce }, work))
  }
  await runAll(files, Math.max(2, Math.floor(os.availableParallelism() / 2)))
  // The emulator is slow on a busy computer, which is no fault of the application: what fails has a second try, alone.
  await runAll(
    files.filter((file) => outcomes.get(file)?.some(isFailure)),
    1,
  )

  for (const [file, results] of outcomes) show(file, results, copy)
  const all = [...outcomes.values()].flat()
  const reasons = all.flatMap((result) => reasonFor(result) ?? [])
  const failed = all.filter(isFailure).length
  const passed = all.length - failed - reasons.length
  if (reasons.length > 0) console.log(`\nNot shown by the emulator: ${countsOf(reasons)}`)
  console.log(`\nWindows: ${passed} passed, ${failed} failed`)
  return failed === 0 && passed > 0
}

function countsOf(reasons: readonly string[]): string {
  const kinds = [...new Set(reasons)]
  return kinds.map((kind) => `${reasons.filter((reason) => reason === kind).length} × ${kind}`).join(', ')
}

try {
  process.exit((await checkWindows(process.argv.slice(2))) ? 0 : 1)
} catch (error) {
  if (!(error instanceof EmulatorMissing)) throw error
  console.error(`\nWindows was not checked. ${error.message}`)
  // Who asks for the check must not take this for a success; a build machine without an emulator still has its own tests.
  process.exit(process.env.CI ? 0 : 1)
}

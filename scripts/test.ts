/*
 * Runs the checks in turn, adds their results to two shared counters and turns those into the exit
 * code. A failed check doesn't stop the next ones, so one run shows all that they find. The
 * reports folder has to outlast both test runs and is removed before the process exits.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { buildApplication } from './build.ts'
import { ensureSystemPrograms } from './system-programs.ts'
import { runTool } from './tools.ts'

/** Everything that decides whether a change is good, in the order in which it fails fastest. */
const reports = mkdtempSync(path.join(os.tmpdir(), 'tallowin-reports-'))
/** What the tests write elsewhere goes with the reports. */
const env = { ...process.env, TMPDIR: reports, TEMP: reports, TMP: reports }
let passed = 0
let failed = 0

/**
 * Raises only the failures: a run in which types and lint succeed but no test passes still ends
 * with 1.
 */
function step(title: string, tool: 'tsc' | 'biome', args: readonly string[]): void {
  console.log(`\n— ${title}`)
  if (runTool(tool, args) !== 0) failed += 1
}

/**
 * The title also names the report, so two runs need different titles. Exit code 1 with 12 passed
 * and 0 failed in the report adds one failure.
 */
function tests(title: string, args: readonly string[]): void {
  console.log(`\n— ${title}`)
  const report = path.join(reports, `${title}.json`)
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const status = runTool('vitest', ['run', ...reporters, ...args], env)
  const counted = readReport(report)
  passed += counted.passed
  failed += counted.failed
  // A run that breaks outside its tests has failed too.
  if (status !== 0 && counted.failed === 0) failed += 1
}

/**
 * A report that is absent or can't be parsed counts as one failure, which also keeps the caller
 * from adding another.
 */
function readReport(file: string): { readonly passed: number; readonly failed: number } {
  try {
    const report = JSON.parse(readFileSync(file, 'utf8')) as { numPassedTests: number; numFailedTests: number }
    return { passed: report.numPassedTests, failed: report.numFailedTests }
  } catch {
    return { passed: 0, failed: 1 }
  }
}

ensureSystemPrograms()
step('types', 'tsc', ['-b'])
step('lint and format', 'biome', ['check', '--error-on-warnings'])
tests('rules', [])
await buildApplication()
tests('application', ['--config', 'tests/vitest.config.ts'])
rmSync(reports, { recursive: true, force: true })
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed === 0 && passed > 0 ? 0 : 1)

/*
 * Runs the runner as a child process behind the application's RunnerClient and checks how the
 * client copes when it is absent, dies, stalls or answers in pieces. Tests ask for misbehaviour
 * through a JSON file that the runner reads again at each call. One client serves them all, so
 * each test must leave it with a runner that can start.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { recordOf } from '../../common/json-fields.ts'
import type { Logger } from '../../main/app-core/core.ts'
import { nodeTimers } from '../../main/platform/node-timers.ts'
import { createHeavyJobs } from '../../main/runner/heavy-jobs.ts'
import { RunTokens } from '../../main/runner/run-tokens.ts'
import { startRunnerChild } from '../../main/runner/runner-child.ts'
import { RunnerClient } from '../../main/runner/runner-client.ts'

/** The application's own runner client and this runner, as they meet in a development build. */

const folder = mkdtempSync(path.join(tmpdir(), 'runner-'))
const faultsFile = path.join(folder, 'faults.json')
const misbehave = (faults: object) => writeFileSync(faultsFile, JSON.stringify(faults))
// Without this, a fault asked for by one test would still be in force in the next.
beforeEach(() => misbehave({}))

let program = path.join(import.meta.dirname, 'start.mjs')
const quiet = () => {}
const log: Logger = { debug: quiet, info: quiet, warn: quiet, error: quiet }
const client = new RunnerClient({
  log,
  timers: nodeTimers,
  heavyJobs: createHeavyJobs(log, nodeTimers.now),
  runs: new RunTokens(nodeTimers.now),
  resolveCommand: () => ({ program: process.execPath, args: [program], folder }),
  environment: () => ({ ...process.env, TALLOWIN_RUNNER_FAULTS: faultsFile }),
  // An empty `program` is the tests' sign for a missing runner: the start then goes to a path that
  // does not exist.
  startChild: (command, environment, events) =>
    startRunnerChild(
      { ...command, program: program === '' ? '/nowhere/runner' : command.program },
      environment,
      events,
    ),
  recyclesOldRunner: false,
})
afterAll(() => {
  client.dispose()
  rmSync(folder, { recursive: true })
})

const ping = () => client.call('ping', { message: '안녕하세요' })

test('a program that is not there fails the call; the next call finds it again', async () => {
  const real = program
  program = ''
  await expect(ping()).rejects.toThrow('exited')
  program = real
  await expect(ping()).resolves.toMatchObject({ reply: '안녕하세요' })
})

test('a runner that dies in the middle fails its calls and is started anew', async () => {
  misbehave({ 'runner.bundle_health': { stall: true }, ping: { exit: 9 } })
  // The expectation is attached before the ping that kills the runner, so the rejection already
  // has a handler when it comes.
  const waiting = expect(client.call('runner.bundle_health', {})).rejects.toThrow('9')
  await expect(ping()).rejects.toThrow('9')
  await waiting
  // The new runner reads the same file and would exit on its first ping too.
  misbehave({})
  await expect(ping()).resolves.toMatchObject({ reply: '안녕하세요' })
})

test('an answer cut inside a Korean character and a line of 50 MB arrive whole', async () => {
  misbehave({ ping: { split: true, megabytes: 50 } })
  const answer = recordOf(await ping())
  expect(answer.reply).toBe('안녕하세요')
  // "가" takes three bytes in UTF-8, and repeat drops the fraction: 52,428,800 / 3 gives 17,476,266
  // characters. Comparing to a boolean keeps a failure from printing both texts.
  expect(answer.filler === '가'.repeat((50 * 1024 * 1024) / 3)).toBe(true)
})

test('stalled work ends when it is cancelled by its token', async () => {
  misbehave({ 'runner.bundle_health': { stall: true } })
  const outcome = expect(client.call('runner.bundle_health', { run_token: 'rmx-1' })).rejects.toMatchObject({
    code: -32099,
  })
  await expect(client.call('runner.cancel', { target_run_token: 'rmx-1' })).resolves.toEqual({ requested: true })
  await outcome
  // The work has ended by now, so the same token no longer finds anything to cancel.
  await expect(client.call('runner.cancel', { target_run_token: 'rmx-1' })).resolves.toEqual({ requested: false })
})

test('damaged program files bring a fresh runner', async () => {
  await ping()
  // Damage counts only if the control file is younger than the runner, so the runner must be up
  // first and the file's time must be later.
  await new Promise((resolve) => setTimeout(resolve, 5))
  misbehave({ bundle: { missing: ['numpy/core.so'] } })
  await expect(client.maintain('test')).resolves.toBe('restarted')
  // The fresh runner started after the file was written and therefore reports nothing missing,
  // though the file has not changed.
  await expect(client.maintain('test')).resolves.toBe('ok')
})

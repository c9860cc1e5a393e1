/*
 * Runs several instances inside one process against a temporary folder, using real local sockets.
 * The tests follow the lock through being held, ending and released, then cover an owner that
 * never answers and a path too long for a socket name.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { nodeTimers } from './node-timers.ts'
import { SingleInstance } from './single-instance.ts'

it('tells the running instance of a second start, and lets one that comes at its end wait', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'single-'))
  const start = () => new SingleInstance(folder, nodeTimers)
  const first = start()
  let asked = 0
  first.onSecond(() => {
    asked += 1
  })
  expect(await first.acquire()).toBe(true)
  // This attempt can't listen, so it connects to the first instance, which runs its listener and
  // answers that it is running.
  expect(await start().acquire()).toBe(false)

  first.end()
  const next = start()
  const started = next.acquire()
  // After `end`, connections are held without an answer, so `acquire` stays pending until
  // `release` destroys them and the next try can listen.
  expect(await Promise.race([started, new Promise((resolve) => setTimeout(resolve, 20, 'waits'))])).toBe('waits')
  first.release()
  expect(await started).toBe(true)
  next.release()
  // The start that waited isn't counted, because an ending instance doesn't call its listeners.
  expect(asked).toBe(1)
  rmSync(folder, { recursive: true })
})

it('doesn’t wait for ever for an instance that hangs', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'single-'))
  const first = new SingleInstance(folder, nodeTimers)
  await first.acquire()
  first.end()
  const timers = createHandDrivenTimers()
  const second = expect(new SingleInstance(folder, timers).acquire()).rejects.toThrow('대답하지 않아요')
  // Time may only be advanced once the timeout is registered, which happens after the failed
  // attempt to listen.
  await expect.poll(() => timers.waiting.length).toBe(1)
  await timers.advance(15_000)
  await second
  first.release()
  rmSync(folder, { recursive: true, force: true })
})

it.skipIf(process.platform === 'win32')('keeps the lock of a long path where no other user can be first', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'single-'))
  const runtime = path.join(folder, 'run')
  mkdirSync(runtime, { mode: 0o700 })
  vi.stubEnv('XDG_RUNTIME_DIR', runtime)
  // The repeated name alone is 120 bytes, over the limit of 100 for a socket address, so the lock
  // moves to a private runtime folder.
  const userData = path.join(folder, 'long'.repeat(30))
  const first = new SingleInstance(userData, nodeTimers)
  expect(await first.acquire()).toBe(true)
  // The system's own runtime folder is tried before the one from the environment, so the lock may
  // be in either.
  const places = [runtime, `/run/user/${process.getuid?.()}`].filter((place) => existsSync(place))
  const isLock = (name: string) => /^tallowin-.*\.sock$/.test(name)
  expect(places.flatMap((place) => readdirSync(place)).filter(isLock)).toHaveLength(1)
  expect(await new SingleInstance(userData, nodeTimers).acquire()).toBe(false)
  first.release()
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true, force: true })
})

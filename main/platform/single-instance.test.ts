import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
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
  expect(await start().acquire()).toBe(false)

  first.end()
  const next = start()
  const started = next.acquire()
  expect(await Promise.race([started, new Promise((resolve) => setTimeout(resolve, 20, 'waits'))])).toBe('waits')
  first.release()
  expect(await started).toBe(true)
  next.release()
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
  await expect.poll(() => timers.waiting.length).toBe(1)
  await timers.advance(15_000)
  await second
  first.release()
  rmSync(folder, { recursive: true, force: true })
})

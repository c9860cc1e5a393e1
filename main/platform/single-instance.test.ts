import { expect, it } from 'vitest'
import { SingleInstance } from './single-instance.ts'

it('tells the running instance of a second start, and lets one that comes at its end wait', async () => {
  const start = () => new SingleInstance(`/no/such/folder/${process.pid}`)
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
})

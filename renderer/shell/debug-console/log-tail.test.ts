import { describe, expect, it, vi } from 'vitest'
import type { LogEntry } from '../../../common/app/log-entry.ts'
import { LogTail } from './log-tail.ts'

const entry = (seq: number): LogEntry => ({ seq, ts: 0, level: 'info', source: 'main', message: `${seq}` })
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => entry(from + index))

function createTail() {
  const frames: (() => void)[] = []
  const tail = new LogTail((run) => frames.push(run))
  return { tail, frames, seqs: () => tail.read().map(({ seq }) => seq) }
}

describe('LogTail', () => {
  it('joins what was logged before with what is pushed, each entry once', () => {
    const { tail, seqs } = createTail()
    for (const pushed of [entry(4), entry(5), entry(5), entry(3)]) tail.push(pushed)
    tail.adopt(range(1, 4))
    expect(seqs()).toEqual([1, 2, 3, 4, 5])
  })

  it('keeps the newest thousand', () => {
    const { tail, seqs } = createTail()
    for (const pushed of range(1, 5_001)) tail.push(pushed)
    expect(seqs()).toHaveLength(1_000)
    expect(seqs().at(0)).toBe(4_002)
  })

  it('drops what comes while it is paused', () => {
    const { tail, seqs } = createTail()
    tail.push(entry(1))
    tail.paused = true
    tail.push(entry(2))
    tail.paused = false
    tail.push(entry(3))
    expect(seqs()).toEqual([1, 3])
  })

  it('tells a reader once per frame, and asks for none without a reader', () => {
    const { tail, frames, seqs } = createTail()
    tail.push(entry(1))
    expect(frames).toHaveLength(0)
    const listener = vi.fn()
    tail.subscribe(listener)
    const before = tail.read()
    for (const pushed of range(2, 50)) tail.push(pushed)
    expect(tail.read()).toBe(before)
    expect(frames).toHaveLength(1)
    frames[0]?.()
    expect(listener).toHaveBeenCalledOnce()
    expect(seqs()).toHaveLength(50)
  })
})

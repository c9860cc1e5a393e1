/*
 * Feeds LineReader byte chunks of different sizes and looks at the lines that come out, the time
 * it takes and the treatment of lines beyond the limit.
 */
import { expect, test } from 'vitest'
import { LineReader } from './line-reader.ts'

test('lines arrive whole and in order wherever the chunks end', () => {
  // Hangul takes three bytes a character in UTF-8, so the small chunks cut inside characters. The
  // carriage return is trimmed and the blank lines are dropped.
  const text = '{"가":1}\r\n\n  \n둘째 줄\n셋째'
  const bytes = Buffer.from(text)
  for (const size of [1, 2, 5, bytes.length]) {
    const lines: string[] = []
    const reader = new LineReader((line) => lines.push(line))
    for (let at = 0; at < bytes.length; at += size) reader.push(bytes.subarray(at, at + size))
    expect(lines, `chunks of ${size}`).toEqual(['{"가":1}', '둘째 줄'])
    // Nothing but the end of the stream hands on a last line without a line feed.
    reader.end()
    expect(lines[2]).toBe('셋째')
  }
})

test('a line of 50 MB in small chunks takes no quadratic time', () => {
  const chunk = Buffer.alloc(16 * 1024, 'x')
  let length = 0
  const reader = new LineReader((line) => {
    length = line.length
  })
  const started = process.threadCpuUsage()
  // Makes 52,428,800 bytes in one line; searching or copying the kept bytes again for each chunk
  // would grow with the square of that.
  for (let count = 0; count < 3200; count += 1) reader.push(chunk)
  reader.push(Buffer.from('\n'))
  expect(length).toBe(3200 * chunk.length)
  // Time of this thread alone: a busy computer makes it no longer.
  expect(process.threadCpuUsage(started).user).toBeLessThan(2_000_000)
})

test('a line that no text can hold is let go, and the next one arrives', () => {
  const [lines, overlong]: [string[], string[]] = [[], []]
  const reader = new LineReader(
    (line) => lines.push(line),
    (beginning) => overlong.push(beginning),
    1_000,
  )
  // These 610 bytes fit the limit of 1,000. The next 600 exceed it, and from then on only the
  // first 512 bytes of this piece are kept, which still hold the id.
  reader.push(Buffer.from(`{"id":"7",${'x'.repeat(600)}`))
  for (let count = 0; count < 5; count += 1) reader.push(Buffer.from('y'.repeat(600)))
  reader.push(Buffer.from('\nnext\n'))
  expect([lines, overlong.map((text) => text.slice(0, 9))]).toEqual([['next'], ['{"id":"7"']])
})

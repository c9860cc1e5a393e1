/*
 * Converts between subtitle files and lists of subtitles timed in seconds, and makes short time
 * codes.
 */
import { readFileSync } from 'node:fs'

export interface Subtitle {
  readonly from: number
  readonly to: number
  readonly text: string
}

export function subtitleFile(subtitles: readonly Subtitle[]): string {
  return subtitles
    .map(({ from, to, text }, index) => `${index + 1}\n${stamp(from)} --> ${stamp(to)}\n${text}\n`)
    .join('\n')
}

/** Reads SRT and VTT; anything without their arrows gives no subtitles. */
export function readSubtitleFile(file: string): readonly Subtitle[] {
  // With carriage returns gone, a blank line is two line feeds in a row, whichever system the file
  // comes from.
  const blocks = readFileSync(file, 'utf8')
    .replaceAll('\r', '')
    .split(/\n{2,}/)
  return blocks.flatMap((block) => {
    const lines = block.split('\n')
    // Lines above the arrow, such as the number, are passed over. A WEBVTT header has no arrow and
    // gives nothing.
    const at = lines.findIndex((line) => line.includes('-->'))
    const [from, to] = (lines[at] ?? '').split('-->').map(seconds)
    const text = lines
      .slice(at + 1)
      .join(' ')
      .trim()
    return at < 0 || from === undefined || to === undefined || text === '' ? [] : [{ from, to, text }]
  })
}

function stamp(second: number): string {
  // Rounded before it is split, so that 59.9996 carries over to 00:01:00,000 instead of showing
  // 1000 milliseconds.
  const ms = Math.round(second * 1000)
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0')
  return `${two(ms / 3_600_000)}:${two((ms / 60_000) % 60)}:${two((ms / 1000) % 60)},${String(ms % 1000).padStart(3, '0')}`
}

function seconds(text: string): number | undefined {
  // Hours may be missing, and the fraction is read as a decimal: 01:02.5 is 62.5. Settings that
  // VTT puts after the end time are ignored.
  const found = /(?:(\d+):)?(\d+):(\d+)[.,](\d+)/.exec(text)
  if (!found) return undefined
  const [, hours = '0', minutes = '0', whole = '0', part = '0'] = found
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(`${whole}.${part}`)
}

/** 75.2 becomes 01:15, the form of time codes in scripts. */
export function timecode(second: number): string {
  const whole = Math.floor(second)
  return `${String(Math.floor(whole / 60)).padStart(2, '0')}:${String(whole % 60).padStart(2, '0')}`
}

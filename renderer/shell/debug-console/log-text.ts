import type { LogEntry, LogLevel } from '../../../common/app/log-entry.ts'
import { utcOffset } from '../../../common/local-time-stamps.ts'

const debugSourceLabels: Readonly<Record<string, string>> = {
  main: 'main',
  ipc: 'ipc',
  'py-stderr': 'py.err',
  'py-stdout': 'py.out',
  'py-rpc': 'py.rpc',
  'py-progress': 'py.prog',
  'py-debug': 'py.dbg',
  'py-exit': 'py.exit',
  renderer: 'rndr',
  monitor: 'mon',
  'monitor-sync': 'mon.sync',
  'auto-index': 'auto-idx',
  'visual-sweep': 'vis-sweep',
  'prod-activity': 'prod',
  'sound-attr': 'sound',
  updater: 'upd',
}

export const debugLevelColors: Readonly<Record<LogLevel, string>> = {
  debug: '#7a7a7a',
  info: '#a8c4e6',
  warn: '#e8c468',
  error: '#ff7a7a',
}

export function sourceLabel(source: string): string {
  return Object.hasOwn(debugSourceLabels, source) ? (debugSourceLabels[source] ?? source) : source
}

export type LevelFilter = 'all' | 'warn+' | 'error'

const shownLevels: Readonly<Record<LevelFilter, readonly LogLevel[]>> = {
  all: ['debug', 'info', 'warn', 'error'],
  'warn+': ['warn', 'error'],
  error: ['error'],
}

export function filterEntries(entries: readonly LogEntry[], level: LevelFilter, search: string): readonly LogEntry[] {
  const wanted = search.trim().toLowerCase()
  if (level === 'all' && !wanted) return entries
  const levels = shownLevels[level]
  return entries.filter((entry) => levels.includes(entry.level) && (!wanted || searchedText(entry).includes(wanted)))
}

/** Kept with the entry: the filter runs anew for every batch, and data may be large. */
const searchedTexts = new WeakMap<LogEntry, string>()

function searchedText(entry: LogEntry): string {
  const known = searchedTexts.get(entry)
  if (known !== undefined) return known
  const { source, message, data } = entry
  const text = `${sourceLabel(source)} ${message} ${data === undefined ? '' : JSON.stringify(data)}`.toLowerCase()
  searchedTexts.set(entry, text)
  return text
}

export function debugLogLine(entry: LogEntry): string {
  const { ts, level, source, message, data } = entry
  const line = `${localIsoTimestamp(new Date(ts))} [${level}] ${sourceLabel(source)} ${message}`
  return data === undefined ? line : `${line} ${typeof data === 'string' ? data : JSON.stringify(data)}`
}

const digits = (value: number, length = 2) => String(value).padStart(length, '0')

/** HH:MM:SS.mmm in local time. */
export function logClockTime(time: Date): string {
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map((part) => digits(part)).join(':')
  return `${clock}.${digits(time.getMilliseconds(), 3)}`
}

function localIsoTimestamp(time: Date): string {
  const day = `${digits(time.getFullYear(), 4)}-${digits(time.getMonth() + 1)}-${digits(time.getDate())}`
  return `${day}T${logClockTime(time)}${utcOffset(-time.getTimezoneOffset())}`
}

export function timeZoneLabel(now: Date): string {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone || 'local'
  return `${zone} ${utcOffset(-now.getTimezoneOffset())}`
}

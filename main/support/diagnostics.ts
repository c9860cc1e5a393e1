/*
 * Turns facts about the machine and a log text into the diagnostics of an inquiry. Reading the
 * machine is kept apart from shaping the record, so the shaping depends on nothing but its
 * arguments.
 */
import { arch, cpus, release, totalmem, version } from 'node:os'
import type { SupportDiagnostics } from '../../common/support/inquiry.ts'
import type { SystemFacts } from '../platform/platform.ts'

/** The machine as the makers need to know it; nothing in it tells who the user is. */
export interface MachineFacts {
  readonly os: string
  readonly runtime: string
  readonly locale: string
  readonly processors: readonly { readonly model: string }[]
  readonly memoryBytes: number
}

export const readMachineFacts = (): MachineFacts => ({
  os: [version(), release(), arch()].join(' '),
  runtime: process.versions.node,
  locale: Intl.DateTimeFormat().resolvedOptions().locale,
  processors: cpus(),
  memoryBytes: totalmem(),
})

/**
 * Counted in characters. The cut keeps the end of the log, where the latest lines are.
 */
const diagnosticsLogMaxChars = 200_000

/** Every text as long as the support site takes it. */
export function collectDiagnostics(
  { os, runtime, locale, processors, memoryBytes }: MachineFacts,
  { version: appVersion, packaged }: Pick<SystemFacts, 'version' | 'packaged'>,
  log: string,
): SupportDiagnostics {
  // The list has one entry for each logical processor, so the first gives the model and the length
  // gives the number. An empty list leaves the CPU text blank, and the filter below then drops it.
  const [first] = processors
  const info = {
    Node: runtime,
    설치판: packaged ? '예' : '아니요(개발 실행)',
    언어: locale,
    CPU: first ? `${first.model.trim()} × ${processors.length}` : '',
    메모리: `${Math.round(memoryBytes / 1024 ** 3)}GB`,
  }
  const told = Object.entries(info).filter(([, value]) => value.trim() !== '')
  return {
    appVersion: appVersion.slice(0, 40),
    os: os.slice(0, 200),
    info: Object.fromEntries(told.map(([name, value]) => [name, value.slice(0, 300)])),
    log: log.slice(-diagnosticsLogMaxChars),
  }
}

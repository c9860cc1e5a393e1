import { arch, cpus, release, totalmem, version } from 'node:os'
import { type JsonRecord, recordOf, trimmedText } from '../../common/json-fields.ts'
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

const diagnosticsLogMaxChars = 200_000
const infoMax = 20

export function describeMachine(
  machine: MachineFacts,
  system: Pick<SystemFacts, 'version' | 'packaged'>,
  log: string,
): SupportDiagnostics {
  const { processors, memoryBytes } = machine
  const [first] = processors
  const info = {
    Node: machine.runtime,
    설치판: system.packaged ? '예' : '아니요(개발 실행)',
    언어: machine.locale,
    CPU: first ? `${first.model.trim()} × ${processors.length}` : '',
    메모리: `${Math.round(memoryBytes / 1024 ** 3)}GB`,
  }
  return {
    appVersion: system.version,
    os: machine.os,
    info: Object.fromEntries(Object.entries(info).filter(([, value]) => value.trim() !== '')),
    log: log.slice(-diagnosticsLogMaxChars),
  }
}

/** Within the limits that the support site sets. */
export function normalizeDiagnostics({ appVersion, os, info, log }: SupportDiagnostics): SupportDiagnostics {
  const entries = Object.entries(recordOf(info) satisfies JsonRecord)
    .map(([key, value]) => [key.trim().slice(0, 40), String(value).trim().slice(0, 300)] as const)
    .filter(([key]) => key !== '')
  return {
    appVersion: trimmedText(appVersion).slice(0, 40),
    os: trimmedText(os).slice(0, 200),
    info: Object.fromEntries(entries.slice(0, infoMax)),
    log: log.slice(-diagnosticsLogMaxChars),
  }
}

import { appendFileSync, readFileSync, statSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import { isRecord, type JsonRecord, parseJson, recordOf, textsOf } from '../../common/json-fields.ts'
import { RunnerFault, type Work } from './work.ts'

/**
 * Misbehaviour on request: the file that TALLOWIN_RUNNER_FAULTS names is read anew for every call, so a test or a person
 * can change it while the runner works. README.md lists what it may hold.
 */
const controlFile = process.env.TALLOWIN_RUNNER_FAULTS
const startedAt = Date.now()

export interface AnswerFaults {
  /** The answer is written in two pieces, cut inside its first character of several bytes. */
  readonly split: boolean
  /** The answer is filled up to this size. */
  readonly megabytes: number
}

function readControlFile(): JsonRecord {
  if (!controlFile) return {}
  try {
    return recordOf(parseJson(readFileSync(controlFile, 'utf8')))
  } catch {
    // No file: everything works.
    return {}
  }
}

/** Stalls, delays, fails or exits as the control file says. Whoever counts calls finds each in the file beside that one. */
export async function sufferFaults(method: string, work: Pick<Work, 'pause'>): Promise<AnswerFaults> {
  if (controlFile) appendFileSync(`${controlFile}.calls`, `${method}\n`)
  const control = readControlFile()
  const fault = recordOf(control[method] ?? control['*'])
  if (typeof fault.delayMs === 'number') await wait(fault.delayMs)
  while (recordOf(readControlFile()[method]).held === true) await wait(50)
  if (fault.stall === true) await work.pause(2 ** 31 - 1)
  if (fault.deaf === true) await wait(2 ** 31 - 1)
  if (typeof fault.exit === 'number') process.exit(fault.exit)
  if (isRecord(fault.fail)) {
    const { code, message, data } = fault.fail
    throw new RunnerFault(Number(code ?? -32000), String(message ?? `${method} failed`), data)
  }
  return { split: fault.split === true, megabytes: Number(fault.megabytes ?? 0) }
}

/**
 * Files of this program that the control file calls missing. A newly started runner has unpacked itself afresh, so only
 * one that was running when the file was written is damaged, unless the file says that the damage stays.
 */
export function missingFiles(): readonly string[] {
  const { missing, stays } = recordOf(readControlFile().bundle)
  const files = textsOf(missing)
  if (files.length === 0 || !controlFile) return []
  return stays === true || statSync(controlFile).mtimeMs > startedAt ? files : []
}

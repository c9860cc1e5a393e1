import type { SystemId } from '../platform/platform.ts'
import type { ProgramResult } from '../platform/run-program.ts'
import type { SystemPrograms } from './system-programs.ts'

type Programs = Pick<SystemPrograms, 'run' | 'powerShell'>

const probeLimit = { timeoutMs: 4_000 }
const commandLimit = { timeoutMs: 5_000 }

/** Windows, per process one 1 or 0: has it a main window? */
const windowScript =
  "@(Get-Process -Name CapCut -ErrorAction SilentlyContinue | ForEach-Object { if ($_.MainWindowHandle -ne 0) { 1 } else { 0 } }) -join ','"

export async function probeCapcutRunning(system: SystemId, programs: Programs): Promise<boolean> {
  if (system === 'win32') {
    const args = ['/FI', 'IMAGENAME eq CapCut.exe', '/NH']
    const tasks = await quietly(programs.run('tasklist', args, probeLimit))
    return tasks?.code === 0 && /CapCut\.exe/i.test(tasks.stdout)
  }
  if (system !== 'darwin') return false
  return (await quietly(programs.run('pgrep', ['-x', 'CapCut'], probeLimit)))?.code === 0
}

/** Process ids; none also when they can't be told. */
export async function listCapcutProcesses(system: SystemId, programs: Programs): Promise<readonly number[]> {
  const windows = system === 'win32'
  const answer = windows
    ? programs.run('tasklist', ['/NH', '/FO', 'CSV', '/FI', 'IMAGENAME eq CapCut.exe'], commandLimit)
    : programs.run('pgrep', ['-x', 'CapCut'], commandLimit)
  const idPattern = windows ? /^"CapCut\.exe","(\d+)"/i : /^(\d+)$/
  const lines = (await quietly(answer))?.stdout.split('\n') ?? []
  return lines.flatMap((line) => {
    const id = idPattern.exec(line.trim())?.[1]
    return id === undefined ? [] : [Number(id)]
  })
}

/** Returns the exit code. */
export async function killCapcut(system: SystemId, programs: Programs): Promise<number | null> {
  const [program, args] =
    system === 'win32'
      ? (['taskkill', ['/F', '/T', '/IM', 'CapCut.exe']] as const)
      : (['pkill', ['-9', '-x', 'CapCut']] as const)
  return (await quietly(programs.run(program, args, commandLimit)))?.code ?? null
}

/**
 * Whether CapCut shows a window. "lingering": its window was closed but the program goes on, and a new start shows
 * nothing.
 */
export type CapcutWindowState = 'windowed' | 'lingering' | 'none' | 'unknown'

export async function capcutWindowState(programs: Programs): Promise<CapcutWindowState> {
  const answer = await quietly(programs.powerShell(windowScript, {}, commandLimit.timeoutMs))
  if (answer?.code !== 0) return 'unknown'
  const windows = answer.stdout.split(/[\s,]+/).filter((token) => token !== '')
  if (windows.length === 0) return 'none'
  if (windows.some((token) => token !== '0' && token !== '1')) return 'unknown'
  return windows.includes('1') ? 'windowed' : 'lingering'
}

async function quietly(answer: Promise<ProgramResult>): Promise<ProgramResult | null> {
  return answer.catch(() => null)
}

import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'

/** The office loads pictures and desks for some time after its window is there. */
const settledAfterSeconds = 15
const seconds = 20

/** What the application takes of one core while nobody touches it, its browser included. Null where /proc is missing. */
export async function measureIdleShare(service: number | undefined): Promise<number | null> {
  if (process.platform !== 'linux' || service === undefined) return null
  await wait(settledAfterSeconds * 1000)
  const before = workedTicks(service)
  await wait(seconds * 1000)
  const ticksPerSecond = 100
  return (workedTicks(service) - before) / ticksPerSecond / seconds
}

/** Of the process and all that it has started. */
function workedTicks(root: number): number {
  const processes = new Map<number, { readonly parent: number; readonly ticks: number }>()
  for (const name of readdirSync('/proc').filter((entry) => /^\d+$/.test(entry))) {
    try {
      // The program's name stands in parentheses and may hold anything.
      const fields = readFileSync(`/proc/${name}/stat`, 'utf8')
        .replace(/^.*\) /s, '')
        .split(' ')
      processes.set(Number(name), { parent: Number(fields[1]), ticks: Number(fields[11]) + Number(fields[12]) })
    } catch {
      // It has ended since the folder was read.
    }
  }
  const belongs = (pid: number): boolean => pid === root || (pid > 1 && belongs(processes.get(pid)?.parent ?? 0))
  let ticks = 0
  for (const [pid, own] of processes) if (belongs(pid)) ticks += own.ticks
  return ticks
}

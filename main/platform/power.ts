import { type ChildProcess, spawn } from 'node:child_process'
import type { Timers } from '../../common/races.ts'
import type { DisplayBlocker, Power, PowerEvent, SystemId } from './platform.ts'

const beatMs = 5_000
/** A clock that jumps further than this between two beats stood still with the computer. */
const sleepGapMs = 20_000

const awakeProgram: Readonly<Record<SystemId, readonly [string, readonly string[]]>> = {
  darwin: ['caffeinate', ['-d', '-i']],
  linux: [
    'systemd-inhibit',
    ['--what=idle:sleep', '--who=Tallowin', '--why=제작 중', '--mode=block', 'sleep', 'infinity'],
  ],
  win32: [
    'powershell.exe',
    [
      '-NoProfile',
      '-Command',
      `$call = Add-Type -PassThru -Name Awake -Namespace Tallowin -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint state);'
       $call::SetThreadExecutionState([uint32]'0x80000003') | Out-Null; while ($true) { Start-Sleep 3600 }`,
    ],
  ],
}

/**
 * Sleep is noticed by the clock, which every system has; changes of the mains supply come from the page, whose browser
 * knows the battery.
 */
export function createPower(
  system: SystemId,
  timers: Timers,
  onBattery: (listener: (charging: boolean) => void) => void,
): Power {
  const listeners = new Map<PowerEvent, Set<() => void>>()
  const emit = (event: PowerEvent) => {
    for (const listener of [...(listeners.get(event) ?? [])]) listener()
  }
  let lastBeat = timers.now()
  timers.every(beatMs, () => {
    const now = timers.now()
    const slept = now - lastBeat > sleepGapMs
    lastBeat = now
    if (!slept) return
    emit('suspend')
    emit('resume')
  })
  onBattery((charging) => emit(charging ? 'on-ac' : 'on-battery'))
  return {
    keepDisplayAwake: () => keepAwake(system),
    on: (event, listener) => {
      const own = listeners.get(event) ?? new Set()
      listeners.set(event, own)
      own.add(listener)
      return () => {
        own.delete(listener)
      }
    },
  }
}

function keepAwake(system: SystemId): DisplayBlocker {
  const [program, args] = awakeProgram[system]
  let child: ChildProcess | null = spawn(program, args, { stdio: 'ignore', windowsHide: true })
  const forget = () => {
    child = null
  }
  child.once('error', forget)
  child.once('exit', forget)
  child.unref()
  return {
    get active() {
      return child !== null
    },
    release: () => {
      child?.kill()
    },
  }
}

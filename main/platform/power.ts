import { spawn } from 'node:child_process'
import type { Timers } from '../../common/races.ts'
import type { DisplayBlocker, Power, PowerEvent, SystemId } from './platform.ts'
import { systemProgram } from './system-program.ts'

const beatMs = 5_000
/** A clock that jumps further than this between two beats stood still with the computer. */
const sleepGapMs = 20_000

/** Each ends with its input, so that none of them outlives an application that was killed. */
const awakeProgram: Readonly<Record<SystemId, readonly [string, readonly string[]]>> = {
  darwin: ['caffeinate', ['-d', '-i', 'cat']],
  linux: ['systemd-inhibit', ['--what=idle:sleep', '--who=Tallowin', '--why=제작 중', '--mode=block', 'cat']],
  win32: [
    'powershell.exe',
    [
      '-NoProfile',
      '-Command',
      `$call = Add-Type -PassThru -Name Awake -Namespace Tallowin -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint state);'
       $call::SetThreadExecutionState([uint32]'0x80000003') | Out-Null; [Console]::In.ReadToEnd() | Out-Null`,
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
  const listeners = new Map<PowerEvent, Set<(at: number) => void>>()
  const emit = (event: PowerEvent, at: number) => {
    for (const listener of [...(listeners.get(event) ?? [])]) listener(at)
  }
  let lastBeat = timers.now()
  timers.every(beatMs, () => {
    const now = timers.now()
    if (now - lastBeat > sleepGapMs) {
      emit('suspend', lastBeat)
      emit('resume', now)
    }
    lastBeat = now
  })
  onBattery((charging) => emit(charging ? 'on-ac' : 'on-battery', timers.now()))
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
  const child = spawn(systemProgram(program), args, { stdio: ['pipe', 'ignore', 'ignore'], windowsHide: true })
  let active = true
  const forget = () => {
    active = false
  }
  child.once('error', forget)
  child.once('exit', forget)
  return {
    get active() {
      return active
    },
    release: () => {
      child.stdin.end()
    },
  }
}

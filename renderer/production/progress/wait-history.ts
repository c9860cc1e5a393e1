import { readDurations, samplesOf, withSample, writeDurations } from './learned-durations.ts'

/** How long each kind of wait takes on this computer; the numbers hold as long as none was measured. */
const defaultWaitSeconds = { script: 40, match: 310, export: 245, shopScenes: 240, shopExport: 60 } as const

export type WaitPhase = keyof typeof defaultWaitSeconds

/** The phases that one production goes through, in their order. */
const waitTracks = {
  default: ['script', 'match', 'export'],
  shopping: ['shopScenes', 'shopExport'],
} as const satisfies Record<string, readonly WaitPhase[]>

export type WaitTrack = keyof typeof waitTracks

const historyKey = 'kestrelby.wait.avg.v1'

/** To be called when a wait has ended. What is too short or too long for a real one is not learned from. */
export function recordWaitSample(phase: WaitPhase, seconds: number): void {
  if (!(seconds >= 3 && seconds <= 3_600)) return
  writeDurations(historyKey, withSample(readDurations(historyKey), phase, Math.round(seconds)))
}

export function expectedPhaseSeconds(phase: WaitPhase): number {
  const samples = samplesOf(readDurations(historyKey), phase)
  if (samples.length === 0) return defaultWaitSeconds[phase]
  return Math.round(samples.reduce((sum, sample) => sum + sample, 0) / samples.length)
}

export function expectedTrackSeconds(track: WaitTrack = 'default'): number {
  return expectedSum(waitTracks[track])
}

export function secondsBeforePhase(phase: WaitPhase, track: WaitTrack): number {
  const phases: readonly WaitPhase[] = waitTracks[track]
  return expectedSum(phases.slice(0, Math.max(0, phases.indexOf(phase))))
}

const expectedSum = (phases: readonly WaitPhase[]) =>
  phases.reduce((sum, phase) => sum + expectedPhaseSeconds(phase), 0)

import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { preferences } from '../../kit/saving/preferences.ts'

/** What earlier waits took on this computer: a name to its last seconds, oldest first. Foreign entries are kept. */
export type LearnedDurations = JsonRecord

const samplesKept = 5

export function readDurations(key: string): LearnedDurations {
  return recordOf(preferences.readJson(key))
}

/** A measurement that can't be stored is no loss: the next one may be. */
export function writeDurations(key: string, durations: LearnedDurations): void {
  preferences.writeJson(key, durations)
}

/** None for an entry that is not a list of numbers. */
export function samplesOf(durations: LearnedDurations, name: string): readonly number[] {
  const samples = durations[name]
  return Array.isArray(samples) && samples.every((sample) => typeof sample === 'number') ? samples : []
}

export function withSample(durations: LearnedDurations, name: string, seconds: number): LearnedDurations {
  return { ...durations, [name]: [...samplesOf(durations, name), seconds].slice(-samplesKept) }
}

import { type LearnedDurations, readDurations, samplesOf, withSample, writeDurations } from './learned-durations.ts'

/**
 * An export reports only its percent, and the percents take very different times. So each stretch of them is timed on
 * its own, and what a stretch took in earlier exports tells how long it will take in this one.
 */
export const exportPhaseBands = [
  { key: 'prep', from: 0, to: 8, defaultSeconds: 5 },
  { key: 'tts', from: 8, to: 35, defaultSeconds: 30 },
  { key: 'windows', from: 35, to: 45, defaultSeconds: 15 },
  { key: 'align', from: 45, to: 80, defaultSeconds: 80 },
  { key: 'rescue', from: 80, to: 82, defaultSeconds: 25 },
  { key: 'build', from: 82, to: 100, defaultSeconds: 90 },
] as const

type ExportPhaseBand = (typeof exportPhaseBands)[number]

const lastBand = exportPhaseBands[5]

function bandForPct(percent: number): ExportPhaseBand {
  return exportPhaseBands.find(({ to }) => percent < to) ?? lastBand
}

export function median(values: readonly number[]): number | null {
  const sorted = values.toSorted((a, b) => a - b)
  const upper = sorted[Math.floor(sorted.length / 2)]
  const lower = sorted[Math.ceil(sorted.length / 2) - 1]
  return upper === undefined || lower === undefined ? null : (lower + upper) / 2
}

const historyKey = 'kb_export_band_secs_v1'

export const readBandSeconds = (): LearnedDurations => readDurations(historyKey)
export const writeBandSeconds = (history: LearnedDurations): void => writeDurations(historyKey, history)

/** Follows one export. */
export class ExportEtaEstimator {
  lastPct = 0
  readonly #history: LearnedDurations
  readonly #now: () => number
  #current: { readonly band: ExportPhaseBand; readonly enteredAt: number } | null = null
  /** Seconds that this export spent in the bands it has left. */
  readonly #durations = new Map<string, number>()

  constructor(history: LearnedDurations, now: () => number = Date.now) {
    this.#history = history
    this.#now = now
  }

  update(percent: number): void {
    this.lastPct = percent
    const band = bandForPct(percent)
    if (band === this.#current?.band) return
    this.#leaveBand()
    this.#current = { band, enteredAt: this.#now() }
  }

  /** Seconds until the whole export is done; null before the first update. */
  etaSec(): number | null {
    if (!this.#current) return null
    const { band, enteredAt } = this.#current
    const spent = this.#secondsSince(enteredAt)
    const covered = (this.lastPct - band.from) / (band.to - band.from)
    const left = covered >= 0.08 && spent >= 2 ? (spent * (1 - covered)) / covered : this.est(band) - spent
    const later = exportPhaseBands.slice(exportPhaseBands.indexOf(band) + 1)
    return later.reduce((sum, next) => sum + this.est(next), Math.max(0, left))
  }

  /** The given history with what this export took. The band that a given-up export was in says nothing. */
  finishRun(completed: boolean, history = this.#history): LearnedDurations {
    if (completed) this.#leaveBand()
    return [...this.#durations].reduce((learned, [key, seconds]) => withSample(learned, key, seconds), history)
  }

  /** Expected seconds of a band. */
  est({ key, defaultSeconds }: ExportPhaseBand): number {
    return median(samplesOf(this.#history, key)) ?? defaultSeconds
  }

  #leaveBand(): void {
    if (this.#current) this.#durations.set(this.#current.band.key, this.#secondsSince(this.#current.enteredAt))
  }

  #secondsSince(moment: number): number {
    return (this.#now() - moment) / 1_000
  }
}

/** "약 1시간 30분 남음", "약 5분 남음" */
export function remainingTimeText(seconds: number): string {
  if (seconds < 60) return '1분 미만 남음'
  if (seconds < 3_600) return `약 ${Math.ceil(seconds / 60)}분 남음`
  const minutes = Math.floor(seconds / 3_600) * 60 + Math.round((seconds % 3_600) / 60)
  const hours = `약 ${Math.floor(minutes / 60)}시간`
  return minutes % 60 ? `${hours} ${minutes % 60}분 남음` : `${hours} 남음`
}

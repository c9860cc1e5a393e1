/*
 * Shows one text at a time and takes it away after a while. `FlashText` owns the single timer and
 * reports through a callback, which `useFlashText` ties to React state.
 */
import { useEffect, useState } from 'react'
import type { Timer, Timers } from '../../../common/races.ts'
import { pageTimers } from '../page-timers.ts'

/** A short note, such as "저장했어요", that leaves by itself unless a newer one has taken its place. */
export class FlashText {
  readonly #timers: Timers
  readonly #show: (text: string | null) => void
  #timer: Timer | null = null

  constructor(timers: Timers, show: (text: string | null) => void) {
    this.#timers = timers
    this.#show = show
  }

  /**
   * Cancels the running timer first, or the older text's end would clear the newer one.
   */
  flash(text: string, durationMs: number): void {
    this.#timer?.cancel()
    this.#show(text)
    this.#timer = this.#timers.after(durationMs, () => this.clear())
  }

  clear(): void {
    this.#timer?.cancel()
    this.#timer = null
    this.#show(null)
  }

  /**
   * Unlike `clear`, reports nothing, so unmounting sets no state.
   */
  stop(): void {
    this.#timer?.cancel()
    this.#timer = null
  }
}

export function useFlashText(timers = pageTimers): readonly [string | null, FlashText] {
  const [text, setText] = useState<string | null>(null)
  const [flashText] = useState(() => new FlashText(timers, setText))
  useEffect(() => () => flashText.stop(), [flashText])
  return [text, flashText]
}

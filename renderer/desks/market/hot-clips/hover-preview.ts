import { useEffect, useMemo } from 'react'
import type { Timer, Timers } from '../../../../common/races.ts'
import { createStore, type Store } from '../../../../common/store.ts'
import { pageTimers } from '../../../kit/page-timers.ts'

const previewHoverDelayMs = 300
const previewHoldMs = 20_000

/** Previews play with sound once the user has turned it on, until the window closes. */
export const previewSoundOn = createStore(false)

/** The one video of a desk that plays while the pointer rests on it. */
export class HoverPreview {
  readonly playing: Store<string | null> = createStore<string | null>(null)
  readonly #timers: Timers
  #timer: Timer | null = null

  constructor(timers: Timers) {
    this.#timers = timers
  }

  enter(videoId: string): void {
    this.end()
    this.#timer = this.#timers.after(previewHoverDelayMs, () => {
      this.playing.set(videoId)
      this.#timer = this.#timers.after(previewHoldMs, () => this.end())
    })
  }

  end(): void {
    this.#timer?.cancel()
    this.#timer = null
    this.playing.set(null)
  }
}

/** Nothing plays on while the user is elsewhere. */
export function useHoverPreview(): HoverPreview {
  const preview = useMemo(() => new HoverPreview(pageTimers), [])
  useEffect(() => {
    const end = () => preview.end()
    window.addEventListener('blur', end)
    document.addEventListener('visibilitychange', end)
    return () => {
      window.removeEventListener('blur', end)
      document.removeEventListener('visibilitychange', end)
      end()
    }
  }, [preview])
  return preview
}

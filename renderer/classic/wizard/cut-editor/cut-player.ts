import type { CutRecord } from '../../../../common/production/cut-analysis.ts'
import { createStore } from '../../../../common/store.ts'

const seekToleranceSec = 0.05
const stopsBeforeEndSec = 0.02
const replaysBeforeEndSec = 0.05

type Stretch = Pick<CutRecord, 'proxy_start_sec' | 'proxy_end_sec'>

/** Plays a short's preview video cut by cut. */
export class CutPlayer {
  readonly isPlaying = createStore(false)
  #video: HTMLVideoElement | null = null
  #cut: Stretch | null = null

  /** Takes over a video for as long as it is on the page. */
  readonly attach = (video: HTMLVideoElement | null) => {
    if (!video) return undefined
    const leaving = new AbortController()
    const { signal } = leaving
    const watch = () => {
      if (signal.aborted) return
      this.#stopAtEnd(video)
      // The time that the browser tells now and then is too coarse: the next cut would be heard.
      if (!video.paused) video.requestVideoFrameCallback(watch)
    }
    const onPlay = () => {
      this.isPlaying.set(true)
      watch()
    }
    this.#video = video
    video.addEventListener('play', onPlay, { signal })
    video.addEventListener('pause', () => this.isPlaying.set(false), { signal })
    video.addEventListener('timeupdate', () => this.#stopAtEnd(video), { signal })
    video.addEventListener('loadedmetadata', () => this.#seekToCut(), { signal })
    return () => {
      leaving.abort()
      this.#video = null
      this.isPlaying.set(false)
    }
  }

  /** The cut that is looked at; without one the video plays on. */
  show(cut: Stretch | null): void {
    this.#cut = cut
    this.#seekToCut()
  }

  playFromStart(cut: Stretch): void {
    this.show(cut)
    if (this.#video) void this.#play(this.#video)
  }

  toggle(): void {
    const video = this.#video
    if (!video) return
    if (!video.paused) {
      video.pause()
      return
    }
    const cut = this.#cut
    if (cut && video.currentTime >= cut.proxy_end_sec - replaysBeforeEndSec) video.currentTime = cut.proxy_start_sec
    void this.#play(video)
  }

  async #play(video: HTMLVideoElement): Promise<void> {
    try {
      await video.play()
    } catch {
      // The button still offers it.
    }
  }

  #seekToCut(): void {
    const { proxy_start_sec: start } = this.#cut ?? {}
    const video = this.#video
    if (video && start !== undefined && Math.abs(video.currentTime - start) > seekToleranceSec)
      video.currentTime = start
  }

  #stopAtEnd(video: HTMLVideoElement): void {
    const cut = this.#cut
    if (!cut || video.paused || video.currentTime < cut.proxy_end_sec - stopsBeforeEndSec) return
    video.pause()
    video.currentTime = cut.proxy_end_sec
  }
}

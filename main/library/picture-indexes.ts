import { basename } from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import { recordOf } from '../../common/json-fields.ts'
import { SerialQueue, type Timer, type Timers } from '../../common/races.ts'
import type { LibraryVideo } from '../../common/search/library-video.ts'
import type { Logger, PageEvents, Runner } from '../app-core/core.ts'
import type { HeavyJobs } from '../runner/heavy-jobs.ts'
import type { SearchLibraryList } from './library-list.ts'

export interface PictureIndexParts {
  readonly searchLibrary: SearchLibraryList
  readonly runner: Pick<Runner, 'call'>
  readonly heavyJobs: Pick<HeavyJobs, 'pendingHeavyJobs' | 'lastHeavyJobEndAt' | 'onHeavyJobEnd'>
  readonly page: PageEvents
  readonly log: Pick<Logger, 'info' | 'warn'>
  readonly timers: Timers
  /** Where the runner keeps the indexes. */
  readonly visualCacheDir: string
  readonly fileExists: (file: string) => Promise<boolean>
}

const minute = 60_000
const firstSweepMs = minute
const sweepPeriodMs = 15 * minute
/** Production has the computer for itself, and for a while after its last heavy job. */
const restAfterWorkMs = 5 * minute
const sweepAfterWorkMs = restAfterWorkMs + 1000

/** Films that were handed in together follow each other faster than this. */
const noticeDelayMs = 1_500

interface PreparedFilm {
  readonly name: string
  readonly isReady: boolean
}

function preparedNotice(films: readonly PreparedFilm[]) {
  const named = (some: readonly PreparedFilm[]) =>
    `${some[0]?.name ?? ''}${some.length > 1 ? ` 외 ${some.length - 1}편` : ''}`
  const ready = films.filter(({ isReady }) => isReady)
  const others = films.filter(({ isReady }) => !isReady)
  const later = `화면 인덱스는 다음 검색 때 준비됩니다 · ${named(others)}`
  if (ready.length === 0) return { kind: 'info', text: later } as const
  const done = `화면 인덱스 준비 완료 · ${named(ready)}`
  return { kind: 'success', text: others.length > 0 ? `${done}\n${later}` : done } as const
}

/**
 * Prepares the indexes by which clips are found in the library's films by picture: at once for a film that was just
 * registered, and for the others while nobody needs the computer.
 */
export class PictureIndexes {
  readonly #parts: PictureIndexParts
  #sweeping = false
  /** The sweep's own preparations that run now. They are heavy jobs too, but hold no sweep back. */
  #ownJobs = 0
  /** Files that the runner said need no index. */
  readonly #unneeded = new Set<string>()
  /** Films that were handed in, one after the other. */
  readonly #turns = new SerialQueue()
  /** Films that are still on their way here. */
  #coming = 0
  #prepared: readonly PreparedFilm[] = []
  #notice: Timer | null = null

  constructor(parts: PictureIndexParts) {
    this.#parts = parts
  }

  /** Films that are handed in together get one notice, once the last of them is ready. Returns what ends the waiting. */
  expectFilm(): () => void {
    this.#coming += 1
    return () => {
      this.#coming -= 1
      this.#noticeSoon()
    }
  }

  /** Never fails: a film whose index could not be prepared is prepared by its first search. */
  prewarmVisualIndex(id: string, file: string): Promise<void> {
    return this.#turns.run(() => this.#prewarm(id, file)).finally(() => this.#noticeSoon())
  }

  async #prewarm(id: string, file: string): Promise<void> {
    const { searchLibrary, page, log } = this.#parts
    // It may have been deleted while others had their turn.
    const isGone = await searchLibrary.find(id).then(
      (film) => film === null,
      () => false,
    )
    if (isGone) return page.send('onLibraryChanged', undefined)
    const failure = await this.#prepare(id, file).then(() => null, messageOf)
    if (failure !== null) log.warn('main', '[library] 화면 인덱스 준비 실패', { file, error: failure })
    try {
      if (await searchLibrary.complete(id, failure === null ? null : `화면 인덱스 준비 실패: ${failure}`)) {
        this.#prepared = [...this.#prepared, { name: basename(file), isReady: failure === null }]
      }
    } catch (error) {
      log.warn('main', '[library] 목록을 고치지 못함', { file, error: messageOf(error) })
    }
    page.send('onLibraryChanged', undefined)
  }

  #noticeSoon(): void {
    this.#notice?.cancel()
    this.#notice = this.#parts.timers.after(noticeDelayMs, () => {
      if (this.#coming > 0 || this.#turns.size > 0 || this.#prepared.length === 0) return
      this.#parts.page.send('onToast', preparedNotice(this.#prepared))
      this.#prepared = []
    })
  }

  /** Goes on where the last run of the application was interrupted. */
  async resumeInterruptedIndexing(): Promise<void> {
    for (const video of await this.#parts.searchLibrary.list()) {
      if (video.status !== 'indexing' || !(await this.#parts.fileExists(video.file_path))) continue
      await this.prewarmVisualIndex(video.local_video_id, video.file_path)
    }
  }

  startVisualSweepTimers(): void {
    const { timers, heavyJobs } = this.#parts
    const sweep = () => {
      this.sweepVisualIndex().catch((error: unknown) => {
        this.#parts.log.warn('visual-sweep', '원본 목록을 못 읽음 — 다음 기회에', messageOf(error))
      })
    }
    timers.after(firstSweepMs, sweep)
    timers.every(sweepPeriodMs, sweep)
    let afterWork: Timer | null = null
    heavyJobs.onHeavyJobEnd(() => {
      // A sweep after an earlier end would still come too soon after this one.
      afterWork?.cancel()
      afterWork = timers.after(sweepAfterWorkMs, sweep)
    })
  }

  /** Returns the number of films that were prepared. */
  async sweepVisualIndex(): Promise<number> {
    if (this.#sweeping || !this.#visualSweepAllowed()) return 0
    this.#sweeping = true
    try {
      let prepared = 0
      for (const video of await this.#parts.searchLibrary.list()) {
        if (video.status !== 'completed' || !(await this.#parts.fileExists(video.file_path))) continue
        if (!this.#visualSweepAllowed()) break
        if (await this.#prepareWhenNeeded(video)) prepared += 1
      }
      return prepared
    } finally {
      this.#sweeping = false
    }
  }

  #visualSweepAllowed(): boolean {
    const { heavyJobs, timers } = this.#parts
    if (heavyJobs.pendingHeavyJobs - this.#ownJobs > 0) return false
    return this.#ownJobs > 0 || timers.now() - heavyJobs.lastHeavyJobEndAt >= restAfterWorkMs
  }

  async #prepareWhenNeeded({ local_video_id, file_path: file }: LibraryVideo): Promise<boolean> {
    const { runner, log } = this.#parts
    if (this.#unneeded.has(file)) return false
    const status = await runner.call('search.visual_prewarm_status', { media_path: file }).catch(() => null)
    const { ready, skip } = recordOf(status)
    if (status === null || ready === true) return false
    if (skip) {
      this.#unneeded.add(file)
      log.info('visual-sweep', '제작용 화면 색인 안 만듦', { file, reason: skip })
      return false
    }
    log.info('visual-sweep', '제작용 화면 색인 미리 만들기 시작', { file })
    this.#ownJobs += 1
    try {
      await this.#prepare(local_video_id, file)
      log.info('visual-sweep', '제작용 화면 색인 준비 완료', { file })
      return true
    } catch (error) {
      log.warn('visual-sweep', '제작용 화면 색인 실패 — 다음 기회에', { file, error: messageOf(error) })
      return false
    } finally {
      this.#ownJobs -= 1
    }
  }

  #prepare(local_video_id: string, media_path: string): Promise<unknown> {
    const cache_dir = this.#parts.visualCacheDir
    return this.#parts.runner.call('search.visual_prewarm', { local_video_id, media_path, cache_dir })
  }
}

import { useCallback, useEffect, useState } from 'react'
import { Generation } from '../../common/races.ts'
import type { ChannelProgress, ChannelSubscribed, ChannelSubscription } from '../../common/search/library-video.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { type Desktop, useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'

/** Channels whose videos clips can be traced back to, and how far the videos of each are. */

/** News of the analysis younger than this means that it is going on. */
const libraryFreshnessMs = 15_000
const reloadEveryMs = 5_000

export interface LibraryStatusCounts {
  readonly completed: number
  readonly indexing: number
  readonly queued: number
  readonly failed: number
  readonly total: number
}

function libraryStatusCounts(rows: readonly ChannelProgress[]): LibraryStatusCounts {
  const count = (status: string) => rows.find((row) => row.status === status)?.n ?? 0
  const counts = {
    completed: count('completed'),
    indexing: count('indexing'),
    queued: count('queued'),
    failed: count('failed'),
  }
  return { ...counts, total: counts.completed + counts.indexing + counts.queued + counts.failed }
}

/** "완료 3 · 진행 2 · 대기 5" */
export const countsText = ({ completed, indexing, queued, failed }: LibraryStatusCounts): string =>
  [`완료 ${completed}`, indexing > 0 && `진행 ${indexing}`, `대기 ${queued}`, failed > 0 && `실패 ${failed}`]
    .filter(Boolean)
    .join(' · ')

export interface ChannelSource extends ChannelSubscription {
  readonly counts: LibraryStatusCounts
}

export interface ChannelSources {
  readonly channels: readonly ChannelSource[] | null
  /** What the analysis says that goes on now; null while none does. */
  readonly analysing: string | null
  /** Null when nobody knows. */
  readonly isAutomatic: boolean | null
  readonly subscribed: ChannelSubscribed | null
  readonly isSubscribing: boolean
  readonly problem: string | null
  /** Tells whether it worked. */
  readonly subscribe: (address: string) => Promise<boolean>
  readonly leave: (channel: string) => Promise<void>
}

export function useChannelSources(leaveWith: 'searchHideChannel' | 'searchUnsubscribe'): ChannelSources {
  const desktop = useDesktop()
  const [loading] = useState(() => new ChannelLoading())
  const [channels, setChannels] = useState<ChannelSources['channels']>(null)
  const [isUnreadable, setIsUnreadable] = useState(false)
  const [isAutomatic, setIsAutomatic] = useState<boolean | null>(null)
  const [subscribed, setSubscribed] = useState<ChannelSubscribed | null>(null)
  const [isSubscribing, setIsSubscribing] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)
  const analysing = useAnalysisNews()

  const show = useCallback((read: readonly ChannelSource[] | 'unreadable') => {
    setIsUnreadable(read === 'unreadable')
    if (read !== 'unreadable') setChannels(read)
  }, [])

  useEffect(() => {
    void loading.load(desktop, show)
    desktop.searchAutoIndexEnabled().then(setIsAutomatic, () => setIsAutomatic(null))
    const ticks = pageTimers.every(reloadEveryMs, () => {
      // A slow answer is waited for; asking again would only make it void.
      if (!loading.isRunning) void loading.load(desktop, show)
    })
    return () => {
      ticks.cancel()
      loading.giveUp()
    }
  }, [desktop, loading, show])

  return {
    channels,
    analysing,
    isAutomatic,
    subscribed,
    isSubscribing,
    problem: problem ?? (isUnreadable ? '채널 목록을 읽지 못했어요 — 곧 다시 읽어요.' : null),
    subscribe: async (address) => {
      setProblem(null)
      setIsSubscribing(true)
      try {
        setSubscribed(await desktop.searchSubscribeChannel(address))
        void loading.load(desktop, show)
        return true
      } catch (failure) {
        setProblem(failureSentence(failure, 'company'))
        return false
      } finally {
        setIsSubscribing(false)
      }
    },
    leave: async (channel) => {
      setProblem(null)
      await desktop[leaveWith](channel).catch((failure: unknown) => setProblem(failureSentence(failure, 'company')))
      await loading.load(desktop, show)
    },
  }
}

class ChannelLoading {
  readonly #loads = new Generation()
  isRunning = false

  /** Shows the channels with their counts. What can't be read leaves the last ones standing. */
  async load(desktop: Desktop, show: (channels: readonly ChannelSource[] | 'unreadable') => void): Promise<void> {
    const run = this.#loads.begin()
    this.isRunning = true
    const channels = await readChannels(desktop).catch(() => 'unreadable' as const)
    if (this.#loads.isStale(run)) return
    this.isRunning = false
    show(channels)
  }

  giveUp(): void {
    this.#loads.begin()
    this.isRunning = false
  }
}

async function readChannels(desktop: Desktop): Promise<readonly ChannelSource[]> {
  const channels = await desktop.searchListSubscriptions()
  return Promise.all(
    channels.map(async (channel) => ({
      ...channel,
      counts: libraryStatusCounts(await desktop.searchChannelProgress(channel.channel_id)),
    })),
  )
}

function useAnalysisNews(): string | null {
  const desktop = useDesktop()
  const [detail, setDetail] = useState<string | null>(null)
  useEffect(() => {
    let stale = pageTimers.after(0, () => undefined)
    const unsubscribe = desktop.onProgress((news) => {
      if (news.stage !== 'channel_index') return
      setDetail(typeof news.detail === 'string' ? news.detail : '')
      stale.cancel()
      stale = pageTimers.after(libraryFreshnessMs, () => setDetail(null))
    })
    return () => {
      stale.cancel()
      unsubscribe()
    }
  }, [desktop])
  return detail
}

import { keepSameList } from '../../../../common/derived.ts'
import { endAll } from '../../../../common/end-all.ts'
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { isSurge } from '../../../../common/monitor/hub-item.ts'
import {
  type MatchesView,
  type MonitorConfig,
  type MonitorMatch,
  type MonitorUpdate,
  shownOfChannel,
} from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { requestVideoStats } from '../figures/video-stats.ts'
import type { Hub } from './hub.ts'
import type { HubRecord, KnownLists } from './hub-record.ts'
import { notifyNewVideos } from './new-video-alert.ts'
import { whenChanged } from './when-changed.ts'

/** References, collected videos and what the monitor watches: read when a desk opens, then told by the monitor. */

interface RefreshOptions {
  /** The user wants to hear what came of it. */
  readonly isAsked?: boolean
  /** What is shown stays usable meanwhile. */
  readonly inBackground?: boolean
}

export async function refreshHubData(hub: Hub, { isAsked = false, inBackground = false }: RefreshOptions = {}) {
  const { store, office, rows, refreshes } = hub
  const { bridge } = office
  const { account } = store.get()
  const run = refreshes.begin()
  patchStore(store, inBackground ? { isRefreshing: true } : { isFirstLoad: true })
  const [references, matches, config] = await Promise.allSettled([
    bridge.referenceListV2(),
    bridge.monitorGetMatches(account.owner),
    bridge.monitorGetConfig(account.owner),
  ])
  if (refreshes.isStale(run)) return
  const isSameAccount = store.get().account.owner === account.owner
  if (isSameAccount) {
    // What couldn't be read stays as it was.
    if (references.status === 'fulfilled') {
      rows.takeReferences(references.value)
      noteAsKnown(hub, { references: true })
    }
    if (matches.status === 'fulfilled') {
      rows.matches.takeList(matches.value)
      noteAsSeen(hub, matches.value.matches)
      patchStore(store, { newCount: matches.value.newCount })
      noteAsKnown(hub, { videos: true })
    }
    if (config.status === 'fulfilled') showConfig(hub, config.value)
    showItems(hub)
    requestAllStats(hub)
  }
  patchStore(store, { isFirstLoad: false, isRefreshing: false })
  if (isAsked && isSameAccount) tellOutcome([references, matches, config].map(({ status }) => status === 'fulfilled'))
}

function noteAsKnown({ store }: Hub, lists: Partial<KnownLists>): void {
  const { known } = store.get()
  if (Object.keys(lists).some((name) => !Reflect.get(known, name))) patchStore(store, { known: { ...known, ...lists } })
}

function tellOutcome(succeeded: readonly boolean[]): void {
  if (succeeded.every(Boolean)) {
    showToast({ kind: 'info', text: '새로고침했어요 · 조회수는 3시간마다만 새로 받아와 쿼터를 아껴요' })
  } else if (succeeded.some(Boolean)) {
    showToast({ kind: 'error', text: '일부 데이터를 새로고침하지 못했어요. 기존 값은 그대로 유지했어요.' })
  } else showToast({ kind: 'error', text: '새로고침하지 못했어요. 기존 값은 그대로 유지했어요.' })
}

export function requestAllStats(hub: Hub): void {
  void requestVideoStats(
    hub,
    hub.store.get().items.flatMap(({ videoId }) => videoId || []),
  )
}

/** Shows the rows as they read now. */
export function showItems({ store, rows, office }: Hub): void {
  const items = rows.items(office.now())
  if (items !== store.get().items) patchStore(store, { items })
}

/** Takes over what the monitor says of its channels. */
export function showConfig(hub: Hub, { channels, criteria, schedules }: MonitorConfig): void {
  const { store } = hub
  noteAsKnown(hub, { channels: true })
  const before = store.get()
  const known = new Map(before.channels.map((channel) => [channel.id, channel]))
  const next = channels.map((channel) => {
    const old = known.get(channel.id)
    return old && sameJson(shownOfChannel(old), shownOfChannel(channel)) ? old : channel
  })
  patchStore(store, {
    channels: keepSameList(next, before.channels),
    criteria: sameJson(criteria, before.criteria) ? before.criteria : criteria,
    schedules: sameJson(schedules, before.schedules) ? before.schedules : schedules,
  })
}

function noteAsSeen({ desk }: Hub, matches: readonly MonitorMatch[]): void {
  desk.seenVideos ??= new Set()
  for (const { videoId } of matches) desk.seenVideos.add(videoId)
}

/** Takes over the whole list of collected videos. */
export function applyMatches(hub: Hub, view: MatchesView): void {
  hub.rows.matches.takeList(view)
  if (!hub.desk.seenVideos) noteAsSeen(hub, view.matches)
  showVideos(hub, view.matches, view.newCount)
}

/** Takes over what has changed in the list. What can't be built on the list that is here has it read anew. */
function applyNews(hub: Hub, { matches, newCount }: MonitorUpdate): void {
  const { isFirstLoad, isRefreshing } = hub.store.get()
  if (hub.rows.matches.takeNews(matches)) showVideos(hub, matches.changed, newCount)
  else if (!isFirstLoad && !isRefreshing) void refreshHubData(hub, { inBackground: true })
}

function showVideos(hub: Hub, matches: readonly MonitorMatch[], newCount: number): void {
  const { store, office } = hub
  showItems(hub)
  patchStore(store, { newCount })
  // Those that are known are looked up anew from time to time, and thousands need not come with each piece of news.
  const { stats } = store.get()
  void requestVideoStats(
    hub,
    matches.flatMap(({ videoId }) => (stats.has(videoId) ? [] : videoId)),
  )
  const seen = hub.desk.seenVideos
  const isNews = (match: MonitorMatch) =>
    match.status === 'discovered' && !seen?.has(match.videoId) && isSurge(match, office.now())
  const news = seen ? matches.filter(isNews) : []
  if (seen) noteAsSeen(hub, matches)
  if (news.length > 0 && store.get().notifies) void notifyNewVideos(hub, news)
}

/** Follows the monitor for as long as a desk is open. */
export function followMonitor(hub: Hub): () => void {
  const { store, office } = hub
  const { bridge } = office
  hub.desk.seenVideos = null
  const applyUpdate = (update: MonitorUpdate) => {
    const { owner } = store.get().account
    if (!owner || update.owner !== owner) return
    // Nothing is gone because the server can't be reached. The next look at the folders says how it stands.
    if (!update.available) return void hub.folders.poll()
    const { sync, syncProblem } = store.get()
    if (sync === 'offline') void hub.folders.load()
    else if (syncProblem) void hub.folders.poll()
    showConfig(hub, update.config)
    applyNews(hub, update)
  }
  const ends = [
    bridge.onMonitorUpdate(applyUpdate),
    bridge.onMonitorCollectorStatus((collector) => {
      const { owner } = store.get().account
      if (owner && collector.owner === owner) patchStore(store, { collector })
    }),
    whenChanged(
      store,
      ({ account }) => [account.owner],
      () => {
        patchStore(store, { collector: null })
        void refreshHubData(hub, { inBackground: store.get().items.length > 0 })
      },
    ),
  ]
  return () => endAll(ends)
}

const markSeenDelayMs = 5_000

/** New videos count as seen once the user has had a look at the list. */
export function markNewVideosSeen(hub: Hub, isLooking: (record: HubRecord) => boolean): () => void {
  const { store, office } = hub
  const { bridge, timers } = office
  let waiting: { readonly owner: string; readonly timer: { cancel(): void } } | null = null
  const settle = () => {
    if (!waiting) return
    waiting.timer.cancel()
    ignoreFailure(bridge.monitorMarkSeen(waiting.owner))
    waiting = null
  }
  const markSeen = async (owner: string) => {
    waiting = null
    try {
      await bridge.monitorMarkSeen(owner)
    } catch {
      // They are still new then.
      const matches = await bridge.monitorGetMatches(owner).catch(() => null)
      const isOpen = store.get().account.owner === owner && isLooking(store.get())
      if (matches && isOpen) patchStore(store, { newCount: matches.newCount })
    }
  }
  const ends = [
    whenChanged(
      store,
      (record) => [isLooking(record) && record.newCount > 0, record.account.owner],
      (hasNews, owner) => {
        if (!hasNews) return
        waiting ??= { owner, timer: timers.after(markSeenDelayMs, () => void markSeen(owner)) }
        patchStore(store, { newCount: 0 })
      },
    ),
    whenChanged(
      store,
      ({ account }) => [account.owner],
      () => settle,
    ),
  ]
  return () => endAll(ends)
}

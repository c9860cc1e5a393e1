import { endAll } from '../../../common/end-all.ts'
import type { CollectorStatus } from '../../../common/monitor/collector-status.ts'
import { MatchCopy } from '../../../common/monitor/match-copy.ts'
import type { MatchesView, MatchStatus, MonitorConfig, MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import { SingleFlight } from '../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { keepText, textTaken, unfinishedText } from '../../kit/saving/unfinished-texts.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'

/** What one account's page shows of the channel monitor. */
export interface ClassicMonitorRecord {
  /** Null until it is known. */
  readonly config: MonitorConfig | null
  readonly matches: readonly MonitorMatch[]
  /** Taken for granted at first, so that the notice doesn't flash. */
  readonly hasYoutubeKey: boolean
  readonly collector: CollectorStatus | null
  readonly problem: string | null
  readonly channelInput: string
  readonly isAdding: boolean
}

const newClassicMonitor: ClassicMonitorRecord = {
  config: null,
  matches: [],
  hasYoutubeKey: true,
  collector: null,
  problem: null,
  channelInput: '',
  isAdding: false,
}

export interface ClassicMonitor {
  readonly bridge: Desktop
  readonly owner: string
  readonly store: Store<ClassicMonitorRecord>
  /** What the record's videos are drawn from. */
  readonly list: MatchCopy
}

const channelPlace = { desk: 'classic-monitor', field: 'channel' }

export function typeChannel({ store }: ClassicMonitor, channelInput: string): void {
  keepText(channelPlace, channelInput)
  patchStore(store, { channelInput })
}

export function newMonitorPage(bridge: Desktop, owner: string): ClassicMonitor {
  return {
    bridge,
    owner,
    store: createStore({ ...newClassicMonitor, channelInput: unfinishedText(channelPlace) }),
    list: new MatchCopy(),
  }
}

/** Loads the page and keeps it up to date; returns the function that ends it. */
export function followClassicMonitor(monitor: ClassicMonitor): () => void {
  const { bridge, owner, store, list } = monitor
  if (!owner) {
    patchStore(store, { problem: '유효한 계정으로 로그인해 주세요.' })
    return () => undefined
  }
  let isShown = true
  const loading = new SingleFlight<void>()
  const load = () =>
    loading.run(() =>
      attempt(monitor, async () => {
        const [config, matches, key] = await Promise.all([
          bridge.monitorGetConfig(owner),
          bridge.monitorGetMatches(owner),
          bridge.getYoutubeDataApiKey(),
        ])
        if (!isShown) return
        patchStore(store, { config, hasYoutubeKey: Boolean(key) })
        takeList(monitor, matches)
        await bridge.monitorMarkSeen(owner)
      }),
    )
  const ends = [
    bridge.onMonitorUpdate((update) => {
      // Without its server the monitor tells of empty lists, though nothing is gone.
      if (update.owner !== owner || !update.available) return
      patchStore(store, { config: update.config })
      if (list.takeNews(update.matches)) showList(monitor)
      // The list that it builds on is on its way, or couldn't be read before.
      else void load()
    }),
    bridge.onMonitorCollectorStatus((collector) => {
      if (collector.owner === owner) patchStore(store, { collector })
    }),
  ]
  void load()
  return () => {
    isShown = false
    endAll(ends)
  }
}

const showList = ({ store, list }: ClassicMonitor): void => patchStore(store, { matches: list.matches ?? [] })

function takeList(monitor: ClassicMonitor, view: MatchesView): void {
  monitor.list.takeList(view)
  showList(monitor)
}

/** A failure is shown, and everything else stays as it was. */
export async function attempt({ store }: ClassicMonitor, action: () => Promise<void>): Promise<void> {
  patchStore(store, { problem: null })
  try {
    await action()
  } catch (failure) {
    patchStore(store, { problem: failureSentence(failure, 'company') })
  }
}

/** Has the service change the channels or the times, and shows what came of it. */
export function changeConfig(monitor: ClassicMonitor, change: () => Promise<MonitorConfig>): Promise<void> {
  return attempt(monitor, async () => patchStore(monitor.store, { config: await change() }))
}

export function removeChannel(monitor: ClassicMonitor, channelId: string): Promise<void> {
  const { bridge, owner, store } = monitor
  return attempt(monitor, async () => {
    const config = await bridge.monitorRemoveChannel(channelId, owner)
    patchStore(store, { config })
    monitor.list.dropChannel(channelId)
    showList(monitor)
  })
}

export async function addChannel(monitor: ClassicMonitor): Promise<void> {
  const { bridge, owner, store } = monitor
  const { channelInput, isAdding, config } = store.get()
  const typed = channelInput.trim()
  if (!typed || isAdding) return
  const isFirst = config?.channels.length === 0
  patchStore(store, { isAdding: true })
  await attempt(monitor, async () => {
    const { status, channel } = await bridge.monitorAddChannel(typed, owner)
    if (status === 'already_exists') {
      patchStore(store, { problem: `이미 등록된 채널입니다: ${channel.title}` })
      return
    }
    const now = store.get().config
    // The monitor's own news may have brought the channel already.
    const others = now?.channels.filter(({ id }) => id !== channel.id) ?? []
    textTaken(channelPlace, channelInput)
    patchStore(store, {
      // Another one that was typed meanwhile stays.
      ...(store.get().channelInput === channelInput && { channelInput: '' }),
      ...(now && { config: { ...now, channels: [...others, channel] } }),
    })
    if (isFirst) showToast({ kind: 'info', text: '이제 새 영상을 알아서 담아둘게요. 버튼 안 눌러도 계속 확인해요.' })
  })
  patchStore(store, { isAdding: false })
}

/** Tells whether the videos were moved. */
export async function moveMatches(monitor: ClassicMonitor, ids: readonly string[], to: MatchStatus): Promise<boolean> {
  const { bridge, owner } = monitor
  return showMatches(monitor, () => bridge.monitorSetMatchStatus(ids, to, owner))
}

export function dismissMatch(monitor: ClassicMonitor, videoId: string): Promise<boolean> {
  const { bridge, owner } = monitor
  return showMatches(monitor, () => bridge.monitorDismissMatch(videoId, owner))
}

async function showMatches(monitor: ClassicMonitor, change: () => Promise<MatchesView>): Promise<boolean> {
  let isDone = false
  await attempt(monitor, async () => {
    takeList(monitor, await change())
    isDone = true
  })
  const { problem } = monitor.store.get()
  // The page says it at its top, far above most videos.
  if (!isDone && problem) showToast({ kind: 'error', text: problem })
  return isDone
}

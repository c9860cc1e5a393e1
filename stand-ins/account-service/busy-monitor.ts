/*
 * Fills one account's monitor with generated channels, videos, folders and rules and writes it to
 * the accounts file. Channels are made first, since each video is attached to one of them and the
 * folder placements list their ids. Records pass through the application's own row and state
 * functions, which gives them the shape that the service stores. Everything happens in memory
 * until the single save at the end, so an unknown account leaves the file untouched.
 */
import { seededRandom } from '../../common/hashing.ts'
import { recordOf } from '../../common/json-fields.ts'
import { normalizeHubState } from '../../common/monitor/hub-state.ts'
import type { MonitoredChannel, MonitorMatch } from '../../common/monitor/monitor-records.ts'
import { channelRow } from '../../main/monitor/server/channel-rows.ts'
import { matchRow } from '../../main/monitor/server/match-rows.ts'
import { Accounts } from './accounts.ts'
import { busyChannelId, busyVideoId } from './busy-ids.ts'

interface BusyMonitor {
  readonly email: string
  readonly channels: number
  /**
   * The total over all channels, dealt out in turn, not a number for each channel.
   */
  readonly videos: number
  readonly now: number
}

const folders = [
  { id: 'home', name: '바이럴', form: 'mixed', category: 'viral' },
  { id: 'market', name: '바이럴 · 시장', form: 'shorts', category: 'viral' },
  { id: 'street', name: '바이럴 · 거리 인터뷰', form: 'mixed', category: 'viral' },
] as const

const subjects = [
  '시장 할머니의 한마디',
  '버스에서 생긴 일',
  '문을 열었더니',
  '마지막 3초를 보세요',
  '새벽 편의점 풍경',
]

/** Writes the file of a stand-in whose account has watched many channels for weeks. */
export function saveBusyMonitor(file: string, { email, channels, videos, now }: BusyMonitor): void {
  // An existing readable file is loaded first, so the other accounts in it are kept, as are
  // monitor entries under different ids.
  const accounts = new Accounts(file)
  const monitor = accounts.find(email)?.monitor
  if (!monitor) throw new Error(`no account ${email}`)
  // The fixed seed makes repeated runs alike for the same input. The order of draws matters: one
  // for each channel, then two for each video, first its date and then its views.
  const random = seededRandom(7)
  const watched = Array.from({ length: channels }, (_, index) => channelOf(index, now, random()))
  monitor.initialized = true
  for (const channel of watched) monitor.channels[channel.id] = { ...channelRow(channel, now), collection_revision: 0 }
  for (let index = 0; index < videos; index += 1) {
    // With no channels the remainder is not a number, nothing is found and the video is skipped.
    const channel = watched[index % channels]
    if (!channel) continue
    const match = matchOf(index, channel, now, random)
    monitor.matches[match.videoId] = matchRow(match, now)
  }
  monitor.settings = { criteria: [], schedules: [], last_seen_at: null, updated_at: new Date(now).toISOString() }
  // Three folders against a remainder of 4: indexes 0, 1 and 2 go to home, market and street, and
  // 3 falls back to home, which thus receives about half of the channels.
  const placements = watched.map(({ id }, index) => [id, folders[index % 4]?.id ?? 'home'] as const)
  const rules = Object.fromEntries(folders.map(({ id }) => [id, [{ withinDays: 1, minViews: 0 }]]))
  const state = normalizeHubState({
    folders,
    channelFolder: Object.fromEntries(placements),
    folderCriteria: rules,
  })
  monitor.hub = { ...monitor.hub, revision: 1, state: recordOf(state), updated_at: new Date(now).toISOString() }
  accounts.save()
}

function channelOf(index: number, now: number, size: number): MonitoredChannel {
  const id = busyChannelId(index)
  // A `size` of 0.5 gives 251,000 subscribers and 46,000,000 views. Only every third channel has a
  // tag, alternating between the two; for the others the spread of `false` adds no field.
  return {
    id,
    title: `골목 채널 ${index + 1}`,
    thumbnailUrl: '',
    uploadsPlaylistId: id.replace('UC', 'UU'),
    handle: `@alley${index + 1}`,
    country: '한국어',
    subscriberCount: Math.round(1_000 + size * 500_000),
    viewCount: Math.round(1_000_000 + size * 90_000_000),
    videoCount: 120 + index,
    ...(index % 3 === 0 && { tags: [index % 2 === 0 ? '시장' : '야식'] }),
    addedAt: now - index * 60_000,
    collectionRevision: 0,
    lastVideoId: null,
    lastPublishedAt: null,
    nextCheckAt: 0,
    backoffUntil: null,
    backoffStepMs: null,
  }
}

function matchOf(index: number, channel: MonitoredChannel, now: number, random: () => number): MonitorMatch {
  const videoId = busyVideoId(index)
  // Squaring favours recent dates: a draw of 0.5 means 15 days ago, not 30, within a span of 60
  // days. The sixth power used for the views is steeper still, so 0.5 gives 187,500 and very few
  // videos come near 12 million.
  const publishedAt = now - Math.floor(random() ** 2 * 60 * 86_400_000)
  // Every fifth video is a long one of 900 seconds; the others last from 21 to 59.
  const isLong = index % 5 === 0
  return {
    videoId,
    url: `https://www.youtube.com/watch?v=${videoId}`,
    title: `${subjects[index % subjects.length]} ${index + 1}편`,
    channelId: channel.id,
    channelTitle: channel.title,
    thumbnailUrl: '',
    viewCount: Math.round(random() ** 6 * 12_000_000),
    publishedAt: new Date(publishedAt).toISOString(),
    durationSec: isLong ? 900 : 20 + (index % 40),
    form: isLong ? 'long' : 'shorts',
    matchedAt: publishedAt + 3_600_000,
    matchedRule: { form: isLong ? 'long' : 'shorts', withinDays: 30, minViews: 0 },
    status: 'discovered',
    todoAt: null,
    remadeAt: null,
  }
}

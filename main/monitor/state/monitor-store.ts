import { randomUUID } from 'node:crypto'
import { statSync } from 'node:fs'
import { join } from 'node:path'
import { keepSameList } from '../../../common/derived.ts'
import { messageOf } from '../../../common/error-message.ts'
import { criteriaWidened, effectiveCriteria } from '../../../common/monitor/collection-criteria.ts'
import { sameJson } from '../../../common/monitor/folder-filter-patch.ts'
import type { HubState } from '../../../common/monitor/hub-state.ts'
import { matchChanges } from '../../../common/monitor/match-copy.ts'
import {
  defaultCriteria,
  type MatchesView,
  type MonitorConfig,
  type MonitorCriterion,
  type MonitoredChannel,
  type MonitorMatch,
  type MonitorSchedule,
  type MonitorUpdate,
  shownOfChannel,
} from '../../../common/monitor/monitor-records.ts'
import { SerialQueue, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { readJsonFileSync, readOrRecovered } from '../../files/json-read.ts'
import { writeJsonSync } from '../../files/json-store.ts'
import {
  criteriaOrDefault,
  defaultSchedules,
  emptyMonitorState,
  fromTheStart,
  type MonitorState,
  monitorStateFrom,
  normaliseChannel,
  normaliseMatch,
  spreadDueTimes,
  stripStalePlatformData,
  trimmedOwner,
  withoutOldestFinds,
} from './monitor-state.ts'
import { NudgeBook } from './nudge-book.ts'
import { differsOnlyInSyncTime, stateBytes } from './state-bytes.ts'

export interface MonitorStoreParts {
  readonly userData: string
  readonly timers: Timers
  readonly log: Logger
  /** Told what the monitor's screens must know. */
  readonly announce: (update: MonitorUpdate) => void
}

/** What the account service holds of the monitor. */
export interface ServerMonitorState {
  readonly channels: readonly MonitoredChannel[]
  readonly matches: MonitorState['matches']
  readonly settings: {
    readonly criteria: readonly unknown[]
    readonly schedules: readonly MonitorSchedule[]
    readonly lastSeenAt: number | null
    readonly updatedAt: number
  } | null
}

type ListedMatches = Pick<MatchesView, 'matches' | 'revision'>

const maxBytes = 512 * 1024 * 1024

/**
 * The monitor's one state in this process. The account service's copy is the authority: its lists replace these, and the
 * file adds what only this computer knows, such as how far each channel has been read.
 */
export class MonitorStore {
  /** Changes that go to the server first, one after the other. */
  readonly mutations = new SerialQueue()
  readonly nudges = new NudgeBook()
  /** Schedules changed; the collector sets its clock. */
  onSchedules: () => void = () => undefined

  readonly #parts: MonitorStoreParts
  readonly #path: string
  readonly #writes = new SerialQueue()
  #state: MonitorState | null = null
  #newestWrite = 0
  #available = true
  #generation = 0
  #hub: HubState | null = null
  /** What the file holds, as far as this process knows. */
  #written: MonitorState | null = null
  /** The list of videos under its newest revision. */
  #listed: ListedMatches = { matches: [], revision: 0 }
  /** What the screens were last told. With thousands of videos that is worth not repeating. */
  #told: { readonly shown: string; readonly listed: ListedMatches } | null = null

  constructor(parts: MonitorStoreParts) {
    this.#parts = parts
    this.#path = join(parts.userData, 'monitor.json')
  }

  get state(): MonitorState {
    if (this.#state) return this.#state
    const stored = this.#load()
    const state = stripStalePlatformData(stored, this.#parts.timers.now())
    this.#state = state
    if (state !== stored) this.persist()
    return state
  }

  get owner(): string | null {
    return this.state.syncOwner ?? null
  }

  /** Rises whenever the state becomes another account's. */
  get generation(): number {
    return this.#generation
  }

  /** False while the account service can't be reached. */
  get available(): boolean {
    return this.#available
  }

  get hub(): HubState | null {
    return this.#hub
  }

  setAvailable(available: boolean): void {
    if (this.#available === available) return
    this.#available = available
    this.announce()
  }

  /** In memory only; the next kept change writes it too. */
  touch(change: Partial<MonitorState>): void {
    this.#state = { ...this.state, ...change }
  }

  change(change: Partial<MonitorState>): void {
    this.touch(change)
    this.persist()
  }

  /** Changes one channel in memory. Nothing happens to one that is gone. */
  touchChannel(id: string, change: Partial<MonitoredChannel>): void {
    this.touch({
      channels: this.state.channels.map((channel) => (channel.id === id ? { ...channel, ...change } : channel)),
    })
  }

  channel(id: string): MonitoredChannel | null {
    return this.state.channels.find((channel) => channel.id === id) ?? null
  }

  persist(): void {
    this.#newestWrite += 1
    const write = this.#newestWrite
    const { state } = this
    const isSuperseded = () => write !== this.#newestWrite
    void this.#writes.run(async () => {
      if (isSuperseded() || (this.#written && differsOnlyInSyncTime(state, this.#written))) return
      this.#written = null
      try {
        await ensureDir(this.#parts.userData)
        const options = { temporaryName: 'monitor.json.tmp', isSuperseded }
        if ((await atomicWrite(this.#path, stateBytes(state), options)) === 'written') this.#written = state
      } catch (error) {
        this.#parts.log.error('monitor', 'state persist failed', { message: messageOf(error) })
      }
    })
  }

  /** Settles once everything so far is on the disk. */
  written(): Promise<void> {
    return this.#writes.settled()
  }

  /** The last write before the process ends. */
  persistSync(): void {
    if (!this.#state) return
    this.#newestWrite += 1
    writeJsonSync(this.#path, this.#state, { maxBytes })
  }

  config(): MonitorConfig {
    if (!this.#available) return { channels: [], criteria: defaultCriteria, schedules: [], lastCheckAt: null }
    const { channels, criteria, schedules, lastCheckAt } = this.state
    return { channels, criteria, schedules, lastCheckAt }
  }

  matches(): MatchesView {
    const { matches, lastSeenAt } = this.state
    if (matches !== this.#listed.matches) this.#listed = { matches, revision: this.#listed.revision + 1 }
    if (!this.#available) return { matches: [], revision: this.#listed.revision, newCount: 0 }
    const isNew = ({ status, matchedAt }: MatchesView['matches'][number]) =>
      status === 'discovered' && matchedAt > (lastSeenAt ?? 0)
    return { ...this.#listed, newCount: matches.filter(isNew).length }
  }

  /** Tells the screens how things stand. Without the time of a check, only when they don't know it yet. */
  announce(checkedAt?: number): void {
    const { channels, criteria, schedules } = this.config()
    const { newCount } = this.matches()
    const shown = JSON.stringify([
      this.#available,
      this.owner,
      newCount,
      criteria,
      schedules,
      channels.map(shownOfChannel),
    ])
    // Nothing is gone because the service can't be reached: the screens keep the list that they have.
    const listed = this.#available ? this.#listed : (this.#told?.listed ?? this.#listed)
    const known = this.#told?.listed ?? listed
    const isKnown = shown === this.#told?.shown && listed === known
    if (isKnown && checkedAt === undefined) return
    this.#told = { shown, listed }
    const at = checkedAt ?? this.#parts.timers.now()
    this.#parts.announce({
      available: this.#available,
      owner: this.owner,
      config: { channels, criteria, schedules, lastCheckAt: at },
      matches: { since: known.revision, revision: listed.revision, ...matchChanges(known.matches, listed.matches) },
      newCount,
      checkedAt: at,
    })
  }

  /** Starts empty for another account, or for none. */
  reset(owner = ''): void {
    this.#generation += 1
    this.#hub = null
    this.#available = true
    this.nudges.clear()
    this.#state = { ...emptyMonitorState(randomUUID), syncOwner: trimmedOwner(owner) || undefined }
    // The next account's screens read the whole list first.
    this.#told = null
    this.persist()
    this.announce()
  }

  /** The state is this account's, also when it was nobody's before. */
  adopt(owner: string): void {
    const syncOwner = trimmedOwner(owner)
    if (this.owner === syncOwner) return
    this.#generation += 1
    this.#hub = null
    this.change({ syncOwner })
  }

  applyServerState(server: ServerMonitorState): void {
    const now = this.#parts.timers.now()
    const before = this.state
    const known = new Map(before.channels.map((channel) => [channel.id, channel]))
    const ids = new Set(server.channels.map(({ id }) => id))
    for (const id of known.keys()) if (!ids.has(id)) this.nudges.forget(id)
    const { settings } = server
    const criteria = criteriaOrDefault(settings?.criteria)
    const channels = spreadDueTimes(server.channels, now).map((channel) =>
      withLocalProgress(normaliseChannel({ ...channel }), known.get(channel.id)),
    )
    const isWider = !this.#hub && criteriaWidened(before.criteria, criteria)
    this.change({
      channels: isWider ? channels.map(fromTheStart) : channels,
      criteria,
      schedules: settings?.schedules ?? defaultSchedules(randomUUID),
      lastSeenAt: settings?.lastSeenAt ?? null,
      settingsUpdatedAt: settings?.updatedAt,
      // Capped like the finds that are added here, or the oldest would come and go with each of them.
      matches: keepSameMatches(
        withoutOldestFinds(server.matches.map((match) => normaliseMatch({ ...match }, now))),
        before.matches,
      ),
      serverSyncedAt: now,
    })
    this.#available = true
    this.onSchedules()
    this.announce()
  }

  /** Channels whose folder now takes more than before are read from the start. */
  setHub(hub: HubState | null, announce = true): void {
    const before = this.#hub
    if (before && hub) {
      const { criteria, channels } = this.state
      const isWider = ({ id }: MonitoredChannel) =>
        criteriaWidened(effectiveCriteria(id, criteria, before), effectiveCriteria(id, criteria, hub))
      const read = channels.map((channel) => (isWider(channel) ? fromTheStart(channel) : channel))
      if (read.some((channel, index) => channel !== channels[index])) this.change({ channels: read })
    }
    this.#hub = hub
    if (announce && this.#available) this.announce()
  }

  /** The server collects these channels under new revisions: they are due at once and read from the start. */
  applyRescanRevisions(revisions: Readonly<Record<string, number>>): void {
    const { channels } = this.state
    const rescanned = channels.map((channel) => {
      const collectionRevision = Object.hasOwn(revisions, channel.id) ? revisions[channel.id] : undefined
      if (collectionRevision === undefined || collectionRevision === channel.collectionRevision) return channel
      this.nudges.forget(channel.id)
      return {
        ...fromTheStart(channel),
        collectionRevision,
        nextCheckAt: 0,
        backoffUntil: null,
        backoffStepMs: null,
      }
    })
    if (rescanned.every((channel, index) => channel === channels[index])) return
    this.change({ channels: rescanned })
    if (this.#available) this.announce()
  }

  applyCriteria(
    next: readonly MonitorCriterion[],
    { at = this.#parts.timers.now(), rescan = true }: { readonly at?: number; readonly rescan?: boolean } = {},
  ): MonitorConfig {
    const criteria = next.length > 0 ? next : defaultCriteria
    const { channels, criteria: before } = this.state
    const isWider = rescan && criteriaWidened(before, criteria)
    this.change({ criteria, settingsUpdatedAt: at, ...(isWider && { channels: channels.map(fromTheStart) }) })
    this.announce(at)
    return this.config()
  }

  #load(): MonitorState {
    const now = this.#parts.timers.now()
    const stored = readOrRecovered(readJsonFileSync(this.#path, { maxBytes }))
    const facts = { now, newId: randomUUID, modifiedAt: modifiedAt(this.#path) }
    return Object.keys(stored).length === 0 ? emptyMonitorState(randomUUID) : monitorStateFrom(stored, facts)
  }
}

function modifiedAt(path: string): number | null {
  try {
    return statSync(path).mtimeMs
  } catch {
    return null
  }
}

/** Matches that say the same as before stay the same objects, and so does a list of nothing but those. */
function keepSameMatches(matches: MonitorState['matches'], before: MonitorState['matches']): MonitorState['matches'] {
  const known = new Map(before.map((match) => [match.videoId, match]))
  const kept = matches.map((match) => {
    const old = known.get(match.videoId)
    return old && isSameMatch(old, match) ? old : match
  })
  return keepSameList(kept, before)
}

/** Asked for thousands of videos each minute. */
function isSameMatch(one: MonitorMatch, other: MonitorMatch): boolean {
  const names = Object.keys(one)
  return names.length === Object.keys(other).length && names.every((name) => isSameField(name, one, other))
}

const isSameField = (name: string, one: MonitorMatch, other: MonitorMatch): boolean =>
  name === 'matchedRule'
    ? sameJson(one.matchedRule, other.matchedRule)
    : Reflect.get(one, name) === Reflect.get(other, name)

/** How far this computer has read the channel, as long as its criteria are the same. */
function withLocalProgress(channel: MonitoredChannel, known: MonitoredChannel | undefined): MonitoredChannel {
  if (!known) return channel
  const { nextCheckAt, backoffUntil, backoffStepMs, lastVideoId, lastPublishedAt } = known
  const own = { ...channel, nextCheckAt, backoffUntil, backoffStepMs }
  if (channel.collectionRevision !== known.collectionRevision) return fromTheStart(own)
  return { ...own, lastVideoId, lastPublishedAt }
}

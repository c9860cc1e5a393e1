/*
 * Registers, removes and labels the channels that the monitor watches. Changes run inside
 * `store.mutations.run` and reach the account service through `core` before the store. The channel
 * list is read afresh after the service has answered, since it may have been replaced during the
 * wait. The three edits share one path, which lays only the user's own fields over the channel as
 * it then is.
 */
import { trimmedText } from '../../common/json-fields.ts'
import type { ChannelAdded, MonitorConfig, MonitoredChannel } from '../../common/monitor/monitor-records.ts'
import type { Timers } from '../../common/races.ts'
import { cyclePeriod } from './collector/collect-times.ts'
import type { CoreService } from './server/core-service.ts'
import type { MonitorStore } from './state/monitor-store.ts'
import { MonitorUserError } from './video-platform/platform-errors.ts'
import type { VideoPlatform } from './video-platform/video-platform.ts'

export interface ActionParts {
  readonly store: MonitorStore
  readonly core: CoreService
  readonly timers: Timers
  readonly random: () => number
  readonly newId: () => string
  readonly platform: Pick<VideoPlatform, 'resolveChannel'>
  readonly readKey: () => string | null
}

/** So many channels are checked as soon as they are registered. */
const checkedAtOnce = 5

/** What the user does with channels. The account service comes first; when it refuses, nothing changes here. */
export function channelActions({ store, core, timers, random, platform, readKey }: ActionParts) {
  /** Nothing happens to a channel that is gone. */
  const edit = (id: string, change: (channel: MonitoredChannel, at: number) => Promise<MonitoredChannel>) =>
    store.mutations.run(async (): Promise<MonitorConfig> => {
      const known = store.channel(id)
      if (known) {
        const edited = await change(known, timers.now())
        // An edit that returns the very same object means that nothing changed, and nothing is
        // stored.
        if (edited !== known) {
          const { tags, country, memo, updatedAt } = edited
          // The collector may have gone on reading the channel meanwhile.
          const channels = store.state.channels.map((channel) =>
            channel.id === id ? withUserFields(channel, { tags, country, memo }, updatedAt) : channel,
          )
          store.change({ channels })
        }
      }
      return store.config()
    })

  return {
    addChannel: async (input: string): Promise<ChannelAdded> => {
      const key = readKey()
      if (!key) throw new MonitorUserError('YouTube Data API 키가 설정되지 않았습니다. (설정에서 등록하세요)')
      // Noted before the first wait, so that a change of account during the lookup or the service
      // call is noticed.
      const { generation, owner } = store
      const refuseChanged = (message: string) => {
        if (store.generation !== generation || store.owner !== owner) throw new MonitorUserError(message)
      }
      const profile = await platform.resolveChannel(input, key)
      refuseChanged('계정이 변경되어 채널 등록을 취소했습니다. 현재 계정에서 다시 시도해 주세요.')
      return store.mutations.run(async () => {
        const known = store.channel(profile.id)
        // Registering twice is no error: the stored channel comes back and the service isn't
        // asked.
        if (known) return { status: 'already_exists', channel: known }
        const now = timers.now()
        // Counts the new channel too. Up to the fifth, the next check is set to 0; from the sixth
        // on it falls at a random point within the cycle, so with 0.5 half a cycle from now.
        const count = store.state.channels.length + 1
        const channel: MonitoredChannel = {
          ...profile,
          addedAt: now,
          updatedAt: now,
          collectionRevision: 0,
          lastVideoId: null,
          lastPublishedAt: null,
          nextCheckAt: count <= checkedAtOnce ? 0 : now + Math.floor(random() * cyclePeriod(count)),
          backoffUntil: null,
          backoffStepMs: null,
        }
        await core.addChannel(channel)
        // The service has registered the channel by now; this only keeps it out of the store of
        // another account.
        refuseChanged('계정이 변경되어 채널 등록 결과를 현재 화면에 반영하지 않았습니다.')
        // The minute's refresh may have brought it already.
        const others = store.state.channels.filter(({ id }) => id !== channel.id)
        store.change({ channels: [...others, channel] })
        return { status: 'added', channel }
      })
    },

    removeChannel: (id: string) =>
      store.mutations.run(async () => {
        await core.removeChannel(id)
        store.nudges.forget(id)
        // Channels and matches go in one change, so no match is left pointing to a channel that is
        // gone.
        store.change({
          channels: store.state.channels.filter((channel) => channel.id !== id),
          matches: store.state.matches.filter(({ channelId }) => channelId !== id),
        })
        return store.config()
      }),

    setChannelTags: (id: string, given: readonly string[]) =>
      edit(id, async (channel, updatedAt) => {
        // Anything but a list counts as no tags. NFC gives Hangul typed as separate letters the
        // same form as whole syllables, so that the set below sees them as equal.
        const words = (Array.isArray(given) ? given : []).map((tag) => trimmedText(tag).normalize('NFC'))
        const tags = [...new Set(words)].filter(Boolean)
        await core.patchChannel(id, { tags })
        return { ...channel, tags, updatedAt }
      }),

    setChannelCountry: (id: string, given: string) =>
      edit(id, async (channel, updatedAt) => {
        const country = trimmedText(given)
        // A missing country equals an empty one. Returning the same channel spares the service
        // call and lets `edit` skip the store.
        if (country === (channel.country ?? '')) return channel
        // The service is told null to clear the field, while the store simply drops the empty
        // text.
        await core.patchChannel(id, { country: country || null })
        return { ...channel, country, updatedAt }
      }),

    setChannelMemo: (id: string, given: string) =>
      edit(id, async (channel, updatedAt) => {
        const memo = trimmedText(given)
        await core.patchChannel(id, { memo: memo || null })
        return { ...channel, memo, updatedAt }
      }),
  }
}

/**
 * The fields may be undefined but not left out, so a caller can't forget one and erase it
 * unnoticed.
 */
interface UserFields {
  readonly tags: readonly string[] | undefined
  readonly country: string | undefined
  readonly memo: string | undefined
}

/** Empty fields are left out. */
function withUserFields(
  { tags: _tags, country: _country, memo: _memo, updatedAt: _at, ...channel }: MonitoredChannel,
  { tags, country, memo }: UserFields,
  updatedAt: number | undefined,
): MonitoredChannel {
  // The old values were taken out above, so a cleared field disappears instead of keeping its
  // earlier value. Spreading 0, an empty text or false adds nothing.
  return {
    ...channel,
    ...(tags?.length && { tags }),
    ...(country && { country }),
    ...(memo && { memo }),
    ...(updatedAt !== undefined && { updatedAt }),
  }
}

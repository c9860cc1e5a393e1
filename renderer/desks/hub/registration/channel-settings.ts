import type { MonitorConfig, MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { SerialQueue } from '../../../../common/races.ts'
import { patchStore } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account/account-resets.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { type TextPlace, textTaken } from '../../../kit/saving/unfinished-texts.ts'
import { noteSaved, noteUnsaved } from '../../../kit/saving/unsaved-work.tsx'
import { isRefusedForGood } from '../../../kit/texts/error-text.ts'
import { failureSentence, toldReason } from '../../../kit/texts/task-errors.ts'
import type { Hub } from '../state/hub.ts'
import { showConfig } from '../state/hub-videos.ts'
import { keepUnsent, unsentTaken } from '../state/unsent-texts.ts'

/**
 * What the user writes beside a channel. An empty text takes it away. What doesn't reach the account service is named
 * until it has, whatever the user looks at. What the service will never take is told once and stays in its field.
 */

/** Changes the labels as they are when its turn comes: others may have been put on or taken off since the press. */
function changeChannelTags(
  hub: Hub,
  channelId: string,
  change: (tags: readonly string[]) => readonly string[],
  onSaved: () => void = () => undefined,
): Promise<void> {
  return save(hub, channelId, {
    name: '라벨',
    key: `channel-labels ${channelId} ${crypto.randomUUID()}`,
    send: async ({ tags = [] }, owner) => {
      const config = await hub.office.bridge.monitorSetChannelTags(channelId, change(tags), owner)
      onSaved()
      return config
    },
  })
}

/** Where a new label is kept until the account service has it. */
export const labelPlace = (channelId: string): TextPlace => ({ desk: 'kivra', field: `label ${channelId}` })

export function putOnLabel(hub: Hub, channelId: string, typed: string): Promise<void> {
  const label = typed.trim()
  return changeChannelTags(
    hub,
    channelId,
    (tags) => [...tags.filter((tag) => tag !== label), label],
    () => textTaken(labelPlace(channelId), typed),
  )
}

export const takeOffLabel = (hub: Hub, channelId: string, label: string): Promise<void> =>
  changeChannelTags(hub, channelId, (tags) => tags.filter((tag) => tag !== label))

/** Where a memo is kept until the account service has it. */
export const memoPlace = (channelId: string): TextPlace => ({ desk: 'kivra', field: `memo ${channelId}` })

const memoKey = (channelId: string): string => `channel-memo ${channelId}`

export function saveChannelMemo(hub: Hub, channelId: string, typed: string): Promise<void> {
  let replaced: string | null = null
  return save(hub, channelId, {
    name: '메모',
    key: memoKey(channelId),
    send: async ({ memo = '' }, owner) => {
      // It was refused, and another computer has written something newer since.
      if (replaced !== null && replaced !== memo) {
        unsentTaken(memoPlace(channelId), typed, memo)
        return null
      }
      replaced = memo
      const config = await hub.office.bridge.monitorSetChannelMemo(channelId, typed.trim(), owner)
      unsentTaken(memoPlace(channelId), typed, typed.trim())
      return config
    },
  })
}

/** The memo stays as the account service has it; one that was refused isn't sent again. */
export function dropChannelMemo(hub: Hub, channelId: string): void {
  keepUnsent(memoPlace(channelId), '', '')
  hub.channelChanges.newest.delete(memoKey(channelId))
  noteSaved(memoKey(channelId))
}

export const saveChannelCountry = (hub: Hub, channelId: string, country: string): Promise<void> =>
  save(hub, channelId, {
    name: '언어',
    key: `channel-language ${channelId}`,
    send: (_channel, owner) => hub.office.bridge.monitorSetChannelCountry(channelId, country, owner),
  })

/** Where sending the same again would help nobody. */
export const refusedForGoodText = (what: string, refusal: unknown): string =>
  `${what}: ${toldReason(refusal, '서버가 받아 주지 않아 저장하지 못했어요 — 내용을 고쳐서 다시 저장해 주세요.')}`

interface ChannelChange {
  /** As the user calls it. */
  readonly name: string
  /** A newer change of the same key takes the place of one that still waits. */
  readonly key: string
  /** Null when there is nothing to change any more. */
  readonly send: (channel: MonitoredChannel, owner: string) => Promise<MonitorConfig | null>
}

/** Changes that are on their way to the account service, one after the other. */
export interface ChannelChanges {
  readonly queue: SerialQueue
  readonly newest: Map<string, ChannelChange>
}

export const noChannelChanges = (): ChannelChanges => ({ queue: new SerialQueue(), newest: new Map() })

function save(hub: Hub, channelId: string, change: ChannelChange): Promise<void> {
  const { registration, channelChanges } = hub
  const { queue, newest } = channelChanges
  const { name, key, send } = change
  const whose = accountScope()
  newest.set(key, change)
  const attempt = () =>
    queue.run(async () => {
      const { channels, account } = hub.store.get()
      const channel = channels.find(({ id }) => id === channelId)
      if (newest.get(key) !== change) return
      if (!channel) return finish()
      patchStore(registration, { settingsProblem: null })
      try {
        const config = await send(channel, account.owner)
        if (config) showConfig(hub, config)
        finish()
      } catch (error) {
        // The next account must neither hear of it nor send it. What was typed waits for its own.
        if (accountScope() !== whose) return
        const what = `「${channel.title}」 채널 ${name}`
        const isFinal = isRefusedForGood(error)
        const settingsProblem = isFinal ? refusedForGoodText(what, error) : failureSentence(error, 'company')
        patchStore(registration, { settingsProblem })
        if (isFinal) {
          finish()
          showToast({ kind: 'error', text: settingsProblem })
        } else if (newest.get(key) === change) {
          noteUnsaved(key, { what, advice: '인터넷 연결을 확인해 주세요.', retry: () => void attempt() })
        }
      }
    })
  const finish = () => {
    if (newest.get(key) !== change) return
    newest.delete(key)
    noteSaved(key)
  }
  return attempt()
}

import type { Reader } from '../../common/json-shape.ts'
import {
  type ChannelVideo,
  type ReferenceDraft,
  type ReferenceOverlay,
  readFollowedChannel,
  readFollowedChannels,
  readReferenceItems,
  readReferenceMemos,
  readReferencesSaved,
  readTaxonomy,
} from '../../common/references/reference-records.ts'
import type { Account, Runner, RunnerParams } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { RunnerMethod } from '../runner/runner-methods.ts'
import type { ReadSavedKey } from '../speech/speech-key.ts'

export interface ReferenceArchiveParts {
  readonly runner: Pick<Runner, 'call'>
  readonly account: Pick<Account, 'deviceCredential' | 'requireCurrentAppVersion' | 'hasPermission'>
  readonly readSavedKey: ReadSavedKey
  /** The channel's newest uploads, asked of the video platform with the user's key. */
  readonly fetchChannelVideos: (channel: string) => Promise<readonly ChannelVideo[]>
}

type ArchiveMethod = RunnerMethod extends infer Method
  ? Method extends `reference.${infer Name}`
    ? Name
    : never
  : never

const asItIs: Reader<unknown> = (reply) => reply
const nothing: Reader<undefined> = () => undefined

/**
 * The archive of saved videos: one part shared by all accounts, and each account's own items, views and memos over it.
 * It lives behind the runner; here is who may ask for what.
 */
export function referenceArchiveOperations(parts: ReferenceArchiveParts) {
  const { runner, account, readSavedKey, fetchChannelVideos } = parts
  const ask = async <Reply>(method: ArchiveMethod, read: Reader<Reply>, params: RunnerParams = {}): Promise<Reply> => {
    const device_token = await account.deviceCredential()
    return read(await runner.call(`reference.${method}`, { device_token, ...params }))
  }
  /** A change, which only a current application may make. */
  const change = async <Reply>(method: ArchiveMethod, read: Reader<Reply>, params: RunnerParams): Promise<Reply> => {
    account.requireCurrentAppVersion()
    return ask(method, read, params)
  }

  return {
    referenceList: (_call: Call) => ask('list', asItIs),
    referenceGetMemos: (_call: Call, id: string) => ask('get_memos', asItIs, { id }),
    referenceSave: (_call: Call, item: object) => change('save', asItIs, { item }),
    referenceBulkImport: (_call: Call, items: readonly object[]) => change('bulk_import', asItIs, { items }),
    /** Takes a shared item away from everybody. */
    referenceDelete: async (_call: Call, id: string) => {
      if (!account.hasPermission('app.corpus')) {
        throw new Error('admin_required: reference.delete에는 관리자 권한이 필요합니다')
      }
      return ask('delete', nothing, { id })
    },
    referenceToggleFavorite: (_call: Call, id: string) => change('toggle_favorite', asItIs, { id }),
    referenceAppendMemo: (_call: Call, id: string, text: string) => change('append_memo', nothing, { id, text }),

    referenceTaxonomyList: (_call: Call) => ask('taxonomy_list', readTaxonomy),
    referenceTaxonomyUpsert: (_call: Call, kind: string, value: string) =>
      change('taxonomy_upsert', nothing, { kind, value }),
    referenceTaxonomyHide: (_call: Call, kind: string, value: string) =>
      change('taxonomy_hide', nothing, { kind, value }),

    referenceListV2: (_call: Call) => ask('list_v2', readReferenceItems),
    referenceOverlayUpsert: (_call: Call, reference_id: string, patch: ReferenceOverlay) =>
      change('overlay_upsert', nothing, { reference_id, patch }),
    referenceFavoriteSet: (_call: Call, id: string, favorite: boolean) =>
      change('favorite_set', nothing, { id, favorite }),
    referenceUserItemSave: (_call: Call, item: ReferenceDraft) => change('user_item_save', asItIs, { item }),
    referenceUserItemBulk: (_call: Call, items: readonly ReferenceDraft[]) =>
      change('user_item_bulk', readReferencesSaved, { items }),
    referenceItemRemove: (_call: Call, id: string) => change('item_remove', nothing, { id }),
    referenceUserMemoList: (_call: Call, reference_id: string) =>
      ask('user_memo_list', readReferenceMemos, { reference_id }),
    referenceUserMemoAppend: (_call: Call, reference_id: string, text: string) =>
      change('user_memo_append', nothing, { reference_id, text }),

    referenceSubscribeChannel: (_call: Call, url: string) => change('subscribe_channel', readFollowedChannel, { url }),
    referenceListChannelSubs: (_call: Call) => ask('list_channel_subs', readFollowedChannels),
    referenceUnsubscribeChannel: (_call: Call, channel_id: string) =>
      change('unsubscribe_channel', nothing, { channel_id }),
    referenceChannelFetchAvatar: (_call: Call, channel_id: string, channel_url: string) =>
      ask('channel_fetch_avatar', asItIs, { channel_id, channel_url }),
    referenceChannelVideos: async (_call: Call, channel: string) => {
      if (!readSavedKey('youtube')) throw new Error('YouTube Data API 키가 설정되지 않았습니다.')
      return fetchChannelVideos(channel)
    },
  }
}

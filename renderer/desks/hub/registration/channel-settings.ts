import type { MonitorConfig } from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/task-errors.ts'
import type { Hub } from '../state/hub.ts'
import { showConfig } from '../state/hub-videos.ts'
import { registrationOf } from './registration-state.ts'

/** What the user writes beside a channel. An empty text takes it away. */

export const saveChannelTags = (hub: Hub, channelId: string, tags: readonly string[]): Promise<void> =>
  save(hub, (owner) => hub.office.bridge.monitorSetChannelTags(channelId, tags, owner))

export const saveChannelMemo = (hub: Hub, channelId: string, memo: string): Promise<void> =>
  save(hub, (owner) => hub.office.bridge.monitorSetChannelMemo(channelId, memo, owner))

export const saveChannelCountry = (hub: Hub, channelId: string, country: string): Promise<void> =>
  save(hub, (owner) => hub.office.bridge.monitorSetChannelCountry(channelId, country, owner))

async function save(hub: Hub, send: (owner: string) => Promise<MonitorConfig>): Promise<void> {
  const registration = registrationOf(hub)
  patchStore(registration, { settingsProblem: null })
  try {
    showConfig(hub, await send(hub.store.get().account.owner))
  } catch (error) {
    patchStore(registration, { settingsProblem: failureSentence(error, 'company') })
  }
}

import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { forgetUploads } from '../figures/channel-uploads.ts'
import { leaveFolder } from '../folders/folder-actions.ts'
import type { Hub } from '../state/hub.ts'
import { applyMatches, showConfig, showItems } from '../state/hub-videos.ts'

interface RemovalQuestion {
  readonly title: string
  readonly body: string
}

/** Asks first. Tells whether the user wanted it. */
export async function askToUnregister(hub: Hub, channelId: string, { title, body }: RemovalQuestion): Promise<boolean> {
  const isWanted = await hub.office.confirm({
    title: `'${title}' 채널을 삭제할까요?`,
    description: body,
    confirmLabel: '삭제',
  })
  if (isWanted) void unregisterChannel(hub, channelId)
  return isWanted
}

/** Takes a channel off the watch. What can't be cleared up behind it is told, but doesn't bring it back. */
export async function unregisterChannel(hub: Hub, channelId: string): Promise<void> {
  const { store, office, rows } = hub
  const { owner } = store.get().account
  const registration = hub.registration
  patchStore(registration, { problem: null })
  try {
    const config = await office.bridge.monitorRemoveChannel(channelId, owner)
    forgetUploads(hub, channelId)
    rows.matches.dropChannel(channelId)
    showConfig(hub, config)
    showItems(hub)
  } catch (error) {
    const problem = failureSentence(error, 'company')
    patchStore(registration, { problem })
    // Most buttons for this stand where the line of the registration is out of sight.
    return showToast({ kind: 'error', text: problem })
  }
  const notes: string[] = []
  await leaveFolder(hub, channelId).catch(() => notes.push('폴더 소속 정리를 서버에 저장하지 못했습니다'))
  try {
    applyMatches(hub, await office.bridge.monitorGetMatches(owner))
  } catch {
    notes.push('영상 목록을 새로고침하지 못해 기존 다른 채널 영상은 그대로 유지했습니다')
  }
  if (notes.length === 0) return
  const problem = `채널 삭제는 완료됐지만 ${notes.join(' · ')}.`
  patchStore(registration, { problem })
  showToast({ kind: 'error', text: problem })
}

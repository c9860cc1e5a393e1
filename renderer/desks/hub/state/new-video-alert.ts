/*
 * Raises one desktop notification for a batch of new videos, asking for permission first if the
 * user hasn't decided yet. A click brings the window forward and opens the first video of the
 * batch through the hub's store.
 */
import type { MonitorMatch } from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from './hub.ts'

/** Tells the user of new videos though they work in another program. Nothing happens where that isn't allowed. */
export async function notifyNewVideos({ store }: Hub, videos: readonly MonitorMatch[]): Promise<void> {
  const [first, ...others] = videos
  if (!first || !('Notification' in window)) return
  const { permission } = Notification
  // Only an undecided user is asked; an earlier refusal ends at the next line without a question.
  const answer = permission === 'default' ? await Notification.requestPermission() : permission
  if (answer !== 'granted') return
  const isSingle = others.length === 0
  // With three videos the title says 3, while the body names the first and counts the other 2.
  const alert = new Notification(isSingle ? '새 영상이 올라왔어요' : `새 영상 ${videos.length}개 올라왔어요`, {
    body: isSingle
      ? `${first.channelTitle}\n${first.title}`
      : `${first.channelTitle} · ${first.title}\n외 ${others.length}개`,
    ...(first.thumbnailUrl && { icon: first.thumbnailUrl }),
    silent: false,
  })
  alert.onclick = () => {
    window.focus()
    patchStore(store, { openItemId: first.videoId })
  }
}

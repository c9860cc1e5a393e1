import { Button } from '../../../kit/button.tsx'
import { type Hub, useHub, useHubRecord } from '../state/hub.ts'
import { refreshHubData } from '../state/hub-videos.ts'
import styles from './notices.module.css'

/** Without a connection there is nothing to be read, so that is made first. */
async function readAgain(hub: Hub): Promise<void> {
  await hub.folders.load({ isAsked: true })
  await refreshHubData(hub, { isAsked: true })
}

/** In place of a list that couldn't be read yet: nobody knows whether it is empty. */
export function UnreadNotice() {
  const hub = useHub()
  const isLoading = useHubRecord(({ isFirstLoad, isRefreshing }) => isFirstLoad || isRefreshing)
  const isSignedOut = useHubRecord(({ account }) => account.status === 'none' || account.status === 'invalid')
  if (isSignedOut) return <p className={styles.loading}>로그인하면 담아두신 채널과 영상이 보여요.</p>
  if (isLoading) return <p className={styles.loading}>불러오는 중…</p>
  return (
    <section className={styles.notice}>
      <span className={styles.sign}>📡</span>
      <h2>목록을 불러오지 못했어요</h2>
      <p>담아두신 건 그대로 있어요. 인터넷 연결을 확인한 뒤 다시 불러와 주세요.</p>
      <div className={styles.buttons}>
        <Button look="panel" onClick={() => void readAgain(hub)}>
          다시 불러오기
        </Button>
      </div>
    </section>
  )
}

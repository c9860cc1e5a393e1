/*
 * Turns the hub's folder sync state into what the user reads about it. FolderStatusLine reads sync
 * and syncProblem from the record, words them through statusText and offers a reconnect that calls
 * folders.load. FoldersLoading takes no data and stands in for the desk's content while the
 * folders load.
 */
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import styles from './folder-status.module.css'

function statusText({ sync, syncProblem }: Pick<HubRecord, 'sync' | 'syncProblem'>): string {
  const problem = syncProblem ? ` (${syncProblem})` : ''
  switch (sync) {
    case 'loading':
      return '폴더 서버에 연결하는 중이에요. 연결될 때까지 폴더 편집은 잠시 기다려 주세요.'
    case 'awaiting-legacy':
      return '예전 폴더 데이터를 현재 계정으로 가져올지 확인이 필요해요.'
    case 'ready':
      return `최근 폴더 동기화가 실패했습니다. 서버에 확인된 마지막 상태를 표시합니다.${problem}`
    case 'offline':
      return `폴더 서버에 연결되지 않아 읽기 전용으로 표시합니다.${problem}`
  }
}

/** How the folders stand with the server, whenever something is to be said about it. */
export function FolderStatusLine() {
  const { folders } = useHub()
  const sync = useHubRecord((record) => record.sync)
  const syncProblem = useHubRecord((record) => record.syncProblem)
  // 'loading' and 'ready' stay silent unless there is a problem, so the failure text that
  // statusText gives for 'ready' can't show after a good sync.
  if (sync !== 'offline' && sync !== 'awaiting-legacy' && !syncProblem) return null
  // 'awaiting-legacy' gets no button, as it waits for an answer and not for a connection.
  const canReconnect = sync === 'offline' || (sync === 'ready' && syncProblem)
  return (
    <div className={classNames(styles.line, sync === 'offline' && styles.warning)} role="status">
      <span>{statusText({ sync, syncProblem })}</span>
      {canReconnect && (
        <Button look="tiny" onClick={() => void folders.load({ isAsked: true })}>
          다시 연결
        </Button>
      )}
    </div>
  )
}

export function FoldersLoading() {
  return (
    <section className={styles.loading} aria-busy="true">
      <b>폴더 서버에 연결하는 중이에요… 잠시만요!</b>
      <span>연결되면 채널·폴더가 한 번에 나타나요</span>
    </section>
  )
}

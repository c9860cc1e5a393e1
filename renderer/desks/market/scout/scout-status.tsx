/*
 * Writes the status line above the scouts' list: how many videos show, when the server last
 * collected, and what went wrong. The times come from the feed itself, not from when this window
 * loaded it.
 */
import type { ScoutFeed } from '../../../../common/monitor/market-feeds.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { formatFetchTime } from '../list-time.ts'
import list from '../market-list.module.css'
import { shortened } from '../shortened.ts'

interface ScoutStatusProps {
  readonly result: ScoutFeed | null
  readonly loading: boolean
  readonly error: string
  /** How many videos the filters leave. */
  readonly shown: number
}

const hourMs = 3_600_000
const scoutStaleMs = 30 * hourMs

/** How many videos there are, and how fresh they are. */
export function ScoutStatus({ result, loading, error, shown }: ScoutStatusProps) {
  const now = pageTimers.now()
  const total = result?.videos.length ?? 0
  const collectedAt = result?.lastCollectedAt ?? null
  // Without a known collection the age is 0, so no lateness is claimed.
  const age = collectedAt === null ? 0 : now - collectedAt
  // A failed load goes before the server's own last error. Either shows here only beside a feed;
  // without one the screen gives the error its own message.
  const problem = error || (result?.lastError && failureSentence(result.lastError, 'company'))
  // The total appears only when the filters hide something. An age of 31.5 hours passes the limit
  // and reads as 31.
  return (
    <div className={list.line}>
      <h2>키워드로 모은 롱폼</h2>
      <span>{result ? `${shown}개` : loading ? '받아오는 중…' : '—'}</span>
      {result && shown !== total && <span>{`/ 전체 ${total}개`}</span>}
      <span className={list.muted}>· 회사 서버가 모아 둠 · 유닛 안 씀</span>
      {collectedAt !== null && (
        <span className={list.muted}>{`· 마지막 수집 ${formatFetchTime(collectedAt, now)}`}</span>
      )}
      {age > scoutStaleMs && (
        <span className={list.late} title="서버가 이 시간 동안 새로 모은 게 없어요. 수집이 밀리고 있을 수 있어요.">
          {`· ⚠ ${Math.floor(age / hourMs)}시간째 새 수집 없음`}
        </span>
      )}
      {result && problem && (
        <span className={list.problem} title={problem}>
          {`· ⚠ ${shortened(problem)}`}
        </span>
      )}
    </div>
  )
}

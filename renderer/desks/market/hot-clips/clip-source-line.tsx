import { pageTimers } from '../../../kit/page-timers.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { formatFetchTime } from '../list-time.ts'
import list from '../market-list.module.css'
import { shortened } from '../shortened.ts'
import type { TrendingList } from '../trending/trending-lists.ts'
import { isPoolSource, poolFolderOf, trendingSourceLabel } from '../trending/trending-sources.ts'

interface ClipSourceLineProps {
  readonly source: string
  readonly surge: boolean
  readonly list: TrendingList | null
  readonly loading: boolean
  /** How many videos the list below holds. */
  readonly count: number
}

const hourMs = 3_600_000
const staleObservationMs = 6 * hourMs

/** Where the videos come from and how old what is said of them is. */
export function ClipSourceLine({ source, surge, list: shown, loading, count }: ClipSourceLineProps) {
  const now = pageTimers.now()
  const pool = isPoolSource(source) ? shown?.pool : null
  const age = shown ? now - shown.fetchedAt : 0
  const problem = pool?.info.lastError && failureSentence(pool.info.lastError, 'company')
  return (
    <div className={list.line}>
      <h2>{titleOf(source, surge, shown)}</h2>
      <span>{loading ? '받아오는 중…' : shown ? `${count}개` : '—'}</span>
      {pool && (
        <>
          <span>{surge ? `· 채널 ${pool.info.channels}곳에서` : `· 채널 ${pool.info.channels}개`}</span>
          <span className={list.muted}>
            {surge ? '· 회사 서버가 대신 받아옴 · 유닛 안 씀' : '· 서버가 10분마다 수집 · 유닛 안 씀'}
          </span>
        </>
      )}
      {problem && (
        <span className={list.problem} title={problem}>
          {`· ⚠ 새로 못 받아오는 중: ${shortened(problem)}`}
        </span>
      )}
      {shown && <span className={list.muted}>{`· ${formatFetchTime(shown.fetchedAt, now)} 기준`}</span>}
      {age > staleObservationMs && (
        <span
          className={list.late}
          title="이 목록의 지표를 잰 시각이에요. 오래됐다면 원본 쪽 수집이 밀리고 있다는 뜻이에요."
        >
          {`· ⚠ ${Math.floor(age / hourMs)}시간 전 관측`}
        </span>
      )}
    </div>
  )
}

function titleOf(source: string, surge: boolean, list: TrendingList | null): string {
  const folder = poolFolderOf(source)
  if (folder) return `우리 채널 · ${list?.pool?.folders.find(({ id }) => id === folder)?.title ?? '폴더'}`
  return surge ? '지금 터진 영상' : trendingSourceLabel(source)
}

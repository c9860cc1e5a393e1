import { useMemo } from 'react'
import { parseSourceInfo } from '../../../common/archive/source-info.ts'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { Spinner } from '../../kit/progress.tsx'
import { useLinkChecks } from '../../library/link-checks.ts'
import { RawAnswer, SourceFacts } from '../../library/source-facts.tsx'
import type { MemberProductionState } from '../../office/state/member-state.ts'
import { findLibraryTitleMatch } from './library-match.ts'
import styles from './source-trace-result.module.css'

interface SourceTraceResultProps {
  readonly work: Pick<MemberProductionState, 'findError' | 'findPhase' | 'findResult' | 'findUrl'>
  /** Null until the library has been read. */
  readonly films: readonly ListedLibraryVideo[] | null
}

const noLinks: readonly string[] = []

/** Which work a clip is from, where it can be watched, and whether the library has it. */
export function SourceTraceResult({ work, films }: SourceTraceResultProps) {
  const { findPhase, findResult, findError, findUrl } = work
  const answer = findPhase === 'done' ? findResult : null
  const info = useMemo(() => (answer ? parseSourceInfo(answer) : null), [answer])
  const checks = useLinkChecks(info?.links ?? noLinks)
  return (
    <section className={styles.result} aria-label="출처 찾기 결과">
      <header className={styles.head}>
        <span aria-hidden="true">🔍</span>
        <h4 className={styles.title}>출처 찾기 결과</h4>
        {findPhase === 'finding' && <Spinner small />}
        <span className={styles.traced} title={findUrl ?? ''}>
          {findUrl}
        </span>
      </header>
      <div className={styles.said} role="status">
        {findPhase === 'finding' && (
          <p className={styles.note}>찾는 중이에요 — 보통 30초쯤, 웹 검색까지 가면 1~2분 걸릴 수 있어요.</p>
        )}
        {findPhase === 'error' && <p className={styles.problem}>{`찾기 실패: ${findError ?? ''}`}</p>}
        {answer && !info && <p className={styles.raw}>{answer}</p>}
      </div>
      {answer && info && (
        <>
          <SourceFacts info={info} checks={checks} />
          {films && <LibraryMatch program={info.program} films={films} />}
          <RawAnswer key={answer} answer={answer} />
        </>
      )}
    </section>
  )
}

interface LibraryMatchProps {
  readonly program: string | null
  readonly films: readonly ListedLibraryVideo[]
}

function LibraryMatch({ program, films }: LibraryMatchProps) {
  const match = useMemo(() => findLibraryTitleMatch(program, films), [program, films])
  return match.found ? (
    <p className={styles.kept}>
      🗄️ <b>맡긴 원본에 있어요</b>
      {` — ${match.title} ${match.count}편 보관 중. PD들이 바로 쓸 수 있어요.`}
    </p>
  ) : (
    <p className={styles.wanted}>
      <b>아직 안 맡기셨어요</b> — 위 시청 경로에서 구해서 <b>오른쪽 「확보한 원본 분석·저장」</b>에 맡겨 주시면 제가
      외워둘게요.
    </p>
  )
}

/*
 * Ranks the keywords of the current videos and lets the user narrow the analysis to one of them.
 * The card holds only the sort order; the search text belongs to the parent, so a click calls
 * onSearch and the list changes when new props arrive. The list is filtered, sorted and cut afresh
 * on each render, and bar widths are measured against the largest value still shown.
 */
import { useState } from 'react'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Segments } from '../frame/segments.tsx'
import styles from './keyword-card.module.css'
import type { AnalysisKeyword } from './video-analysis.ts'

/**
 * The values double as field names of a keyword, since both the sorting and the bars read
 * keyword[order]; a new order needs a numeric field of that name.
 */
const orders = [
  { value: 'views', label: '조회수순' },
  { value: 'n', label: '개수순' },
] as const

const mostShown = 12

interface KeywordCardProps {
  readonly keywords: readonly AnalysisKeyword[]
  readonly search: string
  readonly onSearch: (text: string) => void
}

/** Words that several titles share. Choosing one narrows everything to it. */
export function KeywordCard({ keywords, search, onSearch }: KeywordCardProps) {
  const [order, setOrder] = useState<(typeof orders)[number]['value']>('views')
  // The searched word is dropped first, whatever its letter case, so it does not take one of the
  // twelve places. Sorting comes before the cut, so switching the order can bring in different
  // words and not just shuffle the same ones.
  const shown = keywords
    .filter(({ k }) => k.toLowerCase() !== search.toLowerCase())
    .toSorted((one, other) => other[order] - one[order])
    .slice(0, mostShown)
  // The floor of 1 avoids dividing by zero when the list is empty or holds only zeros. Widths then
  // follow from it: 50 against a largest value of 200 gives 25%, and 1 against 200 gives 0.5%,
  // which the bar raises to 2% to stay visible.
  const most = Math.max(1, ...shown.map((keyword) => keyword[order]))
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3>{search ? `「${search}」와 함께 나온 키워드` : '키워드 분석'}</h3>
        {search && (
          <button
            type="button"
            className={styles.clear}
            title="키워드 걸러보기 해제 — 전체로 돌아가요"
            onClick={() => onSearch('')}
          >
            {`✕ 「${search}」 해제`}
          </button>
        )}
        <span className={styles.orders}>
          <Segments label="키워드 순서" value={order} options={orders} onChoose={setOrder} />
        </span>
      </header>
      <p className={styles.caption}>
        {search ? (
          <>
            지금 <b>{`「${search}」`}</b>로 걸러진 영상들에 함께 등장한 말이에요 — 어떤 작품·소재와 묶이는지 보여줘요.
            위 <b>✕ 해제</b>를 누르면 전체로 돌아가요.
          </>
        ) : (
          <>
            제목·해시태그에서 뽑아요 — 영화·드라마는 <b>#타짜3</b> 같은 태그가 곧 작품명이에요 · 눌러서 그 키워드만 보기
          </>
        )}
      </p>
      {shown.length === 0 && <NoKeywords search={search} onSearch={onSearch} />}
      <ol className={styles.words}>
        {shown.map((keyword, index) => (
          <li key={keyword.k}>
            <button type="button" title={`'${keyword.k}' 로 걸러 보기`} onClick={() => onSearch(keyword.k)}>
              <span className={styles.line}>
                <small>{index + 1}</small>
                <b>{keyword.k}</b>
                <span>{`합계 ${compactCount(keyword.views)}`}</span>
              </span>
              <span className={styles.track}>
                <i style={{ width: `${Math.max(2, (keyword[order] / most) * 100)}%` }} />
              </span>
              <span className={styles.line}>
                <span>
                  {`${keyword.n}개 · `}
                  <em className={classNames(keyword.ratio >= 2 && styles.hot)}>
                    {`${keyword.ratio >= 1 ? '🔥 ' : ''}평소×${keyword.ratio.toFixed(1)}`}
                  </em>
                </span>
              </span>
            </button>
          </li>
        ))}
      </ol>
    </section>
  )
}

function NoKeywords({ search, onSearch }: Pick<KeywordCardProps, 'search' | 'onSearch'>) {
  // An empty search means nothing was narrowed, so there is nothing to clear and the button is
  // left out.
  if (!search) return <p className={styles.none}>2번 이상 나온 키워드가 아직 없어요.</p>
  return (
    <p className={styles.none}>
      {`「${search}」 영상들끼리 겹치는 다른 말이 없어요 — 이 소재만 단독으로 쓰였다는 뜻이에요.`}
      <button type="button" className={styles.clear} onClick={() => onSearch('')}>
        ✕ 해제
      </button>
    </p>
  )
}

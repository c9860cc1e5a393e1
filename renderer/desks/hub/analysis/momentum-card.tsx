/*
 * Compares a folder's last seven days with the seven before and draws the result as a verdict,
 * rising topics, three figures and a bar for each day. The numbers arrive ready in the momentum
 * prop; the wording and the threshold for a judgement come from the text helpers. The card keeps
 * no state, and choosing a rising topic reports it through onSearch.
 */
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { classNames } from '../../../kit/class-names.ts'
import styles from './momentum-card.module.css'
import { changeText, momentumVerdict, saysEnough } from './momentum-texts.ts'
import { shadeOf } from './shades.ts'
import type { Momentum } from './video-analysis.ts'

const tallestBarPx = 52

interface MomentumCardProps {
  readonly momentum: Momentum
  readonly onSearch: (text: string) => void
}

/** Whether the folder heats up or cools down. */
export function MomentumCard({ momentum, onSearch }: MomentumCardProps) {
  const { rising, newChans, daily } = momentum
  // The tone also picks the CSS class, so each tone needs a class of the same name in the
  // stylesheet.
  const verdict = momentumVerdict(momentum)
  // Bar height and colour have separate scales: height follows the day's video count, colour its
  // views. With at most 4 videos on a day, a day with 2 is 26 px high. The floor of 1 keeps a
  // fortnight without videos from dividing by zero; such days still get a 3 px stub in a fixed
  // dark colour.
  const mostVideos = Math.max(1, ...daily.map(({ n }) => n))
  const mostViews = Math.max(1, ...daily.map(({ views }) => views))
  return (
    <section className={styles.card}>
      <h3>요즘 흐름</h3>
      <div className={classNames(styles.verdict, styles[verdict.tone])}>
        <span className={styles.sign}>{verdict.sign}</span>
        <div>
          <b>{verdict.title}</b>
          <p>{verdict.body}</p>
        </div>
      </div>
      {rising.length > 0 && (
        <div className={styles.rising}>
          🔥 달아오르는 소재
          {rising.map(({ k, n, prev }) => (
            <button
              key={k}
              type="button"
              title={`지난주 ${prev}개 → 이번 주 ${n}개 — 누르면 이 소재만 걸러 봐요`}
              onClick={() => onSearch(k)}
            >
              <b>{k}</b>
              <small>{prev === 0 ? `새로 ${n}개` : `${prev}→${n}개`}</small>
            </button>
          ))}
        </div>
      )}
      {newChans > 0 && saysEnough(momentum) && (
        <p className={styles.caution}>
          {`⚠ 최근 2주 안에 새로 등록한 채널이 ${newChans}개 있어요 — 「새 영상」이 늘어난 데는 채널을 늘린 몫도 섞여 있으니 감안하고 보세요.`}
        </p>
      )}
      <div className={styles.figures}>
        <Figure label="이번 주 새 영상" now={momentum.up7} before={momentum.upPrev} text={(count) => `${count}개`} />
        <Figure label="그 영상들 조회수" now={momentum.views7} before={momentum.viewsPrev} text={compactCount} />
        <Figure label="그중 떡상(×3↑)" now={momentum.hot7} before={momentum.hotPrev} text={(count) => `${count}개`} />
      </div>
      <div className={styles.bars}>
        {daily.map(({ d, n, views }) => (
          <span key={d} title={`${d} · 새 영상 ${n}개 · 조회수 ${compactCount(views)}`}>
            <i
              style={{
                height: Math.max(3, (n / mostVideos) * tallestBarPx),
                background: n > 0 ? shadeOf(views / mostViews) : '#1A1B21',
              }}
            />
            <small>{d}</small>
          </span>
        ))}
      </div>
      <p className={styles.caption}>막대 높이 = 그날 올라온 새 영상 수 · 색이 밝을수록 그날 영상들 조회수가 큼</p>
    </section>
  )
}

interface FigureProps {
  readonly label: string
  readonly now: number
  readonly before: number
  readonly text: (value: number) => string
}

/**
 * Colour depends on the first character of the change text, so the signs written by changeText
 * matter here. "신규" and the long dash "—" match neither test and stay uncoloured.
 */
function Figure({ label, now, before, text }: FigureProps) {
  const change = changeText(now, before)
  return (
    <div className={styles.figure}>
      <small>{label}</small>
      <p>
        <b>{text(now)}</b>
        <em className={classNames(change.startsWith('+') && styles.more, change.startsWith('-') && styles.less)}>
          {change}
        </em>
      </p>
      <small>{`지난주 ${text(before)}`}</small>
    </div>
  )
}

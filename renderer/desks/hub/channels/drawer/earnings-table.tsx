/*
 * Draws the videos of the open channel as a table of daily and total views and revenue, each row a
 * button that opens its video. The figures, their order and the cut to a few rows come from
 * videoEarnings; the table adds the wording and the scale that the bars share. The order also
 * decides whether a date column is shown, which the head and the rows must agree on.
 */
import { recentDaysLabel } from '../../../../../common/monitor/monitor-texts.ts'
import { compactCount } from '../../../../../common/staff/video-texts.ts'
import { patchStore } from '../../../../../common/store.ts'
import { classNames } from '../../../../kit/class-names.ts'
import { LoadedPicture } from '../../../../kit/loaded-picture.tsx'
import { showVideo } from '../../detail/open-item.ts'
import { useHub, useHubRecord } from '../../state/hub.ts'
import type { DrawerChannel } from './drawer-channel.ts'
import styles from './earnings-table.module.css'
import { won } from './recent-revenue.ts'
import { type EarningsOrder, type VideoEarnings, videoEarnings } from './video-earnings.ts'

interface EarningsTableProps {
  readonly open: DrawerChannel
  readonly order: EarningsOrder
}

/** What each of the channel's videos brings in a day. */
export function EarningsTable({ open, order }: EarningsTableProps) {
  const now = useHubRecord((record) => record.now)
  const { videos, areUploads, videoDays, viewsOf } = open
  // A video without an entry in videoDays gets an empty list, which makes videoEarnings fall back
  // on its average over its whole age.
  const rows = videoEarnings({ videos, viewsOf, daysOf: ({ videoId = '' }) => videoDays[videoId] ?? [], now }, order)
  if (rows.length === 0) return <p className={styles.words}>아직 이 채널에서 모아온 영상이 없어요.</p>
  // The longest bar sets the scale for all rows. The floor of 1 keeps the division in the rows
  // from being 0 by 0 when nothing earns.
  const most = Math.max(1, ...rows.map(({ dailyRevenue }) => dailyRevenue))
  // The count here is of all videos that were ranked, while the sentence below ends with the
  // number of rows left after the cut.
  const source = areUploads
    ? `이 채널이 실제로 올린 최근 영상 ${videos.length}개 중`
    : `이 채널에서 지금까지 모아둔 영상 ${videos.length}개 전부 중`
  const what = order === 'newest' ? '최근에 올린 순' : '하루 평균 번 돈이 많은 순'
  return (
    <>
      <p className={styles.words}>
        {`${source} ${what} ${rows.length}개 · 클릭하면 그 영상이 열려요`}
        <br />
        {rows.some(({ spanDays }) => spanDays !== null)
          ? '실제 기록이 있으면 그 사이 증가분 ÷ 경과일, 없으면 총 조회수 ÷ 영상 나이로 하루 평균을 맞춰 비교해요.'
          : '⏳ 아직 영상별 기록이 없어 총 조회수 ÷ 올라온 지 며칠로 하루 평균을 계산해요. 기록이 쌓이면 실제 증가 속도로 바뀝니다.'}
        {order === 'earnings' &&
          videos.length > rows.length &&
          ' 순위는 매번 다시 매겨져요 — 지금 12위 밖이어도 다시 잘 벌면 올라옵니다(영상이 지워지는 건 아니에요).'}
      </p>
      <div className={classNames(styles.table, order === 'newest' && styles.dated)}>
        <div className={styles.head}>
          <span>영상</span>
          <span>등급</span>
          {order === 'newest' && <span>올린 날짜</span>}
          <span />
          <span>하루 조회·수익</span>
          <span>총 조회·수익</span>
        </div>
        {rows.map((row) => (
          <EarningsRow key={row.item.id} row={row} isDated={order === 'newest'} most={most} />
        ))}
      </div>
    </>
  )
}

interface EarningsRowProps {
  readonly row: VideoEarnings
  /**
   * Has to match the order that the head was drawn for, or the cells would slip out of their
   * columns.
   */
  readonly isDated: boolean
  readonly most: number
}

function EarningsRow({ row, isDated, most }: EarningsRowProps) {
  const hub = useHub()
  const { item, views, revenue, dailyViews, dailyRevenue, ageDays, grade, spanDays } = row
  // Closing the drawer comes before showing the video, and only for an item whose id is among the
  // hub's own items.
  const open = () => {
    // What the hub keeps opens in its place; everything else leaves the analysis where it is.
    if (hub.store.get().items.some(({ id }) => id === item.id)) patchStore(hub.store, { drawer: null })
    showVideo(hub, item)
  }
  // Says which of the two ways the daily figure was reached, since a real rise between records and
  // a lifetime average can differ widely.
  const measured =
    spanDays === null
      ? '영상 나이로 나눈 하루 평균(기록이 쌓이면 실제 증가 속도로 바뀌어요)'
      : `${recentDaysLabel(spanDays)} 실제 증가분의 하루 평균`
  const help = [
    item.title,
    `올라온 지 ${Math.round(ageDays)}일 · 총 조회수 ${compactCount(views)}`,
    measured,
    '(클릭해 열기)',
  ]
  // The bar is a share of the best row: with 2,000 won at the top, 500 won fills 25%. Anything
  // under 2% is drawn as 2%, so that even a video that earns nothing keeps a visible sliver. An
  // unknown publishing time shows as a dash.
  return (
    <button type="button" className={styles.row} title={help.join('\n')} onClick={open}>
      <span className={styles.video}>
        <span className={styles.picture}>
          <LoadedPicture src={item.thumbnailUrl} />
        </span>
        <span className={styles.title}>{item.title}</span>
      </span>
      <b style={{ color: grade?.c }}>{grade?.name}</b>
      {isDated && <span>{item.publishedMs ? `${dayText(item.publishedMs)} (${Math.round(ageDays)}일)` : '—'}</span>}
      <span className={styles.track}>
        <i style={{ width: `${Math.max(2, (dailyRevenue / most) * 100)}%`, background: grade?.c ?? '#FFC93D' }} />
      </span>
      <span className={styles.amount}>
        {`${compactCount(Math.round(dailyViews))}회`}
        <b>{won(dailyRevenue)}</b>
      </span>
      <span className={styles.amount}>
        {compactCount(views)}
        <b>{won(revenue)}</b>
      </span>
    </button>
  )
}

/**
 * Month and day in the user's own time zone, without the year, such as "12/23". Months count from
 * 0 in Date, hence the added 1.
 */
function dayText(epochMs: number): string {
  const at = new Date(epochMs)
  return `${at.getMonth() + 1}/${at.getDate()}`
}

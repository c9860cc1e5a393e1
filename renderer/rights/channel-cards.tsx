/*
 * Draws a card for each channel given, in the order in which the channels arrive, with its removal
 * count, its latest removals and a closing line of totals. The list component passes each channel
 * on whole; the card sorts and cuts the removals itself and holds no state.
 */
import type { ChannelTakedowns } from '../../common/monitor/rights-model.ts'
import { classNames } from '../kit/class-names.ts'
import styles from './channel-cards.module.css'
import { monthDay } from './work-calendar.ts'

const mostItems = 3

/** Whose videos disappear most, and which they were. */
export function TakedownChannels({ channels }: { readonly channels: readonly ChannelTakedowns[] }) {
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3>내리는 채널 — 자주 지우는 순</h3>
        <p>뭘 언제 내렸는지, 최근 것부터</p>
      </header>
      <div className={styles.channels}>
        {channels.map((channel) => (
          <ChannelCard key={channel.key} channel={channel} />
        ))}
      </div>
    </section>
  )
}

function ChannelCard({ channel }: { readonly channel: ChannelTakedowns }) {
  const { name, removed, removedItems, total, gone } = channel
  // Newest day first, sorted into a copy because the model's list is read-only. Removals of the
  // same day keep their given order. The hover title uses this full list, while the card shows its
  // first three.
  const items = removedItems.toSorted((one, other) => (one.day === other.day ? 0 : one.day < other.day ? 1 : -1))
  // With 5 removals this says +2; with 3 or fewer it stays empty and the closing line holds just
  // the totals.
  const more = items.length > mostItems ? `+${items.length - mostItems}개 더 · 마우스 올리면 전부 · ` : ''
  return (
    <article
      className={styles.channel}
      title={items.map(({ day, title }) => `${day} · ${title}`).join('\n') || '기록 없음'}
    >
      <h4>
        <span className={styles.cut}>{name}</span>
        <b className={styles.removed}>{`${removed}회`}</b>
      </h4>
      {items.slice(0, mostItems).map(({ key, day, title, work }) => (
        <p key={key} className={styles.item}>
          <small className={styles.day}>{monthDay(day)}</small>
          {work && <b className={classNames(styles.cut, styles.work)}>{work}</b>}
          <span className={styles.cut}>{title}</span>
        </p>
      ))}
      <p className={styles.sum}>{`${more}${total}개 중 ${gone}개 내려가 있음`}</p>
    </article>
  )
}

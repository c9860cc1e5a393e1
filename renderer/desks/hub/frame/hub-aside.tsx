/*
 * Shows beside the desk who collects the videos, with the badge help below. On a channel desk
 * MonitorFigure turns the hub's record into lines and signals for a standing figure; elsewhere
 * CollectorsHead shows faces and a count. Both hold back their numbers until the lists behind them
 * are known.
 */
import { channelMonitorDutyChips, channelMonitorFigureLines } from '../../../../common/monitor/hub-choices.ts'
import type { FigureLines } from '../../../../common/staff/figure-copy.ts'
import { PanelCard } from '../../../kit/panel-card.tsx'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { channelMonitorFigureImages } from '../../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../../staff-pictures/standing-figure.tsx'
import { collectedItems, directItems } from '../items/source-items.ts'
import { useHubRecord } from '../state/hub.ts'
import { isChannelDesk } from '../state/shown-part.ts'
import styles from './hub-aside.module.css'
import { TierHelp } from './tier-help.tsx'

/** Who works here, and what the badges on the videos mean. */
export function HubAside() {
  const watches = useHubRecord(isChannelDesk)
  return (
    <aside className={styles.aside}>
      {watches ? <MonitorFigure /> : <CollectorsHead />}
      <h2 className={styles.title}>뱃지 읽는 법</h2>
      <TierHelp />
    </aside>
  )
}

/** What the data planner says about the finds. */
function monitorMascotLines(newCount: number, total: number): FigureLines {
  // New finds replace both the idle and the done line, as the spread comes first. Without any,
  // only idle changes and done keeps its usual words: 0 new out of 40 gives "지금까지 40개" as the idle
  // line.
  if (newCount > 0) {
    return {
      ...channelMonitorFigureLines,
      idle: `새로 ${newCount}건 담아뒀어요 — 마음에 드는 걸 골라 보세요!`,
      done: `새로 ${newCount}건 담아뒀어요! 마음에 드는 게 있나 보세요 👀`,
    }
  }
  return {
    ...channelMonitorFigureLines,
    idle: `지금까지 ${total}개 모아뒀어요. 새 영상 뜨면 바로 담아둘게요!`,
  }
}

/**
 * The figure counts as done only while there are new finds: with newCount at 0, lastDoneAt is null
 * even if a sweep has just ended. A pauseReason of any kind shows as an error.
 */
function MonitorFigure() {
  const newCount = useHubRecord((record) => record.newCount)
  const total = useHubRecord((record) => collectedItems(record).length)
  const collector = useHubRecord((record) => record.collector)
  const isLoading = useHubRecord((record) => record.sync === 'loading')
  // Until the videos are read the usual lines stay, since a total of 0 would only mean that
  // nothing is known yet.
  const isRead = useHubRecord((record) => record.known.videos)
  return (
    <StandingFigure
      name="Kivra 작가"
      images={channelMonitorFigureImages}
      lines={isRead ? monitorMascotLines(newCount, total) : channelMonitorFigureLines}
      style={channelMonitorDutyChips}
      signals={{
        error: Boolean(collector?.pauseReason),
        matching: collector?.phase === 'sweeping',
        exporting: false,
        processing: isLoading,
        lastDoneAt: newCount > 0 ? (collector?.lastSweepAt ?? null) : null,
      }}
    />
  )
}

function CollectorsHead() {
  // Only null stands for both sources. Without a place the value is undefined, which counts as a
  // single source.
  const hasBoth = useHubRecord(({ place }) => place?.source === null)
  const count = useHubRecord((record) => (hasBoth ? record.items.length : directItems(record).length))
  // The collected videos have to be known only where they are part of the count.
  const isRead = useHubRecord(({ known }) => known.references && (known.videos || !hasBoth))
  return (
    <PanelCard title={hasBoth ? 'Tembry 작가 & Kivra 작가' : 'Tembry 작가'}>
      <p className={styles.head}>
        <span className={styles.faces}>
          <img src={memberImages('tembry').face} alt="" />
          {hasBoth && <img className={styles.small} src={memberImages('kivra').face} alt="" />}
        </span>
        <span className={styles.pulse} aria-hidden="true" />
        {isRead ? `모아둔 영상 ${count}개` : '모아둔 영상'}
      </p>
    </PanelCard>
  )
}

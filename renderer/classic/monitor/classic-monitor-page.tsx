import { useEffect, useState } from 'react'
import { collectorStatusLine } from '../../../common/monitor/collector-status.ts'
import type { MonitorConfig } from '../../../common/monitor/monitor-records.ts'
import { checkedAgoText } from '../../../common/monitor/monitor-texts.ts'
import { Button } from '../../kit/classic/button.tsx'
import { TextInput } from '../../kit/classic/form.tsx'
import { Card, PageTitle, Paragraph } from '../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import page from '../classic-page.module.css'
import type { ClassicMonitorPageProps } from '../classic-pages.tsx'
import {
  addChannel,
  attempt,
  type ClassicMonitor,
  followClassicMonitor,
  newMonitorPage,
  removeChannel,
  typeChannel,
} from './classic-monitor.ts'
import styles from './classic-monitor-page.module.css'
import { MatchArea } from './match-area.tsx'
import { ScheduleCard } from './schedule-card.tsx'

/** The watched channels and what was found on them, on the way to the wizard. */
export default function ClassicMonitorPage(props: ClassicMonitorPageProps) {
  // Another account's page begins anew.
  return <AccountMonitorPage key={props.owner} {...props} />
}

function AccountMonitorPage({ owner, onOpenSettings, onRemake }: ClassicMonitorPageProps) {
  const desktop = useDesktop()
  const [monitor] = useState(() => newMonitorPage(desktop, owner))
  useEffect(() => followClassicMonitor(monitor), [monitor])
  const record = useStore(monitor.store)
  const { config, problem, hasYoutubeKey } = record
  if (!config) return <p className={page.loading}>{problem ?? '불러오는 중…'}</p>
  const hasChannels = config.channels.length > 0
  return (
    <section className={page.page}>
      <header className={page.head}>
        <div>
          <PageTitle>채널 모니터</PageTitle>
          <Paragraph>
            {`스케줄 시각마다 전 채널을 확인해 떡상 영상을 자동 수집 · ${lastCheckText(record.collector ? record.collector.lastSweepAt : config.lastCheckAt)}`}
          </Paragraph>
        </div>
        <Button
          kind="accent"
          icon={iconPaths.spark}
          disabled={!hasChannels}
          {...(!hasChannels && { title: '먼저 채널을 추가하세요' })}
          onClick={() => void attempt(monitor, () => desktop.monitorNudgeNow(owner))}
        >
          지금 확인
        </Button>
      </header>
      <CollectorLine monitor={monitor} onOpenSettings={onOpenSettings} />
      {!hasYoutubeKey && (
        <div className={styles.keyNotice}>
          <Icon path={iconPaths.key} />
          <p>
            <b>YouTube Data API 키가 필요합니다.</b>
            {' 채널 영상의 조회수를 불러오려면 본인 API 키를 등록하세요. (사용자별 quota 가 독립적입니다)'}
          </p>
          <Button kind="secondary" size="sm" icon={iconPaths.cog} onClick={onOpenSettings}>
            설정 열기
          </Button>
        </div>
      )}
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      <ChannelCard monitor={monitor} channels={config.channels} />
      <ScheduleCard monitor={monitor} schedules={config.schedules} />
      <Card padding={20}>
        <h2 className={styles.cardTitle}>선별 기준</h2>
        <p className={styles.note}>
          수집 조건은 Kivra 채널 관리의 폴더별 「수집 조건」에서 관리합니다. 같은 계정의 모든 PC가 그 서버 설정을 함께
          사용합니다.
        </p>
      </Card>
      <MatchArea monitor={monitor} matches={record.matches} hasChannels={hasChannels} onRemake={onRemake} />
    </section>
  )
}

function lastCheckText(at: number | null): string {
  const text = checkedAgoText(at, Date.now())
  return at ? `${text} 확인` : text
}

interface CollectorLineProps {
  readonly monitor: ClassicMonitor
  readonly onOpenSettings: () => void
}

function CollectorLine({ monitor, onOpenSettings }: CollectorLineProps) {
  const { collector, hasYoutubeKey } = useStore(monitor.store)
  const isSaidBelow = collector?.pauseReason === 'no_key' && !hasYoutubeKey
  if (!collector || isSaidBelow) return null
  const text = collectorStatusLine(collector, Date.now())
  if (!collector.pauseReason) return <p className={styles.note}>{text}</p>
  const content = (
    <>
      <Icon path={iconPaths.key} size={16} />
      {text}
    </>
  )
  return collector.pauseReason === 'no_key' ? (
    <button type="button" className={styles.paused} onClick={onOpenSettings}>
      {content}
    </button>
  ) : (
    <p className={styles.paused}>{content}</p>
  )
}

interface ChannelCardProps {
  readonly monitor: ClassicMonitor
  readonly channels: MonitorConfig['channels']
}

function ChannelCard({ monitor, channels }: ChannelCardProps) {
  const { channelInput, isAdding } = useStore(monitor.store)
  return (
    <Card padding={20}>
      <h2 className={styles.cardTitle}>{`등록 채널 (${channels.length})`}</h2>
      <form
        className={styles.adding}
        onSubmit={(event) => {
          event.preventDefault()
          void addChannel(monitor)
        }}
      >
        <TextInput
          value={channelInput}
          label="채널 URL 또는 @핸들"
          placeholder="채널 URL 또는 @핸들 (예: @seoulwalks)"
          prefix={<Icon path={iconPaths.link} size={16} />}
          onChange={(typed) => typeChannel(monitor, typed)}
        />
        <Button type="submit" icon={iconPaths.add} disabled={isAdding || channelInput.trim() === ''}>
          {isAdding ? '추가 중…' : '추가'}
        </Button>
      </form>
      {channels.length > 0 && (
        <ul className={styles.channels}>
          {channels.map(({ id, title, thumbnailUrl }) => (
            <li key={id}>
              <span className={styles.avatar}>
                {title.slice(0, 1)}
                <LoadedPicture src={thumbnailUrl} referrerPolicy="no-referrer" />
              </span>
              <span className={styles.channelTitle} title={title}>
                {title}
              </span>
              <button type="button" aria-label="채널 제거" onClick={() => void removeChannel(monitor, id)}>
                <Icon path={iconPaths.trash} size={14} />
              </button>
            </li>
          ))}
        </ul>
      )}
    </Card>
  )
}

import { useState } from 'react'
import { twoDigits } from '../../../common/local-time-stamps.ts'
import type { MonitorSchedule } from '../../../common/monitor/monitor-records.ts'
import { classNames } from '../../kit/class-names.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Switch } from '../../kit/classic/form.tsx'
import { Card } from '../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import { type ClassicMonitor, changeConfig } from './classic-monitor.ts'
import styles from './classic-monitor-page.module.css'

interface ScheduleCardProps {
  readonly monitor: ClassicMonitor
  readonly schedules: readonly MonitorSchedule[]
}

/** The times of day at which every channel is checked. */
export function ScheduleCard({ monitor, schedules }: ScheduleCardProps) {
  const { bridge, owner } = monitor
  const [time, setTime] = useState<TimeOfDay>({ hour: 9, minute: 0 })
  return (
    <Card padding={20}>
      <h2 className={styles.cardTitle}>확인 스케줄 (매일)</h2>
      <p className={styles.note}>등록한 시각마다 자동으로 전 채널을 확인합니다 (로컬 시간 기준).</p>
      {schedules.length === 0 && <p className={styles.note}>등록된 스케줄이 없습니다.</p>}
      {schedules.map((schedule) => {
        const { id, enabled } = schedule
        const change = (field: Partial<MonitorSchedule>) =>
          void changeConfig(monitor, () => bridge.monitorUpdateSchedule(id, field, owner))
        return (
          <div key={id} className={classNames(styles.schedule, !enabled && styles.off)}>
            <ScheduleTimeInput time={schedule} onChange={change} />
            <span>매일</span>
            <Switch on={enabled} label="스케줄 활성" onChange={(on) => change({ enabled: on })} />
            <button
              type="button"
              className={styles.iconButton}
              aria-label="스케줄 삭제"
              onClick={() => void changeConfig(monitor, () => bridge.monitorRemoveSchedule(id, owner))}
            >
              <Icon path={iconPaths.trash} size={16} />
            </button>
          </div>
        )
      })}
      <div className={styles.schedule}>
        <ScheduleTimeInput time={time} onChange={(field) => setTime((before) => ({ ...before, ...field }))} />
        <Button
          kind="ghost"
          size="sm"
          icon={iconPaths.add}
          onClick={() => void changeConfig(monitor, () => bridge.monitorAddSchedule(time.hour, time.minute, owner))}
        >
          스케줄 추가
        </Button>
      </div>
    </Card>
  )
}

type TimeOfDay = Pick<MonitorSchedule, 'hour' | 'minute'>

interface ScheduleTimeInputProps {
  readonly time: TimeOfDay
  readonly onChange: (field: Partial<TimeOfDay>) => void
}

function ScheduleTimeInput({ time, onChange }: ScheduleTimeInputProps) {
  return (
    <span className={styles.time}>
      <TimePart label="시" value={time.hour} max={23} onChange={(hour) => onChange({ hour })} />:
      <TimePart label="분" value={time.minute} max={59} onChange={(minute) => onChange({ minute })} />
    </span>
  )
}

interface TimePartProps {
  readonly label: string
  readonly value: number
  readonly max: number
  readonly onChange: (value: number) => void
}

/** Shows what is typed at once: the service's answer may come after the next digit. */
function TimePart({ label, value, max, onChange }: TimePartProps) {
  const [typed, setTyped] = useState<number | null>(null)
  return (
    <input
      type="number"
      aria-label={label}
      min={0}
      max={max}
      value={twoDigits(typed ?? value)}
      onFocus={(event) => event.target.select()}
      onBlur={() => setTyped(null)}
      onChange={(event) => {
        const next = Math.min(max, Math.max(0, Math.floor(Number(event.target.value) || 0)))
        setTyped(next)
        onChange(next)
      }}
    />
  )
}

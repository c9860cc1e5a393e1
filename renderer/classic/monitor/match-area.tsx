import { useState } from 'react'
import type { MatchStatus, MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import { clipDuration, compactCount } from '../../../common/staff/video-texts.ts'
import { classNames } from '../../kit/class-names.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Switch } from '../../kit/classic/form.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { hoursAgoText } from '../../kit/texts/time-texts.ts'
import type { ClassicMonitorPageProps } from '../classic-pages.tsx'
import { type ClassicMonitor, dismissMatch, moveMatches } from './classic-monitor.ts'
import styles from './match-area.module.css'
import { emptySectionText, matchesOf, matchSections, remakeModeFor } from './match-sections.ts'

const shortsOnlyKey = 'monitor.shortsOnly'

interface MatchAreaProps {
  readonly monitor: ClassicMonitor
  readonly matches: readonly MonitorMatch[]
  readonly hasChannels: boolean
  readonly onRemake: ClassicMonitorPageProps['onRemake']
}

/** The found videos: new ones, those to work on, and those that are done. */
export function MatchArea({ monitor, matches, hasChannels, onRemake }: MatchAreaProps) {
  const [section, setSection] = useState<MatchStatus>('discovered')
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set())
  const [shortsOnly, setShortsOnly] = useState(() => preferences.read(shortsOnlyKey) === '1')
  const listed = matchesOf(matches, section, shortsOnly)
  const selection = section === 'discovered' ? listed.filter(({ videoId }) => picked.has(videoId)) : []
  const show = (status: MatchStatus) => {
    setSection(status)
    setPicked(new Set())
  }
  const addSelection = async () => {
    const ids = selection.map(({ videoId }) => videoId)
    if (ids.length === 0 || !(await moveMatches(monitor, ids, 'todo'))) return
    // The user may look at another section by now, or have picked others.
    setSection((now) => (now === section ? 'todo' : now))
    setPicked((now) => now.difference(new Set(ids)))
  }
  return (
    <div className={styles.area}>
      <div className={styles.bar}>
        <div className={styles.sections}>
          {matchSections.map(({ status, label }) => (
            <button key={status} type="button" aria-pressed={status === section} onClick={() => show(status)}>
              {label}
              <span>{matchesOf(matches, status, shortsOnly).length}</span>
            </button>
          ))}
        </div>
        <span className={classNames(styles.filter, shortsOnly && styles.filterOn)}>
          쇼츠만 보기
          <Switch
            on={shortsOnly}
            label="쇼츠만 보기"
            onChange={(on) => {
              setShortsOnly(on)
              preferences.write(shortsOnlyKey, on ? '1' : '0')
            }}
          />
        </span>
      </div>
      {selection.length > 0 ? (
        <div className={styles.selection}>
          <b>{`${selection.length}개 선택됨`}</b>
          <Button kind="ghost" size="sm" onClick={() => setPicked(new Set())}>
            선택 해제
          </Button>
          <Button kind="accent" size="sm" icon={iconPaths.add} onClick={() => void addSelection()}>
            작업 리스트에 추가
          </Button>
        </div>
      ) : (
        section === 'discovered' &&
        listed.length > 0 && (
          <p className={styles.hint}>
            {'카드의 '}
            <b>작업 추가</b>로 하나씩 보내거나, 썸네일을 클릭해 여러 개 선택 후 한 번에 추가할 수 있어요.
          </p>
        )
      )}
      {listed.length === 0 ? (
        <p className={styles.empty}>
          {emptySectionText(section, {
            isFiltered: shortsOnly && matches.some(({ status }) => status === section),
            hasChannels,
          })}
        </p>
      ) : (
        <div className={styles.grid}>
          {listed.map((match) => (
            <MonitorMatchCard
              key={match.videoId}
              monitor={monitor}
              match={match}
              isPicked={section === 'discovered' && picked.has(match.videoId)}
              onPick={() => setPicked((before) => before.symmetricDifference(new Set([match.videoId])))}
              onRemake={onRemake}
            />
          ))}
        </div>
      )}
    </div>
  )
}

interface MonitorMatchCardProps extends Pick<MatchAreaProps, 'monitor' | 'onRemake'> {
  readonly match: MonitorMatch
  readonly isPicked: boolean
  readonly onPick: () => void
}

function MonitorMatchCard({ monitor, match, isPicked, onPick, onRemake }: MonitorMatchCardProps) {
  const { status, title, thumbnailUrl } = match
  const length = clipDuration(match.durationSec)
  const thumbnail = (
    <>
      <LoadedPicture src={thumbnailUrl} referrerPolicy="no-referrer" />
      {status === 'discovered' && (
        <span className={styles.box}>{isPicked && <Icon path={iconPaths.check} size={14} strokeWidth={3} />}</span>
      )}
      {status === 'done' && <span className={styles.done}>완료</span>}
      {length && <span className={styles.length}>{length}</span>}
    </>
  )
  return (
    <article className={classNames(styles.card, isPicked && styles.picked)}>
      {status === 'discovered' ? (
        <button
          type="button"
          className={styles.thumbnail}
          aria-pressed={isPicked}
          aria-label={`${title} 선택`}
          onClick={onPick}
        >
          {thumbnail}
        </button>
      ) : (
        <span className={styles.thumbnail}>{thumbnail}</span>
      )}
      <div className={styles.words}>
        <h3 title={title}>{title}</h3>
        <p>{match.channelTitle}</p>
        <div className={styles.foot}>
          <span>
            <b>{`조회수 ${compactCount(match.viewCount)}`}</b>
            {match.publishedAt && ` · ${hoursAgoText(match.publishedAt)}`}
          </span>
          <MatchButtons monitor={monitor} match={match} onRemake={onRemake} />
        </div>
      </div>
    </article>
  )
}

function MatchButtons({ monitor, match, onRemake }: Pick<MonitorMatchCardProps, 'monitor' | 'match' | 'onRemake'>) {
  const { videoId, status, url } = match
  const move = (to: MatchStatus) => void moveMatches(monitor, [videoId], to)
  if (status === 'discovered') {
    return (
      <span className={styles.buttons}>
        <Button kind="ghost" size="sm" title="목록에서 제거" onClick={() => void dismissMatch(monitor, videoId)}>
          제외
        </Button>
        <Button size="sm" icon={iconPaths.add} onClick={() => move('todo')}>
          작업 추가
        </Button>
      </span>
    )
  }
  const mode = remakeModeFor(match)
  const remake = {
    size: 'sm',
    icon: iconPaths.spark,
    title: mode === 'C' ? '숏폼 리메이크 (Mode C)' : '롱폼 자동 큐레이션 (Mode B)',
    onClick: () => onRemake(url, mode),
  } as const
  if (status === 'done') {
    return (
      <Button kind="secondary" {...remake}>
        다시 작업
      </Button>
    )
  }
  return (
    <span className={styles.buttons}>
      <Button kind="ghost" size="sm" title="발견됨으로 되돌리기" onClick={() => move('discovered')}>
        되돌리기
      </Button>
      <Button {...remake}>{mode === 'C' ? '리메이크' : '자동 큐레이션'}</Button>
    </span>
  )
}

import { useRef, useState } from 'react'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { viewGrade } from '../../../../common/monitor/hub-item.ts'
import type { VideoStat } from '../../../../common/monitor/monitor-records.ts'
import { formatElapsed } from '../../../../common/monitor/monitor-texts.ts'
import type { Timer } from '../../../../common/races.ts'
import { compactCount, formatMonthDayTime } from '../../../../common/staff/video-texts.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { copyText } from '../../../kit/clipboard.ts'
import { LoadedPicture } from '../../../kit/loaded-picture.tsx'
import { pageTimers } from '../../../kit/page-timers.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { measuresOf } from '../../../video-cards/video-measures.ts'
import { hasUnsavedNote, saveReference, useSaveProblem, writeNote } from '../references/saved-references.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { HandoverBlock } from './handover-block.tsx'
import { openItem } from './open-item.ts'
import { SideDrawer } from './side-drawer.tsx'
import styles from './video-detail.module.css'

/** The video that the user has opened in one of the hub's lists. */
export function VideoDetail() {
  const { store } = useHub()
  const item = useHubRecord(openItem)
  if (!item) return null
  return (
    <SideDrawer
      title="영상 상세"
      onClose={() => patchStore(store, { openItemId: null })}
      foot={<HandoverBlock item={item} />}
    >
      <VideoFacts item={item} />
      <LinkButtons key={item.id} item={item} />
      <Note item={item} />
    </SideDrawer>
  )
}

function VideoFacts({ item }: { readonly item: HubItem }) {
  const stat = useHubRecord(({ stats }) => (item.videoId ? stats.get(item.videoId) : undefined))
  return (
    <>
      <div className={styles.picture}>
        <span aria-hidden="true">▶</span>
        <LoadedPicture src={item.thumbnailUrl} className={styles.image} />
      </div>
      <div>
        <h3 className={styles.title}>{item.title}</h3>
        <p className={styles.facts}>{videoFacts(item, stat)}</p>
      </div>
      {item.src === 'channel' && <MeasureTiles item={item} stat={stat} />}
    </>
  )
}

function videoFacts(item: HubItem, stat: VideoStat | undefined): string {
  const views = stat ? compactCount(stat.viewCount) : item.views
  const facts = [
    views && `👁 조회수 ${views}`,
    typeof stat?.likeCount === 'number' && `👍 좋아요 ${compactCount(stat.likeCount)}`,
    typeof stat?.commentCount === 'number' && `💬 댓글 ${compactCount(stat.commentCount)}`,
    item.channelTitle,
    item.dur,
  ]
  return facts.filter(Boolean).join(' · ') || '내가 담은 참고 영상'
}

interface MeasureTilesProps {
  readonly item: HubItem
  readonly stat: VideoStat | undefined
}

function MeasureTiles({ item, stat }: MeasureTilesProps) {
  const now = useHubRecord((record) => record.now)
  const { views, perHour, ratio, speed } = measuresOf(item, stat, now)
  const grade = viewGrade(views, item.form)
  const elapsed = formatElapsed(item.publishedMs, now)
  return (
    <div>
      {(grade || Boolean(item.publishedMs)) && (
        <p className={styles.grade}>
          {grade && (
            <b style={{ '--grade': grade.c }} className={styles.chip}>
              {grade.hot ? `🔥 ${grade.name}` : grade.name}
            </b>
          )}
          {item.publishedMs ? `📅 ${formatMonthDayTime(item.publishedMs)}${elapsed && ` · ⏱ ${elapsed} 경과`}` : null}
        </p>
      )}
      <dl className={styles.tiles}>
        <Tile name="조회수" value={views > 0 ? compactCount(views) : '—'} />
        <Tile name="VPH" value={perHour === null ? '—' : `${compactCount(Math.round(perHour))}/시`} />
        <Tile
          name="속도"
          value={speed && ratio !== null ? `${speed.label} ${ratio.toFixed(1)}x` : '—'}
          isHot={(ratio ?? 0) >= 5}
        />
      </dl>
    </div>
  )
}

interface TileProps {
  readonly name: string
  readonly value: string
  readonly isHot?: boolean
}

function Tile({ name, value, isHot = false }: TileProps) {
  return (
    <div className={classNames(isHot && styles.hot)}>
      <dt>{name}</dt>
      <dd>{value}</dd>
    </div>
  )
}

const copiedMs = 1_500

function LinkButtons({ item }: { readonly item: HubItem }) {
  const { bridge } = useHub().office
  const [copied, setCopied] = useState<Timer | null>(null)
  const copy = async () => {
    if (!(await copyText(item.url))) return
    copied?.cancel()
    setCopied(pageTimers.after(copiedMs, () => setCopied(null)))
  }
  return (
    <div className={styles.links}>
      <Button look="panel" disabled={!item.url} onClick={() => openLink(bridge, item.url)}>
        ▶ 영상 열기 ↗
      </Button>
      <Button look="panel" disabled={!item.url} onClick={() => void copy()}>
        {copied ? '✓ 복사됨' : '🔗 링크복사'}
      </Button>
    </div>
  )
}

function Note({ item }: { readonly item: HubItem }) {
  const hub = useHub()
  const problem = useSaveProblem(item.id)
  const isWritten = useRef(false)
  const save = () => {
    // Whoever only looks into the field must not store a record that has grown old over a newer one.
    if (!isWritten.current && !hasUnsavedNote(item)) return
    isWritten.current = false
    void saveReference(hub, item.id)
  }
  return (
    <label className={styles.note}>
      {problem && (
        <span className={styles.problem} role="alert">
          {`저장 실패: ${problem}`}
        </span>
      )}
      메모
      <textarea
        value={item.note}
        rows={5}
        placeholder="왜 담았는지 적어두면 나중에 편해요"
        onChange={(event) => {
          isWritten.current = true
          writeNote(hub, item, event.target.value)
        }}
        onBlur={save}
      />
    </label>
  )
}

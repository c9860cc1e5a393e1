import { useState } from 'react'
import { channelAddress } from '../../../../common/projects/video-id.ts'
import type { ChannelGrade } from '../../../../common/staff/channel-grade.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { Button } from '../../../kit/button.tsx'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useStore } from '../../../kit/use-store.ts'
import list from '../market-list.module.css'
import { type Clip, type ClipSort, groupByChannel } from './clip-filter.ts'
import styles from './hot-clip-panel.module.css'
import { type HotClipActions, HotClipVideoCard } from './hot-clip-video-card.tsx'
import { type HoverPreview, previewSoundOn } from './hover-preview.ts'

interface ClipListProps {
  /** Filtered and in order. */
  readonly clips: readonly Clip[]
  /** What the user has chosen to see: another choice begins at its top, news of the same list doesn't. */
  readonly choice: string
  readonly sort: ClipSort
  readonly grades: ReadonlyMap<string, ChannelGrade>
  readonly showsRegions: boolean
  readonly copied: string | null
  readonly saved: ReadonlySet<string>
  readonly preview: HoverPreview
  readonly actions: HotClipActions
}

const pageStep = 100
const clipsOfGroup = 8

export function ClipList({
  clips,
  choice,
  sort,
  grades,
  showsRegions,
  copied,
  saved,
  preview,
  actions,
}: ClipListProps) {
  const [page, setPage] = useState({ choice, size: pageStep })
  const size = page.choice === choice ? page.size : pageStep
  const playing = useStore(preview.playing)
  const hasSound = useStore(previewSoundOn)
  const now = pageTimers.now()
  const more = (label: string) => (
    <div className={list.more}>
      <Button look="quiet" onClick={() => setPage({ choice, size: size + pageStep })}>
        {label}
      </Button>
    </div>
  )
  const grid = (shown: readonly Clip[]) => (
    <div className={styles.grid}>
      {shown.map((clip) => (
        <HotClipVideoCard
          key={clip.row.videoId}
          clip={clip}
          grade={grades.get(clip.row.channelId)}
          showsRegions={showsRegions}
          preview={playing !== clip.row.videoId ? 'none' : hasSound ? 'sound' : 'silent'}
          isCopied={copied === clip.row.videoId}
          isSaved={saved.has(clip.row.channelId)}
          now={now}
          actions={actions}
        />
      ))}
    </div>
  )
  if (sort !== 'channel') {
    return (
      <>
        {grid(clips.slice(0, size))}
        {clips.length > size && more(`더 보기 (${size}/${clips.length})`)}
      </>
    )
  }
  const groups = groupByChannel(clips)
  const shownGroups = Math.max(6, Math.floor(size / 6))
  return (
    <>
      {groups.slice(0, shownGroups).map((group) => (
        <section key={group.id}>
          <h3 className={styles.channelHead}>
            <button type="button" title="유튜브에서 채널 열기" onClick={() => actions.open(channelAddress(group.id))}>
              {group.title || group.id}
            </button>
            {group.subscribers !== null && <span>{`구독 ${compactCount(group.subscribers)}`}</span>}
            <span>{`영상 ${group.clips.length}개`}</span>
          </h3>
          {grid(group.clips.slice(0, clipsOfGroup))}
        </section>
      ))}
      {groups.length > shownGroups && more(`채널 더 보기 (${shownGroups}/${groups.length})`)}
    </>
  )
}

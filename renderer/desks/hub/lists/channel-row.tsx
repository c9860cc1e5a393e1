import { memo, type ReactNode } from 'react'
import { dominantForm } from '../../../../common/monitor/hub-item.ts'
import { formatStatCount, formatViewTimes, hasNoChannelStats } from '../../../../common/monitor/monitor-texts.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { channelAddress } from '../../../../common/projects/video-id.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { patchStore } from '../../../../common/store.ts'
import { copyText } from '../../../kit/clipboard.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { openLink } from '../../../kit/service/open-link.ts'
import { ChannelAvatar } from '../../../video-cards/channel-avatar.tsx'
import { openChannel } from '../figures/channel-drawer.ts'
import { shownFilter } from '../folders/folder-filter.ts'
import { channelCounts, channelGrades, itemsByChannel } from '../items/channel-figures.ts'
import type { ChannelGroup } from '../items/channel-groups.ts'
import { paginate, videosPerChannelPage } from '../items/pages.ts'
import { askToUnregister } from '../registration/unregister-channel.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import styles from './channel-row.module.css'
import { activeConditions } from './filter-conditions.ts'
import { VideoGrid } from './video-grid.tsx'

interface ChannelRowProps {
  readonly group: ChannelGroup
}

/** A channel with its videos side by side. */
export const HubChannelRow = memo(function HubChannelRow({ group }: ChannelRowProps) {
  return (
    <section className={styles.row} aria-label={group.title}>
      <ChannelColumn group={group} />
      {group.items.length > 0 ? <ChannelGroupVideos group={group} /> : <EmptyRow group={group} />}
    </section>
  )
})

function ChannelColumn({ group }: ChannelRowProps) {
  const hub = useHub()
  const { title, channelId, channel } = group
  const grade = useHubRecord((record) => channelGrades(record).get(channelId ?? ''))
  const address = channelId ? channelAddress(channelId) : null
  const openPage = () => {
    if (address) openLink(hub.office.bridge, address)
  }
  const copyLink = async () => {
    if (address && (await copyText(address))) showToast({ kind: 'info', text: '채널 링크를 복사했어요' })
  }
  const remove = () => {
    if (channel) void askToUnregister(hub, channel.id, { title, body: '이 채널이 모아준 영상도 목록에서 사라져요.' })
  }
  const avatar = <ChannelAvatar title={title} src={channel?.thumbnailUrl} size={44} />
  return (
    <div className={styles.channel}>
      <div className={styles.head}>
        {address ? (
          <button type="button" className={styles.avatar} title="유튜브 채널 열기" onClick={openPage}>
            {avatar}
          </button>
        ) : (
          avatar
        )}
        <div className={styles.names}>
          <h3 title={title}>{title}</h3>
          {channel?.handle && <small>{channel.handle}</small>}
        </div>
        {grade && grade.g !== '—' && (
          <b
            className={styles.grade}
            style={{ color: grade.c }}
            title={`등급 ${grade.g} · 최근 영상 평균 ${compactCount(grade.avg)}회 기준 (자세한 산정은 📈 상세정보)`}
          >
            {grade.g}
          </b>
        )}
      </div>
      <div className={styles.tools}>
        {address && (
          <Tool help="유튜브 채널 바로가기" title={title} onClick={openPage}>
            🔗
          </Tool>
        )}
        {address && (
          <Tool help="채널 링크 복사" title={title} onClick={() => void copyLink()}>
            📋
          </Tool>
        )}
        {channel && (
          <Tool help="채널 상세정보" title={title} onClick={() => openChannel(hub, channel.id)}>
            📈
          </Tool>
        )}
        {channel && (
          <Tool help="채널 삭제" title={title} onClick={remove}>
            🗑
          </Tool>
        )}
      </div>
      <ChannelStats group={group} />
      {channel?.tags && channel.tags.length > 0 && (
        <p className={styles.tags}>
          {channel.tags.map((tag) => (
            <span key={tag}>{tag}</span>
          ))}
        </p>
      )}
      {channel?.memo?.trim() && (
        <p className={styles.memo} title={channel.memo}>
          {channel.memo}
        </p>
      )}
    </div>
  )
}

interface ToolProps {
  readonly help: string
  readonly title: string
  readonly children: ReactNode
  readonly onClick: () => void
}

function Tool({ help, title, children, onClick }: ToolProps) {
  return (
    <button type="button" className={styles.tool} title={help} aria-label={`${title} ${help}`} onClick={onClick}>
      {children}
    </button>
  )
}

function ChannelStats({ group: { channel } }: { readonly group: ChannelGroup }) {
  const counts = useHubRecord((record) => channelCounts(record).get(channel?.id ?? ''))
  if (!counts || hasNoChannelStats(counts)) return null
  const { subscriberCount, viewCount, videoCount } = counts
  return (
    <dl className={styles.stats}>
      <dt>구독자</dt>
      <dd>{formatStatCount(subscriberCount)}</dd>
      <dt>총 조회수</dt>
      <dd>{formatViewTimes(viewCount)}</dd>
      <dt>총 영상 수</dt>
      <dd>{videoCount === undefined ? '—' : groupedNumber(videoCount)}</dd>
    </dl>
  )
}

function ChannelGroupVideos({ group: { key, title, items } }: { readonly group: ChannelGroup }) {
  const { store } = useHub()
  const wanted = useHubRecord((record) => record.rowPages[key] ?? 0)
  const { items: shown, page, pageCount } = paginate(items, wanted, videosPerChannelPage)
  const goTo = (next: number) => patchStore(store, { rowPages: { ...store.get().rowPages, [key]: next } })
  const turn = (to: number, label: string, name: string) => (
    <button type="button" className={styles.turn} aria-label={`${title} 영상 ${name}`} onClick={() => goTo(to)}>
      {label}
      <small>{`${to + 1} / ${pageCount}`}</small>
    </button>
  )
  return (
    <div key={page} className={styles.videos}>
      {page > 0 && turn(page - 1, '← 이전', '이전 페이지')}
      <VideoGrid items={shown} form={dominantForm(items)} look="row" />
      {page < pageCount - 1 && turn(page + 1, '다음 →', '다음 페이지')}
    </div>
  )
}

/** Why a channel that is watched has nothing to show. */
function EmptyRow({ group: { channel, channelId } }: { readonly group: ChannelGroup }) {
  const collected = useHubRecord((record) => itemsByChannel(record).get(channelId ?? '')?.length ?? 0)
  const isFiltered = useHubRecord((record) => activeConditions(shownFilter(record)).length > 0)
  const isSearched = useHubRecord((record) => record.search.trim() !== '')
  if (collected === 0) {
    return (
      <p className={styles.empty}>
        {channel?.lastVideoId === null
          ? '🔄 이 채널을 처음부터 다시 훑는 중이에요 — 조건이 바뀌었거나 방금 담겼어요. 잠시 뒤 채워집니다.'
          : '🌱 조건에 맞는 영상이 아직 없어요 — 등록은 돼 있고, 조건에 맞는 새 영상이 올라오면 담깁니다.'}
      </p>
    )
  }
  if (!isFiltered && !isSearched) {
    return <p className={styles.empty}>{`🔍 모아둔 영상 ${collected}개가 지금 목록에 안 잡혔어요.`}</p>
  }
  const cause = isFiltered && isSearched ? '지금 필터와 검색어에' : isFiltered ? '지금 필터에' : '지금 검색어에'
  return (
    <p className={styles.empty}>
      {`🔍 모아둔 영상 ${collected}개가 `}
      <b>{cause}</b>
      {` 다 걸렸어요. ${isFiltered ? '위 노란 띠에서 필터를 끄면' : '검색어를 지우면'} 보여요.`}
    </p>
  )
}

/*
 * Decides what stands in the main area: a list, or the notice that fits the reason for its
 * absence. ListArea reads the record once and passes it down, so the branches judge the same
 * state. Lists chooses between saved references, the analysis, rows by channel and the video grid,
 * and NothingToShow tells apart what is filtered away, not yet collected or not yet registered.
 * Paged lists share the page number in the record, and the pager scrolls back to the top through a
 * ref held here.
 */
import { useRef } from 'react'
import { dominantForm, formLabels } from '../../../../common/monitor/hub-item.ts'
import { refreshMinutes } from '../../../../common/monitor/monitor-texts.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { categoryView } from '../folders/folder-choice.ts'
import { shownFilter } from '../folders/folder-filter.ts'
import { scrollBelowHead } from '../frame/sticky-head.tsx'
import { channelRows, videoList } from '../items/channel-groups.ts'
import { channelGroupPageSize, paginate, videoPageSize } from '../items/pages.ts'
import { collectedItems, directItems, visibleItems } from '../items/source-items.ts'
import { useHub, useHubLists } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { hasReadLists, sourceOf } from '../state/shown-part.ts'
import { HubChannelRow } from './channel-row.tsx'
import { FilteredEmptyNotice } from './filtered-empty-notice.tsx'
import { FolderAnalysis } from './folder-analysis.tsx'
import { HubPager } from './hub-pager.tsx'
import styles from './notices.module.css'
import { UnreadNotice } from './unread-notice.tsx'
import { VideoGrid } from './video-grid.tsx'

interface ListAreaProps {
  /** Leads to where channels are registered. */
  readonly onManageChannels: () => void
  /** Opens the dialog that saves a video by its link. */
  readonly onAddVideo: (() => void) | null
}

/** The videos of the desk, or why there are none. */
export function ListArea(props: ListAreaProps) {
  const top = useRef<HTMLDivElement>(null)
  const record = useHubLists((whole) => whole)
  // Does nothing while the ref is empty, which can be the case when the pager's delayed call comes
  // after the area has gone.
  const toTop = () => top.current && scrollBelowHead(top.current)
  return (
    <div ref={top}>
      {visibleItems(record).length > 0 ? (
        <Lists record={record} onTurn={toTop} />
      ) : !hasReadLists(record) ? (
        <UnreadNotice />
      ) : (
        <NothingToShow {...props} record={record} />
      )}
    </div>
  )
}

function Lists({ record, onTurn }: { readonly record: HubRecord; readonly onTurn: () => void }) {
  // References are paged straight from the visible items. This branch returns before the folder
  // filter is read, so its view and conditions play no part here.
  if (sourceOf(record) === 'direct') {
    const paged = paginate(visibleItems(record), record.page, videoPageSize)
    return (
      <>
        <VideoGrid items={paged.items} form={record.direct.form} look="saved" />
        <HubPager paged={paged} unit="영상" onTurn={onTurn} />
      </>
    )
  }
  const { view } = shownFilter(record)
  // The analysis covers the folder as a whole and has no pages, so it gets neither record nor
  // pager.
  if (view === 'analysis') return <FolderAnalysis />
  if (view === 'channel') {
    const paged = paginate(channelRows(record), record.page, channelGroupPageSize)
    if (paged.total === 0) return <FilteredEmptyNotice />
    return (
      <>
        {paged.items.map((group) => (
          <HubChannelRow key={group.key} group={group} />
        ))}
        <HubPager paged={paged} unit="채널" onTurn={onTurn} />
      </>
    )
  }
  // Having visible items doesn't mean that the list has any: the filter may still remove them all,
  // hence the check of the total.
  const paged = paginate(videoList(record), record.page, videoPageSize)
  if (paged.total === 0) return <FilteredEmptyNotice />
  // The form is taken from all collected items and not from the current page, so the grid keeps
  // its form when a page is turned.
  return (
    <>
      <VideoGrid items={paged.items} form={dominantForm(collectedItems(record))} look="grid" />
      <HubPager paged={paged} unit="영상" onTurn={onTurn} />
    </>
  )
}

/**
 * The checks run from the nearest cause to the farthest: items that exist but are hidden, then
 * channels without items, then no channels at all. Changing the order would, for example, tell
 * someone with a strict filter to wait for videos.
 */
function NothingToShow(props: ListAreaProps & { readonly record: HubRecord }) {
  const { record, onManageChannels } = props
  if (sourceOf(record) === 'direct') {
    return directItems(record).length > 0 ? <OtherReferences record={record} /> : <NoReferences {...props} />
  }
  if (collectedItems(record).length > 0) return <FilteredEmptyNotice />
  // The number shown is that of the current category, but the minutes are worked out from all
  // channels in the record. With 5 channels here out of 40, the text says 5 and the round is
  // reckoned for 40.
  const channels = categoryView(record).channels.length
  if (channels > 0) {
    return (
      <section className={styles.notice}>
        <span className={styles.sign}>📡</span>
        <h2>아직 모인 영상이 없어요</h2>
        <p>
          채널 <b>{`${channels}개`}</b>
          {`를 지켜보는 중이에요. 앱이 켜져 있는 동안 평균 ${refreshMinutes(record.channels.length)}분마다 한 바퀴 돌며 새 영상을 모아둘게요 — 방금 담으셨다면 첫 확인까지 조금만 기다려 주세요.`}
        </p>
      </section>
    )
  }
  return (
    <section className={styles.notice}>
      <span className={styles.sign}>📡</span>
      <h2>아직 담아둔 채널이 없어요</h2>
      <p>관심 있는 채널을 담아두면, 새 영상을 제가 알아서 모아둘게요. 대표님만 보는 개인 목록이에요.</p>
      <div className={styles.buttons}>
        <Button look="panel" onClick={onManageChannels}>
          📡 관심 채널 담기
        </Button>
      </div>
    </section>
  )
}

/** References there are, but none of the chosen kind. */
function OtherReferences({ record: { direct } }: { readonly record: HubRecord }) {
  const { store } = useHub()
  // The nested object is replaced whole, so the current choices are spread in first; without that,
  // changing the form would lose the tag.
  const show = (change: Partial<HubRecord['direct']>) => patchStore(store, { direct: { ...direct, ...change } })
  // The way out depends on the tag. A chosen tag is lifted first with the form kept; if that still
  // shows nothing, this notice returns without a tag and offers the other form.
  const other = direct.form === 'shorts' ? 'long' : 'shorts'
  return (
    <section className={styles.notice}>
      {direct.tag === null ? (
        <>
          <h2>{`${formLabels[direct.form]} 영상이 없어요.`}</h2>
          <Button look="panel" onClick={() => show({ form: other })}>
            {`${formLabels[other]} 보기`}
          </Button>
        </>
      ) : (
        <>
          <h2>선택한 장르 태그에 해당하는 영상이 없어요.</h2>
          <Button look="panel" onClick={() => show({ tag: null })}>
            모두 보기
          </Button>
        </>
      )}
    </section>
  )
}

/**
 * Offers two ways to begin. The button for adding a video is left out when onAddVideo is null,
 * while the one for channels is there in both cases.
 */
function NoReferences({ onAddVideo, onManageChannels }: ListAreaProps) {
  return (
    <section className={styles.notice}>
      <span className={styles.sign}>📥</span>
      <h2>아직 담은 영상이 없어요</h2>
      <p>참고할 유튜브 영상을 담아두면 여기 모여요.</p>
      <div className={styles.buttons}>
        {onAddVideo && (
          <Button look="panel" onClick={onAddVideo}>
            ＋ 영상 담기
          </Button>
        )}
        <Button look="panel" onClick={onManageChannels}>
          📡 채널에서 자동으로 모으기
        </Button>
      </div>
    </section>
  )
}

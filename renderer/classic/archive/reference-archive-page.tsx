/*
 * Puts the archive page together: the videos or the followed channels in the middle, a drawer for
 * the selected video, and the dialogs. The page owns the filter choice, the order, the view and
 * the selection, while useArchive and useFollowedChannels own the data that is read. The items
 * pass through the filter and then the sort, and the cards, the count, the selection and the
 * filter dialog's result all rest on that one list. After a change, the drawer and the dialogs
 * call reload, and the new data comes down again from here.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { channelName } from '../../../common/archive/channel-texts.ts'
import { type ArchiveSort, filterReferences, sortReferences } from '../../../common/archive/reference-list.ts'
import type { FollowedChannel, ReferenceItem } from '../../../common/references/reference-records.ts'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import { showToast } from '../../kit/notices/toast.tsx'
import { PhotoZoom } from '../../kit/photo-zoom.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { ClassicNavHeader, type ClassicNavKey } from '../classic-nav-header.tsx'
import { ArchiveBrand } from './archive-brand.tsx'
import { type ArchiveChoice, everything, filterOf } from './archive-filter.ts'
import { ArchiveTools } from './archive-tools.tsx'
import { SubscribedChannelStrip } from './channel-strip.tsx'
import { ReferenceDetailDrawer } from './detail-drawer.tsx'
import { FilterDialog } from './filter-dialog.tsx'
import { NewReferenceDialog } from './new-reference-dialog.tsx'
import styles from './reference-archive-page.module.css'
import { type ArchiveView, ReferenceCards } from './reference-cards.tsx'
import { TagManagerDialog } from './tag-manager-dialog.tsx'
import { type Archive, type FollowedChannels, useArchive, useFollowedChannels } from './use-archive.ts'

export interface ReferenceArchivePageProps {
  /** Null while nobody can make a video of an archived one. */
  readonly onMake: ((item: ReferenceItem) => void) | null
  /**
   * 'help' is no key of the navigation header; it comes from the button at the side.
   */
  readonly onNavigate: (key: ClassicNavKey | 'help') => void
  readonly monitorBadge: number
  /**
   * Without it the settings button isn't drawn.
   */
  readonly onOpenSettings?: () => void
}

type ArchiveTab = 'channels' | 'references'

/** The videos from which the user learns, sorted, noted on and found again. */
export default function ReferenceArchivePage(props: ReferenceArchivePageProps) {
  const { onMake, onNavigate, monitorBadge, onOpenSettings } = props
  const archive = useArchive()
  const followed = useFollowedChannels()
  const [tab, setTab] = useState<ArchiveTab>('references')
  // Kept here rather than in the dialog, so it outlasts closing that. Its search text serves both
  // tabs.
  const [choice, setChoice] = useState<ArchiveChoice>(everything)
  const [sort, setSort] = useState<ArchiveSort>('recent_desc')
  const [view, setView] = useState<ArchiveView>('grid')
  // Only the id is kept, so that after a reload the drawer shows the item as newly read, not an
  // old copy.
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [openDialog, setOpenDialog] = useState<'filter' | 'new' | null>(null)
  // Kept apart from openDialog, because the tag manager opens from the filter dialog, which stays
  // open beneath it.
  const [isManagingTags, setIsManagingTags] = useState(false)
  const [zoomed, setZoomed] = useState<string | null>(null)

  // Filtering comes first, so only what is left has to be sorted. The memo spares both when
  // something else changes, such as the selection.
  const shown = useMemo(
    () => sortReferences(filterReferences(archive.items, filterOf(choice)), sort),
    [archive.items, choice, sort],
  )
  // Looked up among the shown items, not all of them, so that the drawer never stands open for a
  // video missing from the list.
  const selected = shown.find(({ id }) => id === selectedId) ?? null
  // A video that is filtered out is let go, and doesn't come back by itself.
  if (selectedId !== null && !selected) setSelectedId(null)
  // Prepared for the channel names alone; the videos get their search through filterOf.
  const search = choice.search.trim().toLowerCase()
  // Counts all followed channels, whatever the search text, for the label of the tab.
  const followedCount = followed.channels?.length ?? 0
  // Part of a name is enough: ' Food ' becomes 'food' and finds 'Seafood TV'. An empty search
  // finds every channel, since each text includes the empty one.
  const channels = (followed.channels ?? []).filter((channel) => channelName(channel).toLowerCase().includes(search))
  const isReferences = tab === 'references'
  // Until the list has been read, a dash stands in place of the count, so that an unread list
  // doesn't pass for an empty one.
  const isCounted = isReferences ? archive.isRead : followed.channels !== null

  // The keys matter here. A new view or order mounts the cards afresh, and another video mounts a
  // new drawer, so that no state inside the drawer is carried over from one video to the next.
  return (
    <div className={styles.page}>
      <aside className={styles.side}>
        <ArchiveBrand />
        <button type="button" className={styles.sideButton} onClick={() => onNavigate('help')}>
          <span className={styles.question} aria-hidden="true">
            ?
          </span>
          도움말
        </button>
        {onOpenSettings && (
          <button type="button" className={styles.sideButton} onClick={onOpenSettings}>
            <Icon path={iconPaths.cog} />
            설정
          </button>
        )}
        <div className={styles.tabs}>
          <button type="button" aria-pressed={isReferences} onClick={() => setTab('references')}>
            레퍼런스 영상
          </button>
          <button type="button" aria-pressed={!isReferences} onClick={() => setTab('channels')}>
            {`채널 목록${followedCount > 0 ? ` (${followedCount})` : ''}`}
          </button>
        </div>
      </aside>
      <section className={styles.main}>
        <ClassicNavHeader active="reference" onNavigate={onNavigate} monitorBadge={monitorBadge} />
        <header>
          <h1 className={styles.title}>{isReferences ? '레퍼런스 탐색' : '구독 채널'}</h1>
          <p className={styles.count}>
            결과 <b>{!isCounted ? '–' : isReferences ? shown.length : channels.length}</b>개 · 보기{' '}
            <b>{view === 'grid' ? '그리드' : '리스트'}</b>
          </p>
        </header>
        <ArchiveTools
          choice={choice}
          onChoice={setChoice}
          sort={sort}
          onSort={setSort}
          view={view}
          onView={setView}
          onFilter={() => setOpenDialog('filter')}
          onNew={() => setOpenDialog('new')}
        />
        {isReferences ? (
          <ArchiveContent archive={archive} isEmpty={shown.length === 0}>
            <ReferenceCards
              key={`${view} ${sort}`}
              items={shown}
              view={view}
              selected={selectedId}
              onSelect={({ id }) => setSelectedId(id)}
              onFavorite={archive.toggleFavorite}
              onZoom={setZoomed}
            />
          </ArchiveContent>
        ) : (
          <ChannelList followed={followed} channels={channels} />
        )}
      </section>
      {selected && (
        <ReferenceDetailDrawer
          key={selected.id}
          item={selected}
          taxonomy={archive.taxonomy}
          onClose={() => setSelectedId(null)}
          onMake={onMake}
          onChanged={archive.reload}
          onZoom={setZoomed}
          onSubscribed={followed.reload}
        />
      )}
      {openDialog === 'filter' && (
        <FilterDialog
          choice={choice}
          onChange={setChoice}
          items={archive.items}
          taxonomy={archive.taxonomy}
          foundCount={shown.length}
          onManageTags={() => setIsManagingTags(true)}
          onClose={() => setOpenDialog(null)}
        />
      )}
      {isManagingTags && (
        <TagManagerDialog
          taxonomy={archive.taxonomy}
          onClose={() => setIsManagingTags(false)}
          onChanged={archive.reload}
        />
      )}
      {openDialog === 'new' && (
        <NewReferenceDialog taxonomy={archive.taxonomy} onClose={() => setOpenDialog(null)} onSaved={archive.reload} />
      )}
      {zoomed && <PhotoZoom src={zoomed} alt="확대 사진" onClose={() => setZoomed(null)} />}
    </div>
  )
}

interface ArchiveContentProps {
  readonly archive: Archive
  /**
   * Tells of the list after the filter, whereas archive.items is the whole of it.
   */
  readonly isEmpty: boolean
  readonly children: ReactNode
}

function ArchiveContent({ archive: { items, isLoading, problem, reload }, isEmpty, children }: ArchiveContentProps) {
  // A problem comes before all else, but it doesn't hide videos that were read earlier: they stay
  // below the message.
  if (problem !== null) {
    return (
      <>
        <LoadProblem text={problem} onRetry={reload} />
        {items.length > 0 && children}
      </>
    )
  }
  // What is there stays while it is read anew, so that the list doesn't jump back to its top.
  if (isLoading && items.length === 0) return <p className={styles.said}>불러오는 중...</p>
  // Reached once there are items or nothing is loading, so an archive without videos and a filter
  // that leaves none show the same text.
  return isEmpty ? <p className={styles.said}>조건에 맞는 레퍼런스가 없습니다.</p> : children
}

function LoadProblem({ text, onRetry }: { readonly text: string; readonly onRetry: () => void }) {
  return (
    <div className={styles.said} role="alert">
      {text}
      <button type="button" className={styles.sideButton} onClick={onRetry}>
        다시 시도
      </button>
    </div>
  )
}

interface ChannelListProps {
  readonly followed: FollowedChannels
  /** Those that the search text leaves. */
  readonly channels: readonly FollowedChannel[]
}

/**
 * Works out which of the states to show from followed, but draws the channels already narrowed by
 * the search. Unsubscribing asks first, then has the list read again rather than taking the
 * channel out here.
 */
function ChannelList({ followed, channels }: ChannelListProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const unsubscribe = async (channel: string) => {
    const agreed = await confirm({
      title: '이 채널 구독을 해지할까요?',
      description: '새 영상을 더는 받아오지 않아요. 이미 담은 영상은 그대로 남습니다.',
      confirmLabel: '구독 해지',
      tone: 'light',
    })
    if (!agreed) return
    // The catch turns a failure into a toast and lets the function go on, so the reload below
    // happens either way and the list shows what the service really holds.
    await desktop.referenceUnsubscribeChannel(channel).catch((failure) => {
      showToast({ kind: 'error', text: `구독을 해지하지 못했어요 — ${failureSentence(failure, 'company')}` })
    })
    followed.reload()
  }
  // Null means not read. Loading and failure are told apart only in that case, so a list that is
  // there stays in view while it is read again.
  if (!followed.channels) {
    return followed.isLoading ? (
      <p className={styles.said}>불러오는 중...</p>
    ) : (
      <LoadProblem text="채널 목록을 불러오지 못했습니다." onRetry={followed.reload} />
    )
  }
  if (channels.length === 0) {
    return <p className={styles.said}>구독한 채널이 없습니다. 영상 상세에서 ‘＋ 채널 구독’을 눌러보세요.</p>
  }
  return (
    <div className={styles.channels}>
      {channels.map((channel) => (
        <SubscribedChannelStrip
          key={channel.channel_id}
          channel={channel}
          onUnsubscribe={() => void unsubscribe(channel.channel_id)}
        />
      ))}
    </div>
  )
}

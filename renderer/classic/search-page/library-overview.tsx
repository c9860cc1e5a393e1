/*
 * Draws the card that sums up what is searched: the user's own files in one column and the
 * subscribed channels in the other, each with a count and its first few rows. The two lists load
 * apart, so one column can fill while the other still waits. A list that has not been read is kept
 * apart from an empty one, and its count and empty text stay blank. The column heads and the
 * manage button lead to the management tabs through onManage.
 */
import type { ReactNode } from 'react'
import { groupedNumber } from '../../../common/number-text.ts'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { Card } from '../../kit/classic/surface.tsx'
import { Icon } from '../../kit/icon.tsx'
import { type Desktop, useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { useLocalThumbnail } from '../../library/local-thumbnail.ts'
import styles from './library-overview.module.css'
import type { ManageTab } from './library-search-page.tsx'
import { LibraryStatusPill } from './library-status-pill.tsx'
import { colorForName, searchIcons, searchTheme } from './search-theme.ts'
import { ChannelAvatar, SearchButton, SourceThumb } from './search-widgets.tsx'

/**
 * A subscription joined with its progress by loadChannels, cut down to what a row shows.
 */
interface OverviewChannel {
  readonly id: string
  readonly title: string
  readonly picture: string
  readonly completed: number
}

/**
 * Limits the rows of each column; the counts beside the titles still cover the whole lists.
 */
const shownRows = 4

/** What clips are looked for in. */
export function LibraryOverview({ onManage }: { readonly onManage: (tab: ManageTab) => void }) {
  const desktop = useDesktop()
  // Both results are tested for truth below. An empty array passes that test, so "none" gets its
  // count and its text, while a list still being read gets neither.
  const listedFilms = useLoaded(() => desktop.searchListLibrary(), 'films')
  const listedChannels = useLoaded(() => loadChannels(desktop), 'channels')
  // Nobody says how many there are before they have been read.
  const summary = [
    listedFilms && `내 파일 ${listedFilms.length}편`,
    listedChannels && `채널 ${listedChannels.length}개`,
  ].filter(Boolean)
  // From here an unread list acts as an empty one, so rows can be cut without a check. Texts that
  // must tell the two apart go back to listedFilms and listedChannels.
  const films = listedFilms ?? []
  const channels = listedChannels ?? []
  // Ready means analysed and still on disk: of 5 films with 3 completed, one of which has lost its
  // file, the column says 2/5.
  const ready = films.filter(({ status, file_missing }) => status === 'completed' && !file_missing).length
  return (
    <Card>
      <header className={styles.head}>
        <Icon path={searchIcons.layers} />
        <div className={styles.words}>
          <h2 className={styles.title}>검색 대상 라이브러리</h2>
          <p className={styles.note}>{summary.join(' · ') || '…'}</p>
        </div>
        <SearchButton kind="secondary" icon={searchIcons.cog} onClick={() => onManage('files')}>
          관리
        </SearchButton>
      </header>
      <div className={styles.columns}>
        <OverviewColumn
          icon="folder"
          color={searchTheme.own}
          title="내 파일"
          count={listedFilms ? `${ready}/${films.length} 완료` : ''}
          emptyText={listedFilms && '아직 추가한 원본이 없습니다.'}
          onOpen={() => onManage('files')}
        >
          {films.slice(0, shownRows).map((film) => (
            <LibraryFileRow key={film.local_video_id} film={film} />
          ))}
        </OverviewColumn>
        <OverviewColumn
          icon="youtube"
          color={searchTheme.shared}
          title="구독 채널"
          count={listedChannels ? `${channels.length}개` : ''}
          emptyText={listedChannels && '구독한 채널이 없습니다.'}
          onOpen={() => onManage('channels')}
        >
          {channels.slice(0, shownRows).map(({ id, title, picture, completed }) => (
            <li key={id} className={styles.row}>
              <ChannelAvatar title={title} picture={picture} size={28} />
              <span className={styles.name}>{title}</span>
              <span className={styles.note}>{`${groupedNumber(completed)}편`}</span>
            </li>
          ))}
        </OverviewColumn>
      </div>
    </Card>
  )
}

/**
 * Reads subscriptions and progress side by side and joins them by channel id. If either read
 * fails, the whole load fails, so no channel is shown with a count that was never read.
 */
async function loadChannels(desktop: Desktop): Promise<readonly OverviewChannel[]> {
  const [channels, progress] = await Promise.all([
    desktop.searchListSubscriptions(),
    desktop.searchChannelProgressAll(),
  ])
  // Progress has a row per channel and status, so both must fit before `n` is taken. A channel
  // with no completed row gets 0, and one without a title goes by its id.
  return channels.map(({ channel_id, title, avatar_url }) => ({
    id: channel_id,
    title: title || channel_id,
    picture: avatar_url,
    completed: progress.find((row) => row.channel_id === channel_id && row.status === 'completed')?.n ?? 0,
  }))
}

interface OverviewColumnProps {
  readonly icon: 'folder' | 'youtube'
  readonly color: string
  readonly title: string
  readonly count: string
  /** Null while nobody knows whether there are any. */
  readonly emptyText: string | null
  readonly onOpen: () => void
  readonly children: readonly ReactNode[]
}

/**
 * Shows the rows, or the empty text when there are none; a null text leaves the paragraph blank.
 * Counting `children` works because each caller passes one mapped array as the only child, which
 * React hands over as that array.
 */
function OverviewColumn({ icon, color, title, count, emptyText, onOpen, children }: OverviewColumnProps) {
  return (
    <section className={styles.column}>
      <button type="button" className={styles.link} onClick={onOpen}>
        <Icon path={searchIcons[icon]} size={16} stroke={color} />
        <span className={styles.name}>{title}</span>
        <span className={styles.note}>{count}</span>
      </button>
      {children.length > 0 ? <ul className={styles.rows}>{children}</ul> : <p className={styles.note}>{emptyText}</p>}
    </section>
  )
}

/**
 * A component of its own because the thumbnail hook has to run once per film, and hooks cannot be
 * called in a loop of changing length. A missing file outranks the analysis: even a completed film
 * then gets the failed pill.
 */
function LibraryFileRow({ film }: { readonly film: ListedLibraryVideo }) {
  const { local_video_id, file_name, file_missing, status } = film
  const picture = useLocalThumbnail(local_video_id, !file_missing)
  return (
    <li className={styles.row}>
      <SourceThumb picture={picture} color={colorForName(file_name)} width={28} height={37} />
      <span className={styles.name}>{file_name}</span>
      <LibraryStatusPill status={file_missing ? 'failed' : status} />
    </li>
  )
}

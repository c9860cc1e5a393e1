/*
 * Holds the search page, which follows the status of the clip search: a drop zone while idle,
 * progress while searching, results when done. The search is read through useClipSearch; the page
 * itself keeps only the open management tab and the match being played. Choosing a segment in the
 * results opens a player under them, the embedded one for shared videos and the local one for the
 * user's own films. While a management tab is open, its view takes the place of the whole page.
 */
import { useState } from 'react'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { classNames } from '../../kit/class-names.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Card } from '../../kit/classic/surface.tsx'
import { Icon } from '../../kit/icon.tsx'
import { ChannelSourcePanel } from '../../library/channel-source-panel.tsx'
import { LibraryFileList } from '../../library/library-file-list.tsx'
import { classicWords } from '../../library/library-words.ts'
import { useLibraryFilms } from '../../library/use-library-films.ts'
import { ClipDropZone } from './clip-drop-zone.tsx'
import { closeClipSearch, useClipSearch } from './clip-search.ts'
import { EmbedMatchPlayer } from './embed-match-player.tsx'
import { LibraryOverview } from './library-overview.tsx'
import styles from './library-search-page.module.css'
import { LocalMatchPlayer } from './local-match-player.tsx'
import { SearchProgressCard } from './search-progress-card.tsx'
import { SearchResultView } from './search-result-view.tsx'
import { searchIcons, searchTheme } from './search-theme.ts'
import { SearchPill } from './search-widgets.tsx'

export type ManageTab = 'channels' | 'files'

/** Finds where a clip comes from, and leads to what it is looked for in. */
export default function LibrarySearchPage() {
  // Null shows the search; a tab shows the management view on that tab.
  const [managing, setManaging] = useState<ManageTab | null>(null)
  const clips = useClipSearch()
  const { search } = clips
  // The match being played, or null for no player. It does not follow the search by itself, so
  // `start` and `reset` clear it; otherwise the last clip's player would stay under the next
  // search.
  const [open, setOpen] = useState<MatchSegment | null>(null)
  const start = (clip: string, kind: 'file' | 'url') => {
    setOpen(null)
    // Nothing waits for the outcome here, because progress, results and problems are all drawn
    // from `search`.
    void clips.start(clip, kind)
  }
  const reset = () => {
    setOpen(null)
    closeClipSearch()
  }
  // Has to stay below the hooks, since React needs the same hooks in the same order on each
  // render. The state above outlives the visit, so a match that was open is shown again on the way
  // back.
  if (managing) return <LibraryManagement tab={managing} onTab={setManaging} onBack={() => setManaging(null)} />
  // The key on the content mounts it anew whenever the status changes. The embedded player is
  // keyed by video and range start because it reads its start only once; the local player follows
  // a new start in an effect and needs no key. bringIntoView is one constant function, so React
  // calls it when the player's box appears and not on later renders: choosing another match while
  // one is open does not scroll again.
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        <header className={styles.head}>
          <SearchPill color={searchTheme.accent} icon="target">
            라이브러리 검색
          </SearchPill>
          <h1 className={styles.title}>
            이 클립, 어떤 원본에서
            <br />
            나왔는지 찾아드릴게요
          </h1>
          <p className={styles.lead}>
            쇼츠나 편집 클립을 올리면, 분석해 둔 영화·드라마·채널에서 같은 장면을 찾아 정확한 타임코드까지 짚어드립니다.
          </p>
        </header>
        <div key={search.status} className={styles.content}>
          {search.status === 'searching' && <SearchProgressCard search={search} />}
          {search.status === 'done' && (
            <SearchResultView
              search={search}
              onOpen={setOpen}
              onReset={reset}
              onAddFilms={() => setManaging('files')}
            />
          )}
          {search.status === 'idle' && <ClipDropZone onClip={start} />}
        </div>
        {search.status === 'idle' && search.problem !== null && (
          <p className={styles.problem} role="alert">{`검색 실패: ${search.problem}`}</p>
        )}
        {open && (
          <div ref={bringIntoView}>
            <Card>
              {open.source === 'shared' ? (
                <EmbedMatchPlayer key={`${open.video_id} ${open.original_range[0]}`} segment={open} />
              ) : (
                <LocalMatchPlayer segment={open} />
              )}
            </Card>
          </div>
        )}
        {search.status === 'idle' && <HowItWorks />}
        <LibraryOverview onManage={setManaging} />
      </div>
    </div>
  )
}

/** The player opens under the results, which may fill the window. */
const bringIntoView = (player: HTMLElement | null) => player?.scrollIntoView({ block: 'center', behavior: 'smooth' })

/**
 * Icon, title and text of each step, in the order that gives the step numbers. `as const` keeps
 * the icon names literal, so they can index searchIcons; the titles double as React keys and must
 * differ.
 */
const steps = [
  ['folder', '원본을 분석', '영화·드라마나 유튜브 채널을 라이브러리에 넣으면 소리의 지문을 떠 둬요.'],
  ['upload', '클립을 올리기', '출처가 궁금한 클립을 끌어다 놓거나 주소를 붙여넣으세요.'],
  ['target', '원본 + 구간 확인', '어느 원본의 몇 분 몇 초인지, 얼마나 정확한지까지 짚어드려요.'],
] as const

function HowItWorks() {
  return (
    <ol className={styles.steps}>
      {steps.map(([icon, title, text], index) => (
        <li key={title}>
          <Card padding={16}>
            <span className={styles.step}>
              <Icon path={searchIcons[icon]} size={18} />
              {`STEP ${index + 1}`}
            </span>
            <h2 className={styles.stepTitle}>{title}</h2>
            <p className={styles.stepText}>{text}</p>
          </Card>
        </li>
      ))}
    </ol>
  )
}

/**
 * The page owns the chosen tab, so the view opens on the one whose button led here.
 */
interface LibraryManagementProps {
  readonly tab: ManageTab
  readonly onTab: (tab: ManageTab) => void
  readonly onBack: () => void
}

/**
 * The first item of each entry must be a ManageTab, as it is handed to onTab and compared with the
 * open tab.
 */
const manageTabs = [
  ['files', '내 파일', 'folder', searchTheme.own],
  ['channels', '구독 채널', 'youtube', searchTheme.shared],
] as const

/**
 * Only the chosen panel is mounted, so changing tabs drops whatever state the other one kept in
 * its components.
 */
function LibraryManagement({ tab, onTab, onBack }: LibraryManagementProps) {
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        <header className={styles.manageHead}>
          <Button
            kind="ghost"
            icon={searchIcons.back}
            title="검색으로 돌아가기"
            label="검색으로 돌아가기"
            onClick={onBack}
          />
          <h1 className={styles.manageTitle}>라이브러리 관리</h1>
        </header>
        <div className={styles.tabs}>
          {manageTabs.map(([key, label, icon, color]) => (
            <button
              key={key}
              type="button"
              className={classNames(styles.tab, key === tab && styles.chosen)}
              aria-pressed={key === tab}
              onClick={() => onTab(key)}
            >
              <Icon path={searchIcons[icon]} size={16} stroke={color} />
              {label}
            </button>
          ))}
        </div>
        <Card>
          {tab === 'files' ? <OwnFiles /> : <ChannelSourcePanel words={classicWords} leaveWith="searchUnsubscribe" />}
        </Card>
      </div>
    </div>
  )
}

/**
 * A component of its own, so that useLibraryFilms runs only while the files tab is open.
 */
function OwnFiles() {
  return <LibraryFileList library={useLibraryFilms()} words={classicWords} />
}

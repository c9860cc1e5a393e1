/*
 * Builds the desk from the hub's record. HubLayout picks the channel desk or the collection desk
 * and puts the aside, the layers and the legacy question around it. On the channel desk the shown
 * sub-tab decides which part appears, once the folders have loaded; on the collection desk the
 * shown source does. Presses go back as patches to the hub's store, or to the office room when
 * they lead to another desk, and the components follow through useHubRecord.
 */
import { useLayoutEffect, useRef } from 'react'
import { collectorStatusLine } from '../../../../common/monitor/collector-status.ts'
import { patchStore } from '../../../../common/store.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { ChannelManagerPanel } from '../channels/channel-manager-panel.tsx'
import { CollectionCriteriaEditor } from '../criteria/collection-criteria-editor.tsx'
import { HubLayers } from '../detail/hub-layers.tsx'
import { DispatchBar } from '../dispatch/dispatch-bar.tsx'
import { categoryView, selectedFolder } from '../folders/folder-choice.ts'
import { FasterThanUsualList } from '../lists/faster-than-usual.tsx'
import { FolderAnalysis } from '../lists/folder-analysis.tsx'
import { HubToolbar } from '../lists/hub-toolbar.tsx'
import { ListArea } from '../lists/list-area.tsx'
import { UnreadNotice } from '../lists/unread-notice.tsx'
import { openAddDialog } from '../references/add-references.ts'
import { FolderRights } from '../rights/folder-rights.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import { hasReadLists, isChannelDesk, shownSubTab, sourceOf } from '../state/shown-part.ts'
import { FolderChips } from './folder-chips.tsx'
import { FolderStatusLine, FoldersLoading } from './folder-status.tsx'
import { HubAside } from './hub-aside.tsx'
import styles from './hub-layout.module.css'
import { LegacyQuestion } from './legacy-question.tsx'
import { ReferenceBar, ReferenceChoices } from './reference-bar.tsx'
import { StickyHead } from './sticky-head.tsx'
import { SubTabBar } from './sub-tab-bar.tsx'
import { WelcomeBox } from './welcome-box.tsx'
import { YoutubeKeyTodoCard } from './youtube-key-todo.tsx'

/** Everything that a desk of the hub shows, from top to bottom. */
export function HubLayout({ desk }: { readonly desk: DeskViewModel }) {
  const watches = useHubRecord(isChannelDesk)
  const subTab = useHubRecord(shownSubTab)
  // The collection desk has the aside at all times. On the channel desk it stands only beside
  // 'manage' and 'rights'; 'track', 'analysis' and 'hot' go without it.
  const hasAside = !watches || subTab === 'manage' || subTab === 'rights'
  return (
    <div className={styles.hub}>
      <div className={styles.main}>{watches ? <ChannelDesk desk={desk} /> : <CollectionDesk desk={desk} />}</div>
      {hasAside && <HubAside />}
      <HubLayers />
      <LegacyQuestion />
    </div>
  )
}

/** The data planner's desk: channels, and what they have brought in. */
function ChannelDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { session, openKeysDesk } = useOfficeRoom()
  // SubTab isn't mounted while the folders load, so whatever state its parts keep for themselves
  // begins anew afterwards. FolderStatusLine shows nothing during a load without a problem, so the
  // two loading texts don't double up.
  const isLoading = useHubRecord((record) => record.sync === 'loading')
  return (
    <>
      <DeskHeader
        persona={desk.persona}
        session={session}
        quote="{rep}, 담아두신 채널은 제가 싹 정리해 뒀어요 😎"
        marginBottom={16}
        action={<ResumeButton member="kivra" />}
      />
      <FolderStatusLine />
      <YoutubeKeyTodoCard onOpenSettings={openKeysDesk} />
      <PartBegins />
      {isLoading ? <FoldersLoading /> : <SubTab />}
    </>
  )
}

/** Another part or folder begins with its first rows, however far the one before had been read. */
function PartBegins() {
  const subTab = useHubRecord(shownSubTab)
  const folder = useHubRecord(selectedFolder)
  // An empty marker just above the part. Its position tells whether the user has scrolled past the
  // beginning.
  const place = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are what it is for
  useLayoutEffect(() => {
    // Both values are distances from the top of the window, measured before the browser paints, so
    // the new part doesn't flash at the old position. With main at 60 and the marker at -400 the
    // desk scrolls back; with the marker at 200 the beginning is still in view and nothing moves.
    // Without a main element around it, the window's top serves as the edge.
    const top = place.current?.getBoundingClientRect().top ?? 0
    const room = place.current?.closest('main')?.getBoundingClientRect().top ?? 0
    if (top < room) place.current?.scrollIntoView({ block: 'start' })
  }, [subTab, folder])
  return <div ref={place} />
}

function SubTab() {
  const { store } = useHub()
  const subTab = useHubRecord(shownSubTab)
  // An empty list counts only once the channels are known; otherwise the welcome would flash up
  // during the first read.
  const hasNoChannels = useHubRecord((record) => record.known.channels && categoryView(record).channels.length === 0)
  // 'analysis' and 'hot' put a notice in place of their lists until these are read. 'track' keeps
  // ListArea mounted and leaves out only the dispatch bar.
  const isRead = useHubRecord(hasReadLists)
  const isOnCategoryTab = useHubRecord(({ place }) => Boolean(place?.category))
  // Here the channels are managed in another sub-tab of the same desk, while the collection desk
  // has to send the user to another one.
  const manage = () => patchStore(store, { subTab: 'manage' })
  // The hooks all stand above this switch, so that they run in the same order whichever part is
  // shown. A hook inside a case would break that as soon as the sub-tab changes.
  switch (subTab) {
    case 'manage':
      return (
        <>
          <ChannelManagerPanel tabs={<SubTabBar />} />
          <CollectorBanner />
          {hasNoChannels && <WelcomeBox />}
        </>
      )
    case 'track':
      return (
        <>
          <StickyHead>
            <FolderChips withAll />
            {!isOnCategoryTab && <CollectionCriteriaEditor />}
            {isRead && <DispatchBar />}
          </StickyHead>
          <HubToolbar />
          <CollectorBanner />
          <ListArea onManageChannels={manage} onAddVideo={null} />
        </>
      )
    case 'analysis':
      return (
        <>
          <StickyHead showsSearch>
            <FolderChips />
          </StickyHead>
          {isRead ? <FolderAnalysis /> : <UnreadNotice />}
          <CollectorBanner />
        </>
      )
    case 'hot':
      return (
        <>
          <StickyHead>
            <FolderChips />
          </StickyHead>
          {isRead ? <FasterThanUsualList /> : <UnreadNotice />}
          <CollectorBanner />
        </>
      )
    case 'rights':
      return (
        <>
          <FolderRights />
          <CollectorBanner />
        </>
      )
  }
}

/** Why nothing new comes in; a missing key is a press away. */
function CollectorBanner() {
  const { openKeysDesk } = useOfficeRoom()
  const status = useHubRecord((record) => record.collector)
  // The time comes from the record and not from the clock, so the line is worded anew whenever the
  // record's now moves on.
  const now = useHubRecord((record) => record.now)
  // Covers both a collector whose status hasn't arrived and one that isn't paused.
  if (!status?.pauseReason) return null
  const text = `⚠ ${collectorStatusLine(status, now)}`
  // For reasons other than 'no_key' the banner is plain text, as the keys desk wouldn't help
  // there.
  if (status.pauseReason !== 'no_key') return <p className={styles.banner}>{text}</p>
  return (
    <button type="button" className={styles.banner} onClick={openKeysDesk}>
      {text}
    </button>
  )
}

/** Saved videos, and on a desk without a source of its own the collected ones too. */
function CollectionDesk({ desk }: { readonly desk: DeskViewModel }) {
  const hub = useHub()
  const { session, actions } = useOfficeRoom()
  // null means a desk for both sources; an absent place gives undefined and so false.
  const hasBoth = useHubRecord(({ place }) => place?.source === null)
  const isDirect = useHubRecord((record) => sourceOf(record) === 'direct')
  // On a desk with both sources that shows the saved videos, this only switches to the collected
  // ones. If those are shown already, or the desk has saved videos alone, it leads to the desk of
  // 'kivra'. The button in ReferenceBar goes there directly in either case.
  const watchChannels = () => {
    if (hasBoth && isDirect) patchStore(hub.store, { shownSource: 'channel' })
    else actions.select('kivra')
  }
  return (
    <>
      <p className={styles.steps}>
        <b>영상 모으기</b>
        <span className={styles.done}>✓ 담기</span>→<span className={styles.current}>2 고르기</span>→
        <span>3 맡기기</span>
      </p>
      <DeskHeader persona={desk.persona} session={session} quote="담아둔 영상, 여기 다 모아놨어요." marginBottom={16} />
      <h2 className={styles.title}>{hasBoth ? '모아둔 영상' : '내가 담은 영상'}</h2>
      <p className={styles.lead}>담아두고, 마음에 드는 걸 골라 제작팀에 맡기세요</p>
      <ReferenceBar onManageChannels={() => actions.select('kivra')} />
      {isDirect ? <ReferenceChoices /> : <CollectorBanner />}
      <ListArea onManageChannels={watchChannels} onAddVideo={() => openAddDialog(hub)} />
    </>
  )
}

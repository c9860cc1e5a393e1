/*
 * Puts together the list of registered channels with the controls that narrow, sort and move it.
 * The panel picks the channels by folder and label and hands the same list to the folder settings,
 * the bulk bar and the channel list; the last then filters by form, sorts, and cuts to a number of
 * rows. Labels, ticks, the open editor and the form view live in the hub's manager store, which
 * the parts patch and read again. Folders and sort keys come from the hub record.
 */
import { type ReactNode, useMemo } from 'react'
import { formInView } from '../../../../common/monitor/hub-item.ts'
import { allChannels, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { moveManyChannels } from '../folders/folder-actions.ts'
import { selectedFolder } from '../folders/folder-choice.ts'
import { Chip } from '../frame/chip.tsx'
import { UnreadNotice } from '../lists/unread-notice.tsx'
import { RegistrationRow } from '../registration/registration-row.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import styles from './channel-manager-panel.module.css'
import { type ChannelNumbers, channelNumbers } from './channel-numbers.ts'
import { groupChannelRows, sortChannelRows } from './channel-order.ts'
import { ChannelManagerRow } from './channel-row.tsx'
import { FolderRow } from './folder-row.tsx'
import { FolderSettings } from './folder-settings.tsx'
import {
  channelListStep,
  channelsInFolder,
  folderNames,
  labelCounts,
  needsNoCategory,
  useManager,
} from './manager-state.ts'
import { SortMenu } from './sort-menu.tsx'

/** Where channels are registered, sorted into folders and annotated. The tabs stand at its head. */
export function ChannelManagerPanel({ tabs }: { readonly tabs: ReactNode }) {
  const inFolder = useHubRecord(channelsInFolder)
  const numbers = useHubRecord(channelNumbers)
  const { labels, areSettingsOpen } = useManager()
  // One of the chosen labels is enough, and no chosen label lets all pass. A channel without an
  // entry in numbers is skipped. The form of the videos isn't looked at here, so the folder
  // settings and the bulk bar get the list before that filter.
  const listed = useMemo(
    () =>
      inFolder
        .filter(({ tags = [] }) => labels.length === 0 || tags.some((tag) => labels.includes(tag)))
        .flatMap(({ id }) => numbers.get(id) ?? []),
    [inFolder, numbers, labels],
  )
  return (
    <section aria-label="채널 등록">
      <div className={styles.sticky}>
        <div className={styles.head}>
          {tabs}
          <RegistrationRow>
            <SortMenu />
          </RegistrationRow>
          <FolderRow />
          {areSettingsOpen && <FolderSettings listed={listed} />}
          <LabelRow />
        </div>
        <BulkBar listed={listed} />
      </div>
      <div className={styles.box}>
        <ChannelList listed={listed} />
      </div>
    </section>
  )
}

function LabelRow() {
  const hub = useHub()
  const counts = useHubRecord(labelCounts)
  const { labels } = useManager()
  // A chosen label keeps the row visible even when no channel carries it any more; otherwise there
  // would be no way here to release the filter.
  if (counts.size === 0 && labels.length === 0) return null
  // Replaces the whole choice. A chip passes the list with its own label added or taken out, and
  // an empty list ends the filter.
  const show = (next: readonly string[]) => patchStore(hub.manager, { labels: next })
  return (
    <div className={styles.labels}>
      🏷 라벨
      {[...counts].map(([label, count]) => (
        <Chip
          key={label}
          isOn={labels.includes(label)}
          title={`${label} 라벨이 붙은 채널만 보기 (폴더와 무관)`}
          onClick={() => show(labels.includes(label) ? labels.filter((other) => other !== label) : [...labels, label])}
        >
          {label}
          <small>{count}</small>
        </Chip>
      ))}
      {labels.length > 0 && (
        <button type="button" className={styles.link} onClick={() => show([])}>
          해제
        </button>
      )}
      <small>· 채널 행의 🏷 로 붙여요</small>
    </div>
  )
}

interface ListedProps {
  readonly listed: readonly ChannelNumbers[]
}

/** Moves the ticked channels at once; those that are no longer listed don't count. */
function BulkBar({ listed }: ListedProps) {
  const hub = useHub()
  const isEditable = useHubRecord(canEditHub)
  const folders = useHubRecord(folderNames)
  const hasNone = useHubRecord(needsNoCategory)
  const { ticked } = useManager()
  // Ticks of channels outside the list stay in the store; they are merely not counted or moved.
  const ids = listed.flatMap(({ channel }) => (ticked.has(channel.id) ? [channel.id] : []))
  if (ids.length === 0) return null
  // Clears all ticks, also those of channels that aren't listed at present.
  const untick = () => patchStore(hub.manager, { ticked: new Set() })
  // Null moves the channels out of their folders. The ids are those of the render in which the
  // button was pressed, so ticks set during the wait are not moved along.
  const move = async (folderId: string | null) => {
    // After a move that didn't go through, the ticks stay, so that it can be tried again.
    if (!(await moveManyChannels(hub, ids, folderId))) return
    // Others may have been ticked meanwhile.
    patchStore(hub.manager, { ticked: hub.manager.get().ticked.difference(new Set(ids)) })
  }
  return (
    <div className={styles.bulk}>
      <b>{`${ids.length}개 선택`}</b>→ 이동
      {hasNone && (
        <Button look="tiny" disabled={!isEditable} onClick={() => void move(null)}>
          미분류
        </Button>
      )}
      {folders.map(({ id, name }) => (
        <Button key={id} look="tiny" disabled={!isEditable} onClick={() => void move(id)}>
          {name}
        </Button>
      ))}
      <button type="button" className={styles.link} onClick={untick}>
        선택 해제
      </button>
    </div>
  )
}

function ChannelList({ listed }: ListedProps) {
  const hub = useHub()
  const keys = useHubRecord(({ channelSort }) => channelSort)
  const folderId = useHubRecord(selectedFolder)
  const { formView, labels, ticked, dragged, editor, more } = useManager()
  const sorted = useMemo(() => {
    // Empty for the view of all forms, in which case the filter below lets each channel pass.
    const form = formInView[formView]
    const ofForm = listed.filter(({ leadingForm }) => !form || leadingForm === form)
    return sortChannelRows(ofForm, keys)
  }, [listed, formView, keys])
  // Another list begins with its first rows again.
  const listKey = [folderId, ...labels, ...keys, listed.length].join(' ')
  // Extra rows count only for the list they were asked for; under another key they are ignored,
  // without having to be reset. If the step were 50, the first press would store 50 and show 100
  // rows, the second would store 100 and show 150.
  const mostShown = channelListStep + (more.listKey === listKey ? more.rows : 0)
  // The limit applies after sorting, so more rows continue the same order instead of mixing into
  // it.
  const rows = useMemo(() => groupChannelRows(sorted, keys, mostShown), [sorted, keys, mostShown])
  // Channels that are listed but not sorted in were taken out by the form view alone, and
  // hasOthers tells EmptyList so.
  if (sorted.length === 0) return <EmptyList hasOthers={listed.length > 0} folderId={folderId} />
  return (
    <>
      <ul className={styles.list}>
        {rows.map(({ numbers, head }) => (
          <ListedChannelRow key={numbers.channel.id} head={head}>
            <ChannelManagerRow
              numbers={numbers}
              isTicked={ticked.has(numbers.channel.id)}
              isDragged={dragged?.id === numbers.channel.id}
              editor={editor?.channelId === numbers.channel.id ? editor.kind : null}
            />
          </ListedChannelRow>
        ))}
      </ul>
      {sorted.length > mostShown && (
        <button
          type="button"
          className={styles.more}
          onClick={() => patchStore(hub.manager, { more: { listKey, rows: mostShown } })}
        >
          {`채널 더 보기 · ${groupedNumber(rows.length)} / ${groupedNumber(sorted.length)}`}
        </button>
      )}
    </>
  )
}

interface ListedChannelRowProps {
  /**
   * Taken from the result of groupChannelRows, so the two can't drift apart.
   */
  readonly head: ReturnType<typeof groupChannelRows>[number]['head']
  readonly children: ReactNode
}

/**
 * A fragment, so that the heading and the row both lie directly in the list. Rows without a head
 * come out bare, and a hint makes the heading a warning.
 */
function ListedChannelRow({ head, children }: ListedChannelRowProps) {
  return (
    <>
      {head && (
        <li className={classNames(styles.group, head.hint && styles.warning)}>
          <b>{head.label}</b>
          {head.count}
          {head.hint && <small>{head.hint}</small>}
        </li>
      )}
      {children}
    </>
  )
}

/**
 * The order of the cases matters. Channels that were never read come first, as nothing can be said
 * about them yet; then a form view that hides what is there; then the unassigned channels, where
 * an empty list is good news; and last a folder or hub that has none.
 */
function EmptyList({ hasOthers, folderId }: { readonly hasOthers: boolean; readonly folderId: string }) {
  const hub = useHub()
  const { formView } = useManager()
  // The choice may also be one that is no folder of the hub, which then gets the general sentence
  // at the end.
  const isFolder = useHubRecord((record) => record.hub.folders.some(({ id }) => id === folderId))
  const isRead = useHubRecord((record) => record.known.channels)
  if (!isRead) return <UnreadNotice />
  // Offers the way back to all forms only if that would show something.
  if (hasOthers && formView !== '전체') {
    return (
      <p className={styles.empty}>
        {`${formView} 채널이 없어요 — `}
        <button type="button" className={styles.link} onClick={() => patchStore(hub.manager, { formView: '전체' })}>
          전체 보기
        </button>
      </p>
    )
  }
  if (folderId === unassignedChannels) return <p className={styles.empty}>미분류 채널이 없어요 — 다 정리됐네요 👍</p>
  return (
    <p className={styles.empty}>
      {isFolder && folderId !== allChannels
        ? '이 폴더엔 아직 채널이 없어요. 위에서 이 폴더로 등록하거나, 다른 채널을 여기로 옮겨보세요.'
        : '아직 등록한 채널이 없어요. 위 링크로 등록해 보세요.'}
    </p>
  )
}

/*
 * Draws one chip per folder of the current category view and turns clicks and drops into folder
 * actions. A drag lives as `dragged` in the hub's manager store: starting to drag a folder chip
 * writes it, its presence decides which chips accept a drop, and a drop or the end of the drag
 * clears it. The row reads the same field for channels, so both kinds of drag end in one `drop`
 * function. Without a category, two extra chips stand first, for all channels and for those in no
 * folder. The last button only flips the flag that says whether the settings are open.
 */
import type { DragEvent, ReactNode } from 'react'
import { allChannels, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { createHubFolder, dropFolderOn, moveManyChannels } from '../folders/folder-actions.ts'
import { categoryView, selectedFolder } from '../folders/folder-choice.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { registerInto, selectFolder } from '../state/stored-choices.ts'
import styles from './folder-row.module.css'
import { channelCounts, folderNames, useManager } from './manager-state.ts'

/** The folders as chips: chosen with a click, put in order and filled by dragging. */
export function FolderRow() {
  const hub = useHub()
  const isEditable = useHubRecord(canEditHub)
  const { category, isReady, channels } = useHubRecord(categoryView)
  const folders = useHubRecord(folderNames)
  const counts = useHubRecord(channelCounts)
  const { dragged } = useManager()
  // Runs after a drop and also at the browser's dragend event, which comes even when a folder is
  // let go outside the chips. Without the second, the chips would go on offering themselves as
  // targets.
  const endDrag = () => patchStore(hub.manager, { dragged: null })
  const drop = (folderId: string) => {
    // The chip for unassigned channels stands for no stored folder, so a channel dropped there is
    // moved to null. A folder dropped there does nothing, because it can't be put in order next to
    // that chip.
    if (dragged?.kind === 'channel') {
      void moveManyChannels(hub, [dragged.id], folderId === unassignedChannels ? null : folderId)
    } else if (dragged && folderId !== unassignedChannels) void dropFolderOn(hub, dragged.id, folderId)
    // The drag is cleared at once, without waiting for the move to be stored.
    endDrag()
  }
  const addFolder = () => {
    // A category whose view isn't ready yet gets its first folder under the category's own folder
    // name, and `ensureCategoryHome` is set. In other cases the new folder starts with a general
    // name.
    const isFirst = category !== null && !isReady
    void createHubFolder(hub, isFirst ? category.hubFolder : '새 폴더', { ensureCategoryHome: isFirst })
  }
  return (
    <div className={styles.row}>
      {!category && (
        <>
          <FolderChip id={allChannels} name="전체" count={channels.length} />
          <FolderChip
            id={unassignedChannels}
            name="미분류"
            count={counts.get(undefined) ?? 0}
            {...(dragged?.kind === 'channel' && { onDrop: drop })}
          />
          {folders.length > 0 && <i className={styles.divider} />}
        </>
      )}
      {folders.map(({ id, name }) => (
        <FolderChip
          key={id}
          id={id}
          name={name}
          count={counts.get(id) ?? 0}
          isDragged={dragged?.id === id}
          {...(dragged && { onDrop: drop })}
          {...(isEditable && {
            onDragStart: () => patchStore(hub.manager, { dragged: { kind: 'folder', id } }),
            onDragEnd: endDrag,
          })}
          title={
            isEditable
              ? '드래그해 순서 변경 · 채널을 끌어다 놓으면 이 폴더로 이동'
              : '서버 연결 후 폴더를 편집할 수 있어요'
          }
        />
      ))}
      <button type="button" className={styles.add} disabled={!isEditable} onClick={addFolder}>
        ＋ 새 폴더
      </button>
      <SettingsToggle />
    </div>
  )
}

interface FolderChipProps {
  readonly id: string
  readonly name: string
  readonly count: number
  readonly title?: string
  readonly isDragged?: boolean
  /** Given while something is dragged that the folder can take. */
  readonly onDrop?: (folderId: string) => void
  readonly onDragStart?: () => void
  readonly onDragEnd?: () => void
}

function FolderChip(props: FolderChipProps): ReactNode {
  const { id, name, count, title, isDragged = false, onDrop, onDragStart, onDragEnd } = props
  const hub = useHub()
  const isSelected = useHubRecord((record) => selectedFolder(record) === id)
  // The number stays hidden until the channels are known, since a count of 0 before that would
  // look like an empty folder.
  const isCounted = useHubRecord((record) => record.known.channels)
  const choose = () => {
    selectFolder(hub, id)
    // The first two chips are choices of view rather than folders, so their ids mustn't be passed
    // on as a place to register into.
    registerInto(hub, id === allChannels || id === unassignedChannels ? '' : id)
  }
  // A browser allows a drop only where dragover was cancelled, so the handler does that just when
  // `onDrop` was given. Leaving out `onDragStart` is likewise what makes a chip undraggable.
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      className={classNames(
        styles.chip,
        isSelected && styles.selected,
        isDragged && styles.dragged,
        onDrop && !isDragged && styles.open,
      )}
      title={title}
      draggable={onDragStart !== undefined}
      onClick={choose}
      onDragStart={onDragStart}
      onDragEnd={onDragEnd}
      onDragOver={(event: DragEvent) => onDrop && event.preventDefault()}
      onDrop={() => onDrop?.(id)}
    >
      {name}
      {isCounted && <small>{count}</small>}
    </button>
  )
}

function SettingsToggle() {
  const hub = useHub()
  const folderId = useHubRecord(selectedFolder)
  const folders = useHubRecord(folderNames)
  const { areSettingsOpen, formView } = useManager()
  // Stays undefined when the selection isn't one of the named folders, as with all channels, and
  // the button then speaks of view settings. With the form 쇼츠 and the panel closed it reads "⚙ 보기
  // 설정 · 쇼츠만 ▼".
  const name = folders.find(({ id }) => id === folderId)?.name
  return (
    <button
      type="button"
      className={classNames(styles.settings, areSettingsOpen && styles.selected)}
      title="형식 보기(전체·쇼츠·롱폼) · 폴더 이름 바꾸기·삭제"
      aria-expanded={areSettingsOpen}
      onClick={() => patchStore(hub.manager, { areSettingsOpen: !areSettingsOpen })}
    >
      {[
        `⚙ ${name === undefined ? '보기 설정' : `${name} 폴더 설정`}`,
        formView !== '전체' && `· ${formView}만`,
        areSettingsOpen ? '▲' : '▼',
      ]
        .filter(Boolean)
        .join(' ')}
    </button>
  )
}

/*
 * Shows the settings of the selected folder and, below them, the choice of which channel form is
 * listed. Folder changes go through the folder actions and come back through the hub record, while
 * the form is only a field of the manager store. The name field alone keeps a draft of its own,
 * which is saved when the field is left and put back when saving fails. The other controls draw
 * straight from the record or the store.
 */
import { useState } from 'react'
import { categoryBaseFolder, folderShortName, isFolderInCategory } from '../../../../common/monitor/hub-folders.ts'
import type { HubFolder } from '../../../../common/monitor/hub-state.ts'
import { adminView, productionCategories } from '../../../../common/staff/office-config.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { changeFolder, deleteFolder, setFolderAssignee } from '../folders/folder-actions.ts'
import { selectedFolder } from '../folders/folder-choice.ts'
import { Segments } from '../frame/segments.tsx'
import { visibleHandoffPds } from '../state/handoff-pds.ts'
import { type Hub, useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import type { ChannelNumbers } from './channel-numbers.ts'
import styles from './folder-settings.module.css'
import { channelCounts, needsNoCategory, useManager } from './manager-state.ts'

/**
 * `as const` keeps the three views as literal types, which is what `formView` in the manager store
 * accepts. A new view has to be added to both.
 */
const formViews = [
  { view: '전체', label: '전체' },
  { view: '쇼츠', label: '🩳 쇼츠' },
  { view: '롱폼', label: '🎬 롱폼' },
] as const

/** What the selected folder is called and who makes its videos; and which channels are listed by their form. */
export function FolderSettings({ listed }: { readonly listed: readonly ChannelNumbers[] }) {
  const folderId = useHubRecord(selectedFolder)
  // Finds nothing when the selection is no stored folder, such as all channels; then only the form
  // choice is drawn.
  const folder = useHubRecord(({ hub }) => hub.folders.find(({ id }) => id === folderId))
  // The key holds the name as well as the id, so a rename that arrives from the store mounts the
  // fields anew and the name field starts from the new name. With the id alone, its draft would
  // keep the old one.
  return (
    <div className={styles.settings}>
      {folder && <OneFolder key={`${folder.id} ${folder.name}`} folder={folder} />}
      <FormView listed={listed} />
    </div>
  )
}

function OneFolder({ folder }: { readonly folder: HubFolder }) {
  const hub = useHub()
  const isEditable = useHubRecord(canEditHub)
  const state = useHubRecord((record) => record.hub)
  // The choice of a PD is offered only where the hub's place has no category.
  const hasPds = useHubRecord(needsNoCategory)
  const count = useHubRecord((record) => channelCounts(record).get(folder.id) ?? 0)
  const category = productionCategories().find(({ id, hubFolder }) => isFolderInCategory(folder, id, hubFolder))
  // A folder that belongs to a production category has a base folder, where its channels go on
  // deletion. The base folder itself can't be deleted, as the others depend on it.
  const home = category ? categoryBaseFolder(state, category) : null
  const isHome = home?.id === folder.id
  // The question tells where the channels will go: to the base folder if there is one, otherwise
  // to the unassigned ones. An empty folder gets no such description. The count is the one drawn
  // when the button was pressed.
  const remove = async () => {
    const isWanted = await hub.office.confirm({
      title: `'${folder.name}' 폴더를 삭제할까요?`,
      ...(count > 0 && {
        description: home
          ? `채널 ${count}개를 같은 카테고리의 「${folderShortName(home.name, category?.hubFolder ?? '')}」 폴더로 옮긴 뒤 삭제해요.`
          : `채널 ${count}개가 「미분류」로 옮겨져요. 채널 자체는 안 지워집니다.`,
      }),
      confirmLabel: '폴더 삭제',
    })
    if (isWanted) await deleteFolder(hub, folder.id)
  }
  return (
    <>
      <NameField folder={folder} isEditable={isEditable} />
      {hasPds && <PdOfFolder folder={folder} isEditable={isEditable} />}
      <Button
        look="quiet"
        disabled={isHome || !isEditable}
        {...(isHome && { title: '카테고리의 기준 폴더는 삭제할 수 없어요.' })}
        onClick={() => void remove()}
      >
        {isHome ? '기준 폴더' : '폴더 삭제'}
      </Button>
    </>
  )
}

interface FolderPartProps {
  readonly folder: HubFolder
  readonly isEditable: boolean
}

function NameField({ folder, isEditable }: FolderPartProps) {
  const hub = useHub()
  const [name, setName] = useState(folder.name)
  // Runs whenever the field is left. A name that is blank or unchanged after trimming is never
  // sent; the field goes back to the stored name, so "  " over "뉴스" shows "뉴스" again. `name` is
  // the text as it was when saving began, which is how the failure branch can tell whether the
  // user has typed on.
  const save = async () => {
    const next = name.trim()
    if (!next || next === folder.name) return setName(folder.name)
    try {
      await changeFolder(hub, folder.id, { name: next })
    } catch (error) {
      // What has been typed since stays.
      setName((now) => (now === name ? storedName(hub, folder) : now))
      const text = `폴더명을 저장하지 못해 서버 값으로 되돌렸어요. ${failureSentence(error, 'company')}`
      showToast({ kind: 'error', text })
    }
  }
  return (
    <label className={styles.field}>
      폴더명
      <input
        value={name}
        disabled={!isEditable}
        onChange={(event) => setName(event.target.value)}
        onBlur={() => void save()}
        onKeyDown={(event) => {
          // While a Korean syllable is being composed, Enter and Escape belong to the input
          // method. Handling them here would save or discard a half-written name.
          if (event.nativeEvent.isComposing) return
          if (event.key === 'Escape') setName(folder.name)
          // What is typed is read when the field is left, so the old name has to be there by then.
          if (event.key === 'Enter') event.currentTarget.blur()
        }}
      />
    </label>
  )
}

/**
 * Reads the store at the moment of failure, because the folder held by the running save may be out
 * of date by then. If nothing is accepted yet or the folder is gone, the name it was given has to
 * do.
 */
const storedName = ({ store }: Hub, { id, name }: HubFolder): string =>
  store.get().accepted?.state.folders.find((folder) => folder.id === id)?.name ?? name

function PdOfFolder({ folder, isEditable }: FolderPartProps) {
  const hub = useHub()
  // A folder without an assignee selects the automatic option, and choosing that option stores
  // null.
  const assignee = useHubRecord((record) => record.hub.folderAssignee[folder.id] ?? '')
  const hasPreview = useStore(adminView)
  return (
    <label
      className={styles.field}
      title="이 폴더 영상을 맡길 사람. 정해두면 영상 상세의 큰 버튼이 이 사람으로 바뀝니다."
    >
      담당 PD
      <select
        value={assignee}
        disabled={!isEditable}
        onChange={(event) => void setFolderAssignee(hub, folder.id, event.target.value || null)}
      >
        <option value="">자동 (형식에 맞춰)</option>
        {visibleHandoffPds(hasPreview).map(({ id, title, description }) => (
          <option key={id} value={id}>{`${title} · ${description}`}</option>
        ))}
      </select>
    </label>
  )
}

function FormView({ listed }: { readonly listed: readonly ChannelNumbers[] }) {
  const hub = useHub()
  const { formView } = useManager()
  // These channels count under 전체 but under neither form. Of 10 listed channels with 6 쇼츠, 3 롱폼
  // and 1 unknown, the buttons show 10, 6 and 3, and the note about 1 appears once a form is
  // chosen.
  const unknown = listed.filter(({ leadingForm }) => leadingForm === null).length
  const countOf = (view: string) =>
    view === '전체' ? listed.length : listed.filter(({ leadingForm }) => leadingForm === view).length
  return (
    <div className={styles.forms}>
      <Segments
        label="채널 형식"
        value={formView}
        options={formViews.map(({ view, label }) => ({
          value: view,
          label: `${label} ${countOf(view)}`,
          help:
            view === '전체' ? '쇼츠·롱폼 채널 모두 보기' : `${view} 채널만 보기 (모아온 영상 중 ${view}가 많은 채널)`,
        }))}
        onChoose={(view) => patchStore(hub.manager, { formView: view })}
      />
      {formView !== '전체' && unknown > 0 && (
        <small>{`· 아직 영상을 못 모은 채널 ${unknown}개는 형식을 몰라 「전체」에서만 보여요`}</small>
      )}
    </div>
  )
}

/*
 * Lets the member decide which folders count in the rights figures, and names those folders for
 * export. With a category active the switches give way to a choice of one folder or all; otherwise
 * each folder is switched on or off on its own. The folder state belongs to the hub, the counts
 * come from the computed model, and clicks go back through the hub's callbacks.
 */
import { type RightsModel, sharedDramaFolderId } from '../../common/monitor/rights-model.ts'
import { groupedNumber } from '../../common/number-text.ts'
import { classNames } from '../kit/class-names.ts'
import styles from './rights-folders.module.css'

interface NamedFolder {
  readonly id: string
  readonly name: string
}

/** The hub's folders, which decide whose videos count. */
export interface RightsFolders {
  readonly folders: readonly NamedFolder[]
  /** The hub shows one category only. */
  readonly scopeActive: boolean
  readonly scopeFolders: readonly NamedFolder[]
  /**
   * Holds the ids switched off, so a folder that is not in it counts as on, a newly added one too.
   */
  readonly rightsOff: ReadonlySet<string>
  readonly onToggleFolder: (folderId: string) => void
  /** "all", or a folder of the category. */
  readonly rightsFolder: string
  readonly onRightsFolderChange: (folderId: string) => void
  readonly shortFolderName: (name: string) => string
}

/**
 * Stands beside the real folders for channels without one. Its id is looked up in the same set of
 * switched-off folders and the same counts.
 */
const unassigned: NamedFolder = { id: 'unassigned', name: '미분류' }

/** The names of the folders whose videos count, for the exported tables. */
export function watchedFolders(hub: RightsFolders | undefined): readonly string[] {
  if (!hub) return ['공용 카탈로그 전체']
  // With a category active its folders are all named, whatever is switched off; the filter belongs
  // to the other branch alone. Folders a and b with b off give a and the unassigned one.
  const watched = hub.scopeActive
    ? hub.scopeFolders
    : [...hub.folders, unassigned].filter(({ id }) => !hub.rightsOff.has(id))
  return watched.map(({ name }) => name)
}

interface FolderSwitchesProps {
  readonly hub: RightsFolders
  readonly data: RightsModel
}

export function SharedCatalogueSwitch({ hub, data }: FolderSwitchesProps) {
  // Whether it is on is read from the model, while the click goes through the same toggle as the
  // folders, under the reserved id.
  const { sharedOn, sharedCount } = data
  return (
    <button
      type="button"
      aria-pressed={sharedOn}
      className={classNames(styles.chip, sharedOn && styles.on)}
      title={
        sharedOn
          ? '끄면 내가 담은 채널의 기록만 봅니다. 공유 카탈로그(영화·드라마 쇼츠 채널 모음)는 통계에서 빠져요.'
          : '켜면 영화·드라마 쇼츠 채널 모음까지 같이 봅니다.'
      }
      onClick={() => hub.onToggleFolder(sharedDramaFolderId)}
    >
      {`${sharedOn ? '✓' : '✕'} 공유 카탈로그 ${groupedNumber(sharedCount)}`}
    </button>
  )
}

export function RightsFolderSwitches(props: FolderSwitchesProps) {
  if (!props.hub.scopeActive) return <WatchedFolderSwitches {...props} />
  // With one folder or none in the category there is nothing to choose between, so the row is left
  // out.
  return props.hub.scopeFolders.length > 1 ? <CategoryFolderChoice {...props} /> : null
}

function CategoryFolderChoice({ hub, data }: FolderSwitchesProps) {
  // When the model finds the hub's folder not valid, "all" is shown as pressed. The hub's own
  // value stays as it is until a click changes it.
  const chosen = data.rightsFolderValid ? hub.rightsFolder : 'all'
  // Counted from the rows themselves, not by adding up the folders' counts. Clicking a pressed
  // folder leads back to this entry.
  const all = { id: 'all', name: '전체', count: data.rowsTabScoped.length }
  const folders = hub.scopeFolders.map(({ id, name }) => ({ id, name, count: countIn(data, id) }))
  return (
    <div className={styles.row}>
      <b>폴더별 보기</b>
      {[all, ...folders].map(({ id, name, count }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === chosen}
          className={classNames(styles.chip, id === chosen && (id === 'all' ? styles.on : styles.warm))}
          title={count === 0 ? '이 폴더 채널은 아직 기록이 없어요 — 수집이 한 바퀴 돌면 쌓입니다' : undefined}
          onClick={() => hub.onRightsFolderChange(id === chosen ? 'all' : id)}
        >
          {name}
          <small>{groupedNumber(count)}</small>
        </button>
      ))}
    </div>
  )
}

function WatchedFolderSwitches({ hub, data }: FolderSwitchesProps) {
  return (
    <div className={styles.row}>
      <b>감시할 폴더</b>
      {[unassigned, ...hub.folders].map(({ id, name }) => {
        const isOn = !hub.rightsOff.has(id)
        return (
          <button
            key={id}
            type="button"
            role="switch"
            aria-checked={isOn}
            className={classNames(styles.chip, id === unassigned.id && hub.folders.length > 0 && styles.apart)}
            title={
              isOn
                ? '끄면 이 폴더는 화면에서 빠져요. 기록은 계속 쌓입니다 — 나중에 켜면 그 기간도 다 보여요.'
                : '켜면 이 폴더도 화면에 들어와요. 꺼져 있는 동안에도 기록은 쌓였습니다.'
            }
            onClick={() => hub.onToggleFolder(id)}
          >
            <i className={styles.toggle} />
            {id === unassigned.id ? name : hub.shortFolderName(name)}
            <small>{groupedNumber(countIn(data, id))}</small>
          </button>
        )
      })}
      <span className={styles.hint}>· 꺼도 기록은 계속 쌓여요(나중에 켜면 그 기간까지 다 보입니다)</span>
    </div>
  )
}

/**
 * A folder without an entry has no records yet and counts as 0.
 */
const countIn = ({ rightsCountByFolder }: RightsModel, folderId: string): number =>
  rightsCountByFolder.get(folderId) ?? 0

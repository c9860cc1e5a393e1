/*
 * Draws the bar above the lists: the filter switch, the choices of view, form and order, the
 * collector's state, the search chip and the alert switch. What belongs to the folder's filter
 * goes through changeFilter, while passing states such as the open panel and the search go
 * straight to the store. When conditions are active, a second bar names them and offers to lift
 * each. The full filter panel follows below it while it is open.
 */
import { collectorStatusLine } from '../../../../common/monitor/collector-status.ts'
import type { FolderFilter } from '../../../../common/monitor/hub-state.ts'
import { patchStore } from '../../../../common/store.ts'
import { folderLabel } from '../folders/folder-choice.ts'
import { changeFilter, shownFilter } from '../folders/folder-filter.ts'
import { Chip } from '../frame/chip.tsx'
import controls from '../frame/hub-controls.module.css'
import { Segments } from '../frame/segments.tsx'
import { hiddenCount } from '../items/channel-groups.ts'
import { useHub, useHubLists, useHubRecord } from '../state/hub.ts'
import { toggleAlerts } from '../state/stored-choices.ts'
import { activeConditions, allConditionsOff } from './filter-conditions.ts'
import { HubFilterPanel } from './filter-panel.tsx'
import styles from './hub-toolbar.module.css'

/**
 * The filter's view can also be 'analysis', which has no option here; in that case neither value
 * matches.
 */
const views = [
  { value: 'video', label: '🎬 영상' },
  { value: 'channel', label: '📺 채널별' },
] as const

/**
 * The Korean values are what the filter itself stores, and the formView condition compares against
 * '전체'. Labels can be reworded freely, values can't.
 */
const forms = [
  { value: '전체', label: '전체', help: '쇼츠·롱폼 모두 보기' },
  { value: '쇼츠', label: '🩳 쇼츠', help: '쇼츠만 보기' },
  { value: '롱폼', label: '🎬 롱폼', help: '롱폼만 보기' },
] as const

const orders = [
  { value: 'views', label: '조회수순' },
  { value: 'recent', label: '최신순' },
  { value: 'grade', label: '떡상순' },
] as const

/** How the selected folder's videos are shown: kept with the folder on all computers. */
export function HubToolbar() {
  const hub = useHub()
  const filter = useHubRecord(shownFilter)
  const isOpen = useHubRecord((record) => record.isFilterOpen)
  // Counts conditions, not fields: a minimum and a maximum of views together make 1. The chip is
  // lit by this count even while the panel is closed, so a narrowed list doesn't go unnoticed.
  const active = activeConditions(filter).length
  // Each choice sends only its own field, so choosing a view leaves the form and the order alone.
  const change = (part: Partial<FolderFilter>) => changeFilter(hub, part)
  return (
    <section className={styles.toolbar} aria-label="보기 설정">
      <div className={controls.row}>
        <Chip isOn={isOpen || active > 0} onClick={() => patchStore(hub.store, { isFilterOpen: !isOpen })}>
          ⚙ 필터{active > 0 && <span className={controls.badge}>{active}</span>}
        </Chip>
        <Segments label="묶어 보기" value={filter.view} options={views} onChoose={(view) => change({ view })} />
        <Segments
          label="영상 형식"
          value={filter.formView}
          options={forms}
          onChoose={(formView) => change({ formView })}
        />
        <CollectorLine />
        <SearchChip />
        <span className={controls.row}>
          {filter.view !== 'analysis' && (
            <>
              <span className={controls.note}>정렬</span>
              <Segments label="정렬" value={filter.sort} options={orders} onChoose={(sort) => change({ sort })} />
            </>
          )}
          <AlertSwitch />
        </span>
      </div>
      {active > 0 && <ActiveFilterBar />}
      {isOpen && <HubFilterPanel />}
    </section>
  )
}

/** A collector that stands still says so in a line of its own. */
function CollectorLine() {
  const status = useHubRecord((record) => record.collector)
  const now = useHubRecord((record) => record.now)
  // Without a status, or with a pauseReason, the text is empty, but the span stays in the row.
  const text = status && !status.pauseReason ? collectorStatusLine(status, now) : ''
  return <span className={styles.collector}>{text}</span>
}

/**
 * The search isn't one of the filter conditions: the badge doesn't count it and lifting all
 * conditions leaves it. This chip is therefore its own way out, shown only while there is a search
 * text.
 */
function SearchChip() {
  const { store } = useHub()
  const search = useHubRecord((record) => record.search)
  if (!search) return null
  return (
    <Chip title="검색어 지우기" onClick={() => patchStore(store, { search: '' })}>
      {`🔍 “${search}” ✕`}
    </Chip>
  )
}

/**
 * The name for screen readers stays the same in both states and aria-pressed carries the
 * difference. The tooltip tells what a press will do.
 */
function AlertSwitch() {
  const hub = useHub()
  const isOn = useHubRecord((record) => record.notifies)
  const help = isOn ? '새 영상이 올라오면 윈도우 알림으로 알려드려요 — 눌러서 끄기' : '알림 꺼짐 — 눌러서 켜기'
  return (
    <button
      type="button"
      className={styles.alerts}
      aria-label="새 영상 알림"
      aria-pressed={isOn}
      title={help}
      onClick={() => toggleAlerts(hub)}
    >
      {isOn ? '🔔' : '🔕'}
    </button>
  )
}

/** What hides videos at the moment, each a press away from showing them again. */
function ActiveFilterBar() {
  const hub = useHub()
  const filter = useHubRecord(shownFilter)
  // Conditions can be on without hiding a video; the sentence with the count is then left out,
  // while the chips remain.
  const hidden = useHubLists(hiddenCount)
  const folder = useHubRecord(folderLabel)
  // Rendered only when at least one condition is active, so there is a chip to show. Each chip
  // lifts its own condition, and the link at the end lifts them all but keeps view and order.
  return (
    <div className={styles.active}>
      <b>⚠ 필터가 켜져 있어요</b>
      {activeConditions(filter).map(({ key, label, off }) => (
        <Chip key={key} title="이 조건만 끄기" onClick={() => changeFilter(hub, off)}>
          <span className={styles.condition}>{label(filter)}</span> ✕
        </Chip>
      ))}
      {hidden > 0 && <span>{`영상 ${hidden}개가 가려져 있어요`}</span>}
      <span className={controls.note}>{`이 필터는 「${folder}」 폴더에 저장돼 있어요`}</span>
      <button type="button" className={controls.link} onClick={() => changeFilter(hub, allConditionsOff)}>
        전부 끄고 다 보기
      </button>
    </div>
  )
}

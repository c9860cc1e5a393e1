import { type ReactNode, useState } from 'react'
import type { LifeFeed } from '../../common/monitor/life-records.ts'
import type { RightsItem, RightsModel, RightsRow } from '../../common/monitor/rights-model.ts'
import { groupedNumber } from '../../common/number-text.ts'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { openLink } from '../kit/service/open-link.ts'
import { TakedownChannels } from './channel-cards.tsx'
import { downloadText } from './download-text.ts'
import { RightsEpisodeList } from './episode-list.tsx'
import { firstTableChoice, HashtagTable, KeywordTable, type TableChoice } from './keyword-tables.tsx'
import { csvFileName, csvText, rightsCsvRows } from './rights-csv.ts'
import { RightsFolderSwitches, type RightsFolders, SharedCatalogueSwitch, watchedFolders } from './rights-folders.tsx'
import styles from './rights-panel.module.css'
import { lifeFeedWarning } from './rights-texts.ts'
import { RisingActorCards } from './rising-actors.tsx'
import { useLoadedOrFailed } from './use-loaded-or-failed.ts'
import { WorkCalendarCard, type WorkCalendarChoice } from './work-calendar-card.tsx'

/** What the panel can do within the hub, where the account's own channels are part of the figures. */
export interface RightsHub extends RightsFolders {
  /** Stays in sight while the panel scrolls. */
  readonly tabBar: ReactNode
  /**
   * Handed to the keyword table detached from the hub object, so an implementation can't rely on
   * `this`.
   */
  readonly onOpenKeyword: (word: string) => void
  /**
   * Gets the id of the row's `current` item; a row without one opens its link instead.
   */
  readonly onOpenDetail: (itemId: string) => void
}

export interface RightsSurvivalPanelProps {
  /** Heads the exported tables. */
  readonly ownerLabel: string
  /**
   * The head and the folder switches read this even while `life` is null, so it must be a complete
   * model from the start, if an empty one.
   */
  readonly data: RightsModel
  /** Null until the first load has succeeded. */
  readonly life: LifeFeed | null
  /** Of the last load, when it failed. */
  readonly lifeError: string | null
  /** Empty when nobody knows it. */
  readonly workOf: (item: RightsItem) => string
  /** How far back the flow chart goes. */
  readonly days: number
  readonly onDaysChange: (days: number) => void
  readonly hiddenKeywords: readonly string[]
  readonly onHiddenKeywordsChange: (words: readonly string[]) => void
  readonly hub?: RightsHub
}

/** What the user has set in the sections; kept while they look at another one. */
interface SectionChoices {
  readonly calendar: WorkCalendarChoice
  readonly tags: TableChoice
  readonly people: TableChoice
  readonly showsHidden: boolean
}

/**
 * Each mount of the panel starts from these; what the user sets afterwards is gone once the panel
 * unmounts.
 */
const firstChoices: SectionChoices = {
  calendar: { view: 'trend', search: '' },
  tags: firstTableChoice,
  people: firstTableChoice,
  showsHidden: false,
}

/**
 * 'live' is the first section and the default branch of `SectionContent`. 'actors' is drawn by the
 * panel itself and reaches `PanelContent` only while `life` is null, where a waiting or failure
 * text takes its place.
 */
type Section = 'live' | 'list' | 'gone' | 'tags' | 'people' | 'actors'

/** Which film and series clips survive, and which are taken down: to be read before a format is copied. */
export function RightsSurvivalPanel(props: RightsSurvivalPanelProps) {
  const { data, life, lifeError, hub } = props
  const desktop = useDesktop()
  // `life` is the occasion for another try: after a failure the actors are asked for again when a
  // different feed object arrives. Once they have come, new feeds cause no further load.
  const actors = useLoadedOrFailed(() => desktop.trendingActorsGet(), life)
  const [chosen, setChosen] = useState<Section>('live')
  const [choices, setChoices] = useState(firstChoices)
  // Builds on the state before the change, not on this render's `choices`, so two changes made in
  // quick succession both survive.
  const choose = (change: Partial<SectionChoices>) => setChoices((before) => ({ ...before, ...change }))
  // Merges one level deeper than `choose`. The search is reported late, and replacing the whole
  // calendar object then would bring back the view that was chosen when the typing began.
  const chooseCalendar = (change: Partial<WorkCalendarChoice>) =>
    setChoices((before) => ({ ...before, calendar: { ...before.calendar, ...change } }))
  // The hub has no button for the actors, so that choice falls back to 'live'; otherwise no card
  // would look selected. `chosen` itself stays as it was.
  const section = hub && chosen === 'actors' ? 'live' : chosen
  const warning = lifeFeedWarning(life, lifeError)
  // Null passes through `&&` until the actors have come, so the card shows a dash; 5 Korean and 3
  // international ones give 8. It skips `known` because this load is separate from the life feed.
  const actorCount = actors.value && actors.value.korean.length + actors.value.international.length
  // Without a feed an empty model would show 0, which reads as a finding; null shows as a dash
  // instead.
  const known = (count: number) => (life ? count : null)
  const cards: readonly SectionCard[] = [
    { key: 'live', label: '기록 중인 영상', count: known(data.rows.length) },
    { key: 'list', label: '영상 목록', count: known(data.rows.length) },
    { key: 'gone', label: '사라진 영상', count: known(data.gone.length), alarming: true },
    { key: 'tags', label: '해시태그', count: known(data.worksAll.length) },
    { key: 'people', label: '인물·키워드', count: known(data.kwsAll.length) },
    ...(hub ? [] : [{ key: 'actors', label: '떡상 배우', count: actorCount } as const]),
  ]
  return (
    <div className={styles.panel}>
      {warning && (
        <p className={styles.warning} role="status">
          <span aria-hidden="true">⚠</span>
          {warning}
        </p>
      )}
      {hub && <div className={styles.tabBar}>{hub.tabBar}</div>}
      <PanelHead {...props} />
      {hub && <RightsFolderSwitches hub={hub} data={data} />}
      <div className={styles.cards}>
        {cards.map((card) => (
          <SectionButton key={card.key} card={card} selected={card.key === section} onSelect={setChosen} />
        ))}
      </div>
      {section === 'actors' && life ? (
        <RisingActorCards actors={actors.value} error={actors.error} />
      ) : (
        <PanelContent
          {...props}
          section={section}
          choices={choices}
          onChoose={choose}
          onChooseCalendar={chooseCalendar}
        />
      )}
    </div>
  )
}

function PanelHead({ ownerLabel, data, life, hub }: RightsSurvivalPanelProps) {
  // Exports the whole model: neither the section on view, its search nor the hidden keywords
  // narrow the file.
  const download = () => {
    // One reading of the clock serves the rows and the file name, so both carry the same day even
    // when midnight passes in between.
    const now = pageTimers.now()
    const rows = rightsCsvRows({ ...data, ownerLabel, asOf: life?.asOf ?? '', watched: watchedFolders(hub) }, now)
    downloadText(csvFileName(ownerLabel, '저작권생존기록_전체', now), csvText(rows), 'text/csv;charset=utf-8;')
  }
  return (
    <header className={styles.head}>
      <div className={styles.headWords}>
        <h2>🛡 저작권 생존 데이터</h2>
        <p>
          <b>어떤 영상이 살아남고 어떤 게 내려갔는지</b> 쌓아 둬요 — 영화·드라마는 저작권으로 채널이 자주 잘리니까,{' '}
          <b>따라 만들기 전에 위험한 소재를 피하려고</b> 봅니다.
        </p>
      </div>
      {life?.asOf && <small className={styles.asOf}>{`기준 ${life.asOf}`}</small>}
      {hub && data.sharedCount > 0 && <SharedCatalogueSwitch hub={hub} data={data} />}
      {data.rows.length > 0 && (
        <Button
          look="panel"
          title="영상 목록·해시태그·인물키워드 표 3개를 한 파일로 받습니다 (엑셀·구글시트에서 열려요)"
          onClick={download}
        >
          ⬇ 표 전체 받기
        </Button>
      )}
    </header>
  )
}

interface SectionCard {
  readonly key: Section
  readonly label: string
  /** Null until it is known. */
  readonly count: number | null
  /**
   * Colours the number only when there is something to count: 3 gone videos stand out, while 0 and
   * the dash look like the other cards.
   */
  readonly alarming?: boolean
}

interface SectionButtonProps {
  readonly card: SectionCard
  readonly selected: boolean
  readonly onSelect: (section: Section) => void
}

/**
 * Compares the count with null instead of testing for a falsy value, so a known 0 is shown as a
 * number and not as a dash.
 */
function SectionButton({ card, selected, onSelect }: SectionButtonProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      className={classNames(styles.sectionCard, selected && styles.selected)}
      title={`${card.label} 보기`}
      onClick={() => onSelect(card.key)}
    >
      <span className={classNames(styles.number, card.alarming && Boolean(card.count) && styles.alarming)}>
        {card.count === null ? '—' : groupedNumber(card.count)}
      </span>
      <span className={styles.label}>
        {card.label}
        <small className={styles.mark}>{selected ? ' · 보는 중' : ' ›'}</small>
      </span>
    </button>
  )
}

interface SectionProps extends RightsSurvivalPanelProps {
  readonly section: Section
  readonly choices: SectionChoices
  readonly onChoose: (change: Partial<SectionChoices>) => void
  readonly onChooseCalendar: (change: Partial<WorkCalendarChoice>) => void
}

/**
 * Rules out the reasons for having nothing to show before any section is drawn: first no feed,
 * then no rows. An empty `rows` replaces every section, so those below can count on at least one
 * row. When `life` and `lifeError` are both set, the older records stay on view and only the
 * panel's warning line tells of the failure.
 */
function PanelContent(props: SectionProps) {
  const { data, life, lifeError, hub } = props
  if (!life) {
    // No feed and no error means that the first load is still under way.
    return lifeError === null ? (
      <EmptyWords title="서버의 저작권 기록을 불러오는 중이에요…" />
    ) : (
      <EmptyWords title="서버 기록을 불러오지 못했어요." hint="창을 다시 열거나 잠시 후 다시 확인해 주세요." alarming />
    )
  }
  if (data.rows.length === 0) {
    if (!hub) {
      return (
        <EmptyWords title="아직 기록이 없어요." hint="회사 서버가 모아 주는 자료예요. 잠시 후 다시 확인해 주세요." />
      )
    }
    // Separates a lack of records from the user's own settings: unless `allOff` is set, waiting is
    // all that helps.
    if (!data.allOff) {
      return (
        <EmptyWords
          title="아직 기록이 없어요."
          hint="영상 조회수를 받아올 때마다 생존 여부가 같이 쌓입니다. 하루 이틀 뒤부터 숫자가 보여요."
        />
      )
    }
    // `scopeActive` decides which way out the text offers: adding channels, or turning on a folder
    // switch above.
    return hub.scopeActive ? (
      <EmptyWords
        title="아직 채널 등록에 담은 채널이 없어요."
        hint="채널을 담으면 그 채널 영상의 생존 기록이 여기 쌓입니다."
      />
    ) : (
      <EmptyWords
        title="감시할 폴더가 하나도 안 켜져 있어요."
        hint="위에서 폴더 스위치를 켜면 그 폴더 영상이 통계에 들어옵니다."
      />
    )
  }
  return (
    <>
      <SectionContent {...props} />
      <p className={styles.note}>
        💡 <b>서버 기록을 시작한 날부터 쌓입니다</b> — 사라짐 날짜는 처음 확인한 날이라 실제 전환은 마지막 공개 확인일과
        사라짐 확인일 사이예요. 그래서 화면은 확인된 최소 기간과 가능한 최대 기간을 함께 보여줍니다. 비공개와 삭제는
        구분이 안 되지만, <b>같은 영상이 다시 나타나면 재공개된 것으로 기록</b>됩니다.
      </p>
    </>
  )
}

/**
 * Maps the section to its tables. `default` stands for 'live'; 'actors' can't arrive here, because
 * `PanelContent` returns earlier without a feed and the panel draws the actors itself with one.
 */
function SectionContent(props: SectionProps) {
  const { section, data, workOf, hub, choices, onChoose } = props
  const desktop = useDesktop()
  // Differs at each render. The calendar card memoizes on its `now`, so it gets noon of the local
  // day instead: 09:10 and 17:45 both become 12:00 and cause no rebuilding.
  const now = pageTimers.now()
  // In the hub a row with a `current` item opens the detail view. Other rows, and all rows outside
  // the hub, open their link; without a link the click does nothing.
  const openRow = ({ current, d }: RightsRow) => {
    if (current && hub) hub.onOpenDetail(current.id)
    else if (d.url) openLink(desktop, d.url)
  }
  const list = { workOf, onOpenRow: openRow }
  switch (section) {
    case 'list':
      return (
        <RightsEpisodeList
          {...list}
          title="기록 중인 영상"
          tone="var(--acc-text)"
          rows={data.rows}
          empty="아직 기록 중인 영상이 없어요."
        />
      )
    case 'gone':
      return (
        <>
          <RightsEpisodeList
            {...list}
            title="사라진 영상"
            tone="#FF8FA3"
            rows={data.gone}
            byGone
            empty="아직 사라진 영상이 없어요. 하나라도 내려가면 여기 뜹니다."
          />
          <RightsEpisodeList
            {...list}
            title="사라졌다 재공개된 영상"
            tone="#F2B24B"
            rows={data.back}
            byGone
            empty="사라졌다 재공개된 영상이 아직 없어요. 이게 잡히면 비공개였던 게 확정됩니다."
          />
        </>
      )
    case 'tags':
      return (
        <HashtagTable
          stats={data.worksAll}
          rows={data.rows}
          choice={choices.tags}
          onChoose={(tags) => onChoose({ tags })}
          now={now}
        />
      )
    // Which words are hidden belongs to the caller, while whether they are shown at the moment is
    // only a setting of this panel.
    case 'people':
      return (
        <KeywordTable
          stats={data.kwsAll}
          choice={choices.people}
          onChoose={(people) => onChoose({ people })}
          showsHidden={choices.showsHidden}
          onShowHidden={(showsHidden) => onChoose({ showsHidden })}
          hidden={props.hiddenKeywords}
          onHiddenChange={props.onHiddenKeywordsChange}
          onOpen={hub?.onOpenKeyword}
          now={now}
        />
      )
    // Either part may be missing: the ranking needs at least one channel, and the calendar card
    // draws nothing when no named work falls into its period.
    default:
      return (
        <>
          {data.chRank.length > 0 && <TakedownChannels channels={data.chRank} />}
          <WorkCalendarCard
            rows={data.rows}
            workOf={workOf}
            days={props.days}
            onDaysChange={props.onDaysChange}
            choice={choices.calendar}
            onChoose={props.onChooseCalendar}
            now={middayOf(now)}
          />
        </>
      )
  }
}

/** The calendar changes with the day, not with every look at it. */
const middayOf = (epochMs: number): number => new Date(epochMs).setHours(12, 0, 0, 0)

interface EmptyWordsProps {
  readonly title: string
  readonly hint?: string
  readonly alarming?: boolean
}

/**
 * `alarming` is set for a failed load only; waiting and having no records yet are ordinary states.
 */
function EmptyWords({ title, hint, alarming = false }: EmptyWordsProps) {
  return (
    <div className={classNames(styles.empty, alarming && styles.alarming)}>
      <b>{title}</b>
      {hint && <p className={styles.hint}>{hint}</p>}
    </div>
  )
}

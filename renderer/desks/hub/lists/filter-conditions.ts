/*
 * Describes the conditions of a folder filter as data: how to tell that one is on, how to word it,
 * and which partial filter lifts it. The toolbar counts and labels the active ones, and the notice
 * for an empty list explains itself with the same objects. Nothing here changes a filter; callers
 * hand the off part to changeFilter. A new condition has to be entered in both ordered lists below
 * to appear in both places.
 */
import { defaultFolderFilter, type FolderFilter } from '../../../../common/monitor/hub-state.ts'
import { groupedNumber } from '../../../../common/number-text.ts'

/** What narrows the lists of a folder, one by one, and how each is lifted. */
export interface FilterCondition {
  /**
   * Identifies the condition in rendered lists and must be unique. It need not be a filter field:
   * 'views' covers viewMin and viewMax.
   */
  readonly key: string
  readonly isOn: (filter: FolderFilter) => boolean
  /** On its chip above the lists. */
  readonly label: (filter: FolderFilter) => string
  /** Where the lists have become empty. */
  readonly reason: (filter: FolderFilter) => string
  readonly fixLabel: string
  /**
   * Holds just the fields of this condition, so that lifting it leaves the others as they are.
   * After it is applied, isOn must be false.
   */
  readonly off: Partial<FolderFilter>
}

/** "5만", "1.5만", "1,200" */
const boundText = (count: number): string => (count >= 10_000 ? `${count / 10_000}만` : groupedNumber(count))

/**
 * A bound of 0 means no limit and is left out. For 10,000 and 50,000 this gives "1만+ ~5만".
 */
const rangeText = (least: number, most: number): string =>
  `${least > 0 ? `${boundText(least)}+` : ''}${most > 0 ? ` ~${boundText(most)}` : ''}`

const joined = (words: readonly string[]): string => words.join('·')

const formView: FilterCondition = {
  key: 'formView',
  isOn: (filter) => filter.formView !== '전체',
  label: (filter) => `${filter.formView}만 보기`,
  reason: (filter) => `${filter.formView}만 보고 있어요`,
  fixLabel: '전체 형식 보기',
  off: { formView: '전체' },
}
/**
 * Two fields make one condition: either bound turns it on, and lifting it clears both, so it
 * counts once in the toolbar's badge.
 */
const views: FilterCondition = {
  key: 'views',
  isOn: ({ viewMin, viewMax }) => viewMin > 0 || viewMax > 0,
  label: ({ viewMin, viewMax }) => `조회수 ${rangeText(viewMin, viewMax)}`.trim(),
  reason: () => '조회수 범위가 걸려 있어요',
  fixLabel: '조회수 제한 풀기',
  off: { viewMin: 0, viewMax: 0 },
}
const subscribers: FilterCondition = {
  key: 'subscribers',
  isOn: ({ subMin, subMax }) => subMin > 0 || subMax > 0,
  label: ({ subMin, subMax }) => `구독자 ${rangeText(subMin, subMax)}`.trim(),
  reason: () => '구독자 범위가 걸려 있어요',
  fixLabel: '구독자 제한 풀기',
  off: { subMin: 0, subMax: 0 },
}
const age: FilterCondition = {
  key: 'withinH',
  isOn: ({ withinH }) => withinH > 0,
  label: ({ withinH }) => `올라온 지 ${withinH}시간 이내`,
  reason: ({ withinH }) => `‘올라온 지 ${withinH}시간 이내’로 좁혀져 있어요`,
  fixLabel: '기간 제한 풀기',
  off: { withinH: 0 },
}
const speed: FilterCondition = {
  key: 'popX',
  isOn: ({ popX }) => popX > 0,
  label: ({ popX }) => `속도 ${popX}배+`,
  reason: ({ popX }) => `속도 ${popX}배 이상만 보고 있어요`,
  fixLabel: '속도 제한 풀기',
  off: { popX: 0 },
}
/**
 * The selected names are a list, and an empty list means that nothing is narrowed. The grade and
 * tags conditions work the same way.
 */
const tier: FilterCondition = {
  key: 'tier',
  isOn: (filter) => filter.tier.length > 0,
  label: (filter) => `조회수 등급 ${joined(filter.tier)}`,
  reason: (filter) => `조회수 등급(${joined(filter.tier)})만 보고 있어요`,
  fixLabel: '해제',
  off: { tier: [] },
}
const grade: FilterCondition = {
  key: 'grade',
  isOn: (filter) => filter.grade.length > 0,
  label: (filter) => `채널 등급 ${joined(filter.grade)}`,
  reason: (filter) => `채널 등급(${joined(filter.grade)})만 보고 있어요`,
  fixLabel: '해제',
  off: { grade: [] },
}
const tags: FilterCondition = {
  key: 'tags',
  isOn: (filter) => filter.tags.length > 0,
  label: (filter) => `카테고리 ${joined(filter.tags)}`,
  reason: () => '카테고리가 걸려 있어요',
  fixLabel: '해제',
  off: { tags: [] },
}

/** In the order of the chips above the lists. */
const filterConditions: readonly FilterCondition[] = [formView, views, subscribers, age, speed, tier, grade, tags]

/** In the order in which an empty list explains itself: the likeliest cause first. */
export const emptyListReasons: readonly FilterCondition[] = [
  formView,
  age,
  views,
  subscribers,
  speed,
  tier,
  grade,
  tags,
]

export const activeConditions = (filter: FolderFilter): readonly FilterCondition[] =>
  filterConditions.filter(({ isOn }) => isOn(filter))

/** Lifts everything; the view, the order and the search stay. */
const { view: _view, form: _form, sort: _sort, ...nothingNarrowed } = defaultFolderFilter
/**
 * Built from what remains of the defaults, so a field added to defaultFolderFilter is reset here
 * too unless it is taken out above. formView is not taken out and goes back to its default with
 * the rest.
 */
export const allConditionsOff: Partial<FolderFilter> = nothingNarrowed

import { isRecord, type JsonRecord, listOf, recordOf, trimmedText } from '../json-fields.ts'
import { type FolderCriterion, type MonitorCriterion, type VideoForm, videoForms } from './monitor-records.ts'

/**
 * How the monitored channels are organised: one document for each account, edited on all its computers. Whatever is
 * read, received or sent goes through `normalizeHubState`, so that both processes and every computer agree on it.
 */
export interface HubState {
  readonly folders: readonly HubFolder[]
  /** Channel id → folder id. */
  readonly channelFolder: Readonly<Record<string, string>>
  /** Which new videos a folder collects. */
  readonly folderCriteria: Readonly<Record<string, readonly FolderCriterion[]>>
  /** Which collected videos a folder shows. */
  readonly folderFilters: Readonly<Record<string, FolderFilter>>
  /** The staff member who makes the folder's videos. */
  readonly folderAssignee: Readonly<Record<string, string>>
  /** When a folder's videos were last handed out. */
  readonly trackAt: Readonly<Record<string, number>>
}

export type FolderForm = VideoForm | 'mixed'

export interface HubFolder {
  readonly id: string
  readonly name: string
  readonly form: FolderForm
  readonly category?: string
}

export interface FolderFilter {
  readonly view: 'video' | 'channel' | 'analysis'
  readonly form: '쇼츠' | '미드폼' | '롱폼'
  readonly formView: '전체' | '쇼츠' | '롱폼'
  readonly sort: 'views' | 'recent' | 'grade'
  readonly grade: readonly string[]
  readonly tier: readonly string[]
  readonly tags: readonly string[]
  readonly lang: readonly string[]
  readonly subMin: number
  readonly subMax: number
  readonly viewMin: number
  readonly viewMax: number
  readonly withinH: number
  readonly popX: number
}

/** Stands for every channel. */
export const allChannels = 'all'
/** Stands for the channels in no folder. */
export const unassignedChannels = 'unassigned'

export const emptyHubState: HubState = {
  folders: [],
  channelFolder: {},
  folderCriteria: {},
  folderFilters: {},
  folderAssignee: {},
  trackAt: {},
}

export const defaultFolderFilter: FolderFilter = {
  view: 'video',
  form: '쇼츠',
  formView: '전체',
  sort: 'views',
  grade: [],
  tier: [],
  tags: [],
  lang: [],
  subMin: 0,
  subMax: 0,
  viewMin: 0,
  viewMax: 0,
  withinH: 0,
  popX: 0,
}

const mostFolders = 500
const mostPlacements = 5_000
const mostCriteria = 20
const mostFilterTexts = 100
const mostViews = 1_000_000_000_000

export function normalizeHubState(value: unknown): HubState {
  if (!isRecord(value)) return emptyHubState
  const folders = normalizeFolders(value.folders)
  const folderIds = new Set(folders.map(({ id }) => id))
  const orUnassigned = new Set([...folderIds, unassignedChannels])
  const orAny = new Set([...orUnassigned, allChannels])
  return {
    folders,
    channelFolder: normalizePlacements(value.channelFolder, folderIds),
    folderCriteria: entriesOf(value.folderCriteria, orAny, normalizeCriterionList),
    folderFilters: entriesOf(value.folderFilters, orAny, normalizeFilter),
    folderAssignee: entriesOf(value.folderAssignee, orUnassigned, normalizeAssignee),
    trackAt: entriesOf(value.trackAt, folderIds, (at) => wholeWithin(at, 0, Number.MAX_SAFE_INTEGER) || null),
  }
}

function normalizeFolders(value: unknown): readonly HubFolder[] {
  const kept = new Map<string, HubFolder>()
  for (const entry of listOf(value)) {
    const folder = normalizeFolder(recordOf(entry))
    if (folder && !kept.has(folder.id)) kept.set(folder.id, folder)
    if (kept.size === mostFolders) break
  }
  return [...kept.values()]
}

function normalizeFolder({ id, name, form, category }: JsonRecord): HubFolder | null {
  const folderId = cut(id, 100)
  if (!folderId || folderId === allChannels || folderId === unassignedChannels) return null
  const ownCategory = cut(category, 40)
  return {
    id: folderId,
    name: cut(name, 120) || '새 폴더',
    form: videoForms.find((known) => known === form) ?? 'mixed',
    ...(ownCategory && { category: ownCategory }),
  }
}

function normalizePlacements(value: unknown, folderIds: ReadonlySet<string>): Readonly<Record<string, string>> {
  const kept = new Map<string, string>()
  for (const [key, entry] of Object.entries(recordOf(value))) {
    if (kept.size === mostPlacements) break
    const channelId = cut(key, 200)
    const folderId = trimmedText(entry)
    if (channelId && folderIds.has(folderId)) kept.set(channelId, folderId)
  }
  return Object.fromEntries(kept)
}

/** The entries under known keys, each as the reader gives it; the reader drops one by giving null. */
function entriesOf<T>(
  value: unknown,
  keys: ReadonlySet<string>,
  read: (entry: unknown) => T | null,
): Readonly<Record<string, T>> {
  return Object.fromEntries(
    Object.entries(recordOf(value)).flatMap(([key, entry]) => {
      const kept = keys.has(key) ? read(entry) : null
      return kept === null ? [] : [[key, kept]]
    }),
  )
}

function normalizeCriterionList(value: unknown): readonly FolderCriterion[] | null {
  const kept = listOf(value)
    .slice(0, mostCriteria)
    .flatMap((entry) => {
      const { withinDays, minViews } = recordOf(entry)
      const days = wholeWithin(withinDays, 1, 3_650)
      const views = wholeWithin(minViews, 0, mostViews)
      return days === null || views === null ? [] : [{ withinDays: days, minViews: views }]
    })
  return kept.length > 0 ? kept : null
}

function normalizeFilter(value: unknown): FolderFilter | null {
  if (!isRecord(value)) return null
  const among = <T extends string>(entry: unknown, fallback: T, ...others: readonly T[]): T =>
    others.find((word) => word === entry) ?? fallback
  const count = (entry: unknown, most = mostViews) => wholeWithin(entry, 0, most) ?? 0
  return {
    view: among(value.view, 'video', 'channel', 'analysis'),
    form: among(value.form, '쇼츠', '미드폼', '롱폼'),
    formView: among(value.formView, '전체', '쇼츠', '롱폼'),
    sort: among(value.sort, 'views', 'recent', 'grade'),
    grade: filterTexts(value.grade),
    tier: filterTexts(value.tier),
    tags: filterTexts(value.tags),
    lang: filterTexts(value.lang),
    subMin: count(value.subMin),
    subMax: count(value.subMax),
    viewMin: count(value.viewMin),
    viewMax: count(value.viewMax),
    withinH: count(value.withinH, 365 * 24),
    popX: count(value.popX, 1_000_000),
  }
}

const filterTexts = (value: unknown): readonly string[] =>
  [...new Set(listOf(value).map((entry) => cut(entry, 100)))].filter(Boolean).slice(0, mostFilterTexts)

function normalizeAssignee(value: unknown): string | null {
  const member = cut(value, 100)
  return member && !/[\u0000-\u001f\u007f]/.test(member) ? member : null
}

const cut = (value: unknown, length: number): string => trimmedText(value).slice(0, length)

/** A whole number within the limits, from a number or a text that holds one; null counts as 0. */
function wholeWithin(value: unknown, least: number, most: number): number | null {
  const given = value === null || typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  const number = given ? Number(value) : Number.NaN
  return Number.isFinite(number) ? Math.min(Math.max(Math.trunc(number), least), most) : null
}

/** The forms that a folder collects. */
export const formsOf = (form: FolderForm): readonly VideoForm[] => (form === 'mixed' ? videoForms : [form])

/** All folders' criteria as one list, for accounts and channels that the hub document says nothing about. */
export function flattenFolderCriteria({ folders, folderCriteria }: HubState): readonly MonitorCriterion[] {
  const flat = new Map<string, MonitorCriterion>()
  for (const { id, form } of [...folders, { id: unassignedChannels, form: 'mixed' } as const]) {
    for (const { withinDays, minViews } of folderCriteria[id] ?? []) {
      for (const one of formsOf(form)) {
        const key = `${one} ${withinDays} ${minViews}`
        if (!flat.has(key)) flat.set(key, { form: one, withinDays, minViews })
      }
    }
  }
  return [...flat.values()]
}

/** The hub document as the account service holds it. */
export interface HubDocument {
  readonly initialized: boolean
  readonly revision: number
  readonly state: HubState
  readonly updatedAt: number | null
  /** The server's clock. */
  readonly serverNow?: number
  readonly created: boolean
  readonly criteriaUpdated: boolean
  /** Channels whose criteria changed, and the revision under which they are collected from now on. */
  readonly rescanRevisions: Readonly<Record<string, number>>
}

export interface HubUpdateResult extends HubDocument {
  /** False when another computer was faster: the document is then the server's current one. */
  readonly applied: boolean
}

export interface HubTrackResult extends HubDocument {
  readonly applied: boolean
  readonly reservedAt: number | null
  readonly nextAllowedAt: number | null
}

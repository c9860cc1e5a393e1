import type { MemberId } from './member-ids.ts'

/** Which desk opens for a member. Members of one kind share the screen, which tells them apart by id. */
export type StaffKind =
  | 'concierge'
  | 'hub'
  | 'hotclip'
  | 'rights'
  | 'prod'
  | 'remake'
  | 'issue'
  | 'shopping'
  | 'plot'
  | 'search'
  | 'api'
  | 'manual'
  | 'finance'
  | 'chatpd'
  | 'longform'
  | 'pobbin'
  | 'scout'
  // No member has these two; the desks exist for what older work folders still hold.
  | 'ref'
  | 'monitor'

/** Where a member's work stands. */
export type StageId =
  | 'concierge'
  | 'hub'
  | 'input'
  | 'setup'
  | 'scanning'
  | 'analyzing'
  | 'searching'
  | 'making'
  | 'compose'
  | 'export'
  | 'result'
  | 'archive'
  | 'dashboard'
  | 'guide'
  | 'manual'
  | 'report'

/** A member of the staff, as the office shows them. An empty text means that no screen shows one. */
export interface StaffEntry {
  readonly id: MemberId
  /** Persona name and title; the first word is the short name. */
  readonly name: string
  readonly role: string
  /** What the desk does, in one line. */
  readonly feat: string
  readonly kind: StaffKind
  /** The persona's colour, and a lighter form of it for text on dark ground. */
  readonly accent: string
  readonly accentText: string
  /** Catchphrase, in double quotation marks. */
  readonly heroLine?: string
  readonly heroFacePos?: string
  /** Greeting; "{rep}" stands for the user's title. */
  readonly greet: string
  /** Introduction of several sentences, which the secretary gives of the whole company; may hold line breaks. */
  readonly sub: string
  readonly inputPh: string
  /** Label of the desk's main button. */
  readonly cta: string
  readonly reassure: string
  readonly tip: string
  readonly tips: readonly string[]
  /** What the user does, in order, and what each step means. */
  readonly steps: readonly string[]
  readonly stepsDesc?: readonly string[]
  /** The desk's stages in order, with their labels. The member waits in the first one. */
  readonly stepper: readonly (readonly [StageId, string])[]
  readonly coach: Readonly<Partial<Record<StageId, string>>>
  /** In which the member works by themself. */
  readonly procStage: StageId
  /** What follows simulated work, which only desks without any of their own do. */
  readonly next: StageId | ''
  /** Length of the simulated work, in milliseconds. */
  readonly dur: number
  readonly hideTopSteps?: boolean
  readonly hideCoachSteps?: boolean
  readonly hideCoachPanel?: boolean
  readonly hideSrtStep?: boolean
  /** Not employed here: carries the badge "외주". */
  readonly freelance?: boolean
  /** The one source that the collection desk shows; both when absent. */
  readonly hubSrc?: 'channel' | 'direct'
  /** The one category that the collection desk shows. */
  readonly hubScope?: { readonly categoryId: string; readonly folder: string }
  /** Whose face the sidebar shows beside the member's own. */
  readonly dualFaceId?: MemberId
  /** Works only from originals that the archive analysed. */
  readonly lfFolderOnly?: boolean
  /** Title of the script board. */
  readonly scriptTitle?: string
  /** What a desk that collects references has gathered, and a few for a first look. */
  readonly refCards?: readonly ReferenceCard[]
  readonly refPeek?: readonly Pick<ReferenceCard, 'title' | 'tag'>[]
}

/** A video worth copying. */
export interface ReferenceCard {
  readonly title: string
  readonly tag: string
  readonly views: string
  readonly likes: string
  /** How likely it is to take off, up to 100. */
  readonly hot: number
  readonly chips: readonly string[]
  readonly fav?: boolean
}

/** What a tab may say differently about a member while it is open. */
export type StaffCopyOverride = Partial<
  Pick<
    StaffEntry,
    | 'heroLine'
    | 'feat'
    | 'greet'
    | 'sub'
    | 'tip'
    | 'tips'
    | 'coach'
    | 'hideTopSteps'
    | 'hideCoachSteps'
    | 'hideCoachPanel'
  >
>

export type CopyOverrides = Readonly<Partial<Record<MemberId, StaffCopyOverride>>>
export type ScreenOverrides = Readonly<Partial<Record<MemberId, StaffKind>>>

type TextField = 'greet' | 'sub' | 'inputPh' | 'cta' | 'reassure' | 'tip' | 'tips' | 'steps' | 'coach'

const silent: Pick<StaffEntry, TextField> = {
  greet: '',
  sub: '',
  inputPh: '',
  cta: '',
  reassure: '',
  tip: '',
  tips: [],
  steps: [],
  coach: {},
}

/** A roster entry from what there is to say about a member; the copy fields that are left out stay empty. */
export function staffEntry(entry: Omit<StaffEntry, TextField> & Partial<Pick<StaffEntry, TextField>>): StaffEntry {
  return { ...silent, ...entry }
}

/** The entry as an open tab shows it: another desk, other words, the same person. */
export function entryOnTab(entry: StaffEntry, copy: CopyOverrides = {}, screens: ScreenOverrides = {}): StaffEntry {
  return { ...entry, kind: screens[entry.id] ?? entry.kind, ...copy[entry.id] }
}

/** The member's short name: the first word. */
export function shortName(entry: Pick<StaffEntry, 'name'>): string {
  return entry.name.split(' ', 1)[0] ?? entry.name
}

/** The name for screens that add a title of their own. */
export function nameWithoutTitle(entry: Pick<StaffEntry, 'name'>): string {
  return entry.name.replace(/\s*PD$/, '')
}

/** A greeting with the user's title in place of "{rep}". */
export function greetingFor(greet: string, ownerTitle: string): string {
  // A function, because a nickname may hold "$&" or the like.
  return greet.replace('{rep}', () => ownerTitle)
}

import type { IssueFamily, SceneCandidate } from '../../common/issue/issue-records.ts'
import { Generation } from '../../common/races.ts'
import { createStore, patchStore, type Store } from '../../common/store.ts'
import { registerAccountReset } from '../kit/account/account-resets.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { isDraftGenerating } from '../production/draft/production-stores.ts'
import type { LiveState } from '../production/progress/live-states.ts'
import { emptyBoard, type LaneId, type ShortBoard } from './short-board.ts'

/** A desk that makes a short out of a link, with all that must not end when nobody looks at it. */
export interface ShortDesk {
  readonly member: string
  /** The runner's news of the desk begin with it. */
  readonly job: 'issue' | 'shopping' | 'shopping2'
  /** Says in each request whose it is. */
  readonly sender: IssueFamily
  readonly live: Store<LiveState>
  readonly board: Store<ShortBoard>
  /** The long piece of work that is under way. */
  readonly progress: Store<StageProgress | null>
  readonly side: Store<SideWork>
  /** Long pieces of work; each makes those before it void. */
  readonly stages: Generation
  /** Boards, for what is done beside the long work: an answer for an older board changes nothing on this one. */
  readonly boards: Generation
}

export type WorkStage = 'preparing' | 'clips' | 'photos' | 'scenes' | 'exporting'

export interface StageProgress {
  readonly stage: WorkStage
  readonly startedAt: number
  readonly percent: number
  readonly detail: string
}

export type Zone = 'clips' | 'photos'

/** What goes on beside the long work. It begins anew with each board. */
export interface SideWork {
  /** Tiles that the user has chosen, by their marks. */
  readonly picked: Readonly<Record<Zone, ReadonlySet<string>>>
  readonly searching: Zone | null
  readonly note: { readonly zone: Zone; readonly text: string } | null
  /** Picture addresses of candidates. */
  readonly fetching: Readonly<Record<string, 'loading' | 'failed'>>
  /** Files whose source is being read. */
  readonly reading: readonly string[]
  /** An export is being prepared, perhaps with a question to the user. */
  readonly planning: boolean
  /** The short waits until CapCut is closed, and will do without these files. */
  readonly held: { readonly gone: readonly string[] } | null

  readonly scene: number | null
  readonly changingScene: number | null
  readonly foundScenes: readonly SceneCandidate[]
  readonly searchingScenes: boolean
  readonly sceneMessage: string | null
  /** The scenes stand under the finished short. */
  readonly showsScenes: boolean
}

export const nothingPicked: SideWork['picked'] = { clips: new Set(), photos: new Set() }

export const noSideWork: SideWork = {
  picked: nothingPicked,
  searching: null,
  note: null,
  fetching: {},
  reading: [],
  planning: false,
  held: null,
  scene: null,
  changingScene: null,
  foundScenes: [],
  searchingScenes: false,
  sceneMessage: null,
  showsScenes: false,
}

type Identity = Pick<ShortDesk, 'member' | 'job' | 'sender' | 'live'>

/** Begins with the manner that the member proposes. */
export function createShortDesk(identity: Identity, mode: LaneId): ShortDesk {
  const desk: ShortDesk = {
    ...identity,
    board: createStore({ ...emptyBoard, mode }),
    progress: createStore<StageProgress | null>(null),
    side: createStore(noSideWork),
    stages: new Generation(),
    boards: new Generation(),
  }
  const tell = () => {
    const phase = desk.progress.get()?.stage ?? 'idle'
    const error = desk.board.get().error !== null
    const told = desk.live.get()
    if (told.phase !== phase || told.error !== error) patchStore(desk.live, { phase, error })
  }
  desk.progress.subscribe(tell)
  desk.board.subscribe(tell)
  registerAccountReset(`${identity.member}-board`, () => {
    dropWork(desk)
    desk.board.reset()
  })
  return desk
}

/** Nothing that is under way reaches the board any more. */
export function dropWork(desk: ShortDesk): void {
  desk.stages.begin()
  desk.boards.begin()
  desk.progress.set(null)
  desk.side.reset()
}

export const isBusy = ({ progress }: Pick<ShortDesk, 'progress'>) => progress.get() !== null

/** A short that is made now would still show the scene as it was. */
export const isChangingScene = ({ changingScene }: SideWork): boolean => changingScene !== null

/** Work that no other project may take the place of. */
export function isAtWork({ runs }: Pick<DeskContext, 'runs'>, desk: ShortDesk): boolean {
  const { extract } = desk.board.get()
  // Scripts from before a reload come into the draft once somebody looks at it.
  const isWriting = (extract !== null && isDraftGenerating(extract)) || runs.hasOrder(desk.member, 'scripts')
  return isBusy(desk) || isWriting
}

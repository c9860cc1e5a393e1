import type { RecentCard } from '../../../common/projects/recent-card.ts'
import type { RunningInfo } from '../../../common/projects/running-info.ts'
import { Generation } from '../../../common/races.ts'
import { isLiveRunningCard, keepCardOrder } from '../../../common/staff/recent-projects.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'

export interface RecentList {
  /** Null until the first list has come. */
  readonly cards: readonly RecentCard[] | null
  /** Why the newest list could not be had. The one before it stands meanwhile. */
  readonly problem: string | null
  /** The projects that are being made now, by their ids. */
  readonly running: ReadonlyMap<string, RunningInfo>
}

type ProjectsDesktop = Pick<Desktop, 'projectsList' | 'projectsAttach' | 'onProjectsChanged'>

/** The newest projects of one tab, kept up to date as long as somebody looks. Only the newest load counts. */
export class RecentProjects {
  readonly list: Store<RecentList> = createStore<RecentList>({ cards: null, problem: null, running: new Map() })
  readonly #desktop: ProjectsDesktop
  readonly #tab: string
  readonly #loads = new Generation()
  /** The order on the screen, which a reload keeps. */
  #order: readonly string[] | null = null

  constructor(desktop: ProjectsDesktop, tab: string) {
    this.#desktop = desktop
    this.#tab = tab
  }

  /** Loads now and whenever projects change. Returns the function that ends it. */
  readonly follow = (): (() => void) => {
    const endSubscription = this.#desktop.onProjectsChanged(this.load)
    void this.load()
    return () => {
      endSubscription()
      this.#loads.begin()
      this.#order = null
    }
  }

  readonly load = async (): Promise<void> => {
    const load = this.#loads.begin()
    const answer = await this.#desktop
      .projectsList({ tab: this.#tab })
      .catch((failure: unknown) => failureSentence(failure, 'company', '최근 프로젝트 목록을 지금 읽지 못했어요.'))
    if (this.#loads.isStale(load)) return
    if (typeof answer === 'string') return patchStore(this.list, { problem: answer })
    const cards = keepCardOrder(this.#order, answer.cards)
    this.#order = cards.map((card) => card.projectId)
    patchStore(this.list, { cards, problem: null })
    const running = new Map<string, RunningInfo>()
    for (const { projectId } of cards.filter(isLiveRunningCard)) {
      const attached = await this.#desktop.projectsAttach({ projectId }).catch(() => null)
      if (attached?.running) running.set(projectId, attached.running)
    }
    if (!this.#loads.isStale(load)) patchStore(this.list, { running })
  }
}

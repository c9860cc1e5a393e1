import { newRunToken } from '../../common/app/run-token.ts'
import { textsOf } from '../../common/json-fields.ts'
import { pathBaseName } from '../../common/path-parts.ts'
import { Generation } from '../../common/races.ts'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'
import { createStore, patchStore } from '../../common/store.ts'
import { AccountPreference } from '../kit/account-preference.ts'
import { registerAccountReset } from '../kit/account-resets.ts'
import { type Desktop, ignoreFailure } from '../kit/desktop-context.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { failureSentence } from '../kit/task-errors.ts'

/**
 * Films being taken into the library, one after the other and one batch at a time in the whole window. A batch goes on
 * when the screen that began it is gone; every screen that shows the library reads here how far it is.
 */
export interface SourceIndexStatus {
  readonly busy: boolean
  /** The film in work: how many came before it, of how many. Null while the batch is being put together. */
  readonly batch: { readonly done: number; readonly total: number; readonly name: string } | null
  /** What the runner last said of the film in work. */
  readonly news: { readonly percent: number; readonly detail: string | null } | null
  /** What the last batch left undone. */
  readonly notes: BatchNotes | null
  /** What the last batch took in. */
  readonly done: { readonly total: number; readonly name: string } | null
}

export type BatchNotes =
  | { readonly kind: 'all-known'; readonly skipped: number }
  | { readonly kind: 'some-left'; readonly skipped: number; readonly failures: readonly string[] }
  | { readonly kind: 'failed'; readonly message: string }

export const sourceIndexStatus = createStore<SourceIndexStatus>({
  busy: false,
  batch: null,
  news: null,
  notes: null,
  done: null,
})

/** Films that the account has handed in and that nobody has analysed yet. */
const waiting = new AccountPreference('kestrelby:films-to-take-in')
const batches = new Generation()
/** Those of the batch that runs, or ran last. Others wait from before, until their account is confirmed. */
let batchFilms: ReadonlySet<string> = new Set()
let giveUpFilm: (() => void) | null = null

registerAccountReset('source-index', () => {
  batches.begin()
  giveUpFilm?.()
  sourceIndexStatus.reset()
})

/** Nobody goes on with what is left of the batch, neither now nor after a restart. */
export function stopIndexBatch(): void {
  batches.begin()
  giveUpFilm?.()
  keepWaiting([])
  patchStore(sourceIndexStatus, { busy: false, batch: null, news: null })
}

/** Notes which films of the batch nobody has analysed yet. */
function keepWaiting(films: readonly string[]): void {
  const all = [...films, ...textsOf(waiting.readJson()).filter((path) => !batchFilms.has(path))]
  if (all.length > 0) waiting.writeJson(all)
  else waiting.remove()
}

type IndexDesktop = Pick<Desktop, 'onProgress' | 'runnerCancel' | 'searchIndex' | 'searchListLibrary' | 'searchReindex'>

/** Takes in the films that the library does not have yet. Fails while another batch runs. */
export async function runIndexBatch(desktop: IndexDesktop, paths: readonly string[]): Promise<void> {
  if (paths.length === 0) return
  // The same film can be picked once by itself and once with its folder.
  const wanted = new Set(paths)
  await runAlone(wanted, async (isStale) => {
    const known = knownPaths(await desktop.searchListLibrary())
    const missing = [...wanted].filter((path) => !known.has(path))
    const skipped = wanted.size - missing.length
    if (isStale()) return
    if (missing.length === 0) {
      keepWaiting([])
      patchStore(sourceIndexStatus, { notes: { kind: 'all-known', skipped } })
      return
    }
    const failures: string[] = []
    for (const [done, path] of missing.entries()) {
      const name = pathBaseName(path)
      keepWaiting(missing.slice(done))
      patchStore(sourceIndexStatus, { batch: { done, total: missing.length, name }, news: null })
      const failure = await follow(desktop, (run) => desktop.searchIndex(path, run)).then(() => null, sentenceOf)
      if (isStale()) return
      if (failure !== null) failures.push(`${name}: ${failure}`)
      else sourceIndexStatus.update((now) => ({ ...now, done: { total: (now.done?.total ?? 0) + 1, name } }))
    }
    keepWaiting([])
    if (skipped > 0 || failures.length > 0) {
      patchStore(sourceIndexStatus, { notes: { kind: 'some-left', skipped, failures } })
    }
  })
}

/** Goes on with the films that were still waiting when the page or the application ended. */
export async function resumeIndexBatch(desktop: IndexDesktop): Promise<void> {
  if (sourceIndexStatus.get().busy) return
  await runIndexBatch(desktop, textsOf(waiting.readJson()))
  // Nobody has asked just now.
  sourceIndexStatus.update((now) => (now.notes?.kind === 'all-known' ? { ...now, notes: null } : now))
}

/** Analyses a film anew where it lies now; its earlier entry goes. */
export async function relinkFilm(desktop: IndexDesktop, id: string, path: string): Promise<void> {
  await runAlone(new Set(), async (isStale) => {
    const name = pathBaseName(path)
    patchStore(sourceIndexStatus, { batch: { done: 0, total: 1, name } })
    await follow(desktop, (run) => desktop.searchReindex(id, path, run))
    if (!isStale()) patchStore(sourceIndexStatus, { done: { total: 1, name } })
  })
}

const sentenceOf = (failure: unknown) => failureSentence(failure, 'company')

async function runAlone(films: ReadonlySet<string>, work: (isStale: () => boolean) => Promise<void>): Promise<void> {
  if (sourceIndexStatus.get().busy) throw new Error('다른 원본을 정리하는 중이에요 — 끝난 뒤 다시 맡겨 주세요.')
  const batch = batches.begin()
  batchFilms = films
  const isStale = () => batches.isStale(batch)
  sourceIndexStatus.set({ busy: true, batch: null, news: null, notes: null, done: null })
  try {
    await work(isStale)
  } catch (failure) {
    if (!isStale()) patchStore(sourceIndexStatus, { notes: { kind: 'failed', message: sentenceOf(failure) } })
  }
  if (!isStale()) patchStore(sourceIndexStatus, { busy: false, batch: null, news: null })
}

/** Shows the runner's news of this one film. */
async function follow(
  desktop: IndexDesktop,
  send: (run: { readonly run_token: string }) => Promise<unknown>,
): Promise<void> {
  const run_token = newRunToken(pageTimers.now(), Math.random)
  const unsubscribe = desktop.onProgress((news) => {
    if (news.run_token !== run_token) return
    const detail = typeof news.detail === 'string' ? news.detail : null
    patchStore(sourceIndexStatus, { news: { percent: news.percent, detail } })
  })
  const giveUp = () => {
    unsubscribe()
    ignoreFailure(desktop.runnerCancel(run_token))
  }
  giveUpFilm = giveUp
  try {
    await send({ run_token })
  } finally {
    unsubscribe()
    // A stopped film may end when the next one has long begun.
    if (giveUpFilm === giveUp) giveUpFilm = null
  }
}

/** A film whose analysis failed gets another chance. */
const knownPaths = (films: readonly ListedLibraryVideo[]): ReadonlySet<string> =>
  new Set(films.filter(({ status }) => status !== 'failed').map(({ file_path }) => file_path))

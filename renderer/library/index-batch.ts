import { fnv1a32 } from '../../common/hashing.ts'
import { textsOf } from '../../common/json-fields.ts'
import { pathBaseName } from '../../common/path-parts.ts'
import type { IndexingFacts } from '../../common/search/indexing-orders.ts'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'
import { createStore, patchStore, when } from '../../common/store.ts'
import { AccountPreference } from '../kit/account/account-preference.ts'
import { registerAccountReset } from '../kit/account/account-resets.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { type Desktop, ignoreFailure } from '../kit/service/desktop-context.ts'
import {
  earlierOrders,
  type GivenOrder,
  giveOrderBeside,
  type OrderRoom,
  type WaysBeside,
} from '../kit/service/order-beside.ts'
import { runsOfPage } from '../kit/service/runner-runs.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'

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

/** Whose orders films are: no member's work stops them. */
const library = 'library'
/** The order whose films are in work, and the runner's job for the one that is. */
let current: { readonly id: string; job: string | null } | null = null

registerAccountReset('source-index', () => {
  current = null
  sourceIndexStatus.reset()
})

/** Nobody goes on with what is left of the batch, neither now nor after a restart. */
export function stopIndexBatch(desktop: Desktop): void {
  const runs = runsOfPage(desktop, pageTimers)
  if (current?.job) runs.drop(library, current.job)
  if (current) runs.end(current.id)
  current = null
  patchStore(sourceIndexStatus, { busy: false, batch: null, news: null })
}

/** Takes in the films that the library does not have yet. Fails while another batch runs. */
export async function runIndexBatch(desktop: Desktop, paths: readonly string[]): Promise<void> {
  // The same film can be picked once by itself and once with its folder.
  if (paths.length > 0)
    await handIn(desktop, { paths: [...new Set(paths)], replaced: '', state: 'asked', failures: [] })
}

/** Analyses a film anew where it lies now; its earlier entry goes. */
export const relinkFilm = (desktop: Desktop, id: string, path: string): Promise<void> =>
  handIn(desktop, { paths: [path], replaced: id, state: 'begun', failures: [] })

async function handIn(desktop: Desktop, facts: IndexingFacts): Promise<void> {
  const earlier = earlierOrders(desktop)
  if (earlier) await earlier
  if (sourceIndexStatus.get().busy) throw new Error('다른 원본을 정리하는 중이에요 — 끝난 뒤 다시 맡겨 주세요.')
  await giveOrderBeside(desktop, indexingOrder, library, facts)
}

export const indexingOrder: WaysBeside<'indexing'> = {
  kind: 'indexing',
  isBeside: true,
  carryOut: takeIn,
  // Nothing is lost but time, so they are handed in again.
  cutOff: ({ bridge }, { facts }) =>
    ignoreFailure(giveOrderBeside(bridge, indexingOrder, library, { ...facts, state: 'resumed' })),
}

/** Where earlier versions of the application kept the films that waited. */
const waitingBefore = new AccountPreference('kestrelby:films-to-take-in')

/** Goes on with what was handed in before an update. */
export function takeInWaitingFilms(desktop: Desktop): void {
  const paths = textsOf(waitingBefore.readJson())
  waitingBefore.remove()
  if (paths.length === 0) return
  const facts = { paths, replaced: '', state: 'resumed', failures: [] } as const
  ignoreFailure(giveOrderBeside(desktop, indexingOrder, library, facts))
}

async function takeIn(room: OrderRoom, order: GivenOrder<'indexing'>): Promise<void> {
  const { id, facts } = order
  const { bridge, runs } = room
  if (facts.state === 'resumed') {
    await accountConfirmed(bridge)
    while (sourceIndexStatus.get().busy) await when(sourceIndexStatus, ({ busy }) => !busy)
    // Another account has signed in meanwhile.
    if (!runs.isCarryingOut(id)) return
  }
  current = { id, job: null }
  sourceIndexStatus.set({ busy: true, batch: null, news: null, notes: null, done: null })
  const isStale = () => current?.id !== id
  const notes = await analyse(room, order, isStale).catch(
    (failure: unknown): BatchNotes => ({ kind: 'failed', message: sentenceOf(failure) }),
  )
  if (isStale()) return
  current = null
  patchStore(sourceIndexStatus, { busy: false, batch: null, news: null, notes })
}

/** Gives what was left undone. */
async function analyse(
  room: OrderRoom,
  order: GivenOrder<'indexing'>,
  isStale: () => boolean,
): Promise<BatchNotes | null> {
  const { id, facts } = order
  const { paths, replaced, state } = facts
  // A film that is analysed anew may lie where it lay before.
  const isMissing = state === 'begun' || replaced !== ''
  const known = isMissing ? new Set() : knownPaths(await room.bridge.searchListLibrary())
  const missing = paths.filter((path) => !known.has(path))
  // Nobody has asked just now for those that were handed in before the application ended.
  const skipped = state === 'asked' ? paths.length - missing.length : 0
  if (missing.length === 0 && skipped > 0) return { kind: 'all-known', skipped }
  let { failures } = facts
  for (const [done, path] of missing.entries()) {
    if (isStale()) return null
    const name = pathBaseName(path)
    room.runs.note(id, { facts: { paths: missing.slice(done), replaced, state: 'begun', failures } })
    patchStore(sourceIndexStatus, { batch: { done, total: missing.length, name }, news: null })
    const failure = await takeFilm(room, order, path).then(() => null, sentenceOf)
    if (isStale()) return null
    if (failure !== null) failures = [...failures, replaced ? failure : `${name}: ${failure}`]
    else sourceIndexStatus.update((now) => ({ ...now, done: { total: (now.done?.total ?? 0) + 1, name } }))
  }
  if (replaced && failures[0]) return { kind: 'failed', message: failures[0] }
  return skipped > 0 || failures.length > 0 ? { kind: 'some-left', skipped, failures } : null
}

/** Shows the runner's news of this one film. */
function takeFilm({ bridge, runs }: OrderRoom, { id, member, facts }: GivenOrder<'indexing'>, path: string) {
  // Named by the film, for the next page asks under the same name though fewer films are left by then.
  const job = `film-${fnv1a32(path).toString(36)}`
  if (current) current.job = job
  return runs.call<unknown>({
    owner: member,
    order: id,
    job,
    send: (run_token) =>
      facts.replaced
        ? bridge.searchReindex(facts.replaced, path, { run_token })
        : bridge.searchIndex(path, { run_token }),
    onNews: ({ percent, detail }) =>
      patchStore(sourceIndexStatus, { news: { percent, detail: typeof detail === 'string' ? detail : null } }),
  })
}

/** Films are analysed in the name of an account that the company has confirmed, which may be out of reach for a while. */
function accountConfirmed(bridge: Desktop): Promise<void> {
  return new Promise((resolve) => {
    const look = ({ status }: { readonly status: string }) => {
      if (status !== 'valid') return
      leave()
      resolve()
    }
    const leave = bridge.onAccountSession(look)
    bridge.accountSession().then(look, () => undefined)
  })
}

const sentenceOf = (failure: unknown) => failureSentence(failure, 'company')

/** A film whose analysis failed gets another chance. */
const knownPaths = (films: readonly ListedLibraryVideo[]): ReadonlySet<string> =>
  new Set(films.filter(({ status }) => status !== 'failed').map(({ file_path }) => file_path))

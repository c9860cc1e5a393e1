/*
 * Folds the agent's notifications into the assistant's state: the method picks a function from a
 * table, which returns a new state and leaves the old one untouched. A conversation stands in the
 * list `threads` and, once loaded, has an entry in `turns`; news about turns and items is dropped
 * without that entry. Changes to a single item go through the turn that holds it, and each level
 * hands back the same object when nothing changed. Pieces of text are appended to what is there,
 * so news must be folded once and in the order it came.
 */
import type { AgentMessageItem, ReasoningItem, ThreadItem } from '../../../../common/assistant/thread-records.ts'
import { type JsonRecord, recordOf, textOrNull } from '../../../../common/json-fields.ts'
import {
  type AssistantThread,
  type AssistantTurn,
  isThreadItem,
  normaliseThread,
  normaliseTurn,
} from './assistant-records.ts'
import { type AssistantState, talkOf, withTalk } from './assistant-state.ts'

const loginUnfinished = '로그인이 끝나지 않았어요. 창에서 로그인을 마쳤다면 「로그인 다시 확인」을 눌러 주세요.'

interface News {
  /**
   * Empty where the notification names no conversation, so the folds can look it up without a null
   * check.
   */
  readonly threadId: string
  readonly turnId: string
  readonly params: JsonRecord
  /** Milliseconds since the epoch. */
  readonly now: number
}

/**
 * Has to return the state it was given, not a copy, when the news changes nothing.
 */
type Fold = (state: AssistantState, news: News) => AssistantState

/**
 * Folds one piece of news into the state. What is unknown, doesn't fit, or is about a conversation that isn't loaded gives
 * the very same state back.
 */
export function reduceAssistantNotification(
  state: AssistantState,
  method: string,
  value: unknown,
  now: number,
): AssistantState {
  const params = recordOf(value)
  const news = { threadId: textOrNull(params.threadId) ?? '', turnId: textOrNull(params.turnId) ?? '', params, now }
  return folds.get(method)?.(state, news) ?? state
}

/**
 * Start and end are handled alike: the whole item goes in, and at the end it replaces the text
 * gathered from pieces.
 */
const itemNews: Fold = (state, { threadId, turnId, params: { item } }) =>
  isThreadItem(item) ? updateTurn(state, threadId, turnId, (turn) => upsertItem(turn, item)) : state

/**
 * A conversation can be known by its turns, its place in the list or a desk that has it open. Any
 * one of these is enough to go on, and all three are cleared.
 */
const threadGone: Fold = (state, { threadId }) => {
  const { [threadId]: turns, ...others } = state.turns
  const threads = state.threads.filter(({ id }) => id !== threadId)
  const places = Object.keys(state.talks).filter((place) => talkOf(state, place).activeId === threadId)
  const isKnown = turns !== undefined || threads.length < state.threads.length || places.length > 0
  if (!isKnown) return state
  const left = { ...state, threads, turns: others }
  return places.reduce<AssistantState>((shown, place) => withTalk(shown, place, { activeId: null }), left)
}

const folds: ReadonlyMap<string, Fold> = new Map<string, Fold>([
  [
    'thread/started',
    (state, { params }) => {
      const thread = normaliseThread(params.thread)
      if (!thread) return state
      // An empty list marks the conversation as loaded, so that later turns are accepted. Turns
      // already there stay when the same conversation is announced again.
      const turns = { ...state.turns, [thread.id]: state.turns[thread.id] ?? [] }
      return { ...state, threads: upsertThreadFirst(state.threads, thread), turns }
    },
  ],
  [
    'thread/status/changed',
    (state, { threadId, params }) =>
      updateThread(state, threadId, { active: recordOf(params.status).type === 'active' }),
  ],
  [
    'thread/name/updated',
    (state, { threadId, params }) => updateThread(state, threadId, { name: textOrNull(params.threadName) || null }),
  ],
  ['thread/deleted', threadGone],
  ['thread/archived', threadGone],
  [
    'turn/started',
    (state, { threadId, params, now }) => {
      const turn = normaliseTurn(params.turn)
      const turns = state.turns[threadId]
      // A turn that is already there is left alone, since replacing it would lose the items
      // gathered so far.
      if (!turn || !turns || turns.some(({ id }) => id === turn.id)) return state
      const begun: AssistantTurn = { ...turn, status: 'inProgress' }
      const shown = { ...state, turns: { ...state.turns, [threadId]: [...turns, begun] } }
      // Builds on `shown`, not `state`, or the new turn would be lost. Milliseconds become whole
      // seconds: 5_900 gives 5.
      return updateThread(shown, threadId, { active: true, updatedAt: Math.floor(now / 1_000) })
    },
  ],
  ['item/started', itemNews],
  ['item/completed', itemNews],
  [
    'item/agentMessage/delta',
    (state, news) =>
      updateNamedItem(state, news, (item) => {
        // Handing back the same item makes updateItem and updateTurn return the state unchanged.
        if (item.type !== 'agentMessage') return item
        return { ...item, text: `${item.text}${textOrNull(news.params.delta) ?? ''}` } satisfies AgentMessageItem
      }),
  ],
  [
    'item/reasoning/summaryPartAdded',
    (state, news) =>
      updateNamedItem(state, news, (item) =>
        item.type === 'reasoning' ? ({ ...item, summary: [...item.summary, ''] } satisfies ReasoningItem) : item,
      ),
  ],
  [
    'item/reasoning/summaryTextDelta',
    (state, news) =>
      updateNamedItem(state, news, (item) => {
        if (item.type !== 'reasoning') return item
        // Text can come before any part was announced; an empty first part then takes it.
        const parts = item.summary.length > 0 ? item.summary : ['']
        const { summaryIndex, delta } = news.params
        // An index counts only if that part exists. With two parts, 0 picks the first, while 5 or
        // no index picks the last.
        const place = typeof summaryIndex === 'number' && summaryIndex in parts ? summaryIndex : parts.length - 1
        const summary = parts.with(place, `${parts[place]}${textOrNull(delta) ?? ''}`)
        return { ...item, summary } satisfies ReasoningItem
      }),
  ],
  [
    'error',
    (state, { threadId, turnId, params }) =>
      updateTurn(state, threadId, turnId, (turn) => ({
        ...turn,
        error: textOrNull(recordOf(params.error).message) || turn.error,
      })),
  ],
  [
    'turn/completed',
    (state, { threadId, params }) => {
      const ended = normaliseTurn(params.turn)
      if (!ended) return state
      // Takes over only how the turn ended. Its items stay the ones gathered so far, even if the
      // record comes with an empty list, and an error told earlier stays when the record has none.
      const { id, status, error, durationMs } = ended
      const shown = updateTurn(state, threadId, id, (turn) => ({
        ...turn,
        status,
        error: error ?? turn.error,
        durationMs,
      }))
      // Done even if the turn itself isn't loaded, so a listed conversation doesn't go on looking
      // busy.
      return updateThread(shown, threadId, { active: false })
    },
  ],
  [
    'claude/install/progress',
    (state, { params: { receivedBytes, totalBytes } }) => {
      // Progress may come without numbers; a total of null means that the size isn't known.
      const received = typeof receivedBytes === 'number' ? receivedBytes : 0
      const total = typeof totalBytes === 'number' ? totalBytes : null
      return { ...state, conn: { ...state.conn, phase: 'installing', install: { received, total } } }
    },
  ],
  [
    'claude/login/completed',
    (state, { params }) => {
      // An unfinished sign-in doesn't disconnect somebody who is already connected.
      const isConnected = params.signedIn === true || state.conn.phase === 'connected'
      const phase = isConnected ? 'connected' : 'needs_login'
      return { ...state, conn: { ...state.conn, phase, note: isConnected ? null : loginUnfinished } }
    },
  ],
])

// —— Changes of lists —————————————————————————————————————————————————————————————————————————————————————————————————

/** What the new record doesn't say of how the conversation was opened, the old one does. */
function upsertThreadFirst(threads: readonly AssistantThread[], thread: AssistantThread): readonly AssistantThread[] {
  const known = threads.find(({ id }) => id === thread.id)
  // Only these three fields fall back to the old record; the name, the times and the rest are
  // taken as they come.
  const first = {
    ...thread,
    preset: thread.preset ?? known?.preset ?? null,
    prodPreset: thread.prodPreset ?? known?.prodPreset ?? null,
    cwd: thread.cwd ?? known?.cwd ?? null,
  }
  // Removing the old record before putting the new one first keeps each id in the list once.
  return [first, ...threads.filter(({ id }) => id !== thread.id)]
}

/**
 * Keeps the order of the list, even when `updatedAt` changes. An id that isn't listed gives the
 * same state back.
 */
export function updateThread(state: AssistantState, id: string, changes: Partial<AssistantThread>): AssistantState {
  if (!state.threads.some((thread) => thread.id === id)) return state
  return { ...state, threads: state.threads.map((thread) => (thread.id === id ? { ...thread, ...changes } : thread)) }
}

function updateTurn(
  state: AssistantState,
  threadId: string,
  turnId: string,
  change: (turn: AssistantTurn) => AssistantTurn,
): AssistantState {
  const turns = state.turns[threadId]
  // A missing turn gives -1, and `turns[-1]` is undefined, so the check below returns in time.
  // `with(-1, …)` would count from the end and replace the last turn.
  const place = turns?.findLastIndex(({ id }) => id === turnId) ?? -1
  const turn = turns?.[place]
  const changed = turn && change(turn)
  if (!turns || !changed || changed === turn) return state
  return { ...state, turns: { ...state.turns, [threadId]: turns.with(place, changed) } }
}

function updateNamedItem(
  state: AssistantState,
  { threadId, turnId, params }: News,
  change: (item: ThreadItem) => ThreadItem,
): AssistantState {
  // A missing item id becomes an empty string, which is looked up like any other.
  return updateTurn(state, threadId, turnId, (turn) => updateItem(turn, textOrNull(params.itemId) ?? '', change))
}

function updateItem(turn: AssistantTurn, itemId: string, change: (item: ThreadItem) => ThreadItem): AssistantTurn {
  const place = turn.items.findLastIndex(({ id }) => id === itemId)
  const item = turn.items[place]
  const changed = item && change(item)
  // Returning the same turn is what lets updateTurn see that nothing changed.
  return !changed || changed === item ? turn : { ...turn, items: turn.items.with(place, changed) }
}

/** Comes again as a whole while the agent writes what a tool is to do; it keeps its place. */
function upsertItem(turn: AssistantTurn, item: ThreadItem): AssistantTurn {
  // An item with a new id goes to the end. The test for -1 is needed because `with` would take it
  // as the last place.
  const place = turn.items.findIndex(({ id }) => id === item.id)
  return { ...turn, items: place < 0 ? [...turn.items, item] : turn.items.with(place, item) }
}

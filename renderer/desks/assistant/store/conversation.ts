import type { UserInput } from '../../../../common/assistant/thread-records.ts'
import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { Generation } from '../../../../common/races.ts'
import { AccountPreference } from '../../../kit/account/account-preference.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { showMember } from '../../../office/state/workspace-state.ts'
import { deskOfEdition } from '../desk-editions.ts'
import { railPreset } from '../presets/preset-actions.ts'
import { askAgent, showTalkFailure } from './agent-calls.ts'
import { updateThread } from './assistant-news.ts'
import { type AssistantThread, type AssistantTurn, normaliseThread, normaliseTurn } from './assistant-records.ts'
import {
  type AssistantContext,
  type AssistantState,
  assistantStore,
  patchAssistantState,
  patchTalk,
  shownPlace,
  shownTalk,
  type TalkPlace,
  talkOf,
  talkPlace,
  withTalk,
} from './assistant-state.ts'
import { currentModelChoice } from './model-choice.ts'

/** What the user does in a conversation: opens it, writes, adds to what the agent is doing, stops it. */

const previewChars = 200
const notConnected = '먼저 위쪽에서 Claude를 연결해 주세요.'
const tooEarly = 'Pobbin가 막 일을 시작했어요. 첫 반응이 보이면 그때 덧붙여 주세요.'
const notMade = '새 대화를 만들지 못했어요. 다시 보내 주세요.'

type Conversations = Pick<AssistantState, 'turns'>

function runningTurn({ turns }: Conversations, id: string | null): AssistantTurn | null {
  const last = id === null ? undefined : turns[id]?.at(-1)
  return last?.status === 'inProgress' ? last : null
}

export const runningTurnId = (state: Conversations, id: string | null): string | null =>
  runningTurn(state, id)?.id ?? null

/** What is said before the agent's first reaction could miss the turn. */
function canSteer(state: Conversations, id: string | null): boolean {
  return runningTurn(state, id)?.items.some(({ type }) => type !== 'userMessage') ?? false
}

// —— Which conversation is shown ———————————————————————————————————————————————————————————————————————————————————————

export function switchAssistantDesk(desk: AssistantState['desk']): void {
  patchAssistantState({ desk })
}

/** The next message opens a conversation. What runs in the one before could no longer be stopped, so that one stays. */
export function beginConversation(): void {
  const state = assistantStore.get()
  const { sending, activeId } = shownTalk(state)
  if (sending || runningTurn(state, activeId)) return
  patchTalk(shownPlace(state), { activeId: null, leftId: activeId, note: null })
}

/**
 * The last conversation of each account's desk, which an empty one leads back to after the page was loaded anew: nothing
 * else does. The agent's program keeps the conversations of all accounts together.
 */
const lastOnDesk = new AccountPreference('kestrelby:assistant-last-on-desk')
const lastConversations = () => recordOf(lastOnDesk.readJson())

function rememberConversation(place: TalkPlace, id: string): void {
  lastOnDesk.writeJson({ ...lastConversations(), [place]: id })
}

/**
 * What the desk has open, once the conversations are known. After the page was loaded anew that is what the agent is doing
 * there: it can only be stopped where it shows.
 */
export async function showDeskConversation(context: AssistantContext): Promise<void> {
  const state = assistantStore.get()
  const place = shownPlace(state)
  const { activeId, leftId, sending } = talkOf(state, place)
  if (activeId !== null) return loadTurns(context, activeId, place)
  const running = state.threads.find(({ active, preset }) => active && preset === state.desk)
  if (running && !sending) return openAssistantThread(context, running.id, place)
  patchTalk(place, { leftId: leftId ?? textOrNull(lastConversations()[place]) })
}

/** Ends of turns since the page was loaded. */
export const endedTurns = new Generation()

export async function openAssistantThread(
  context: AssistantContext,
  id: string,
  place: TalkPlace = shownPlace(),
): Promise<void> {
  rememberConversation(place, id)
  patchTalk(place, { activeId: id, note: null })
  await loadTurns(context, id, place)
}

/** Opens a conversation at the desk where it belongs, and goes there. What lies on the other desks stays. */
export async function goToConversation(
  context: AssistantContext & Pick<DeskContext, 'change'>,
  id: string,
): Promise<void> {
  const { threads, desk } = assistantStore.get()
  const edition = threads.find((thread) => thread.id === id)?.preset ?? desk
  const opened = openAssistantThread(context, id, talkPlace(edition))
  const member = edition !== desk && deskOfEdition(edition)
  if (member) context.change(showMember(member))
  await opened
}

async function loadTurns(context: AssistantContext, id: string, place: TalkPlace): Promise<void> {
  if (assistantStore.get().turns[id]) return
  const endedBefore = endedTurns.current
  const answer = await askAgent(context)('view', 'thread/resume', { threadId: id })
  if (!answer.ok) return showTalkFailure(place, answer)
  // The answer may still call a turn running whose end was told while nobody knew that turn.
  if (endedTurns.isStale(endedBefore)) return loadTurns(context, id, place)
  const { thread, model, reasoningEffort } = answer.result
  const loaded = (thread.turns ?? []).flatMap((turn) => normaliseTurn(turn) ?? [])
  assistantStore.change((state) => {
    const turns = { ...state.turns, [id]: state.turns[id] ?? loaded }
    const known = state.threads.find((other) => other.id === id)
    return updateThread({ ...state, turns }, id, known?.model ? {} : { model, effort: reasoningEffort })
  })
}

// —— Writing ——————————————————————————————————————————————————————————————————————————————————————————————————————————

/** Tells whether the message went out. */
export async function sendAssistantMessage(context: AssistantContext, message: string): Promise<boolean> {
  const text = message.trim()
  const state = assistantStore.get()
  const place = shownPlace(state)
  const { activeId, sending } = talkOf(state, place)
  if (text === '' || sending) return false
  const signedOut = signInFirst(context)
  if (signedOut) return refuse(place, signedOut)
  if (state.conn.phase !== 'connected') return refuse(place, notConnected)
  const input: readonly UserInput[] = [{ type: 'text', text }]
  const running = runningTurn(state, activeId)
  if (activeId !== null && running) return steerTurn(context, { place, threadId: activeId, turnId: running.id }, input)
  patchTalk(place, { sending: true, note: null })
  if (activeId !== null && !state.turns[activeId]) {
    await loadTurns(context, activeId, place)
    // An answer that nobody can see could not be stopped either. Why it failed stands under the conversation.
    if (!assistantStore.get().turns[activeId]) return false
  }
  const threadId = activeId ?? (await startThread(context, place, state.desk))
  if (threadId === null) return false
  if (talkPlace(state.desk) !== place) {
    // Another account has signed in, for whom nobody has written this.
    patchTalk(place, { sending: false })
    return false
  }
  const choice = currentModelChoice(assistantStore.get(), { ...talkOf(state, place), activeId: threadId })
  const answer = await askAgent(context)('work', 'turn/start', { threadId, input, ...choice })
  if (!answer.ok) {
    showTalkFailure(place, answer)
    return false
  }
  assistantStore.change((latest) => {
    const hasPreview = latest.threads.some(({ id, preview }) => id === threadId && preview !== '')
    const preview = text.slice(0, previewChars)
    return updateThread(withTalk(latest, place, { sending: false }), threadId, hasPreview ? {} : { preview })
  })
  return true
}

function refuse(place: TalkPlace, note: string): false {
  patchTalk(place, { note })
  return false
}

interface TurnPlace {
  readonly place: TalkPlace
  readonly threadId: string
  readonly turnId: string
}

/** Additions to running turns that have no answer yet: pressed twice, a message is still one. */
const unansweredAdditions = new Set<string>()

async function steerTurn(
  context: AssistantContext,
  { place, threadId, turnId }: TurnPlace,
  input: readonly UserInput[],
): Promise<boolean> {
  if (!canSteer(assistantStore.get(), threadId)) return refuse(place, tooEarly)
  const addition = JSON.stringify([threadId, input])
  if (unansweredAdditions.has(addition)) return false
  unansweredAdditions.add(addition)
  const answer = await askAgent(context)('work', 'turn/steer', { threadId, input, expectedTurnId: turnId })
  unansweredAdditions.delete(addition)
  if (answer.ok) patchTalk(place, { note: null })
  else showTalkFailure(place, answer)
  return answer.ok
}

/** Returns the new conversation's id; null when there is none, which the user has been told. */
async function startThread(
  context: AssistantContext,
  place: TalkPlace,
  edition: AssistantState['desk'],
): Promise<string | null> {
  const rail = railPreset()
  const answer = await askAgent(context)('work', 'thread/start', {
    ...talkOf(assistantStore.get(), place).newChoice,
    ...(edition && { preset: edition }),
    ...(rail && rail.edits.length > 0 && { edits: rail.edits }),
    ...(rail && { prodPreset: rail.id }),
  })
  if (!answer.ok) {
    showTalkFailure(place, answer)
    return null
  }
  const record = normaliseThread(answer.result.thread)
  if (!record) {
    patchTalk(place, { sending: false, note: notMade })
    return null
  }
  const thread = { ...record, preset: record.preset ?? edition, prodPreset: record.prodPreset ?? rail?.id ?? null }
  rememberConversation(place, thread.id)
  assistantStore.change((state) => ({
    ...withTalk(state, place, { activeId: thread.id }),
    threads: withStarted(state.threads, thread),
    turns: { ...state.turns, [thread.id]: state.turns[thread.id] ?? [] },
  }))
  return thread.id
}

/** News of the conversation may have come first; it knows more, except how the conversation was opened. */
function withStarted(threads: readonly AssistantThread[], thread: AssistantThread): readonly AssistantThread[] {
  const known = threads.find(({ id }) => id === thread.id)
  if (!known) return [thread, ...threads]
  const { preset, prodPreset, cwd } = known
  const filled = {
    ...known,
    preset: preset ?? thread.preset,
    prodPreset: prodPreset ?? thread.prodPreset,
    cwd: cwd ?? thread.cwd,
  }
  return threads.map((other) => (other === known ? filled : other))
}

/** The turn ends when the agent says so. */
export async function stopAssistantTurn(context: AssistantContext): Promise<void> {
  const state = assistantStore.get()
  const place = shownPlace(state)
  const { activeId: threadId } = talkOf(state, place)
  const turnId = runningTurnId(state, threadId)
  if (threadId === null || turnId === null) return
  const answer = await askAgent(context)('stop', 'turn/interrupt', { threadId, turnId })
  if (!answer.ok) showTalkFailure(place, answer)
}

const folderGone = '작업 폴더를 열지 못했어요. 대화를 지웠거나 폴더가 옮겨졌을 수 있어요.'

export async function openWorkFolder({ bridge }: AssistantContext, folder: string): Promise<void> {
  const place = shownPlace()
  const failure = await bridge.shellOpenPath(folder).then(
    (problem) => problem && folderGone,
    () => '작업 폴더를 열지 못했어요.',
  )
  if (failure) patchTalk(place, { note: failure })
}

import type { UserInput } from '../../../../common/assistant/thread-records.ts'
import { Generation } from '../../../../common/races.ts'
import { railPreset } from '../presets/preset-actions.ts'
import { askAgent, showCallFailure } from './agent-calls.ts'
import { updateThread } from './assistant-news.ts'
import { type AssistantThread, type AssistantTurn, normaliseThread, normaliseTurn } from './assistant-records.ts'
import {
  type AssistantContext,
  type AssistantState,
  assistantStore,
  defaultModelChoice,
  patchAssistantState,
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

/** Each desk keeps the conversation that was open when it was left. */
function switchDesk(state: AssistantState, desk: AssistantState['desk']): AssistantState {
  if (desk === state.desk) return state
  const deskActive = { ...state.deskActive, [deskKey(state.desk)]: state.activeId }
  const remembered = deskActive[deskKey(desk)] ?? null
  const activeId = state.threads.some(({ id }) => id === remembered) ? remembered : null
  const newChoice = activeId === null ? defaultModelChoice : state.newChoice
  return { ...state, desk, newPreset: desk, deskActive, activeId, newChoice, note: null }
}

const deskKey = (desk: AssistantState['desk']) => desk ?? 'none'

export function switchAssistantDesk(desk: AssistantState['desk']): void {
  assistantStore.change((state) => switchDesk(state, desk))
}

/** The next message opens a conversation. What runs in the one before could no longer be stopped, so that one stays. */
export function beginConversation(): void {
  const { sending, activeId } = assistantStore.get()
  if (!sending && !runningTurn(assistantStore.get(), activeId)) patchAssistantState({ activeId: null, note: null })
}

/** Ends of turns since the page was loaded. */
export const endedTurns = new Generation()

export async function openAssistantThread(context: AssistantContext, id: string): Promise<void> {
  patchAssistantState({ activeId: id, note: null })
  await loadTurns(context, id)
}

async function loadTurns(context: AssistantContext, id: string): Promise<void> {
  if (assistantStore.get().turns[id]) return
  const endedBefore = endedTurns.current
  const answer = await askAgent(context)('view', 'thread/resume', { threadId: id })
  if (!answer.ok) return showCallFailure(answer)
  // The answer may still call a turn running whose end was told while nobody knew that turn.
  if (endedTurns.isStale(endedBefore)) return loadTurns(context, id)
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
  const { conn, activeId, sending } = assistantStore.get()
  if (text === '' || sending) return false
  if (conn.phase !== 'connected') return refuse(notConnected)
  const input: readonly UserInput[] = [{ type: 'text', text }]
  const running = runningTurn(assistantStore.get(), activeId)
  if (activeId !== null && running) return steerTurn(context, activeId, running.id, input)
  patchAssistantState({ sending: true, note: null })
  if (activeId !== null && !assistantStore.get().turns[activeId]) await openAssistantThread(context, activeId)
  const threadId = activeId ?? (await startThread(context))
  if (threadId === null) return false
  const choice = currentModelChoice(assistantStore.get(), threadId)
  const answer = await askAgent(context)('work', 'turn/start', { threadId, input, ...choice })
  if (!answer.ok) {
    showCallFailure(answer)
    return false
  }
  assistantStore.change((state) => {
    const hasPreview = state.threads.some(({ id, preview }) => id === threadId && preview !== '')
    const preview = text.slice(0, previewChars)
    return updateThread({ ...state, sending: false }, threadId, hasPreview ? {} : { preview })
  })
  return true
}

function refuse(note: string): false {
  patchAssistantState({ note })
  return false
}

async function steerTurn(
  context: AssistantContext,
  threadId: string,
  expectedTurnId: string,
  input: readonly UserInput[],
): Promise<boolean> {
  if (!canSteer(assistantStore.get(), threadId)) return refuse(tooEarly)
  const answer = await askAgent(context)('work', 'turn/steer', { threadId, input, expectedTurnId })
  if (answer.ok) patchAssistantState({ note: null })
  else showCallFailure(answer)
  return answer.ok
}

/** Returns the new conversation's id; null when there is none, which the user has been told. */
async function startThread(context: AssistantContext): Promise<string | null> {
  const { newChoice, newPreset, desk } = assistantStore.get()
  const rail = railPreset()
  const answer = await askAgent(context)('work', 'thread/start', {
    ...newChoice,
    ...(newPreset && { preset: newPreset }),
    ...(rail && rail.edits.length > 0 && { edits: rail.edits }),
    ...(rail && { prodPreset: rail.id }),
  })
  if (!answer.ok) {
    showCallFailure(answer)
    return null
  }
  const record = normaliseThread(answer.result.thread)
  if (!record) {
    patchAssistantState({ sending: false, note: notMade })
    return null
  }
  const thread = { ...record, preset: record.preset ?? newPreset, prodPreset: record.prodPreset ?? rail?.id ?? null }
  assistantStore.change((state) => {
    const opened = {
      ...state,
      newPreset: state.desk,
      threads: withStarted(state.threads, thread),
      turns: { ...state.turns, [thread.id]: state.turns[thread.id] ?? [] },
    }
    // Who has gone to another country's desk meanwhile finds the conversation where they began it.
    return state.desk === desk
      ? { ...opened, activeId: thread.id }
      : { ...opened, deskActive: { ...state.deskActive, [deskKey(desk)]: thread.id } }
  })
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
  const turnId = runningTurnId(state, state.activeId)
  if (state.activeId === null || turnId === null) return
  const answer = await askAgent(context)('stop', 'turn/interrupt', { threadId: state.activeId, turnId })
  if (!answer.ok) showCallFailure(answer)
}

const folderGone = '작업 폴더를 열지 못했어요. 대화를 지웠거나 폴더가 옮겨졌을 수 있어요.'

export async function openWorkFolder({ bridge }: AssistantContext, folder: string): Promise<void> {
  const failure = await bridge.shellOpenPath(folder).then(
    (problem) => problem && folderGone,
    () => '작업 폴더를 열지 못했어요.',
  )
  if (failure) patchAssistantState({ note: failure })
}

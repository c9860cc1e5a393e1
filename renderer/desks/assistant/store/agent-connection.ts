import { listOf, recordOf } from '../../../../common/json-fields.ts'
import { Generation } from '../../../../common/races.ts'
import { askAgent, showConnectionFailure, showTalkFailure } from './agent-calls.ts'
import {
  type AssistantThread,
  normaliseAgentAccount,
  normaliseModels,
  normaliseThread,
  normaliseUsage,
} from './assistant-records.ts'
import {
  type AssistantContext,
  assistantStore,
  type ConnectionState,
  patchAssistantState,
  shownPlace,
} from './assistant-state.ts'
import { showDeskConversation } from './conversation.ts'

/** The agent program: whether it is there, who is signed in to it, and what it offers. */

const listedThreads = 100
const usageSpacingMs = 60_000
const unknownLogin = '로그인 상태를 확인하지 못했어요. 「로그인 다시 확인」을 눌러 주세요.'

/** Answers on how the program stands; the last one counts. */
const foundStates = new Generation()

/** A fresh check asks the program itself, whatever the service remembers. */
export async function refreshConnection(context: AssistantContext, fresh: boolean): Promise<void> {
  const answer = await askAgent(context)('view', 'claude/status', { fresh })
  if (!answer.ok) return showConnectionFailure(answer)
  const found = connectionFromStatus(answer.result)
  const isConnected = found.phase === 'connected'
  const run = foundStates.begin()
  // Whoever wrote before it is known what runs at the desk would begin a second conversation over that one.
  if (isConnected) await loadThreadList(context)
  // Somebody may have signed out meanwhile.
  if (foundStates.isStale(run)) return
  const { conn } = assistantStore.get()
  patchAssistantState({ conn: isUnderWay(conn, found) ? { ...conn, note: null } : found })
  if (!isConnected) return
  await showDeskConversation(context)
  await loadModels(context)
  await refreshUsage(context, fresh)
}

function connectionFromStatus(status: unknown): ConnectionState {
  const { installed, signedIn, account } = recordOf(status)
  const none = { account: null, install: null, note: null }
  if (installed !== true) return { ...none, phase: 'needs_install' }
  if (signedIn === true) return { ...none, phase: 'connected', account: normaliseAgentAccount(account) }
  return { ...none, phase: 'needs_login', note: signedIn === null ? unknownLogin : null }
}

/** What the user has begun goes on while a check still finds it undone. */
function isUnderWay({ phase }: ConnectionState, found: ConnectionState): boolean {
  return (
    (phase === 'installing' && found.phase === 'needs_install') ||
    (phase === 'awaiting_login' && found.phase === 'needs_login')
  )
}

const idsOf = (threads: readonly AssistantThread[]) => new Set(threads.map(({ id }) => id))

async function loadThreadList(context: AssistantContext): Promise<void> {
  const before = idsOf(assistantStore.get().threads)
  const answer = await askAgent(context)('view', 'thread/list', { limit: listedThreads })
  if (!answer.ok) return showTalkFailure(shownPlace(), answer)
  const listed = listOf(answer.result.data).flatMap((view) => normaliseThread(view) ?? [])
  const known = idsOf(listed)
  assistantStore.change((state) => {
    // The list may be older than a conversation that was begun in the meantime.
    const begun = state.threads.filter(({ id }) => !before.has(id) && !known.has(id))
    return { ...state, threads: [...begun, ...listed.map((thread) => withChosenModel(thread, state.threads))] }
  })
}

/** What was chosen for the next turn goes out with it; until then nobody but this page knows. */
function withChosenModel(thread: AssistantThread, known: readonly AssistantThread[]): AssistantThread {
  const { model = null, effort = null } = known.find(({ id }) => id === thread.id) ?? {}
  return model === null ? thread : { ...thread, model, effort }
}

async function loadModels(context: AssistantContext): Promise<void> {
  const answer = await askAgent(context)('view', 'model/list', {})
  const models = answer.ok ? normaliseModels(answer.result) : []
  if (models.length > 0) patchAssistantState({ models })
}

export async function refreshUsage(context: AssistantContext, fresh: boolean): Promise<void> {
  const now = context.timers.now()
  if (!fresh && now - assistantStore.get().usageAskedAt < usageSpacingMs) return
  patchAssistantState({ usageAskedAt: now })
  const answer = await askAgent(context)('view', 'claude/usage', fresh ? { fresh } : {})
  if (answer.ok) patchAssistantState({ usage: normaliseUsage(answer.result) })
}

// —— What the user does in the connection bar ————————————————————————————————————————————————————————————————————————

export async function installAgentCli(context: AssistantContext): Promise<void> {
  patchConnection({ phase: 'installing', install: { received: 0, total: null }, note: null })
  const answer = await askAgent(context)('account', 'claude/install', {})
  patchConnection({ phase: answer.ok ? 'checking' : 'needs_install', install: null })
  if (!answer.ok) return showConnectionFailure(answer)
  await refreshConnection(context, true)
}

export async function signInAgent(context: AssistantContext): Promise<void> {
  const answer = await askAgent(context)('account', 'claude/login', {})
  if (!answer.ok) return showConnectionFailure(answer)
  patchConnection({ phase: 'awaiting_login', note: null })
}

export async function signOutAgent(context: AssistantContext): Promise<void> {
  const answer = await askAgent(context)('account', 'claude/logout', {})
  if (!answer.ok) return showConnectionFailure(answer)
  patchAssistantState({ usage: null })
  await refreshConnection(context, true)
}

function patchConnection(changes: Partial<ConnectionState>): void {
  patchAssistantState({ conn: { ...assistantStore.get().conn, ...changes } })
}

import type { AssistantEvent, NotificationMethod } from '../../../../common/assistant/assistant-events.ts'
import { ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { answerToolCall, withdrawToolCall } from '../app-tools/app-tools.ts'
import type { AppToolsContext } from '../app-tools/app-tools-context.ts'
import { loadPresets } from '../presets/preset-sync.ts'
import { askAgent } from './agent-calls.ts'
import { installAgentCli, refreshConnection, refreshUsage } from './agent-connection.ts'
import { withoutAsk } from './approvals.ts'
import { reduceAssistantNotification, updateThread } from './assistant-news.ts'
import { type AssistantContext, assistantStore, withTalk } from './assistant-state.ts'
import { endedTurns } from './conversation.ts'

/** Once for each way to the service, however often a desk opens. */
const followed = new WeakSet<AssistantContext['bridge']>()

/** For every time that one of the assistant's desks opens. From the first on, the agent can have the application act. */
export async function initAssistant(context: AssistantContext): Promise<void> {
  if (!followed.has(context.bridge)) {
    followed.add(context.bridge)
    context.bridge.onPobbinEvent((event) => handleAssistantEvent(context, event))
    ignoreFailure(askAgent(context)('view', 'pobbin/ready', {}))
    ignoreFailure(loadPresets(context))
  }
  await Promise.all([refreshConnection(context, false), loadAsks(context)])
}

/** What was asked while no page listened still waits for its answer. */
async function loadAsks(context: AssistantContext): Promise<void> {
  const answer = await askAgent(context)('view', 'pobbin/pending', {})
  if (answer.ok && Array.isArray(answer.result)) {
    const asks = answer.result
    assistantStore.change((state) => ({ ...state, asks }))
  }
}

function handleAssistantEvent(context: AssistantContext, event: AssistantEvent): void {
  switch (event.type) {
    case 'notify': {
      const { conn } = assistantStore.get()
      assistantStore.fold((state) =>
        reduceAssistantNotification(state, event.method, event.params, context.timers.now()),
      )
      // An installation that a page before this one has begun is joined, so that its end is heard.
      if (event.method === 'claude/install/progress' && conn.phase !== 'installing') void installAgentCli(context)
      afterNews.get(event.method)?.(context, event)
      return
    }
    case 'ask': {
      const { type: _, ...ask } = event
      assistantStore.change((state) =>
        state.asks.some(({ id }) => id === ask.id) ? state : { ...state, asks: [...state.asks, ask] },
      )
      return
    }
    case 'tool':
      void answerToolCall(toolsContext(context), event)
      return
    case 'toolCancel':
      withdrawToolCall(toolsContext(context), event.id)
      return
    case 'askDone':
      assistantStore.change((state) => ({ ...state, asks: withoutAsk(state.asks, event.id) }))
  }
}

type Follow = (context: AssistantContext, event: Extract<AssistantEvent, { readonly type: 'notify' }>) => void

const afterNews: ReadonlyMap<NotificationMethod, Follow> = new Map<NotificationMethod, Follow>([
  [
    'turn/completed',
    (context, event) => {
      endedTurns.begin()
      void refreshUsage(context, false)
      // The agent may have found out that nobody is signed in to it; the way to sign in is the connection bar's.
      const hasFailed = event.method === 'turn/completed' && event.params.turn.status === 'failed'
      if (hasFailed) void refreshConnection(context, false)
    },
  ],
  [
    'claude/login/completed',
    (context, event) => {
      if (event.method !== 'claude/login/completed' || !event.params.signedIn) return
      // They may still ask for the sign-in.
      assistantStore.change((state) =>
        Object.keys(state.talks).reduce((shown, place) => withTalk(shown, place, { note: null }), state),
      )
      void refreshConnection(context, true)
    },
  ],
  ['claude/updated', (context) => void refreshConnection(context, true)],
])

/** What the agent's tools need to know of the conversations. */
function toolsContext({ bridge, timers }: AssistantContext): AppToolsContext {
  return {
    bridge,
    timers,
    editionOf: (folder) => assistantStore.get().threads.find(({ cwd }) => cwd === folder)?.preset ?? null,
    desk: () => assistantStore.get().desk,
    followPreset: (threadId, prodPreset) =>
      assistantStore.change((state) => updateThread(state, threadId, { prodPreset })),
  }
}

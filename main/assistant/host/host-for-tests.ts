/*
 * Builds an AssistantHost for tests with the real bridge over a scripted engine. The page, the
 * tool server and the account store are replaced by small functions: events land in an array, the
 * window's state is a flag, and the callback given to the tool server is kept so that use() can
 * play an agent calling a tool. Tests steer it through the returned state, timers and engine.
 */
import path from 'node:path'
import type { ToolReply } from '../../../common/assistant/app-tools.ts'
import { assistantCaller } from '../../../common/assistant/assistant-calls.ts'
import type { AssistantEvent } from '../../../common/assistant/assistant-events.ts'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { createBridge } from '../bridge/agent-bridge.ts'
import { type ScriptedEngine, scriptedEngine } from '../bridge/agent-for-tests.ts'
import type { ToolServerOptions } from '../tools/tool-server.ts'
import { AssistantHost } from './assistant-host.ts'
import type { PresetsClient } from './presets-client.ts'

/** A host over an agent that does what the test says, with everything it keeps below one folder. */
export function hostForTests(
  root: string,
  { engine = scriptedEngine(), presets = null }: { engine?: ScriptedEngine; presets?: PresetsClient | null } = {},
) {
  const timers = createHandDrivenTimers()
  const events: AssistantEvent[] = []
  // Shared with the running host: setting open to false closes the window for the next tool call.
  const state = { open: true, stoppedRuns: [] as string[] }
  // Replaced once the host creates its tool server, which happens with the first thread/start;
  // before that, use() would get this empty reply.
  let callTool: ToolServerOptions['call'] = async () => ({ text: '' })
  const host = new AssistantHost({
    timers,
    workspaceRoot: () => root,
    send: (event) => events.push(event),
    screenOpen: () => state.open,
    stopRun: (id) => state.stoppedRuns.push(id),
    log: () => undefined,
    documents: { builtIn: path.resolve('resources/assistant'), local: null },
    // Without presets the host sees no store and answers that it is offline.
    presetsServer: async () => presets && { account: 'me', server: presets },
    ytDlp: async () => null,
    createBridge: (relays) =>
      createBridge({
        ...relays,
        root: path.join(root, 'state'),
        env: {},
        serviceEnv: {},
        version: '1',
        timers,
        engine,
      }),
    createToolServer: (call) => {
      // Keeps the host's own relay, so use() runs the same checks as a call that came over HTTP.
      callTool = call
      return { urlTemplate: async () => 'http://127.0.0.1:1/mcp/x/{threadId}', close: () => undefined }
    },
  })
  // Ties a scope to host.call, so a method sent through the wrong scope is refused as it would be
  // for the page.
  const inScope = (scope: 'view' | 'account' | 'work' | 'stop') => (method: string, params?: unknown) =>
    host.call(scope, method, params)
  const call = assistantCaller({
    pobbinView: inScope('view'),
    pobbinAccount: inScope('account'),
    pobbinWork: inScope('work'),
    pobbinStop: inScope('stop'),
  })
  const open = async () => {
    // The old text has to occur in the built-in guideline for the edit to show in a test.
    const changes = [{ old: '길을 알려 준 이웃', new: '동네 빵집 사장님' }]
    const edits = [{ id: 'e', at: 1, why: '', changes }]
    // The spaces around p1 are deliberate; tests expect the trimmed value back.
    const opened = await call('work', 'thread/start', { preset: 'vietnam', prodPreset: ' p1 ', edits })
    if (!opened.ok) throw new Error(opened.message)
    return opened.result.thread
  }
  const use = (
    threadId: string,
    signal: Parameters<ToolServerOptions['call']>[3] = new AbortController().signal,
  ): Promise<ToolReply> => callTool(threadId, 'make_video', {}, signal)
  // One entry for each event, in order, so an index into events fits here too.
  const kinds = () => events.map((event) => (event.type === 'notify' ? event.method : event.type))
  return { host, call, open, use, events, kinds, state, timers, engine }
}

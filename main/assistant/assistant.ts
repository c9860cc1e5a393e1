import path from 'node:path'
import type { ToolReply } from '../../common/assistant/app-tools.ts'
import type { AssistantScope } from '../../common/assistant/assistant-calls.ts'
import type { ApprovalDecision } from '../../common/assistant/assistant-events.ts'
import { messageOf } from '../../common/error-message.ts'
import type { AccountSwitch } from '../account/account-switch.ts'
import type { Core } from '../app-core/core.ts'
import { longformToolPaths } from '../longform/jobs/tool-paths.ts'
import type { Call } from '../operations.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import { packagedRunnerPath, runnerToolsDir } from '../runner/runner-command.ts'
import { createBridge } from './bridge/agent-bridge.ts'
import { ytDlpCommand } from './guideline/subtitle-tool.ts'
import { AssistantHost } from './host/assistant-host.ts'
import { createPresetsClient, presetsAccountKey } from './host/presets-client.ts'
import { createClaudeEngine } from './program/claude-engine.ts'
import { toolServerEnv } from './tools/agent-environment.ts'
import { createToolServer } from './tools/tool-server.ts'

export interface AssistantParts {
  readonly workspaceDir: () => string
  readonly screenOpen: () => boolean
  readonly runs: Pick<RunTokens, 'cancel'>
  readonly accountSwitch: Pick<AccountSwitch, 'serveProductions'>
}

/**
 * The assistant: an agent program that works for the user in conversations, each in a folder of its own. The host speaks
 * with the page, the bridge with the program, and the tool server lets the program ask the page for work.
 */
export function createAssistant(core: Core, { workspaceDir, screenOpen, runs, accountSwitch }: AssistantParts) {
  const { platform, page, log, account, runner, devEnv } = core
  const { system, timers } = platform
  const { version, environment, packaged, folders } = system
  const logInfo = (message: string, data?: unknown) => log.info('main', `[pobbin] ${message}`, data)
  const localPrompts = devEnv('KESTRELBY_LOCAL_PROMPTS_DIR')
  // Conversations with a program that only plays the agent can't be taken up by the real one.
  const trialReleases = devEnv('KESTRELBY_CLAUDE_RELEASES_URL')
  const root = path.join(folders.userData, 'pobbin', trialReleases ? 'claude-trial' : 'claude')

  const host = new AssistantHost({
    timers,
    log: logInfo,
    workspaceRoot: workspaceDir,
    send: (event) => page.send('onPobbinEvent', event),
    screenOpen,
    stopRun: (callId) => {
      if (!runs.cancel(callId)) return
      runner.call('runner.cancel', { target_run_token: callId }).catch((error: unknown) => {
        logInfo('제작을 못 멈춤', messageOf(error).slice(0, 200))
      })
    },
    documents: {
      builtIn: path.join(system.resourcesRoot ?? path.join(system.applicationRoot, 'resources'), 'assistant'),
      local: localPrompts ? path.join(localPrompts, 'pobbin') : null,
    },
    presetsServer: async () => {
      const { email } = await account.settledSession()
      if (!email) return null
      const credential = await account.requireAccountCredential()
      return { account: presetsAccountKey(email), server: createPresetsClient(account.service, credential) }
    },
    ytDlp: () =>
      ytDlpCommand({
        system: system.id,
        home: folders.home,
        devYtDlp: packaged ? null : longformToolPaths(system, devEnv('KESTRELBY_YTDLP')).ytDlpPath,
        runner: packaged ? packagedRunnerPath(system) : null,
        toolsDir: runnerToolsDir(system),
      }),
    createBridge: (relays) =>
      createBridge({
        ...relays,
        root,
        env: toolServerEnv(environment),
        serviceEnv: environment,
        version,
        timers,
        engine: createClaudeEngine({ system: system.id, arch: system.arch, timers, trialReleases }),
      }),
    createToolServer: (call) => createToolServer({ call, version, timers, log: logInfo }),
  })

  // The next account would read what the agent says, and could allow it commands.
  accountSwitch.serveProductions(() => ({ writing: host.isWorking, assemblingDirs: [] }))

  const inScope = (scope: AssistantScope) => (_call: Call, method: string, params?: unknown) =>
    host.call(scope, String(method), params)
  return {
    operations: {
      pobbinView: inScope('view'),
      pobbinAccount: inScope('account'),
      pobbinWork: inScope('work'),
      pobbinStop: inScope('stop'),
      /** True when a question waited for that answer. */
      pobbinAnswer: (_call: Call, id: string, decision: ApprovalDecision) => host.answer(id, decision),
      /** True when the agent still waited for that tool. */
      pobbinToolReply: (_call: Call, id: string, reply: ToolReply) => host.toolReply(id, reply),
    },
    dropTools: (reason: string) => host.dropTools(reason),
    close: () => host.close(),
  }
}

import { parseJson, textsOf } from '../../../common/json-fields.ts'
import type { Environment } from '../program/claude-program.ts'
import type { ModelEntry } from './agent-models.ts'

/** What decides how an agent works. Another setting needs another run of the program. */
export interface SessionSettings {
  /** The agent's own name for the model. */
  readonly model: string
  readonly effort: string | null
  readonly permissionMode: PermissionMode
}

export type PermissionMode = 'bypassPermissions' | 'dontAsk' | 'auto' | 'acceptEdits'

const sessionTools = [
  'Bash',
  'PowerShell',
  'Read',
  'Edit',
  'Write',
  'Glob',
  'Grep',
  'WebFetch',
  'WebSearch',
  'NotebookEdit',
  'Task',
]

/** How much the agent may do before it asks. Nobody gets everything in a shared sandbox. */
export function permissionModeFor(
  permissions: unknown,
  model: Pick<Partial<ModelEntry>, 'supportsAutoMode'>,
  serviceEnv: Environment,
): PermissionMode {
  const isSandboxed = Boolean(serviceEnv.QZ2_BOX_DOOR) || serviceEnv.CLAUDE_CONFIG_DIR === '/locker/claude'
  if (permissions === ':danger-full-access' && !isSandboxed) return 'bypassPermissions'
  if (permissions === ':read-only') return 'dontAsk'
  return model.supportsAutoMode === true ? 'auto' : 'acceptEdits'
}

/** Folders that the agent may not read, from a list in the environment. */
export function denyReadRules(env: Environment): readonly string[] {
  return textsOf(parseJson(env.BRONTEL_CLAUDE_DENY_READ ?? '[]'))
    .filter((folder) => /^\/[^/]/.test(folder))
    .map((folder) => `Read(/${folder})`)
}

export function sessionArguments(
  { model, effort, permissionMode }: SessionSettings,
  session: {
    readonly mcpConfigFile: string
    readonly denied: readonly string[]
    /** The agent's conversation that goes on. */
    readonly resume: string | null
  },
): readonly string[] {
  return [
    '--include-partial-messages',
    ...['--permission-prompt-tool', 'stdio'],
    ...['--setting-sources', 'project,local'],
    ...['--strict-mcp-config', '--mcp-config', session.mcpConfigFile],
    ...(session.denied.length > 0 ? ['--disallowedTools', ...session.denied] : []),
    ...['--tools', sessionTools.join(',')],
    ...['--thinking-display', 'summarized'],
    ...['--permission-mode', permissionMode],
    ...(permissionMode === 'bypassPermissions' ? ['--allow-dangerously-skip-permissions'] : []),
    ...(model === 'default' ? [] : ['--model', model]),
    ...(effort ? ['--effort', effort] : []),
    ...(session.resume ? [`--resume=${session.resume}`] : []),
  ]
}

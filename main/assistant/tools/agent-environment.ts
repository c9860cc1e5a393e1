import type { Environment } from '../program/claude-program.ts'

/**
 * What the agent learns of this process's environment. Keys never belong to it: the agent works with its own sign-in, and
 * its shell commands see everything that stands here.
 */
const passedOn = new RegExp(
  `^(?:${[
    ...['PATH', 'PATHEXT', 'SYSTEMROOT', 'SYSTEMDRIVE', 'WINDIR', 'COMSPEC', 'TEMP', 'TMP', 'TMPDIR'],
    ...['HOME', 'USER', 'LOGNAME', 'USERPROFILE', 'HOMEDRIVE', 'HOMEPATH', 'LOCALAPPDATA', 'APPDATA'],
    ...['PROGRAMDATA', 'PROGRAMFILES', 'PROGRAMFILES\\(X86\\)', 'PROGRAMW6432', 'COMMONPROGRAMFILES'],
    ...['PROCESSOR_ARCHITECTURE', 'PROCESSOR_ARCHITEW6432', 'NUMBER_OF_PROCESSORS', 'OS'],
    ...['USERNAME', 'USERDOMAIN', 'COMPUTERNAME', 'PSMODULEPATH', 'LANG', 'LC_ALL'],
    ...['HTTP_PROXY', 'HTTPS_PROXY', 'NO_PROXY', 'NODE_EXTRA_CA_CERTS'],
    ...['DISABLE_AUTOUPDATER', 'CLAUDE_CONFIG_DIR', 'CLAUDE_CODE_GIT_BASH_PATH', 'BRONTEL_CLAUDE_DENY_READ'],
    ...['CLAUDE_CODE_USE_BEDROCK', 'CLAUDE_CODE_USE_VERTEX', 'CLAUDE_CODE_USE_FOUNDRY'],
    'ANTHROPIC_(?!API_KEY$|AUTH_TOKEN$)[A-Z_]+',
  ].join('|')})$`,
  'i',
)

/** A tool of the application may take hours: it makes whole videos. */
const toolTimeoutMs = 10_800_000

export function toolServerEnv(env: Environment): Environment {
  const known = Object.fromEntries(
    Object.entries(env).filter(([name, value]) => value !== undefined && passedOn.test(name)),
  )
  return { ...addLoopbackNoProxy(known), MCP_TOOL_TIMEOUT: String(toolTimeoutMs) }
}

/** Our tools are on this computer; a proxy would not find them. */
function addLoopbackNoProxy(env: Environment): Environment {
  const hasProxy = Object.entries(env).some(([name, value]) => /^https?_proxy$/i.test(name) && value)
  if (!hasProxy) return env
  const name = Object.keys(env).find((known) => /^no_proxy$/i.test(known)) ?? 'NO_PROXY'
  const hosts = (env[name] ?? '').split(',').map((host) => host.trim())
  const all = new Set([...hosts.filter(Boolean), '127.0.0.1', 'localhost'])
  return { ...env, [name]: [...all].join(',') }
}

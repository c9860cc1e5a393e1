/*
 * Reads an unchecked list of tool servers into typed specs and writes them as the JSON text that
 * an agent gets for one thread. Malformed entries drop out on reading. Writing puts the thread's
 * id into each started program's environment, and into an address wherever that holds the
 * placeholder.
 */
import { isRecord, type JsonRecord, listOf, textsOf } from '../../../common/json-fields.ts'

/** A server of tools for the agent: a program that it starts, or an address that it calls. */
export type McpServerSpec =
  | { readonly name: string; readonly command: string; readonly args: readonly string[]; readonly env?: unknown }
  | { readonly name: string; readonly type: 'http'; readonly url: string }

export function readMcpServers(list: unknown): readonly McpServerSpec[] {
  return listOf(list).flatMap((spec): readonly McpServerSpec[] => {
    const { name, command, args, env, type, url } = isRecord(spec) ? spec : {}
    if (typeof name !== 'string' || name === '') return []
    if (typeof command === 'string' && Array.isArray(args)) return [{ name, command, args: textsOf(args), env }]
    return type === 'http' && typeof url === 'string' ? [{ name, type, url }] : []
  })
}

/** The file by which an agent of the thread finds its tools. */
export function mcpConfigText(servers: readonly McpServerSpec[], threadId: string): string {
  // The name becomes the key, so of two servers with the same name the later one stays.
  const mcpServers = Object.fromEntries(servers.map((server) => [server.name, configOf(server, threadId)]))
  return JSON.stringify({ mcpServers })
}

function configOf(server: McpServerSpec, threadId: string): JsonRecord {
  if ('url' in server) {
    return { type: 'http', url: server.url.replaceAll('{threadId}', encodeURIComponent(threadId)) }
  }
  const pairs = listOf(server.env)
    .filter(isRecord)
    .flatMap(({ name, value }) => (typeof name === 'string' && typeof value === 'string' ? [[name, value]] : []))
  // The thread's id comes last, so a pair of the same name in the server's own list can't replace
  // it.
  const env = { ...Object.fromEntries(pairs), BRONTEL_THREAD_ID: threadId }
  return { type: 'stdio', command: server.command, args: server.args, env }
}

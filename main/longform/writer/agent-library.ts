import { pathToFileURL } from 'node:url'
import type { Options, SDKMessage } from '@anthropic-ai/claude-agent-sdk'

export type AgentQuery = (query: { readonly prompt: string; readonly options: Options }) => AsyncIterable<SDKMessage>

/**
 * The model vendor's agent library is large and seldom needed, so it is loaded with the first agent. A development build
 * may name a module that plays it.
 */
export async function loadAgentQuery(standIn: string | undefined): Promise<AgentQuery> {
  if (standIn) {
    const module: { readonly query: AgentQuery } = await import(/* @vite-ignore */ pathToFileURL(standIn).href)
    return module.query
  }
  const { query } = await import('@anthropic-ai/claude-agent-sdk')
  return query
}

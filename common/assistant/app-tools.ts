/** The tools of the application that the assistant's agent may call. The service passes the calls on, the page acts. */

export const agentToolNames = [
  'production_settings',
  'make_video',
  'save_production_settings',
  'edit_guideline',
] as const
export type AgentToolName = (typeof agentToolNames)[number]

export function isAppToolName(value: unknown): value is AgentToolName {
  return agentToolNames.some((name) => name === value)
}

/** The name under which the agent knows the application as a server of tools. */
export const toolServerName = 'tlw'
/** The tools as the agent names them. */
export const appToolIds = agentToolNames.map((name) => `mcp__${toolServerName}__${name}`)

export interface ToolCall {
  readonly id: string
  readonly threadId: string
  /** The conversation's folder. */
  readonly cwd: string
  readonly name: AgentToolName
  /** As the agent sent them; nobody has checked them yet. */
  readonly args: Readonly<Record<string, unknown>>
  /** The production preset that the conversation is bound to. */
  readonly prodPreset: string | null
}

export interface ToolReply {
  readonly text: string
  readonly isError?: boolean
}

import { randomUUID } from 'node:crypto'
import { isRecord, type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { declinedText } from '../turns/tool-end.ts'
import type { BridgeOptions } from './bridge-options.ts'
import type { TurnRun } from './turn-run.ts'

/**
 * Asks the user whether the agent may use a tool, and gives the answer as the agent wants it. Whatever is no clear yes
 * refuses. The question waits for as long as the turn does; null when the agent has taken it back.
 */
export async function askPermission(
  run: TurnRun,
  { request, id }: { readonly request: JsonRecord; readonly id: string },
  ask: BridgeOptions['ask'],
  onWaiting: () => void,
): Promise<JsonRecord | null> {
  const tool = {
    id: textOrNull(request.tool_use_id) || `permission-${randomUUID()}`,
    name: textOrNull(request.tool_name) || '도구',
    input: recordOf(request.input),
    reason: reasonOf(request.decision_reason),
  }
  const question = run.assembler.permission(tool)
  const waiting = run.question(id, (signal) => ask(question, signal))
  onWaiting()
  const answer = await waiting
  onWaiting()
  if (!answer) return null

  const { decision } = recordOf(answer)
  if (decision === 'accept') return { behavior: 'allow', updatedInput: tool.input }
  if (decision === 'acceptForSession' || isRecord(decision)) {
    const suggested = request.permission_suggestions
    return {
      behavior: 'allow',
      updatedInput: tool.input,
      ...(Array.isArray(suggested) && { updatedPermissions: suggested }),
    }
  }
  run.assembler.declined(tool.id)
  return { behavior: 'deny', message: declinedText, interrupt: decision !== 'decline' }
}

/** The agent's reason, without the colours that it has in a terminal. */
function reasonOf(reason: unknown): string | null {
  const text = textOrNull(reason)
  return text === null ? null : text.replaceAll(/\x1b\[[\d;]*m/g, '').slice(0, 400)
}

import { messageOf } from '../../../common/error-message.ts'
import type { WriterResult } from '../../../common/longform/job-records.ts'
import { type AgentParts, runWriterAgent } from './agent-writer.ts'
import type { ModelAnswer } from './oneshot-task.ts'
import { type OneshotParts, runOneshotWriter, spent } from './oneshot-writer.ts'
import { abortedStatus, abortedSummary, type LongformWriteRequest } from './write-request.ts'

export type WriterParts = OneshotParts & AgentParts

/** Turns a prepared folder into the four files of a script: an agent when rules are given, else one streamed answer. */
export async function writeLongformScript(request: LongformWriteRequest, parts: WriterParts): Promise<WriterResult> {
  const { constitution, abort, onEvent } = request
  const stopped = (): WriterResult => {
    onEvent({ kind: 'status', text: abortedStatus })
    return { ok: false, summary: abortedSummary }
  }
  // Stopped while the material was still on its way: no model is asked any more.
  if (abort.signal.aborted) return stopped()
  if (constitution !== '') return runWriterAgent(request, parts)
  const answers: ModelAnswer[] = []
  try {
    return await runOneshotWriter(request, parts, answers)
  } catch (error) {
    const costs = answers.length > 0 ? spent(answers) : null
    if (abort.signal.aborted) return { ...stopped(), ...costs }
    onEvent({ kind: 'error', text: messageOf(error) })
    // An error can't carry what the answers before it have cost, and the user's ledger must know.
    if (costs) return { ok: false, summary: messageOf(error), ...costs }
    throw error
  }
}

/** The chat PD always writes by her rules; without them something went wrong before. */
export function heroReadinessProblem(hero: unknown, constitution: string): string | null {
  return hero === 'kembo' && constitution.trim() === ''
    ? 'Sabeth PD 준비가 아직 덜 됐어요 — 방을 다시 열고 링크를 다시 보내 주세요(대본 값은 나가지 않았어요).'
    : null
}

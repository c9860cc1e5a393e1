import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'

/** The runner's answer, if it names a draft or a project: without either nothing has been made that could be opened. */
export function deliveredResult(answer: unknown): JsonRecord {
  const result = recordOf(answer)
  if (text(result.draftPath) || text(result.projectPath)) return result
  throw new Error(
    '완성본이 놓인 자리를 받지 못했어요 — 다시 맡겨 주세요. 이미 만든 대본과 목소리는 남아 있어서 그대로 써요.',
  )
}

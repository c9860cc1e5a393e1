/*
 * Makes the final form of a tool's item from its running form and from how it ended. endedTool
 * chooses by the kind of item: commands get output and an exit code, file changes get the patch
 * that was really applied, and other tools get a result or an error. The item passed in stays as
 * it is, and a new one is returned.
 */
import type { FileChange, ToolItem, ToolStatus } from '../../../common/assistant/thread-records.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'

/** How a tool ended. */
export interface ToolEnd {
  readonly status: Exclude<ToolStatus, 'inProgress'>
  readonly durationMs: number
  /** What it gave, for people to read. */
  readonly text: string
  /** What it gave, as the agent program keeps it. */
  readonly structured: unknown
}

export const declinedText = '사용자가 거절했어요.'

export function endedTool(item: ToolItem, { status, durationMs, text, structured }: ToolEnd): ToolItem {
  // The draft's progress has no place in an ended item, so it is dropped for all kinds.
  const { quDraft: _, ...tool } = item
  // A web search carries no status, text or duration, so it comes out the same however it ended.
  if (tool.type === 'webSearch') return tool
  if (tool.type === 'fileChange') return { ...tool, changes: finalChanges(tool.changes, recordOf(structured)), status }
  if (tool.type === 'commandExecution') {
    // Derived from the status, as no code is read from the result: 0 when completed, 1 when
    // failed, null when declined.
    const exitCode = status === 'completed' ? 0 : status === 'declined' ? null : 1
    return { ...tool, status, aggregatedOutput: outputOf(structured) || text || null, exitCode, durationMs }
  }
  // These items have no declined status of their own; a refusal becomes a failure whose message
  // tells of it.
  if (status !== 'completed') {
    const message = status === 'declined' ? declinedText : text || '도구가 끝나지 못했어요.'
    return { ...tool, status: 'failed', error: { message }, durationMs }
  }
  const content = text ? [{ type: 'text' as const, text }] : []
  return { ...tool, status, result: { content, structuredContent: null }, durationMs }
}

function outputOf(structured: unknown): string {
  // Empty parts are left out before joining, so "a.txt\n" with an empty stderr stays "a.txt\n".
  const { stdout, stderr } = recordOf(structured)
  return textsOf([stdout, stderr]).filter(Boolean).join('\n')
}

/** The agent program knows best what the file has become. */
function finalChanges(changes: readonly FileChange[], result: JsonRecord): readonly FileChange[] {
  const [first, ...others] = changes
  if (!first) return changes
  const patch = patchText(result.structuredPatch)
  const update = { type: 'update', move_path: null } as const
  // One patch can replace just one change. With several changes, or without a usable patch, the
  // diffs from the tool's input stay.
  if (patch !== null && others.length === 0) {
    const isNew = result.type === 'create'
    return [
      {
        path: textOrNull(result.filePath) || first.path,
        kind: isNew ? { type: 'add' } : update,
        diff: (isNew && textOrNull(result.content)) || patch,
      },
    ]
  }
  // A Write was taken for a new file when it began; if the result calls it an update, the kind is
  // put right and the diff kept.
  return result.type === 'update' && first.kind.type === 'add' ? [{ ...first, kind: update }, ...others] : changes
}

function patchText(patch: unknown): string | null {
  const hunks = listOf(patch).filter(isRecord)
  // One hunk without a list of lines makes the whole patch unusable, rather than showing a part of
  // it.
  if (hunks.length === 0 || hunks.some(({ lines }) => !Array.isArray(lines))) return null
  return hunks
    .flatMap(({ oldStart, oldLines, newStart, newLines, lines }) => [
      `@@ -${oldStart},${oldLines} +${newStart},${newLines} @@`,
      ...textsOf(lines),
    ])
    .join('\n')
}

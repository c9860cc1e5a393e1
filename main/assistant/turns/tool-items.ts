/*
 * Builds the item that stands for a tool use while it runs. toolItem sorts by the tool's name:
 * shell, search and Read become commands, editing tools become file changes, web tools become
 * searches, and all other names become tool calls. The input may still be empty, as it is for a
 * draft, so the helpers fall back to the tool's name or to an empty list.
 */
import type { CommandAction, FileChange, ToolItem } from '../../../common/assistant/thread-records.ts'
import { type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { unifiedHunks } from './line-diff.ts'
import { fileNameOf } from './tool-input.ts'

/** How a tool that the agent uses is shown, by the agent's name for it. */

const shellTools = ['Bash', 'PowerShell', 'BashOutput', 'KillShell', 'KillBash']
const searchTools = ['Glob', 'Grep', 'LS']
const fileTools = ['Edit', 'MultiEdit', 'Write', 'NotebookEdit']
const webTools = ['WebSearch', 'WebFetch']
const subtaskTools = ['Task', 'Agent']

const text = (value: unknown) => textOrNull(value) ?? ''

export interface ToolUse {
  readonly name: string
  readonly input: JsonRecord
}

export function toolItem(id: string, { name, input }: ToolUse, cwd: string): ToolItem {
  if ([...shellTools, ...searchTools, 'Read'].includes(name)) {
    const command = commandOf(name, input)
    return {
      type: 'commandExecution',
      id,
      command,
      cwd,
      processId: null,
      source: 'agent',
      status: 'inProgress',
      commandActions: [actionOf(name, input, command)],
      aggregatedOutput: null,
      exitCode: null,
      durationMs: null,
    }
  }
  if (fileTools.includes(name)) {
    return { type: 'fileChange', id, changes: fileChangesFor(name, input), status: 'inProgress' }
  }
  if (webTools.includes(name)) {
    const query = textOrNull(input.query)
    // A fetch keeps its address in the action and leaves the query empty. A search without a query
    // shows an empty string outside and null in the action.
    return name === 'WebFetch'
      ? { type: 'webSearch', id, query: '', action: { type: 'openPage', url: textOrNull(input.url) } }
      : { type: 'webSearch', id, query: query ?? '', action: { type: 'search', query, queries: null } }
  }
  // "mcp__a__b__c" gives server "a" and tool "b__c", as the first group stops at the earliest
  // double underscore. A name of another form matches nothing, and the defaults step in.
  const [, server = 'claude', tool = subtaskTools.includes(name) ? '하위 작업' : name] =
    /^mcp__(.+?)__(.+)$/s.exec(name) ?? []
  return {
    type: 'mcpToolCall',
    id,
    server,
    tool,
    status: 'inProgress',
    arguments: input,
    result: null,
    error: null,
    durationMs: null,
  }
}

/**
 * A Grep for "foo" in "src" reads "Grep foo src"; parts that are missing leave no gap.
 */
function commandOf(name: string, input: JsonRecord): string {
  if (name === 'Read') return text(input.file_path) || name
  if (searchTools.includes(name)) return [name, text(input.pattern), text(input.path)].filter(Boolean).join(' ')
  return text(input.command) || (name === 'BashOutput' ? '출력 보기' : name)
}

function actionOf(name: string, input: JsonRecord, command: string): CommandAction {
  const path = text(input.file_path)
  if (name === 'Read' && path) return { type: 'read', command, name: fileNameOf(path), path }
  // A Read without a path ends up here too, beside the shell tools.
  if (!searchTools.includes(name)) return { type: 'unknown', command }
  return { type: 'search', command, query: text(input.pattern) || null, path: text(input.path) || null }
}

function fileChangesFor(name: string, input: JsonRecord): readonly FileChange[] {
  const path = text(input.file_path) || text(input.notebook_path) || text(input.path)
  // Without a path there is nothing to show yet; the item is built anew once the whole input is
  // there.
  if (!path) return []
  // The diff of a Write is its plain content, without hunk headers. Whether the file was there
  // before can't be told from the input; endedTool settles that from the result.
  if (name === 'Write') return [{ path, kind: { type: 'add' }, diff: text(input.content) }]
  return [{ path, kind: { type: 'update', move_path: null }, diff: editDiff(name, input) }]
}

/**
 * The hunks count lines from the start of the replaced snippet, not of the file, because the input
 * holds no more than that. The result's patch may later replace them.
 */
function editDiff(name: string, input: JsonRecord): string {
  const hunksOf = (edit: JsonRecord) => unifiedHunks(text(edit.old_string), text(edit.new_string))
  if (name === 'Edit') return hunksOf(input)
  // A notebook's new source is compared with nothing, so all its lines show as added.
  if (name !== 'MultiEdit' || !Array.isArray(input.edits)) return unifiedHunks('', text(input.new_source))
  // Edits that change nothing give an empty string and are dropped before joining.
  return listOf(input.edits).map(recordOf).map(hunksOf).filter(Boolean).join('\n')
}

/*
 * Turns one record of a turn into its view, chosen by the record's type. Words become paragraphs
 * and thoughts fold away, while commands, file changes, searches and tool calls share one kind of
 * row and differ in how they get its label and details. The production note is handed on to tool
 * calls alone. Since the view is memoized, an item is drawn again only when its record or the note
 * is a new value, which spares the earlier items while the last one streams.
 */
import { memo } from 'react'
import { type AgentToolName, isAppToolName, toolServerName } from '../../../../common/assistant/app-tools.ts'
import type {
  FileChange,
  ThreadItem,
  ToolCallItem,
  UserMessageItem,
  WebSearchItem,
} from '../../../../common/assistant/thread-records.ts'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { classNames } from '../../../kit/class-names.ts'
import { ToolItemRow } from './tool-item-row.tsx'
import styles from './turn-view.module.css'

interface AssistantItemViewProps {
  readonly item: ThreadItem
  readonly note: string | null
}

/**
 * Limits what unfolds below a row. Command output keeps its last 8,000 characters, as the outcome
 * tends to stand at the end; diffs keep their first 8,000.
 */
const mostDetailChars = 8_000

/** One thing that was said or done. */
export const AssistantItemView = memo(function AssistantItemView({ item, note }: AssistantItemViewProps) {
  switch (item.type) {
    case 'userMessage':
      return <p className={styles.user}>{userMessageText(item)}</p>
    case 'agentMessage':
      return (
        item.text && (
          <p className={classNames(styles.agent, item.phase === 'commentary' && styles.commentary)}>{item.text}</p>
        )
      )
    case 'reasoning': {
      const thoughts = item.summary.filter(Boolean).join('\n\n')
      return (
        thoughts && (
          <details className={styles.thoughts}>
            <summary>생각</summary>
            <p>{thoughts}</p>
          </details>
        )
      )
    }
    case 'commandExecution':
      return (
        <ToolItemRow
          icon="⌘"
          label={item.command}
          status={item.status}
          draft={item.quDraft}
          details={item.aggregatedOutput?.slice(-mostDetailChars)}
        />
      )
    case 'fileChange':
      return (
        <ToolItemRow
          icon="✎"
          label={`파일 ${item.changes.map(({ path }) => pathBaseName(path)).join(', ') || '…'}`}
          status={item.status}
          draft={item.quDraft}
          details={diffText(item.changes)}
        />
      )
    case 'webSearch':
      return <ToolItemRow icon="🔎" label={searchText(item)} />
    case 'mcpToolCall':
      return <ToolCallRow item={item} note={note} />
    default:
      // A kind of record without a view of its own is left out, and the rest of the turn still
      // shows.
      return null
  }
})

/**
 * Parts without text add nothing, not even an empty line: "a", an image and "b" become "a" and "b"
 * on two lines.
 */
function userMessageText({ content }: Pick<UserMessageItem, 'content'>): string {
  return content.flatMap((part) => ('text' in part ? part.text : [])).join('\n')
}

function diffText(changes: readonly FileChange[]): string | undefined {
  // Without this, changes that have no diff yet would unfold to a bare list of paths. Undefined
  // keeps the row flat.
  if (!changes.some(({ diff }) => diff)) return undefined
  return changes
    .map(({ path, diff }) => `${path}\n${diff}`)
    .join('\n\n')
    .slice(0, mostDetailChars)
}

function searchText({ query, action }: WebSearchItem): string {
  // Only an opened page has a url; other actions are known by their query. The || below also
  // passes over empty strings, so the row is never without a label.
  const asked = action.type === 'openPage' ? action.url : action.query
  return query || asked || '웹 찾기'
}

/**
 * The Record type asks for an entry for each tool name, so a new tool without a label here doesn't
 * compile.
 */
const appToolLabels: Readonly<Record<AgentToolName, readonly [icon: string, label: string]>> = {
  production_settings: ['⚙', '제작 설정 읽기'],
  make_video: ['🎬', '영상 뽑기 — 원본 받기 → 목소리 → 조립 → 캡컷/프리미어'],
  save_production_settings: ['⚙', '제작 프리셋 저장'],
  edit_guideline: ['🧠', '지침서 고쳐 기억에 남김'],
}

function ToolCallRow({ item, note }: { readonly item: ToolCallItem; readonly note: string | null }) {
  const { server, tool, status } = item
  // The tool's name alone isn't enough. Another server may have a "make_video" too, and that one
  // is shown with its server's name and without the production note.
  const appTool = server === toolServerName && isAppToolName(tool) ? tool : null
  const [icon, label] = appTool ? appToolLabels[appTool] : ['🧩', `${server} · ${tool}`]
  const isMakingVideo = appTool === 'make_video' && status === 'inProgress' && note !== null
  return (
    <>
      <ToolItemRow icon={icon} label={label} status={status} draft={item.quDraft} details={item.error?.message} />
      {isMakingVideo && (
        <p className={styles.production} role="status">
          🎬 {note}
        </p>
      )}
    </>
  )
}

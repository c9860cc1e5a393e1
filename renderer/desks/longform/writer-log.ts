import type { WriterEvent } from '../../../common/longform/job-records.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { patchMember, type TeamWorkspaceState } from '../../office/state/workspace-state.ts'

const linesKept = 300

/** What the script writer reports, as one line of its log. */
export function writerLogLine(event: WriterEvent): string {
  switch (event.kind) {
    case 'text':
      return event.text
    case 'tool':
      return `▸ ${event.tool} ${event.detail}`.trim()
    case 'status':
      return `· ${event.text}`
    case 'error':
      return `⚠ ${event.text}`
    case 'done':
      return `${event.ok ? '✓' : '✗'} ${event.summary}`
  }
}

/** The line goes to the longform member whose script is being written; the chat PD follows the writer in her own room. */
export function withWriterLine(state: TeamWorkspaceState, line: string): TeamWorkspaceState {
  const writer = Object.entries(state.members).find(
    ([member, work]) => work.lfPhase === 'writing' && staffById(member)?.kind === 'longform',
  )
  if (!writer) return state
  const [member, { lfAgentLog }] = writer
  // What holds the writer up is said again as long as it does, for a page that was loaded anew.
  if (lfAgentLog.at(-1) === line) return state
  return patchMember(member, { lfAgentLog: [...lfAgentLog, line].slice(-linesKept) })(state)
}

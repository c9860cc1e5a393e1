import { recordOf } from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { patchMember, type TeamWorkspaceState } from '../../office/state/workspace-state.ts'

const linesKept = 300

/** What the script writer reports, as one line of its log. */
export function writerLogLine(event: unknown): string {
  const news = recordOf(event)
  switch (news.kind) {
    case 'text':
      return text(news.text)
    case 'tool':
      return `▸ ${text(news.tool)} ${text(news.detail)}`.trim()
    case 'status':
      return `· ${text(news.text)}`
    case 'error':
      return `⚠ ${text(news.text)}`
    default:
      return `${news.ok === true ? '✓' : '✗'} ${text(news.summary)}`
  }
}

/** The line goes to the longform member whose script is being written; the chat PD follows the writer in her own room. */
export function withWriterLine(state: TeamWorkspaceState, line: string): TeamWorkspaceState {
  const writer = Object.entries(state.members).find(
    ([member, work]) => work.lfPhase === 'writing' && staffById(member)?.kind === 'longform',
  )
  if (!writer) return state
  const [member, { lfAgentLog }] = writer
  return patchMember(member, { lfAgentLog: [...lfAgentLog, line].slice(-linesKept) })(state)
}

import { sameJson } from '../../../common/monitor/folder-filter-patch.ts'
import type { MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import type { MonitorState } from './monitor-state.ts'

const hourMs = 3_600_000

const indented = (value: unknown, by: string): string => JSON.stringify(value, null, 2).replaceAll('\n', `\n${by}`)

/** Each video's part of the file. Of thousands hardly one changes from one write to the next. */
const matchParts = new WeakMap<MonitorMatch, Buffer>()
const separator = ',\n'

function matchPart(match: MonitorMatch): Buffer {
  const known = matchParts.get(match)
  if (known) return known
  const part = Buffer.from(`    ${indented(match, '    ')}${separator}`)
  matchParts.set(match, part)
  return part
}

/** The state as its file has it: JSON with an indentation of two. */
export function stateBytes({ matches, ...others }: MonitorState): Buffer {
  const fields = Object.entries(others).flatMap(([name, value]) =>
    value === undefined ? [] : [`  "${name}": ${indented(value, '  ')}${separator}`],
  )
  const start = Buffer.from(`{\n${fields.join('')}  "matches": [`)
  if (matches.length === 0) return Buffer.concat([start, Buffer.from(']\n}')])
  const parts = matches.map(matchPart)
  const last = parts.pop()?.subarray(0, -separator.length) ?? Buffer.alloc(0)
  return Buffer.concat([start, Buffer.from('\n'), ...parts, last, Buffer.from('\n  ]\n}')])
}

/** Whether a write would only tell that the server was asked again, which needs no telling every minute. */
export function differsOnlyInSyncTime(state: MonitorState, written: MonitorState): boolean {
  const { matches, serverSyncedAt = 0, ...others } = state
  const { matches: writtenMatches, serverSyncedAt: writtenAt = 0, ...writtenOthers } = written
  return matches === writtenMatches && Math.abs(serverSyncedAt - writtenAt) < hourMs && sameJson(others, writtenOthers)
}

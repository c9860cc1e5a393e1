import { parseJson } from '../../common/json-fields.ts'
import type { Redactor } from './redaction.ts'

const longestText = 4_000
/** What the texts of one entry may come to. Five hundred entries are kept, and each goes to every window. */
const longestData = 64_000

/**
 * The text's beginning and how much is missing. Secrets are taken out before, since half of one is no longer recognised
 * and still tells too much.
 */
export function cutText(text: string, limit: number): string {
  return text.length > limit ? `${text.slice(0, limit)}…[+${text.length - limit} chars]` : text
}

/** JSON of anything a caller logs: functions, errors and objects that hold themselves included. */
function safeStringify(value: unknown, redactor: Pick<Redactor, 'maskSecrets' | 'redact'>): string {
  const seen = new Set<object>()
  let room = longestData
  const replace = (_key: string, member: unknown): unknown => {
    room -= 1
    if (room < 0) return typeof member === 'object' || typeof member === 'string' ? '…' : member
    if (typeof member === 'string') {
      const text = shortText(member, redactor)
      room -= text.length
      return text
    }
    if (typeof member === 'bigint') return String(member)
    if (typeof member === 'function') return `[fn:${member.name || 'anon'}]`
    if (typeof member !== 'object' || member === null) return member
    if (seen.has(member)) return '[circular]'
    seen.add(member)
    if (!(member instanceof Error)) return member
    const { name, message, stack } = member
    return { name, message, stack }
  }
  try {
    return JSON.stringify(value, replace) ?? String(value)
  } catch {
    return redactor.maskSecrets(String(value))
  }
}

/** A copy that is safe to keep, to send to a page and to turn into JSON, whatever happens to the original. */
export function sanitizeLogData(data: unknown, redactor: Pick<Redactor, 'maskSecrets' | 'redact'>): unknown {
  if (typeof data === 'string')
    return data.length > longestData ? cutText(redactor.redact(data), longestData) : redactor.maskSecrets(data)
  if (typeof data === 'number' || typeof data === 'boolean' || data === null) return data
  const text = safeStringify(data, redactor)
  const copy = parseJson(text)
  return copy === undefined ? text : copy
}

function shortText(text: string, redactor: Pick<Redactor, 'maskSecrets' | 'redact'>): string {
  return text.length > longestText ? cutText(redactor.redact(text), longestText) : redactor.maskSecrets(text)
}

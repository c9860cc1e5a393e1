import { isRecord } from '../../common/json-fields.ts'
import type { Redactor } from './redaction.ts'
import { filtered } from './secret-pairs.ts'

/** What is taken out of a crash report before it leaves the computer: all that the logs lose, and a little more. */
export interface CrashScrub {
  /** For notes of what happened before, which hold addresses above all. */
  scrubCrashText(text: string): string
  /** For the report itself, whose stack names the user's folders. */
  scrubCrashEventText(text: string): string
}

const secretQueryPair =
  /(?<![\w.-])([\w.-]+(?<=key|token|secret|password|passwd|pwd|signature|sig|auth|authorization|credentials?)=)[^\s&#?"'<>`]+/gi

export function createCrashScrub(home: string, { redact }: Pick<Redactor, 'redact'>): CrashScrub {
  const scrubCrashText = (text: string) => redact(text).replace(secretQueryPair, `$1${filtered}`)
  const homePath = home.length > 1 ? literally(home, 'gi') : null
  const folderName = home.split(/[\\/]/).findLast((part) => part !== '') ?? ''
  const user =
    folderName.length >= 2 ? new RegExp(`(?<![\\p{L}\\p{N}_<])${escaped(folderName)}(?![\\p{L}\\p{N}_])`, 'gu') : null
  return {
    scrubCrashText,
    scrubCrashEventText: (text) => {
      const withoutHome = homePath ? text.replace(homePath, '<HOME>') : text
      return scrubCrashText(user ? withoutHome.replace(user, '<user>') : withoutHome)
    },
  }
}

const deepest = 20

/** A copy whose texts are scrubbed, however deep they lie: a stack frame's file name is the eighth level down. */
export function scrubCrashValue(value: unknown, scrub: (text: string) => string): unknown {
  const walk = (part: unknown, depth: number, path: readonly unknown[]): unknown => {
    if (typeof part === 'string') return scrub(part)
    if (typeof part !== 'object' || part === null) return part
    if (depth > deepest) return '[depth]'
    if (path.includes(part)) return '[circular]'
    const inner = [...path, part]
    if (Array.isArray(part)) return part.map((item) => walk(item, depth + 1, inner))
    if (!isRecord(part)) return part
    return Object.fromEntries(Object.entries(part).map(([key, member]) => [key, walk(member, depth + 1, inner)]))
  }
  return walk(value, 0, [])
}

function literally(text: string, flags: string): RegExp {
  return new RegExp(escaped(text), flags)
}

/** Only what a pattern for all scripts lets one escape. */
function escaped(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
}

import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { isLongformKind, type ProjectKind } from '../../../common/staff/member-kinds.ts'

/** Keys that may change; `free` covers everything below the key. */
type KeyTree = { readonly [key: string]: KeyTree | typeof free }
const free = 'free'

const keys = <Name extends string>(...names: readonly Name[]): KeyTree =>
  Object.fromEntries(names.map((name) => [name, free]))

/** Everything else in a manifest is its identity or its versions, which no desk may touch. */
const commonKeys: KeyTree = {
  ...keys('title', 'stage', 'status'),
  ledger: keys('writeJobId', 'runJobId'),
  origin: keys(
    'type',
    'at',
    'bundleId',
    'fromApp',
    'fromSchema',
    'purpose',
    'originalFolder',
    'copyOf',
    'inheritedWrite',
  ),
  machineLocal: keys('machine', 'draftPath', 'projectPath'),
}

const longformState: KeyTree = {
  source: keys('url', 'videoId', 'origin', 'file', 'sizeBytes', 'durationSec', 'height', 'fingerprint'),
  write: {
    ...keys('status', 'mode', 'startedAt', 'endedAt', 'bootId', 'filesAt', 'backupRev', 'usd', 'tokensIn'),
    ...keys('tokensOut', 'turns', 'model', 'writeMs', 'summary', 'revisions'),
    names: keys('channelName', 'personaName'),
  },
  runs: free,
  pinned: keys('voiceId', 'voiceProvider', 'ttsSpeed', 'ttsEngine', 'editor', 'targetMinutes'),
  thumb: keys('saved'),
}

const manifestPatchWhitelist = {
  longform: { ...commonKeys, state: longformState },
  others: { ...commonKeys, state: free },
} as const

/** Dotted path of the first change that is not allowed in a manifest of this kind, or null. */
export function forbiddenChange(before: JsonRecord, after: JsonRecord, kind: ProjectKind): string | null {
  return firstForbidden(before, after, manifestPatchWhitelist[isLongformKind(kind) ? 'longform' : 'others'], '')
}

function firstForbidden(before: JsonRecord, after: JsonRecord, allowed: KeyTree, prefix: string): string | null {
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const rule = Object.hasOwn(allowed, key) ? allowed[key] : undefined
    // A desk's whole state can be large: what may change freely is never compared.
    if (rule === free || isSameJson(before[key], after[key])) continue
    if (rule === undefined) return prefix + key
    const deeper = firstForbidden(recordOf(before[key]), recordOf(after[key]), rule, `${prefix}${key}.`)
    if (deeper !== null) return deeper
  }
  return null
}

function isSameJson(one: unknown, other: unknown): boolean {
  return Object.is(one, other) || JSON.stringify(one) === JSON.stringify(other)
}

/*
 * Cuts what the page sends with a call down to the fields that its method takes, each held to a
 * rule of its own. The whitelist picks the keys by method, cleanParam judges one value by its key
 * alone, and sanitizeHostParams gathers what passes. A value that breaks its rule is left out or
 * shortened without any error, so whoever reads the result must expect a field to be absent.
 */
import { effortLevels, modelIdPattern } from '../../../common/assistant/agent-account.ts'
import type { AssistantMethod } from '../../../common/assistant/assistant-calls.ts'
import { isRegionPreset } from '../../../common/assistant/editions.ts'
import { sanitizeGuidelineEdits } from '../../../common/assistant/guideline-edits.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { normalisePresetDoc } from './presets-client.ts'

/** What the page may send with each call. The agent's side knows more, and none of it is the page's to say. */
const hostParamWhitelist: Readonly<Record<AssistantMethod, readonly string[]>> = {
  'claude/status': ['fresh'],
  'claude/usage': ['fresh'],
  'model/list': [],
  'pobbin/pending': [],
  'pobbin/ready': [],
  'pobbin/presets/get': [],
  'claude/install': [],
  'claude/login': [],
  'claude/logout': [],
  'thread/list': ['archived', 'searchTerm', 'cursor', 'limit', 'sortKey', 'sortDirection'],
  'thread/read': ['threadId', 'includeTurns'],
  'thread/resume': ['threadId', 'excludeTurns'],
  'pobbin/guideline': ['preset', 'edits'],
  'pobbin/presets/put': ['doc', 'base', 'account'],
  'pobbin/thread/bind': ['threadId', 'prodPreset'],
  'thread/start': ['model', 'effort', 'preset', 'edits', 'prodPreset'],
  'turn/start': ['threadId', 'input', 'model', 'effort', 'clientUserMessageId'],
  'turn/steer': ['threadId', 'input', 'expectedTurnId', 'clientUserMessageId'],
  'thread/name/set': ['threadId', 'name'],
  'thread/archive': ['threadId'],
  'thread/unarchive': ['threadId'],
  'thread/delete': ['threadId'],
  'turn/interrupt': ['threadId', 'turnId'],
}

export const maxTurnTextChars = 100_000
const maxTextChars = 2_000
const maxPresetIdChars = 80
const maxPresetDocBytes = 2 * 1024 ** 2

export function sanitizeHostParams(method: AssistantMethod, params: unknown): JsonRecord {
  const given = recordOf(params)
  const cleaned: Record<string, unknown> = {}
  // Walks the whitelist and not the given keys, so a key that the method does not list cannot
  // reach the result.
  for (const key of hostParamWhitelist[method]) {
    const value = cleanParam(key, given[key])
    if (value !== undefined) cleaned[key] = value
  }
  return cleaned
}

/** Undefined for what breaks its rule. */
function cleanParam(key: string, value: unknown): unknown {
  switch (key) {
    // Gives a list in every case: input without one usable text becomes an empty list, which stays
    // in the result.
    case 'input':
      return listOf(value).filter(isRecord).flatMap(textInput)
    case 'model':
      return typeof value === 'string' && modelIdPattern.test(value) ? value : undefined
    case 'effort':
      return effortLevels.find((level) => level === value)
    case 'preset':
      return isRegionPreset(value) ? value : undefined
    case 'edits':
      return Array.isArray(value) ? sanitizeGuidelineEdits(value) : undefined
    case 'prodPreset':
      // Trimmed before it is cut, so leading blanks do not use up the 80 characters. Blank text
      // ends as undefined.
      return textOrNull(value)?.trim().slice(0, maxPresetIdChars) || undefined
    case 'doc': {
      const doc = normalisePresetDoc(value)
      // Counts UTF-8 bytes of the normalised document, not characters: a Hangul syllable weighs 3.
      // Exactly 2,097,152 bytes still pass.
      return Buffer.byteLength(JSON.stringify(doc)) <= maxPresetDocBytes ? doc : undefined
    }
    // Covers the ids, flags and numbers. Null, NaN, lists and objects fall out here, so a `base`
    // of null leaves no key.
    default:
      if (typeof value === 'string') return value.slice(0, maxTextChars)
      return typeof value === 'boolean' || Number.isFinite(value) ? value : undefined
  }
}

function textInput({ type, text }: JsonRecord) {
  if (type !== 'text' || typeof text !== 'string' || text.trim() === '') return []
  return [{ type, text: text.slice(0, maxTurnTextChars) }]
}

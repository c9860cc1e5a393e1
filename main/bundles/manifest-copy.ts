import { isRecord, type JsonRecord, listOf, textOrNull, textsOf } from '../../common/json-fields.ts'
import type { BundlePurpose } from '../../common/projects/project-bundle.ts'

/**
 * What of a manifest travels with a bundle. Only what is named here does: no path of this computer, and costs and traces
 * of single runs only in a report to the makers.
 */

const identityKeys = [
  ...['tlw', 'format', 'minReaderFormat', 'kind', 'member', 'schema', 'minReader', 'minWriter'],
  ...['projectId', 'rev', 'stage', 'status', 'createdAt', 'updatedAt'],
]
const originKeys = ['type', 'at', 'bundleId', 'fromApp', 'fromSchema', 'purpose', 'copyOf', 'inheritedWrite']
const sourceKeys = ['url', 'videoId', 'origin', 'file', 'sizeBytes', 'durationSec', 'height', 'fingerprint']
const writeKeys = [
  ...['status', 'mode', 'startedAt', 'endedAt', 'filesAt', 'tokensIn', 'tokensOut', 'turns', 'model', 'writeMs'],
  ...['names', 'revisions'],
]
const runKeys = [
  ...['runId', 'status', 'startedAt', 'endedAt', 'draftName', 'editor', 'voiceId', 'voiceProvider', 'ttsSpeed'],
  ...['approvedNewChars', 'durationMs'],
]
const resultKeys = [
  ...['editor', 'draftName', 'durationSec', 'blocks', 'subtitles', 'thumbnails', 'thumbTexts', 'packagingRel'],
  ...['titles', 'lead', 'source'],
]
const pinnedKeys = ['voiceId', 'voiceProvider', 'ttsSpeed', 'ttsEngine', 'editor', 'targetMinutes']

interface CopyRules {
  readonly isReport: boolean
  /** Masks what may name people. */
  readonly redact: (text: string) => string
}

export function sanitizeBundleManifest(
  manifest: JsonRecord,
  purpose: BundlePurpose,
  redact: (text: string) => string,
): JsonRecord {
  const rules: CopyRules = { isReport: purpose === 'report', redact }
  const { title, createdBy, lastWrittenBy, ledger, origin, state } = manifest
  return {
    ...pick(manifest, identityKeys),
    title: redact(textOrNull(title) ?? ''),
    ...(isRecord(createdBy) && { createdBy: pick(createdBy, ['app', 'packaged', 'os', 'arch']) }),
    ...(isRecord(lastWrittenBy) && {
      lastWrittenBy: pick(lastWrittenBy, ['app', 'packaged', 'schema', ...(rules.isReport ? ['bootId'] : [])]),
    }),
    ...(rules.isReport && isRecord(ledger) && { ledger: pick(ledger, ['writeJobId', 'runJobId']) }),
    origin: isRecord(origin) ? pick(origin, originKeys) : null,
    state: sanitizeBundleState(isRecord(state) ? state : {}, rules),
  }
}

function sanitizeBundleState(state: JsonRecord, rules: CopyRules): JsonRecord {
  const { source, write, runs, pinned, thumb } = state
  return {
    ...(isRecord(source) && { source: pick(source, sourceKeys) }),
    ...(isRecord(write) && {
      write: {
        ...pick(write, writeKeys),
        summary: redactedOrNull(write.summary, rules),
        backupRev: null,
        usd: inReport(write.usd, rules),
        bootId: inReport(write.bootId, rules),
      },
    }),
    ...(Array.isArray(runs) && {
      runs: listOf(runs)
        .filter(isRecord)
        .map((run) => sanitizeRun(run, rules)),
    }),
    ...(pinned !== undefined && { pinned: isRecord(pinned) ? pick(pinned, pinnedKeys) : null }),
    ...(thumb !== undefined && { thumb: isRecord(thumb) ? pick(thumb, ['saved']) : {} }),
  }
}

function sanitizeRun(run: JsonRecord, rules: CopyRules): JsonRecord {
  const { result } = run
  return {
    ...pick(run, runKeys),
    bootId: inReport(run.bootId, rules),
    error: redactedOrNull(run.error, rules),
    result: isRecord(result) ? sanitizeResult(result, rules) : null,
  }
}

function sanitizeResult(result: JsonRecord, rules: CopyRules): JsonRecord {
  return {
    ...pick(result, resultKeys),
    warnings: textsOf(result.warnings).map(rules.redact),
    ...(rules.isReport && pick(result, ['scriptUsd'])),
    invoice: inReport(result.invoice, rules),
  }
}

function pick(record: JsonRecord, keys: readonly string[]): JsonRecord {
  const present = keys.filter((key) => record[key] !== undefined && Object.hasOwn(record, key))
  return structuredClone(Object.fromEntries(present.map((key) => [key, record[key]])))
}

const inReport = (value: unknown, { isReport }: CopyRules) => (isReport ? structuredClone(value ?? null) : null)

const redactedOrNull = (value: unknown, { redact }: CopyRules) => (typeof value === 'string' ? redact(value) : null)

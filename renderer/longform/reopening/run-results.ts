import { isRecord, type JsonRecord, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { list, numberOrNull, oneOf, type Reader, shape, text } from '../../../common/json-shape.ts'
import { type LongformResult, readLongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import type { ScriptCost, ScriptStory } from '../../../common/longform/piece-facts.ts'
import { krwText } from '../../../common/money.ts'
import { type EditorKind, editorKinds } from '../../../common/projects/longform-state.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import { isProjectFileName } from '../../../common/projects/project-files.ts'
import { formatDurationKo } from '../../kit/texts/time-texts.ts'
import { paidOnText } from '../../office/projects/reopen-texts.ts'

/** A production run as the project's manifest keeps it. */
export interface StoredRun {
  readonly status: string
  readonly editor: EditorKind
  readonly startedAt: string | null
  readonly endedAt: string | null
  readonly result: JsonRecord | null
}

const readRuns: Reader<readonly StoredRun[]> = list(
  shape<StoredRun>({
    status: text,
    editor: oneOf(...editorKinds),
    startedAt: textOrNull,
    endedAt: textOrNull,
    result: (value) => (isRecord(value) ? value : null),
  }),
)

/** Newest first. */
export function storedRuns({ state }: JsonRecord): readonly StoredRun[] {
  return readRuns(recordOf(state).runs)
}

/** The last run that brought a video about. */
export function lastFinishedRun(runs: readonly StoredRun[]): StoredRun | null {
  return runs.find((run) => run.status === 'ok' && run.result) ?? null
}

/** What a finished run left behind, with paths only to what is still there. */
export function runResultSummary(
  run: StoredRun,
  { dir, manifest, machineLocalValid }: Pick<OpenedProject, 'dir' | 'manifest' | 'machineLocalValid'>,
): LongformResult {
  const result = recordOf(run.result)
  const { draftPath, projectPath } = recordOf(manifest.machineLocal)
  const inFolder = (name: string) => dir.replace(/[\\/]+$/, '') + (dir.includes('\\') ? '\\' : '/') + name
  const packaging = isProjectFileName('packaging', result.packagingRel)
  return readLongformResult({
    ...result,
    editor: run.editor,
    projectPath: machineLocalValid.project ? projectPath : null,
    draftPath: machineLocalValid.draft ? draftPath : '',
    thumbnails: textsOf(result.thumbnails)
      .filter((name) => isProjectFileName('thumbnail', name))
      .map(inFolder),
    packagingPath: packaging && inFolder(packaging),
  })
}

/** The script that a stored project has paid for already. */
export function storedScript({ state, createdAt }: JsonRecord): ScriptStory & { readonly cost: ScriptCost } {
  const { usd, endedAt, startedAt, writeMs } = recordOf(recordOf(state).write)
  const paid = numberOrNull(usd)
  const took = numberOrNull(writeMs)
  return {
    cost: {
      ...(paid !== null && paid >= 0 && { usd: paid }),
      paidAt: textOrNull(endedAt) || textOrNull(startedAt) || textOrNull(createdAt) || null,
    },
    writeSec: took === null ? null : Math.round(took / 1_000),
  }
}

/** A finished video in figures, for the card that shows it. */
export function resultRows(
  { durationSec, blocks, subtitles, invoice }: LongformResult,
  { usd, paidAt }: ScriptCost,
): readonly (readonly [label: string, value: string])[] {
  const spokenUsd = voiceUsd(invoice)
  const script = usd === undefined ? '—' : costText(usd)
  // Nobody can add up what isn't known.
  const whole = usd === undefined ? '—' : costText(usd + spokenUsd)
  const rows = [
    ['영상 길이', formatDurationKo(durationSec)],
    ['컷', `${blocks}컷`],
    ['자막', `${subtitles}줄`],
    ['이번 편 비용', `${whole} (대본 ${script} · 목소리 ${costText(spokenUsd, '무료')})`],
  ] as const
  return paidAt ? [...rows, ['대본 값', paidOnText(paidAt)]] : rows
}

/** "약 675원" */
export const costText = (usd: number, nothing = '0원') => (usd > 0 ? `약 ${krwText(usd)}` : nothing)

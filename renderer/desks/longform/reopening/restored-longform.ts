import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { numberOrNull, oneOf, orNull, type Reader, shape, text } from '../../../../common/json-shape.ts'
import { editorKinds, type PinnedSettings } from '../../../../common/projects/longform-state.ts'
import type { OpenedProject } from '../../../../common/projects/open-result.ts'
import { longformStateDefaults, type MemberProductionState } from '../../../office/state/member-state.ts'
import type { LandedProject } from './longform-landing.ts'
import { paidWriteOf, runResultSummary } from './run-results.ts'

const readPinned: Reader<PinnedSettings | null> = orNull(
  shape<PinnedSettings>({
    voiceId: text,
    voiceProvider: textOrNull,
    ttsSpeed: numberOrNull,
    ttsEngine: textOrNull,
    editor: oneOf(...editorKinds),
    targetMinutes: numberOrNull,
  }),
)

/** The desk of a longform member as the project left it. */
export function restoredLongformState(
  { kind: _, finished, ...restore }: LandedProject,
  opened: OpenedProject,
  now: number,
): Partial<MemberProductionState> {
  const { projectId, dir, mode, manifest } = opened
  const { at } = paidWriteOf(manifest)
  return {
    ...longformStateDefaults,
    stage: 'result',
    pct: finished ? 100 : 0,
    lfDir: dir,
    lfProjectId: projectId,
    lfOpenToken: opened.openToken,
    lfRestoredAt: now,
    lfPhase: finished ? 'done' : 'idle',
    lfResult: finished && runResultSummary(finished, opened),
    lfWriteCost: at ? { paidAt: at } : null,
    lfRestore: {
      ...restore,
      projectId,
      title: text(manifest.title),
      mode,
      pinned: readPinned(recordOf(manifest.state).pinned),
      imported: isImported(opened),
    },
  }
}

export function isImported({ manifest }: Pick<OpenedProject, 'manifest'>): boolean {
  return recordOf(manifest.origin).type === 'imported'
}

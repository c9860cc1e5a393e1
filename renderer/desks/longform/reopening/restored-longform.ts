import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { numberOrNull, oneOf, orNull, type Reader, shape, text } from '../../../../common/json-shape.ts'
import { editorKinds, type PinnedSettings } from '../../../../common/projects/longform-state.ts'
import type { OpenedProject } from '../../../../common/projects/open-result.ts'
import { isImported, type LandedProject } from '../../../longform/reopening/longform-landing.ts'
import { runResultSummary, storedScript } from '../../../longform/reopening/run-results.ts'
import { longformStateDefaults, type MemberProductionState } from '../../../office/state/member-state.ts'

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
  // Its cost is no part of what is spent now.
  const { cost, writeSec } = storedScript(manifest)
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
    lfWriteCost: cost,
    lfWriteSec: writeSec,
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

/*
 * Connects the materials step to the script session, the workspace host and the export state. The
 * final lines come from the draft's slots, and making the draft goes through startExport with the
 * same session. The step itself gets plain values and callbacks only.
 */
import { useMemo } from 'react'
import { useStore } from '../../kit/use-store.ts'
import { CapcutQuestion } from '../workspace/export-stage/capcut-question.tsx'
import { openResult } from '../workspace/export-stage/open-result.ts'
import { hasBeenSent, startExport } from '../workspace/export-stage/start-export.ts'
import { useExport } from '../workspace/export-stage/use-export.ts'
import { finalLines } from '../workspace/final-script.ts'
import { useScriptSession } from '../workspace/script-session.ts'
import { useWorkspaceHost } from '../workspace/workspace-host.ts'
import { MaterialsStep } from './materials-step.tsx'

/** The export stage of subtitle shorts: pictures first, then the editor. */
export function MaterialsStage() {
  const session = useScriptSession()
  const { jobId, autoPilot, restoredFrom, onTo, onReset } = useWorkspaceHost()
  const { target, progress, isBusy } = useExport()
  const slots = useStore(session.draft, (draft) => draft.slots)
  // Keeps the same array while the slots are unchanged, so a render caused by export progress
  // doesn't look like a new script.
  const lines = useMemo(() => finalLines(slots).map(({ text }) => text), [slots])
  // An automatic start is pending only with autopilot on, in a project that wasn't reopened, and
  // before this session has sent anything. Once it has been sent, autoPending turns false while
  // auto stays as it is.
  return (
    <>
      <MaterialsStep
        extract={session.extract}
        jobId={jobId}
        lines={lines}
        topText={useStore(session.draft, ({ topText }) => topText)}
        target={target}
        progress={progress}
        busyExport={isBusy}
        auto={autoPilot}
        autoPending={autoPilot && !restoredFrom && !hasBeenSent(session)}
        onMake={() => void startExport(session)}
        result={openResult(session, target, progress)}
        onBack={() => onTo('compose')}
        onReset={onReset}
      />
      <CapcutQuestion />
    </>
  )
}

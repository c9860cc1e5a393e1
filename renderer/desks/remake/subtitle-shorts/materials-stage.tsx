import { useMemo } from 'react'
import { useStore } from '../../../kit/use-store.ts'
import { CapcutQuestion } from '../../../script-workspace/export-stage/capcut-question.tsx'
import { openResult } from '../../../script-workspace/export-stage/open-result.ts'
import { hasBeenSent, startExport } from '../../../script-workspace/export-stage/start-export.ts'
import { useExport } from '../../../script-workspace/export-stage/use-export.ts'
import { finalLines } from '../../../script-workspace/final-script.ts'
import { findPictures } from '../../../script-workspace/pictures/find-pictures.ts'
import { useScriptSession } from '../../../script-workspace/script-session.ts'
import { useWorkspaceHost } from '../../../script-workspace/workspace-host.ts'
import { MaterialsStep } from './materials-step.tsx'

/** The export stage of subtitle shorts: pictures first, then the editor. */
export function MaterialsStage() {
  const session = useScriptSession()
  const { autoPilot, rmRestoredFrom, onTo, onReset } = useWorkspaceHost()
  const { target, progress, isBusy } = useExport()
  const slots = useStore(session.draft, (draft) => draft.slots)
  const lines = useMemo(() => finalLines(slots).map(({ text }) => text), [slots])
  return (
    <>
      <MaterialsStep
        extract={session.extract}
        lines={lines}
        topText={useStore(session.draft, ({ topText }) => topText)}
        target={target}
        progress={progress}
        busyExport={isBusy}
        auto={autoPilot}
        autoPending={autoPilot && !rmRestoredFrom && !hasBeenSent(session)}
        onMake={() => void startExport(session)}
        onFind={() => void findPictures(session)}
        result={openResult(session, target, progress)}
        onBack={() => onTo('compose')}
        onReset={onReset}
      />
      <CapcutQuestion />
    </>
  )
}

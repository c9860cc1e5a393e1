import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { compositionOf } from './composition.ts'
import { ScriptComposer } from './script-composer.tsx'

/** Where the new script is put together. It waits, out of sight, while the frame is decorated. */
export default function RemakeComposeStage() {
  const { wizard } = useWizardRoom()
  const produce = useWizardRecord((record) => record.produce)
  const generation = useWizardRecord(({ composeGeneration }) => composeGeneration)
  if (produce.kind !== 'modeCRemakeExtracted' && produce.kind !== 'modeCRemakeConfirmed') return null
  return (
    <div hidden={produce.kind !== 'modeCRemakeExtracted'}>
      <ScriptComposer key={generation} composition={compositionOf(wizard, produce)} />
    </div>
  )
}

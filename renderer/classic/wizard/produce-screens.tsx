import { lazy, Suspense } from 'react'
import { patchStore } from '../../../common/store.ts'
import { showWork } from './engine/wizard-context.ts'
import { RemakeSetupStep } from './setup/remake-setup-step.tsx'
import { RemakeDraftsDone, WizardDoneScreen } from './steps/done-screens.tsx'
import { ModePicker } from './steps/mode-picker.tsx'
import { WizardInputStep } from './steps/wizard-input-step.tsx'
import { AnalysisProgressScreen, CapcutProgressScreen, FailurePanel } from './steps/work-screens.tsx'
import { useWizardRecord, useWizardRoom } from './wizard-room.ts'

const CutNarrationEditor = lazy(() => import('./cut-editor/cut-narration-editor.tsx'))
const DecorateExportStep = lazy(() => import('./frame-editor/decorate-export-step.tsx'))
const RemakeComposeStage = lazy(() => import('./composer/remake-compose-stage.tsx'))
const RemakeVariantsResult = lazy(() => import('./variants/remake-variants-result.tsx'))

/** The screen of the step and of the work that stands on it. */
export function ProduceScreens() {
  const { wizard } = useWizardRoom()
  const step = useWizardRecord((record) => record.step)
  const mode = useWizardRecord((record) => record.mode)
  const produce = useWizardRecord((record) => record.produce)
  const generation = useWizardRecord((record) => record.composeGeneration)
  const isSetup = mode === 'C' && (step === 1 || produce.kind === 'modeCRemakeExtracted')
  const backToInput = () => showWork(wizard, { kind: 'idle' }, { step: 1 })
  return (
    <>
      {step === 0 && <ModePicker />}
      {isSetup && <RemakeSetupStep />}
      {step === 1 && mode !== 'C' && <WizardInputStep />}
      {produce.kind === 'error' && !isSetup && (
        <FailurePanel
          message={produce.message}
          onRetry={() => (produce.from ? showWork(wizard, produce.from, { step: 3 }) : backToInput())}
          onBackToInput={step === 2 ? () => patchStore(wizard.store, { step: 1 }) : backToInput}
        />
      )}
      {step === 2 && produce.kind !== 'error' && <AnalysisProgressScreen />}
      {step === 3 && produce.kind === 'analyzed' && (
        <Suspense>
          <CutNarrationEditor />
        </Suspense>
      )}
      {(produce.kind === 'modeCRemakeExtracted' || produce.kind === 'modeCRemakeConfirmed') && (
        <Suspense>
          <RemakeComposeStage />
        </Suspense>
      )}
      {produce.kind === 'modeCRemakeConfirmed' && (
        <Suspense>
          <DecorateExportStep key={generation} />
        </Suspense>
      )}
      {step >= 3 && produce.kind === 'modeCAnalyzed' && (
        <Suspense>
          <RemakeVariantsResult />
        </Suspense>
      )}
      {(produce.kind === 'finalizing' || produce.kind === 'modeCFinalizing') && <CapcutProgressScreen />}
      {produce.kind === 'done' && <WizardDoneScreen result={produce.result} mode={produce.mode} />}
      {produce.kind === 'modeCDone' && <RemakeDraftsDone analysis={produce.analysis} drafts={produce.drafts} />}
    </>
  )
}

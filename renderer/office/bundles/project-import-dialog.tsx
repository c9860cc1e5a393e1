import { useEffect, useEffectEvent, useState } from 'react'
import type { BundleSummary } from '../../../common/projects/project-bundle.ts'
import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { ignoreFailure, useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { type ImportOutcome, importCommitOutcome, importGoLabel, importSummaryLines } from './import-rules.ts'
import { ElapsedRunning, ResultText, SummaryList, ZipButtons, ZipModal } from './zip-modal.tsx'
import { zipTexts } from './zip-texts.ts'

interface ProjectImportDialogProps {
  readonly member?: DeskMemberId
  readonly memberName: (member: DeskMemberId) => string
  readonly onOpen: (projectId: string, member: DeskMemberId) => void
  readonly onClose: () => void
}

type Phase =
  | { readonly kind: 'inspecting' }
  | { readonly kind: 'ready'; readonly token: string; readonly summary: BundleSummary }
  | { readonly kind: 'running'; readonly token: string; readonly stopping: boolean }
  | { readonly kind: 'message'; readonly text: string }

/** Takes a zip file in as a project, once the user has seen what it holds. */
export function ProjectImportDialog({ member, memberName, onOpen, onClose }: ProjectImportDialogProps) {
  const desktop = useDesktop()
  const [phase, setPhase] = useState<Phase>({ kind: 'inspecting' })
  const fail = (failure: unknown) => setPhase({ kind: 'message', text: failureSentence(failure, 'company') })

  const inspect = useEffectEvent(async () => {
    try {
      const answer = await desktop.projectsImportInspect(member ? { member } : {})
      if (answer.status === 'cancelled') onClose()
      else if (answer.status === 'refused') setPhase({ kind: 'message', text: answer.message })
      else setPhase({ kind: 'ready', token: answer.token, summary: answer.summary })
    } catch (failure) {
      fail(failure)
    }
  })
  useEffect(() => {
    void inspect()
  }, [])

  const take = async (token: string, { needsConfirm }: BundleSummary) => {
    setPhase({ kind: 'running', token, stopping: false })
    const request = needsConfirm ? ({ token, acceptDegrade: true } as const) : { token }
    const outcome = await desktop
      .projectsImportCommit(request)
      .then(
        importCommitOutcome,
        (failure): ImportOutcome => ({ kind: 'message', text: failureSentence(failure, 'company') }),
      )
    if (outcome.kind === 'message') {
      setPhase(outcome)
      return
    }
    onClose()
    if (outcome.kind === 'open') onOpen(outcome.projectId, outcome.member)
  }

  const locked = phase.kind === 'inspecting' || phase.kind === 'running'
  return (
    <ZipModal title={zipTexts.importTitle} locked={locked} onClose={onClose}>
      {phase.kind === 'inspecting' && <p role="status">{zipTexts.inspecting}</p>}
      {phase.kind === 'ready' && (
        <>
          <SummaryList lines={importSummaryLines(phase.summary, memberName(phase.summary.member))} />
          <ZipButtons>
            <DialogButton onClick={onClose}>{zipTexts.cancel}</DialogButton>
            <DialogButton look="accent" onClick={() => take(phase.token, phase.summary)}>
              {importGoLabel(phase.summary)}
            </DialogButton>
          </ZipButtons>
        </>
      )}
      {phase.kind === 'running' && (
        <ElapsedRunning
          text={zipTexts.importing}
          stopping={phase.stopping}
          onStop={() => {
            setPhase({ ...phase, stopping: true })
            ignoreFailure(desktop.projectsCancelIo({ token: phase.token }))
          }}
        />
      )}
      {phase.kind === 'message' && (
        <>
          <ResultText tone="error">{phase.text}</ResultText>
          <ZipButtons>
            <DialogButton onClick={onClose}>{zipTexts.close}</DialogButton>
          </ZipButtons>
        </>
      )}
    </ZipModal>
  )
}

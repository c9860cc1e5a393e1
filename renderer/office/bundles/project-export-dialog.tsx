import { useEffect, useState } from 'react'
import { formatBundleSize } from '../../../common/number-text.ts'
import type {
  BundleContents,
  BundlePreview,
  BundlePurpose,
  BundleRefusal,
} from '../../../common/projects/project-bundle.ts'
import { classNames } from '../../kit/class-names.ts'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { ignoreFailure, useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import {
  type ExportResultView,
  exportResultView,
  exportSummaryLines,
  includeSourceByDefault,
  newIoToken,
  offersTextFallback,
} from './export-rules.ts'
import styles from './project-export-dialog.module.css'
import { TextReportFallback } from './text-report-fallback.tsx'
import { ElapsedRunning, ResultText, SummaryList, ZipButtons, ZipModal } from './zip-modal.tsx'
import { purposeTexts, zipTexts } from './zip-texts.ts'

interface ProjectExportDialogProps {
  readonly projectId: string
  readonly title: string
  readonly onClose: () => void
}

type Phase =
  | { readonly kind: 'edit' }
  | { readonly kind: 'running'; readonly ioToken: string; readonly stopping: boolean }
  | { readonly kind: 'result'; readonly view: ExportResultView }

const editing: Phase = { kind: 'edit' }

/** Writes a project into one zip file: to keep, to hand over, or to show an error with. */
export function ProjectExportDialog({ projectId, title, onClose }: ProjectExportDialogProps) {
  const desktop = useDesktop()
  const [purpose, setPurpose] = useState<BundlePurpose>('keep')
  /** The user's own choice; until there is one, the service process advises. */
  const [includeSource, setIncludeSource] = useState<boolean | null>(null)
  const [consent, setConsent] = useState(false)
  const [phase, setPhase] = useState(editing)
  const preview = useBundlePreview(projectId, purpose, includeSource)
  const ready = preview?.status === 'ok' ? preview : null
  const canSaveExport = ready !== null && (purpose === 'keep' || consent)

  const choosePurpose = (chosen: BundlePurpose) => {
    if (chosen === purpose) return
    setPurpose(chosen)
    setIncludeSource(null)
    setConsent(false)
  }
  const save = async ({ includeSource: withSource, includeUserMedia }: BundleContents) => {
    const ioToken = newIoToken(Date.now(), Math.random)
    setPhase({ kind: 'running', ioToken, stopping: false })
    const request = { projectId, purpose, includeSource: withSource, includeUserMedia, ioToken }
    const view = await desktop.projectsExport(request).then(
      (result) => exportResultView(result, purpose),
      (failure): ExportResultView => ({
        tone: 'error',
        text: failureSentence(failure, 'company'),
        textFallback: purpose === 'report',
      }),
    )
    setPhase(view ? { kind: 'result', view } : editing)
  }

  return (
    <ZipModal title={zipTexts.exportTitle} locked={phase.kind === 'running'} onClose={onClose}>
      {phase.kind === 'edit' && (
        <>
          <p className={styles.project}>{`「${title}」`}</p>
          <div className={styles.purposes} role="radiogroup" aria-label={zipTexts.exportTitle}>
            {purposeTexts.map((choice) => (
              <label
                key={choice.purpose}
                className={classNames(styles.purpose, choice.purpose === purpose && styles.chosen)}
              >
                <span className={styles.choice}>
                  <input
                    type="radio"
                    name="bundle-purpose"
                    checked={choice.purpose === purpose}
                    onChange={() => choosePurpose(choice.purpose)}
                  />
                  {choice.label}
                </span>
                <span className={styles.hint}>{choice.hint}</span>
              </label>
            ))}
          </div>
          <SourceBox
            preview={ready}
            checked={ready?.includeSource ?? includeSource ?? includeSourceByDefault(purpose)}
            onChange={setIncludeSource}
          />
          {!preview && <p className={styles.hint}>{zipTexts.previewLoading}</p>}
          {ready && <SummaryList lines={exportSummaryLines(ready, purpose)} />}
          {preview?.status === 'refused' && (
            <>
              <ResultText tone="error">{preview.message}</ResultText>
              {offersTextFallback(preview, purpose) && <TextReportFallback />}
            </>
          )}
          {ready && purpose === 'report' && (
            <label className={styles.check}>
              <input type="checkbox" checked={consent} onChange={(event) => setConsent(event.target.checked)} />
              {zipTexts.reportConsent}
            </label>
          )}
          <ZipButtons>
            <DialogButton onClick={onClose}>{zipTexts.cancel}</DialogButton>
            <DialogButton
              look="accent"
              disabled={!canSaveExport}
              onClick={() => {
                if (ready) void save(ready)
              }}
            >
              {zipTexts.save}
            </DialogButton>
          </ZipButtons>
        </>
      )}
      {phase.kind === 'running' && (
        <ElapsedRunning
          text={zipTexts.exporting}
          stopping={phase.stopping}
          onStop={() => {
            setPhase({ ...phase, stopping: true })
            ignoreFailure(desktop.projectsCancelIo({ token: phase.ioToken }))
          }}
        />
      )}
      {phase.kind === 'result' && (
        <>
          <ResultText tone={phase.view.tone}>{phase.view.text}</ResultText>
          {phase.view.textFallback && <TextReportFallback />}
          <ZipButtons>
            <DialogButton onClick={onClose}>{zipTexts.close}</DialogButton>
          </ZipButtons>
        </>
      )}
    </ZipModal>
  )
}

interface SourceBoxProps {
  readonly preview: BundleContents | null
  readonly checked: boolean
  readonly onChange: (included: boolean) => void
}

function SourceBox({ preview, checked, onChange }: SourceBoxProps) {
  const source = preview?.source
  const size = source && `${formatBundleSize(source.sizeBytes)}${source.cloud ? ' · OneDrive 에서 내려받아요' : ''}`
  return (
    <div className={classNames(preview && !source && styles.dim)}>
      <label className={styles.check}>
        <input
          type="checkbox"
          checked={checked}
          disabled={!source}
          onChange={(event) => onChange(event.target.checked)}
        />
        {size ? `${zipTexts.includeSource} (${size})` : zipTexts.includeSource}
      </label>
      <p className={styles.checkHint}>{zipTexts.includeSourceHint}</p>
      {preview?.sourceAdvice && <p className={styles.advice}>{preview.sourceAdvice}</p>}
    </div>
  )
}

/** Null while the project is being looked through; an answer to an older question never shows. */
function useBundlePreview(projectId: string, purpose: BundlePurpose, includeSource: boolean | null) {
  const desktop = useDesktop()
  const [preview, setPreview] = useState<BundlePreview | null>(null)
  useEffect(() => {
    let wanted = true
    setPreview(null)
    desktop
      .projectsExportPreview({ projectId, purpose, ...(includeSource === null ? {} : { includeSource }) })
      .catch(
        (failure): BundleRefusal => ({
          status: 'refused',
          reason: 'unreadable',
          message: failureSentence(failure, 'company'),
        }),
      )
      .then((answer) => {
        if (wanted) setPreview(answer)
      })
    return () => {
      wanted = false
    }
  }, [desktop, projectId, purpose, includeSource])
  return preview
}

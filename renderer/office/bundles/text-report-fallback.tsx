import { useState } from 'react'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { type AppReportOutcome, saveAppReport } from '../../shell/app-report.ts'
import { ResultText } from './zip-modal.tsx'
import { zipTexts } from './zip-texts.ts'

/** Where no bundle can be made, the log still can be sent. */
export function TextReportFallback() {
  const desktop = useDesktop()
  const [report, setReport] = useState<AppReportOutcome | null>(null)
  if (report) return <ResultText tone={report.ok ? 'ok' : 'error'}>{report.text}</ResultText>
  return (
    <div>
      <p style={{ marginBottom: 8, color: 'var(--team-text-faint)', lineHeight: 1.6 }}>{zipTexts.txtFallbackHint}</p>
      <DialogButton onClick={async () => setReport(await saveAppReport(desktop))}>{zipTexts.txtFallback}</DialogButton>
    </div>
  )
}

import type { ExportTargetProgress } from '../../../../common/production/export-progress.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { Button } from '../../../kit/button.tsx'
import { remapLineQueries, setMediaBasis, useMediaMatch } from '../../../production/media-match/media-match.ts'
import { ProgressCard } from '../../../production/progress/progress-card.tsx'
import { ProgressFootnote } from '../../../production/progress/progress-footnote.tsx'
import { StopExportButton } from '../../../script-workspace/export-stage/stop-export-button.tsx'
import { MaterialsBoard } from './materials-board.tsx'
import { materialsCard, materialsScreen } from './materials-card.ts'
import styles from './materials-step.module.css'

interface MaterialsStepProps {
  /** Also the key of the materials. */
  readonly extract: ReferenceExtract
  /** The final script, blank lines included. */
  readonly lines: readonly string[]
  readonly topText: string
  readonly target: 'install' | 'premiere'
  /** How the export to the target stands. */
  readonly progress: ExportTargetProgress
  /** Something of this member is being exported. */
  readonly busyExport: boolean
  readonly auto: boolean
  /** The autopilot starts the export as soon as there are materials. */
  readonly autoPending: boolean
  readonly onMake: () => void
  /** Looks for pictures again. */
  readonly onFind: () => void
  /** Shows what came out of the export. */
  readonly result: { readonly label: string; readonly open: () => void }
  /** Back to the script. */
  readonly onBack: () => void
  /** Back to the link. */
  readonly onReset: () => void
}

/** Finds a picture or clip for each line of the final script, lets the user change which line shows what, and exports. */
export function MaterialsStep(props: MaterialsStepProps) {
  const { extract, lines, target, progress, busyExport, autoPending } = props
  const match = useMediaMatch(extract)
  const title = extract.title || props.topText
  const isPremiere = target === 'premiere'
  const moment = { title, lines, match, isPremiere, progress, autoPending }
  const screen = materialsScreen(moment)
  const hasText = lines.some((line) => line.trim())

  const busy = progress.phase === 'exporting' || busyExport
  const findAgain = (label: string) => (
    <Button look="banner" onClick={props.onFind}>
      {label}
    </Button>
  )
  const make = (label: string) => (
    <Button look="banner" disabled={busyExport} onClick={props.onMake}>
      {label}
    </Button>
  )
  const restart = (
    <Button look="bannerQuiet" disabled={busy} title="링크부터 새로" onClick={props.onReset}>
      처음으로
    </Button>
  )
  const backButton = !props.auto && (
    <Button look="bannerQuiet" disabled={busy} onClick={props.onBack}>
      ← 대본 다시
    </Button>
  )
  const ways = {
    done: (
      <>
        <Button look="banner" onClick={props.result.open}>
          {props.result.label}
        </Button>
        {restart}
        {backButton}
      </>
    ),
    exporting: (
      <>
        <ProgressFootnote />
        <StopExportButton />
      </>
    ),
    exportFailed: (
      <>
        {make('다시 시도 →')}
        {restart}
        {backButton}
      </>
    ),
    // Nothing can be looked for without a text. A search goes on by itself, so nobody has to stay and wait for it.
    searching: (
      <>
        {hasText && <ProgressFootnote />}
        {backButton}
        {restart}
      </>
    ),
    withoutMaterials: (
      <>
        {findAgain(match.status === 'error' ? '다시 찾기 →' : '그림 찾기 →')}
        <Button look="bannerQuiet" onClick={() => setMediaBasis(extract, lines)}>
          그림 없이 만들기
        </Button>
        {backButton}
      </>
    ),
    scriptChanged: (
      <>
        {findAgain('다시 찾기 →')}
        <Button look="bannerQuiet" onClick={() => remapLineQueries(extract, lines)}>
          지난 그림 그대로
        </Button>
        {backButton}
      </>
    ),
    starting: <ProgressFootnote />,
    board: (
      <>
        {make('제작하기 →')}
        {restart}
        {backButton}
      </>
    ),
  }
  return (
    <div className={styles.step}>
      <ProgressCard {...materialsCard(screen, moment)}>{ways[screen]}</ProgressCard>
      {screen === 'board' && (
        <MaterialsBoard match={match} extract={extract} lines={lines} editor={isPremiere ? '프리미어' : '캡컷'} />
      )}
    </div>
  )
}

import type { ComponentType, ReactNode } from 'react'
import { SaveMark } from '../../kit/saving/unsaved-work.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { useCapcutForceQuit } from '../../production/export/capcut-force-quit.ts'
import { useCapcutRunning } from '../../production/export/capcut-running.ts'
import { NarrationRecorder } from '../../production/narration-recorder.tsx'
import { ProgressCard } from '../../production/progress/progress-card.tsx'
import { useSaveState } from '../../production/saving/project-saving.ts'
import { useExportTarget } from '../../script-workspace/export-stage/export-target.ts'
import { jobIdOf } from '../making/job-id.ts'
import { continueAfterCapcut } from '../making/request-export.ts'
import { splitExportWarnings } from '../rules/export-result.ts'
import type { ShortBoard } from '../short-board.ts'
import type { ShortKind } from '../short-kind.ts'
import {
  isExportView,
  type MaterialCard,
  type MaterialMoment,
  type MaterialScreen,
  materialScreen,
} from './material-screen.ts'
import { MaterialTiles } from './material-tiles.tsx'
import styles from './material-view.module.css'
import { MaterialWays } from './material-ways.tsx'

export interface MaterialViewProps {
  readonly kind: ShortKind
  readonly card: (screen: MaterialScreen, moment: MaterialMoment) => MaterialCard
  /** After a search that failed. */
  readonly onRetry: () => void
  /** After a search that was broken off. */
  readonly onResearch?: () => void
  /** Buttons for a finished short. */
  readonly resultWays?: ReactNode
  /** Stands in place of the tiles once the script has been cut into scenes. */
  readonly Scenes?: ComponentType<{ readonly kind: ShortKind }>
}

/** What is shown with the script, and the short made of both. */
export function MaterialView({ kind, card, Scenes, ...ways }: MaterialViewProps) {
  const { context } = useOfficeRoom()
  const { bridge } = context
  const { desk } = kind
  const board = useStore(desk.board)
  const progress = useStore(desk.progress)
  const held = useStore(desk.side, (side) => side.held)
  const showsScenes = useStore(desk.side, (side) => side.showsScenes)
  const isPremiere = useExportTarget(desk.member) === 'premiere'
  const screen = materialScreen({ board, progress, held })
  const matters = !isPremiere && (held !== null || screen === 'scenes')
  const isCapcutRunning = useCapcutRunning(bridge, matters, held !== null)
  const quit = useCapcutForceQuit(
    () => bridge.capcutForceQuit(desk.sender.family ?? 'issue'),
    () => void continueAfterCapcut(context, kind),
  )
  const moment = { board, progress, held, isPremiere, isCapcutRunning, quitError: quit.error }
  const isMaking = isExportView(screen)
  const scenesShow = board.scenes !== null && (!isMaking || (screen === 'made' && showsScenes))
  return (
    <div className={styles.view}>
      <ProgressCard {...card(screen, moment)}>
        <MaterialWays kind={kind} screen={screen} isCapcutRunning={isCapcutRunning} quit={quit} {...ways} />
      </ProgressCard>
      <SaveMark state={useSaveState(desk.member)} />
      <Warnings board={board} />
      {scenesShow && Scenes && <Scenes kind={kind} />}
      {isMaking && <NarrationRecorder member={desk.member} jobId={jobIdOf(board.workDir)} />}
      {!isMaking && board.scenes === null && <MaterialTiles kind={kind} />}
    </div>
  )
}

function Warnings({ board }: { readonly board: ShortBoard }) {
  const { warnReopened, warnPrepare, warnPhotos, warnClips, warnScenes, result } = board
  const { rest } = splitExportWarnings(result)
  const warnings = new Set([...warnReopened, ...warnPrepare, ...warnPhotos, ...warnClips, ...warnScenes, ...rest])
  if (warnings.size === 0) return null
  return (
    <ul className={styles.warnings}>
      {[...warnings].map((warning) => (
        <li key={warning}>{`· ${warning}`}</li>
      ))}
    </ul>
  )
}

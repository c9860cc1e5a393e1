/*
 * Draws the desk's standing figure with its poses, lines and style chips. It reads issueLive
 * through useStore, so the figure's signals follow the work as it changes, while the name comes
 * from the desk's persona.
 */
import { issuePdFigureLines, issuePdStyleChips } from '../../../common/staff/figure-copy.ts'
import { useStore } from '../../kit/use-store.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { liveSignals } from '../../production/progress/live-states.ts'
import { issuePdPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { issueLive } from './issue-live.ts'

export default function IssuePanel({ desk }: { readonly desk: DeskViewModel }) {
  return (
    <StandingFigure
      name={desk.persona.name}
      images={issuePdPoses}
      lines={issuePdFigureLines}
      style={issuePdStyleChips}
      signals={liveSignals(useStore(issueLive))}
    />
  )
}

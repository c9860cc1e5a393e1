/*
 * Picks who stands beside a market screen: the trend scout's figure for their own desks, the coach
 * panel for other members. The figure gets its idle line and chips from the desk.
 */
import { trendScoutFigureLines } from '../../../common/staff/figure-copy.ts'
import { useStore } from '../../kit/use-store.ts'
import { CoachPanel } from '../../office/desk/coach-panel.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { processingSignals } from '../../production/progress/figure-signals.ts'
import { trendScoutPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { deskDutyChips } from './desk-duty-chips.ts'

/** The trend scout stands beside each of their screens; whoever else has one of them gives advice. */
export default function TrendScoutPanel({ desk }: { readonly desk: DeskViewModel }) {
  // Read before the early return, because hooks must run in the same order at each render.
  const isScouting = useStore(useOfficeRoom().scouting)
  if (desk.member !== 'hotclip') return <CoachPanel desk={desk} />
  // The desk's coach line replaces the usual idle line as it is spread in last. Scouting isn't
  // signalled on the "scout" desk itself.
  return (
    <StandingFigure
      name={desk.persona.name}
      images={trendScoutPoses}
      lines={{ ...trendScoutFigureLines, idle: desk.coachLine }}
      style={deskDutyChips(desk.kind)}
      signals={processingSignals(isScouting && desk.kind !== 'scout')}
    />
  )
}

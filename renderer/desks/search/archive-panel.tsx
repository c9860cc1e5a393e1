import { archivistFigureLines } from '../../../common/staff/figure-copy.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { processingSignals } from '../../production/progress/figure-signals.ts'
import { archivistPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'

export default function ArchivePanel({ desk }: { readonly desk: DeskViewModel }) {
  return (
    <StandingFigure
      name={desk.persona.name}
      images={archivistPoses}
      lines={archivistFigureLines}
      style={null}
      signals={processingSignals(desk.busy)}
    />
  )
}

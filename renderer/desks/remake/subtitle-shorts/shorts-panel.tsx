import { shortsPdFigureLines, shortsPdStyleChips } from '../../../../common/staff/figure-copy.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useDraftGenerating } from '../../../production/draft/production-stores.ts'
import { useAnyMediaMatchRunning } from '../../../production/media-match/media-match.ts'
import { productionSignals } from '../../../production/progress/figure-signals.ts'
import { shortsPdPoses } from '../../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../../staff-pictures/standing-figure.tsx'

export default function ShortsPanel({ desk }: { readonly desk: DeskViewModel }) {
  const writing = useDraftGenerating(desk.work.extract)
  const matching = useAnyMediaMatchRunning()
  return (
    <StandingFigure
      name={desk.persona.name}
      images={shortsPdPoses}
      lines={{ ...shortsPdFigureLines, idle: desk.coachLine }}
      style={shortsPdStyleChips}
      signals={productionSignals(desk, { writing, matching })}
    />
  )
}

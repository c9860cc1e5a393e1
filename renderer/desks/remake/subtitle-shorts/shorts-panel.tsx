import { shortsPdFigureLines, shortsPdStyleChips } from '../../../../common/staff/figure-copy.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useDraftGenerating } from '../../../production/draft/production-stores.ts'
import { useAnyMediaMatchRunning, useMediaMatch } from '../../../production/media-match/media-match.ts'
import { productionSignals } from '../../../production/progress/figure-signals.ts'
import { shortsPdPoses } from '../../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../../staff-pictures/standing-figure.tsx'

export default function ShortsPanel({ desk }: { readonly desk: DeskViewModel }) {
  const writing = useDraftGenerating(desk.work.extract)
  const matching = useAnyMediaMatchRunning()
  const { status } = useMediaMatch(desk.work.extract)
  const signals = productionSignals(desk, { writing, matching })
  const isAtPictures = desk.work.stage === 'export'
  // A script without a text is never looked for.
  const isStuck = isAtPictures && !signals.exporting && (status === 'error' || status === 'idle')
  const idle = isAtPictures && status !== 'done' ? shortsPdFigureLines.idle : desk.coachLine
  return (
    <StandingFigure
      name={desk.persona.name}
      images={shortsPdPoses}
      lines={{ ...shortsPdFigureLines, idle }}
      style={shortsPdStyleChips}
      signals={{ ...signals, error: signals.error || isStuck }}
    />
  )
}

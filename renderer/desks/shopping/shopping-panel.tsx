import { shoppingPdFigureLines, shoppingPdStyleChips } from '../../../common/staff/figure-copy.ts'
import { useStore } from '../../kit/use-store.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { liveSignals } from '../../production/progress/live-states.ts'
import { shoppingPdPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { shoppingLive, shoppingMemberOf } from './shopping-desks.ts'

export default function ShoppingPanel({ desk }: { readonly desk: DeskViewModel }) {
  return (
    <StandingFigure
      name={desk.persona.name}
      images={shoppingPdPoses}
      lines={shoppingPdFigureLines}
      style={shoppingPdStyleChips}
      signals={liveSignals(useStore(shoppingLive[shoppingMemberOf(desk.member)]))}
    />
  )
}

import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { CostCard } from '../../production/ledger/cost-card.tsx'

export default function LongformPanel({ desk }: { readonly desk: DeskViewModel }) {
  return <CostCard member={desk.member} name={desk.persona.name} />
}

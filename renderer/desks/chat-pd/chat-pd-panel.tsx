import { chatPd } from '../../../common/staff/desk-roles.ts'
import { chatPdFigureLines } from '../../../common/staff/figure-copy.ts'
import { chatPdFigureSignals } from '../../../common/staff/standing-figure.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { CostCard } from '../../production/ledger/cost-card.tsx'
import { useLedger } from '../../production/ledger/ledger-book.ts'
import { chatPdPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { useChatPdSession } from './chat-pd-session.ts'

/** The chat PD beside her room, and what her work has cost. */
export default function ChatPdPanel({ desk }: { readonly desk: DeskViewModel }) {
  const { name } = desk.persona
  const session = useChatPdSession()
  const [latest] = useLedger(chatPd).works
  // What she speaks of has to stand in the conversation.
  const doneAt = session.phase === 'done' ? (latest?.at ?? null) : null
  return (
    <>
      <StandingFigure
        name={name}
        images={chatPdPoses}
        lines={chatPdFigureLines}
        style={null}
        signals={chatPdFigureSignals(session, doneAt)}
      />
      <CostCard member={chatPd} name={name} />
    </>
  )
}

import { krwText } from '../../../common/money.ts'
import { chatPdFigureLines } from '../../../common/staff/figure-copy.ts'
import { chatPdFigureSignals } from '../../../common/staff/standing-figure.ts'
import { useChatPdSession } from '../../chat-pd/chat-pd-session.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { PanelCard, PanelFacts } from '../../office/desk/panel-card.tsx'
import { chatPdPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { useLedger } from './ledger-book.ts'
import { monthFigures, type PdLedger } from './pd-ledger.ts'

/** "1,666원 ($1.23)" */
const costText = (usd: number) => `${krwText(usd)} ($${usd.toFixed(2)})`

/** What a freelance member's work has cost this month. */
export function CostPanel({ desk }: { readonly desk: DeskViewModel }) {
  const ledger = useLedger(desk.kind === 'chatpd' ? 'kembo' : desk.active)
  const month = monthFigures(ledger, pageTimers.now())
  const [latest] = ledger.works
  return (
    <>
      {desk.active === 'kembo' && <ChatPdFigure name={desk.cur.name} ledger={ledger} />}
      <PanelCard title={`💰 ${desk.cur.name} 제작비`}>
        <PanelFacts
          facts={[
            ['만든 편', `${month.works}편`],
            ['비용', costText(month.usd)],
            ['최근 만든 영상비', latest ? costText(latest.usd) : '—'],
          ]}
        />
      </PanelCard>
    </>
  )
}

function ChatPdFigure({ name, ledger }: { readonly name: string; readonly ledger: PdLedger }) {
  const session = useChatPdSession()
  return (
    <StandingFigure
      name={name}
      images={chatPdPoses}
      lines={chatPdFigureLines}
      style={null}
      signals={chatPdFigureSignals(session, ledger.works[0]?.at ?? null)}
    />
  )
}

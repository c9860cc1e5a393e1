import { krwText } from '../../../common/money.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { PanelCard, PanelFacts } from '../../kit/panel-card.tsx'
import { useLedger } from './ledger-book.ts'
import { monthFigures } from './pd-ledger.ts'

/** "1,666원 ($1.23)" */
const costText = (usd: number) => `${krwText(usd)} ($${usd.toFixed(2)})`

/** What a freelance member's work has cost this month. */
export function CostCard({ member, name }: { readonly member: string; readonly name: string }) {
  const ledger = useLedger(member)
  const month = monthFigures(ledger, pageTimers.now())
  const [latest] = ledger.works
  return (
    <PanelCard title={`💰 ${name} 제작비`}>
      <PanelFacts
        facts={[
          ['만든 편', `${month.works}편`],
          ['비용', costText(month.usd)],
          ['최근 만든 영상비', latest ? costText(latest.usd) : '—'],
        ]}
      />
    </PanelCard>
  )
}

import { krwText } from '../../../common/money.ts'
import { PanelCard, PanelFacts } from '../../kit/panel-card.tsx'
import { useLedger, useMonthFigures } from './ledger-book.ts'

/** "1,666원 ($1.23)" */
const costText = (usd: number) => `${krwText(usd)} ($${usd.toFixed(2)})`

/** What a freelance member's work has cost this month. */
export function CostCard({ member, name }: { readonly member: string; readonly name: string }) {
  const month = useMonthFigures(member)
  const [latest] = useLedger(member).works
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

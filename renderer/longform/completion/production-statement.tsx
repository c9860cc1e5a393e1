import type { LongformInvoice } from '../../../common/longform/job-records.ts'
import type { ScriptCost } from '../../../common/longform/piece-facts.ts'
import { classNames } from '../../kit/class-names.ts'
import { paidOnText } from '../../office/projects/reopen-texts.ts'
import { voiceProviderLabels } from '../../voice/catalogue/voice-rows.ts'
import { amountText, type CostLine, productionCostTotal, scriptCostNote, ttsCostNote } from './cost-notes.ts'
import styles from './production-statement.module.css'

interface ProductionStatementProps {
  readonly invoice: LongformInvoice | null
  readonly writeCost: ScriptCost | null
  /** All that the video's voices have cost so far, also before its last assembly. */
  readonly spokenUsd?: number
  readonly ttsProvider?: string | null
  readonly editor?: string
  /** Fills its column. */
  readonly flat?: boolean
  /** Further work that cost nothing. */
  readonly services?: readonly string[]
}

/** What the video cost, line by line. */
export function ProductionStatement(props: ProductionStatementProps) {
  const { invoice, writeCost, spokenUsd, ttsProvider, editor, flat = false, services = [] } = props
  if (!invoice && writeCost?.usd === undefined && !writeCost?.paidAt) return null
  const script = scriptCostNote(writeCost)
  const voice = ttsCostNote(invoice, spokenUsd)
  const total = productionCostTotal(invoice, writeCost, spokenUsd)
  const notes = [script.note, voice.note].filter((note) => note !== '').join('\n')
  const isFree = voice.kind === 'free'
  const tag = voiceTag(voice, ttsProvider)
  const rows: readonly (readonly [label: string, value: string, tag?: string | null | undefined])[] = [
    [
      '대본 집필',
      writeCost?.paidAt ? paidOnText(writeCost.paidAt) : amountText(script.usd, script.kind === 'estimate'),
    ],
    ['목소리 합성', invoice ? amountText(voice.usd, voice.kind === 'estimate') : '—', tag],
    ...(invoice && invoice.ttsReusedLines > 0 && invoice.ttsSynthChars > 0
      ? ([['목소리 재사용', '0원']] as const)
      : []),
    ...services.filter((service) => service.trim() !== '').map((service) => [service, '0원'] as const),
    [editor === 'premiere' ? '소재 검색 · 조립 · 프리미어 프로젝트' : '소재 검색 · 조립 · 캡컷 설치', '0원'],
  ]
  return (
    <section className={classNames(styles.card, flat && styles.flat)}>
      <h4 className={styles.title}>🧾 제작 정산서</h4>
      <dl className={styles.rows}>
        {rows.map(([label, value, mark]) => (
          <div key={label} className={styles.row}>
            <dt>
              {label}
              {mark && <span className={classNames(styles.tag, isFree && styles.free)}>{mark}</span>}
            </dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <p className={styles.total} title={notes || undefined}>
        <span>합계</span>
        <b>{amountText(total.usd, total.estimated)}</b>
      </p>
      <p className={styles.foot}>이 금액은 등록하신 API에 자동으로 청구됩니다.</p>
    </section>
  )
}

/** The service is the one that is chosen now: the user may have changed to a free voice since the video was made. */
function voiceTag({ kind, usd }: CostLine, service: string | null | undefined): string | null | undefined {
  if (kind === 'free') return service === 'fishaudio' ? '피시오디오 무료 크레딧 사용중' : '무료 목소리'
  return !service || (service === 'local' && usd > 0) ? null : voiceProviderLabels[service]
}

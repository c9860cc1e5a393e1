import type { LongformProfile } from '../../../../common/longform/longform-profile.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { ScriptCost } from '../../../../common/longform/piece-facts.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { formatDurationKo } from '../../../kit/texts/time-texts.ts'
import { partsText } from '../../../longform/completion/made-times.ts'
import { ProductionStatement } from '../../../longform/completion/production-statement.tsx'
import styles from './completion-screen.module.css'

interface ReportTabProps {
  readonly result: LongformResult
  readonly madeSec: number | null
  readonly writeSec: number | null
  readonly writeCost: ScriptCost | null
  readonly ttsProvider: string | null
  readonly profile: LongformProfile | null
}

export function ReportTab({ result, madeSec, writeSec, writeCost, ttsProvider, profile }: ReportTabProps) {
  const { invoice, editor } = result
  const made =
    madeSec && madeSec > 0
      ? `${formatDurationKo(madeSec)}${writeSec === null ? '' : ` (${partsText(madeSec, writeSec)})`}`
      : null
  const rows: readonly (readonly [label: string, value: string])[] = [
    ['영상 길이', formatDurationKo(result.durationSec)],
    ['컷', `${result.blocks}컷`],
    ['자막', `${result.subtitles}줄`],
    ...(made ? ([['제작에 걸린 시간', made]] as const) : []),
    ...(invoice && invoice.ttsSynthChars > 0
      ? ([
          [
            '새로 만든 나레이션',
            `${groupedNumber(invoice.ttsSynthLines)}줄 · ${groupedNumber(invoice.ttsSynthChars)}자`,
          ],
        ] as const)
      : []),
    ['받은 곳', editor === 'premiere' ? '프리미어 프로젝트' : '캡컷 초안'],
  ]
  const extras = [profile?.bgm && '배경음악', profile?.logoPath && '채널 로고', '썸네일 장면']
  const services = ['원본 영상 · 자막 받기', '장면 분석 · 원본 대조', extras.filter(Boolean).join(' · ')]
  return (
    <div className={styles.report}>
      <section className={styles.panel}>
        <h3 className={styles.section}>📋 제작 보고서</h3>
        <dl className={styles.facts}>
          {rows.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </section>
      <ProductionStatement
        flat
        invoice={invoice}
        writeCost={writeCost}
        ttsProvider={ttsProvider}
        editor={editor}
        services={services}
      />
    </div>
  )
}

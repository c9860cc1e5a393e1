/*
 * Shows the usage recorded for an account, for today and this month, followed by a summary line.
 * It only formats what it is given; without an account the box keeps its heading and nothing else.
 */
import { groupedNumber } from '../../../../common/number-text.ts'
import type { SpeechAccount } from '../../../../common/speech/narration.ts'
import { accountSummaryLine, usageBoxAmount } from '../speech-texts.ts'
import styles from './usage-box.module.css'

/** What the user has spent at the service through this application, and what the service says of the account. */
export function UsageBox({ account }: { readonly account: SpeechAccount | null }) {
  // Missing usage drops these lines as a group, whereas a null month_krw drops only the line with
  // the amount in won.
  const used = account?.local_usage
  const summary = account && accountSummaryLine(account, { balance: false, localUsage: false })
  return (
    <section className={styles.box} aria-label="사용 정보">
      <strong>📊 사용 정보</strong>
      {used && (
        <>
          <span>{`오늘 ${usageBoxAmount(used.today, used.unit_label)}`}</span>
          <span>{`이번 달 ${usageBoxAmount(used.month, used.unit_label)}`}</span>
          {used.month_krw !== null && <span>{`이번 달 금액 약 ${groupedNumber(used.month_krw)}원`}</span>}
          <span>{`녹음 ${used.calls_month}번`}</span>
          <small>엔진 전체</small>
        </>
      )}
      {summary && <span className={styles.summary}>{summary}</span>}
    </section>
  )
}

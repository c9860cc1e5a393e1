import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import { formatMinutesKo } from '../../../kit/texts/time-texts.ts'
import { costText, resultRows } from '../../../longform/reopening/run-results.ts'
import type { PdLedger } from '../../../production/ledger/pd-ledger.ts'
import type { ChatPdSession } from '../chat-pd-session.ts'

type Rows = readonly (readonly [label: string, value: string])[]

/** A piece that has just been finished, in figures. */
export function finishedRows(
  { paidWrite, writeStartAt, writeEndAt }: Pick<ChatPdSession, 'paidWrite' | 'writeStartAt' | 'writeEndAt'>,
  result: LongformResult,
  { pieceUsd, pieceTtsUsd }: Pick<PdLedger, 'pieceUsd' | 'pieceTtsUsd'>,
  now: number,
): Rows {
  if (paidWrite) return resultRows(result, paidWrite)
  const script = costText(pieceUsd)
  const voice = costText(pieceTtsUsd, '무료')
  return [
    ['영상 길이', formatMinutesKo(result.durationSec)],
    ['컷', `${result.blocks}컷`],
    ['자막', `${result.subtitles}줄`],
    // A script that lay there already took no time.
    ...(writeStartAt > 0 && now > writeStartAt
      ? ([['제작 시간', madeText(now - writeStartAt, writeEndAt - writeStartAt)]] as const)
      : []),
    ['이번 편 비용', `${costText(pieceUsd + pieceTtsUsd)} (대본 ${script} · 목소리 ${voice})`],
  ]
}

function madeText(wholeMs: number, writeMs: number): string {
  const whole = formatMinutesKo(wholeMs / 1_000)
  if (writeMs < 0) return whole
  const rest = Math.max(0, wholeMs - writeMs)
  return `${whole} (대본 ${formatMinutesKo(writeMs / 1_000)} · 조립 ${formatMinutesKo(rest / 1_000)})`
}

/*
 * Turns a channel's weekly revenue figure into a label, an amount and a help text of several
 * lines. The amount arrives already worked out; the growth record only decides how it is
 * explained.
 */
import { formatWon } from '../../../../common/monitor/monitor-texts.ts'
import { weekDays } from '../../../../common/monitor/revenue.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import type { ChannelRevenue } from '../items/channel-figures.ts'

export interface RevenueTexts {
  readonly label: string
  readonly amount: string
  readonly help: string
}

/** What a channel earns in a week, and how that was worked out; null while there is nothing to tell it from. */
export function weeklyRevenueTexts({ weekly, growth }: ChannelRevenue): RevenueTexts | null {
  if (weekly === null) return null
  // Without growth the figure rests on the videos of the last week, so it needs no conversion.
  // With growth over another span, say 3 days, the label says that the daily average was scaled up
  // to a week.
  const isWeek = !growth || growth.span === weekDays
  const help = growth
    ? [
        `최근 ${growth.span}일 채널 전체 조회수 ${groupedNumber(growth.views)}회 증가(일평균 ${groupedNumber(Math.round(growth.dailyViews))}회) × 단가`,
        isWeek ? '실제 7일 기록' : `기록 간격이 ${growth.span}일이라 일평균 × ${weekDays}일로 주간 환산`,
        '조회수 1회짜리 영상도, 옛 영상이 지금 버는 것도 다 포함돼요.',
      ]
    : [
        `최근 ${weekDays}일에 올라온 영상들의 조회수 × 단가.`,
        '성장 기록이 쌓이면(하루 1번) 옛 영상이 버는 것까지 합한 값으로 바뀌어요.',
      ]
  return { label: isWeek ? '주간' : '주간환산', amount: `${formatWon(weekly)}원`, help: help.join('\n') }
}

export const revenueToCome = `아직 계산할 기록이 없어요 — 오류가 아닙니다.

주간 수익은 하루 한 번 쌓이는 성장 기록의 차이로 계산해요(50채널당 1유닛으로 아주 쌉니다).
등록한 지 이틀이 지나면 아무것도 안 해도 저절로 나옵니다.

지금 당장 보고 싶으면 「채널분석」을 열어보세요 — 유튜브에서 바로 받아옵니다(채널당 2유닛).
비싼 조회라 앱이 알아서 하진 않아요.`

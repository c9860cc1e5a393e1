import type { Desktop } from '../../kit/service/desktop-context.ts'
import { useAnswer } from '../../kit/service/use-answer.ts'

const capcutPollMs = 4_000

/** Whether CapCut runs, followed as long as that matters. The guess stands until it is known. */
export function useCapcutRunning(desktop: Pick<Desktop, 'isCapcutRunning'>, matters = true, guess = false): boolean {
  return useAnswer(desktop.isCapcutRunning, capcutPollMs, matters, guess)
}

export const capcutLingeringHint =
  '캡컷을 닫았는데도 그대로면 캡컷이 뒤에 남아 있는 거예요 — 「캡컷 강제 종료」를 눌러 주세요.'

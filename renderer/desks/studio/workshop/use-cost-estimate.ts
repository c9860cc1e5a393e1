import { useEffect, useState } from 'react'
import type { SpeechCost, SpeechCostRequest } from '../../../../common/speech/narration.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { studioSpending } from './recording/recordings.ts'

const pauseMs = 500

/**
 * What the script would cost, asked once the user has paused, and again when something was recorded: that doesn't cost a
 * second time. The last price stays until the newest request is answered;
 * null asks for none.
 */
export function useCostEstimate(request: SpeechCostRequest | null, timers = pageTimers): SpeechCost | null {
  const desktop = useDesktop()
  const [cost, setCost] = useState<SpeechCost | null>(null)
  const asked = JSON.stringify(request)
  const spending = useStore(studioSpending)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is paid for changes the price
  useEffect(() => {
    const wanted: SpeechCostRequest | null = JSON.parse(asked)
    if (!wanted) {
      setCost(null)
      return
    }
    let isLatest = true
    const timer = timers.after(pauseMs, async () => {
      const answer = await desktop.ttsEstimateCost(wanted).catch(() => null)
      if (isLatest) setCost(answer?.ok ? answer : null)
    })
    return () => {
      isLatest = false
      timer.cancel()
    }
  }, [desktop, asked, timers, spending])
  return cost
}

import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import { textOrNull } from '../../../../common/json-fields.ts'
import { createStore } from '../../../../common/store.ts'

export type ProductionStep = 'prepare' | 'fetch' | 'execute'

/** The video that the agent has made right now; there is never more than one. */
export interface Production {
  /** Of the conversation whose script it is. */
  readonly folder: string
  /** The agent's call that began it, and the token under which the runner assembles it. */
  readonly callId: string
  readonly step: ProductionStep
  /** What the conversation shows of it. */
  readonly note: string
  /** Somebody has stopped it; that holds until it has ended. */
  readonly stopped: boolean
}

export const productionStore = createStore<Production | null>(null)

/** Resolves when nothing is being made any more. */
export function productionEnd(): Promise<void> {
  return new Promise((resolve) => {
    const leave = productionStore.subscribe(() => {
      if (productionStore.get()) return
      leave()
      resolve()
    })
  })
}

/** What the runner's news say of the step that the video is in; null for news of other work. */
export function productionProgressNote(
  { step, callId }: Pick<Production, 'step' | 'callId'>,
  { job_id, run_token = callId, percent, detail }: RunnerProgress,
): string | null {
  const shown = `${Math.min(100, Math.max(1, Math.round(percent)))}%`
  const said = textOrNull(detail)
  if (step === 'fetch' && job_id === 'longform_prepare') {
    return `원본 영상 받는 중 ${shown} — ${said || '수백 MB라 몇 분 걸려요.'}`
  }
  if (step === 'execute' && job_id === 'longform_execute' && run_token === callId) {
    return `만드는 중 ${shown} — ${said || '목소리 입히고 캡컷 초안을 만들고 있어요'}`
  }
  return null
}

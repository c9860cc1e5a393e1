import type { OrderToken } from '../../../common/app/run-token.ts'
import type { NarrationResult } from '../../../common/speech/narration.ts'
import type { RecordingFacts } from '../../../common/speech/recording-orders.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { textTaken } from '../../kit/saving/unfinished-texts.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { earlierOrders, giveOrderBeside, type WaysBeside } from '../../kit/service/order-beside.ts'
import { refusalText, speechFailureSentence } from '../speech-refusal.ts'
import { tellElsewhere } from './recorders-on-screen.ts'

/** The desk of all texts that are typed into a recorder, and whose orders recordings are: no member's work stops them. */
export const recorderDesk = 'recorder'

interface Recorder {
  /** When the run under way began; null while there is none. */
  readonly startedAt: number | null
  /** How long the last run took. */
  readonly tookMs: number
  readonly take: NarrationResult | null
  readonly error: string | null
}

const idle: Recorder = { startedAt: null, tookMs: 0, take: null, error: null }

/** By the video that they are for. Whoever looks at something else meanwhile finds their recording again. */
const recorders = new Map<string, Store<Recorder>>()
registerAccountReset('recorders', () => recorders.clear())

export function recorderOf(video: string): Store<Recorder> {
  const known = recorders.get(video) ?? createStore(idle)
  recorders.set(video, known)
  return known
}

export type WhatToRecord = Pick<RecordingFacts, 'request' | 'for'>

/** Has the text spoken. Who speaks it, and how, may still have to be found out. */
export async function recordText(
  desktop: Desktop,
  { video, text }: Pick<RecordingFacts, 'video' | 'text'>,
  prepare: () => Promise<WhatToRecord>,
): Promise<void> {
  const earlier = earlierOrders(desktop)
  if (earlier) await earlier
  const recorder = recorderOf(video)
  if (recorder.get().startedAt !== null) return
  patchStore(recorder, { startedAt: pageTimers.now(), take: null, error: null })
  try {
    const what = await prepare()
    // Another account has the desks now.
    if (recorderOf(video) === recorder) {
      await giveOrderBeside(desktop, recordingOrder, recorderDesk, { video, text, ...what })
    }
  } catch (failure) {
    patchStore(recorder, { startedAt: null, error: speechFailureSentence(failure) || null })
  }
}

export const recordingOrder: WaysBeside<'recording'> = {
  kind: 'recording',
  isBeside: true,
  carryOut: async ({ bridge, runs }, { id, member, startedAt, facts }) => {
    const { video, text, request } = facts
    const recorder = recorderOf(video)
    patchStore(recorder, { startedAt, take: null, error: null })
    const send = async (run_token: OrderToken) => {
      if (facts.for === 'short') return bridge.ttsRenderLines({ ...request, run_token })
      const answer = await bridge.ttsStudioRenderLines({ ...request, run_token })
      if (answer.ok) return answer
      throw new Error(refusalText(answer.error))
    }
    const outcome = await runs.call({ owner: member, order: id, job: 'recording', send }).then(
      (take) => ({ take, error: null }),
      (failure: unknown) => ({ take: null, error: speechFailureSentence(failure) || null }),
    )
    patchStore(recorder, { ...outcome, startedAt: null, tookMs: pageTimers.now() - startedAt })
    const { take, error } = outcome
    if (take) {
      textTaken({ desk: recorderDesk, field: video }, text)
      tellElsewhere(video, {
        kind: 'success',
        text: `추가 녹음을 마쳤어요 — 파일 ${take.files.length}개를 저장했어요.`,
      })
    }
    if (error) tellElsewhere(video, { kind: 'error', text: `추가 녹음 실패: ${error}` })
  },
  cutOff: (_room, { facts: { video } }) => {
    patchStore(recorderOf(video), { error: cutOffText })
    tellElsewhere(video, { kind: 'error', text: `추가 녹음: ${cutOffText}` })
  },
}

/** It may have ended unseen, before the application did: whoever looks first doesn't pay for it again. */
export const cutOffText = '녹음이 끝나기 전에 앱이 꺼진 것 같아요 — 폴더에 파일이 없으면 다시 눌러 주세요.'

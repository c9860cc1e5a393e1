import { useEffect, useMemo } from 'react'
import { newRunToken } from '../../../common/app/run-token.ts'
import type { NarrationResult } from '../../../common/speech/narration.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import { type Desktop, useDesktop } from '../../kit/desktop-context.ts'
import { useFlashText } from '../../kit/flash-text.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { failureSentence } from '../../kit/task-errors.ts'
import { type TextPlace, textTaken, useUnfinishedText } from '../../kit/unfinished-texts.ts'
import { useLoaded } from '../../kit/use-loaded.ts'
import { useStore } from '../../kit/use-store.ts'
import { refusalText, speechFailureSentence } from '../speech-refusal.ts'
import type { Recording } from './recorder-strip.tsx'
import { spokenLines } from './recorder-strip.tsx'
import { answerTo, forgetOrder, madeAllTheSame, noteOrder, orderOf, type RecordingOrder } from './recording-orders.ts'

interface Recorder {
  /** When the run under way began; null while there is none. */
  readonly startedAt: number | null
  /** How long the last run took. */
  readonly tookMs: number
  readonly take: NarrationResult | null
  readonly error: string | null
}

async function takeOf(desktop: Desktop, order: RecordingOrder): Promise<NarrationResult> {
  const answer = await answerTo(desktop, order)
  if (!answer.ok) throw new Error(refusalText(answer.error))
  return answer
}

const idle: Recorder = { startedAt: null, tookMs: 0, take: null, error: null }

/** By the video that they are for. Whoever looks at something else meanwhile finds their recording again. */
const recorders = new Map<string, Store<Recorder>>()
registerAccountReset('recorders', () => recorders.clear())

function recorderOf(video: string): Store<Recorder> {
  const known = recorders.get(video) ?? createStore(idle)
  recorders.set(video, known)
  return known
}

/** Follows a recording to its end, whichever page has ordered it. */
async function follow(
  recorder: Store<Recorder>,
  place: TextPlace,
  order: RecordingOrder,
  { render, onTake }: { readonly render: Promise<NarrationResult>; readonly onTake: RecorderWork['onTake'] },
): Promise<void> {
  const { startedAt, text } = order
  patchStore(recorder, { startedAt, take: null, error: null })
  const outcome = await render.then(
    (take) => ({ take }),
    (failure: unknown) => ({ error: speechFailureSentence(failure) || null }),
  )
  // Another account has the desks now; whoever ordered it finds it on coming back.
  if (recorders.get(place.field) !== recorder) return
  forgetOrder(place.field, order)
  patchStore(recorder, { ...outcome, startedAt: null, tookMs: pageTimers.now() - startedAt })
  if (!('take' in outcome)) return
  textTaken(place, text)
  onTake?.(outcome.take)
}

const noteMs = 4_500

export interface RecorderWork {
  /** Speaks the lines under the token, or fails with a sentence for the user. */
  readonly render: (lines: readonly string[], run_token: string) => Promise<NarrationResult>
  readonly onTake?: ((take: NarrationResult) => void) | undefined
}

/** The recorder of a video: its text and its runs, one at a time. */
export function useRecorder(video: string, { render, onTake }: RecorderWork) {
  const desktop = useDesktop()
  const recorder = recorderOf(video)
  const { startedAt, tookMs, take, error } = useStore(recorder)
  const place = useMemo(() => ({ desk: 'recorder', field: video }), [video])
  const { text, type } = useUnfinishedText(place.desk, place.field)
  const [note, notes] = useFlashText()
  const folder = useLoaded(() => desktop.ttsDefaultOutDir(), 'narration')

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a recorder that opens may find an order of an earlier page
  useEffect(() => {
    const order = orderOf(video)
    if (order && recorder.get().startedAt === null) {
      void follow(recorder, place, order, { render: takeOf(desktop, order), onTake })
    }
  }, [recorder, place])
  const record = () => {
    const lines = spokenLines(text)
    if (startedAt !== null || lines.length === 0) return
    const now = pageTimers.now()
    const order = { run_token: newRunToken(now, Math.random), startedAt: now, text, label: '', audio: true }
    noteOrder(video, order)
    const made = render(lines, order.run_token).catch((failure: unknown) => madeAllTheSame(desktop, order, failure))
    void follow(recorder, place, order, { render: made, onTake })
  }
  const openFolder = async () => {
    const first = take?.files[0]?.path
    try {
      await (first ? desktop.shellShowItemInFolder(first) : desktop.ttsOpenOutDir())
    } catch (failure) {
      notes.flash(failureSentence(failure, 'computer', '폴더를 열지 못했어요.'), noteMs)
    }
  }
  const recording: Recording = { startedAt, tookMs, done: take?.files.length ?? null, error, note }
  return {
    text,
    onText: type,
    recording,
    folder,
    onRecord: record,
    onFolder: () => void openFolder(),
  }
}

import type { NarrationResult } from '../../../common/speech/narration.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { useFlashText } from '../../kit/flash-text.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { failureSentence } from '../../kit/task-errors.ts'
import { useUnfinishedText } from '../../kit/unfinished-texts.ts'
import { useLoaded } from '../../kit/use-loaded.ts'
import { useStore } from '../../kit/use-store.ts'
import { speechFailureSentence } from '../speech-refusal.ts'
import type { Recording } from './recorder-strip.tsx'
import { spokenLines } from './recorder-strip.tsx'

/** What came of a recording. */
export type Take = Pick<NarrationResult, 'files'>

interface Recorder {
  /** When the run under way began; null while there is none. */
  readonly startedAt: number | null
  /** How long the last run took. */
  readonly tookMs: number
  readonly take: Take | null
  readonly error: string | null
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

/** Tells whether the text has been recorded. */
async function record(
  recorder: Store<Recorder>,
  text: string,
  render: (lines: readonly string[]) => Promise<Take>,
): Promise<boolean> {
  const { startedAt: running } = recorder.get()
  const lines = spokenLines(text)
  if (running !== null || lines.length === 0) return false
  const startedAt = pageTimers.now()
  patchStore(recorder, { startedAt, take: null, error: null })
  const outcome = await render(lines).then(
    (take) => ({ take }),
    (failure: unknown) => ({ error: speechFailureSentence(failure) || null }),
  )
  patchStore(recorder, { ...outcome, startedAt: null, tookMs: pageTimers.now() - startedAt })
  return 'take' in outcome
}

const noteMs = 4_500

/** The recorder of a video: its text and its runs, one at a time. The render fails with a sentence for the user. */
export function useRecorder(video: string, render: (lines: readonly string[]) => Promise<Take>) {
  const desktop = useDesktop()
  const recorder = recorderOf(video)
  const { startedAt, tookMs, take, error } = useStore(recorder)
  const { text, type, taken } = useUnfinishedText('recorder', video)
  const [note, notes] = useFlashText()
  const folder = useLoaded(() => desktop.ttsDefaultOutDir(), 'narration')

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
    onRecord: () =>
      void record(recorder, text, render).then((isRecorded) => {
        if (isRecorded) taken(text)
      }),
    onFolder: () => void openFolder(),
  }
}

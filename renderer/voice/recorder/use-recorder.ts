import type { NarrationResult } from '../../../common/speech/narration.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'
import { useFlashText } from '../../kit/flash-text.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { useLoaded } from '../../kit/use-loaded.ts'
import { useStore } from '../../kit/use-store.ts'
import type { Recording } from './recorder-strip.tsx'
import { spokenLines } from './recorder-strip.tsx'

/** What came of a recording. */
export type Take = Pick<NarrationResult, 'files'>

interface Recorder {
  readonly text: string
  /** When the run under way began; null while there is none. */
  readonly startedAt: number | null
  /** How long the last run took. */
  readonly tookMs: number
  readonly take: Take | null
  readonly error: string | null
}

const idle: Recorder = { text: '', startedAt: null, tookMs: 0, take: null, error: null }

/** By the video that they are for. Whoever looks at something else meanwhile finds their lines and their recording again. */
const recorders = new Map<string, Store<Recorder>>()
registerAccountReset('recorders', () => recorders.clear())

function recorderOf(video: string): Store<Recorder> {
  const known = recorders.get(video) ?? createStore(idle)
  recorders.set(video, known)
  return known
}

async function record(recorder: Store<Recorder>, render: (lines: readonly string[]) => Promise<Take>): Promise<void> {
  const { text, startedAt: running } = recorder.get()
  const lines = spokenLines(text)
  if (running !== null || lines.length === 0) return
  const startedAt = pageTimers.now()
  patchStore(recorder, { startedAt, take: null, error: null })
  const outcome = await render(lines).then(
    (take) => ({ take }),
    (failure: unknown) => ({ error: cleanInvokeError(failure) }),
  )
  recorder.update((now) => ({
    ...now,
    ...outcome,
    startedAt: null,
    tookMs: pageTimers.now() - startedAt,
    // What was typed meanwhile stays for the next recording.
    text: 'take' in outcome && now.text === text ? '' : now.text,
  }))
}

const noteMs = 4_500

/** The recorder of a video: its text and its runs, one at a time. The render fails with a sentence for the user. */
export function useRecorder(video: string, render: (lines: readonly string[]) => Promise<Take>) {
  const desktop = useDesktop()
  const recorder = recorderOf(video)
  const { text, startedAt, tookMs, take, error } = useStore(recorder)
  const [note, notes] = useFlashText()
  const folder = useLoaded(() => desktop.ttsDefaultOutDir(), 'narration')

  const openFolder = async () => {
    const first = take?.files[0]?.path
    try {
      await (first ? desktop.shellShowItemInFolder(first) : desktop.ttsOpenOutDir())
    } catch (failure) {
      notes.flash(cleanInvokeError(failure) || '폴더를 열지 못했어요.', noteMs)
    }
  }
  const recording: Recording = { startedAt, tookMs, done: take?.files.length ?? null, error, note }
  return {
    text,
    onText: (typed: string) => patchStore(recorder, { text: typed }),
    recording,
    folder,
    onRecord: () => void record(recorder, render),
    onFolder: () => void openFolder(),
  }
}

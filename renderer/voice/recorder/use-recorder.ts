import { useFlashText } from '../../kit/notices/flash-text.ts'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { useStore } from '../../kit/use-store.ts'
import { type Recording, spokenLines } from './recorder-strip.tsx'
import { useRecorderOnScreen } from './recorders-on-screen.ts'
import { recorderDesk, recorderOf, recordText, type WhatToRecord } from './recording-order.ts'

const noteMs = 4_500

/** Says who speaks the lines, or fails with a sentence for the user. */
export type PrepareRecording = (lines: readonly string[]) => Promise<WhatToRecord>

/** The recorder of a video: its text and its runs, one at a time. */
export function useRecorder(video: string, prepare: PrepareRecording) {
  const desktop = useDesktop()
  const { startedAt, tookMs, take, error } = useStore(recorderOf(video))
  const { text, type } = useUnfinishedText(recorderDesk, video)
  const [note, notes] = useFlashText()
  const folder = useLoaded(() => desktop.ttsDefaultOutDir(), 'narration')
  useRecorderOnScreen(video)

  const record = () => {
    const lines = spokenLines(text)
    if (startedAt === null && lines.length > 0) void recordText(desktop, { video, text }, () => prepare(lines))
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

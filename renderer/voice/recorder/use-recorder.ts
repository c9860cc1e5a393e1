import { useState } from 'react'
import type { NarrationResult } from '../../../common/speech/narration.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'
import { useFlashText } from '../../kit/flash-text.ts'
import { useLoaded } from '../../kit/use-loaded.ts'
import type { Recording } from './recorder-strip.tsx'
import { spokenLines } from './recorder-strip.tsx'

/** What came of a recording. */
export type Take = Pick<NarrationResult, 'files'>

const noteMs = 4_500

/** A recorder's text and runs, one at a time. The render fails with a sentence for the user. */
export function useRecorder(render: (lines: readonly string[]) => Promise<Take>) {
  const desktop = useDesktop()
  const [text, setText] = useState('')
  const [busy, setBusy] = useState(false)
  const [take, setTake] = useState<Take | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [note, notes] = useFlashText()
  const folder = useLoaded(() => desktop.ttsDefaultOutDir(), 'narration')

  const record = async () => {
    const lines = spokenLines(text)
    if (busy || lines.length === 0) return
    setBusy(true)
    setTake(null)
    setError(null)
    try {
      setTake(await render(lines))
      // What was typed meanwhile stays for the next recording.
      setText((now) => (now === text ? '' : now))
    } catch (failure) {
      setError(cleanInvokeError(failure))
    } finally {
      setBusy(false)
    }
  }
  const openFolder = async () => {
    const first = take?.files[0]?.path
    try {
      await (first ? desktop.shellShowItemInFolder(first) : desktop.ttsOpenOutDir())
    } catch (failure) {
      notes.flash(cleanInvokeError(failure) || '폴더를 열지 못했어요.', noteMs)
    }
  }
  const recording: Recording = { busy, done: take?.files.length ?? null, error, note }
  return {
    text,
    onText: setText,
    recording,
    folder,
    onRecord: () => void record(),
    onFolder: () => void openFolder(),
  }
}

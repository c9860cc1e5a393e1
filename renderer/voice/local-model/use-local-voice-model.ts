import { useEffect, useState } from 'react'
import { isRecord } from '../../../common/json-fields.ts'
import { type LocalVoiceModelStatus, readLocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'

interface LocalVoiceModel {
  /** Null until the first answer. */
  readonly status: LocalVoiceModelStatus | null
  readonly startDownload: () => void
}

const localModelPollMs = 1_000

/** Follows the model of the free local voice while a screen shows it. */
export function useLocalVoiceModel(): LocalVoiceModel {
  const { ttsLocalStatus, ttsLocalPrefetch, onProgress } = useDesktop()
  const [status, setStatus] = useState<LocalVoiceModelStatus | null>(null)
  useEffect(
    () =>
      onProgress(({ stage, local_tts }) => {
        if (stage === 'localtts_download' && isRecord(local_tts)) setStatus(readLocalVoiceModelStatus(local_tts))
      }),
    [onProgress],
  )
  const downloading = status?.state === 'downloading'
  useEffect(() => {
    const ask = () => ttsLocalStatus().then(setStatus, keepStatus)
    void ask()
    if (!downloading) return undefined
    const clock = pageTimers.every(localModelPollMs, ask)
    return () => clock.cancel()
  }, [ttsLocalStatus, downloading])
  const startDownload = () => {
    setStatus((current) => current && { ...current, state: 'downloading', error: null, error_kind: null })
    ttsLocalPrefetch().then(setStatus, keepStatus)
  }
  return { status, startDownload }
}

const keepStatus = () => {
  // The next answer or the news of the download say how it stands.
}

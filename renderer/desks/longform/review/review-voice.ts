import { useEffect } from 'react'
import { providerFromVoiceId } from '../../../../common/speech/voice-provider.ts'
import { useStore } from '../../../kit/use-store.ts'
import { matchVoiceId } from '../../../voice/catalogue/find-voice.ts'
import { type ShownVoiceCatalog, useVoiceCatalog } from '../../../voice/catalogue/voice-catalog.ts'
import type { VoiceRow } from '../../../voice/catalogue/voice-rows.ts'
import { reviewVoiceId } from './review-settings.ts'

const reviewProviders = ['fishaudio', 'local']

export interface ReviewVoice {
  readonly catalog: ShownVoiceCatalog
  readonly row: VoiceRow | null
}

/** The chosen voice in the catalogue. A voice that its service no longer has gives way to the service's first one. */
export function useReviewVoice(): ReviewVoice {
  const catalog = useVoiceCatalog(reviewProviders)
  const voiceId = useStore(reviewVoiceId)
  // Another service's voice could cost money, and a service that doesn't answer has lost nothing.
  const own = catalog.rows.filter(({ provider }) => provider === providerFromVoiceId(voiceId))
  const known = matchVoiceId(own, voiceId) ?? own[0]?.id ?? null
  useEffect(() => {
    if (known !== null && known !== voiceId) reviewVoiceId.set(known)
  }, [known, voiceId])
  return { catalog, row: own.find(({ id }) => id === known) ?? null }
}

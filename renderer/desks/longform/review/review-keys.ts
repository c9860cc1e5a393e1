import { providerFromVoiceId } from '../../../../common/speech/voice-provider.ts'
import { appEvents } from '../../../kit/app-events.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { useReloaded } from '../../../kit/service/use-reloaded.ts'
import { useStore } from '../../../kit/use-store.ts'
import { reviewVoiceId } from './review-settings.ts'

interface StoredKeys {
  readonly claude: boolean
  readonly fishAudio: boolean
}

async function readKeys(desktop: Desktop): Promise<StoredKeys | null> {
  const has = (handle: Promise<string | null>) => handle.then(Boolean).catch(() => false)
  const [claude, fishAudio] = await Promise.all([
    has(desktop.getAnthropicApiKey()),
    has(desktop.getTtsApiKey('fishaudio')),
  ])
  return { claude, fishAudio }
}

/** The keys with which film reviews are made: one writes the script, the other one speaks unless the voice is free. */
export function useReviewKeys() {
  const [keys, setKeys] = useReloaded(appEvents.ttsKeyChanged, readKeys, null)
  const isFreeVoice = providerFromVoiceId(useStore(reviewVoiceId)) === 'local'
  return {
    isLoaded: keys !== null,
    claude: keys?.claude === true,
    fishAudio: keys?.fishAudio === true,
    isFreeVoice,
    isReady: keys?.claude === true && (isFreeVoice || keys.fishAudio),
    /** Another key is to be typed in. The stored one stays until then. */
    replaceFishAudio: () => setKeys((known) => known && { ...known, fishAudio: false }),
  }
}

export type ReviewKeys = ReturnType<typeof useReviewKeys>

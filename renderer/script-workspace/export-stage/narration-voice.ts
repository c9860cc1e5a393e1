import type { ExportPayload } from '../../../common/production/export-progress.ts'
import { patchStore } from '../../../common/store.ts'
import { loadStyleProfile } from '../../style-editor/style-profile.ts'
import {
  type CompanyVoiceCatalog,
  loadCompanyVoiceCatalog,
  styleVoiceRow,
} from '../../voice/catalogue/company-voices.ts'
import type { VoiceRow } from '../../voice/catalogue/voice-rows.ts'
import { favoriteSpeed } from '../../voice/favorites/favorite-speed.ts'
import { finalLines, narrationIndices } from '../final-script.ts'
import type { ScriptSession } from '../script-session.ts'

/** Asks for the voices unless they are there; null when nobody answers. */
export async function loadVoices({ bridge, production }: ScriptSession): Promise<CompanyVoiceCatalog | null> {
  const { voices } = production.get()
  if (voices) return voices
  const loaded = await loadCompanyVoiceCatalog(bridge).catch(() => null)
  if (!loaded?.resolveProviders.length) return null
  patchStore(production, { voices: loaded })
  return loaded
}

/** The voice of the member's style, once the voices are there. */
export function narrationVoice(member: string, voices: CompanyVoiceCatalog | null): VoiceRow | null {
  return voices && styleVoiceRow(voices, loadStyleProfile(member))
}

export const hasNarration = ({ draft }: ScriptSession): boolean =>
  narrationIndices(finalLines(draft.get().slots)).length > 0

/** Who speaks the final script, as far as the voices are known; nobody when it has no narration. */
export function planNarration(session: ScriptSession): ExportPayload['tts'] {
  const { member, production } = session
  if (!hasNarration(session)) return null
  const row = narrationVoice(member, production.get().voices)
  const { ttsProvider, ttsVoice } = loadStyleProfile(member)
  const provider = row?.provider ?? ttsProvider ?? 'google'
  const voice = row?.id ?? ttsVoice ?? ''
  return { provider, voice, speed: favoriteSpeed(provider, voice) }
}

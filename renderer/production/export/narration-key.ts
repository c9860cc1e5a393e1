import { withinLimit } from '../../../common/races.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { loadStyleProfile } from '../../style-editor/style-profile.ts'
import { loadCompanyVoiceCatalog, styleVoiceRow } from '../../voice/catalogue/company-voices.ts'

const voicesLimitMs = 2_000

type NarrationKey = { readonly ok: true; readonly apiKey: string } | { readonly ok: false; readonly message: string }
type Voices = Pick<DeskContext, 'bridge' | 'timers'>

/** The key that a speech service needs; empty where it needs none. */
export async function narrationKey({ bridge, timers }: Voices, provider: string): Promise<NarrationKey> {
  const asked = bridge.ttsVoices({ billing: 'company' }).catch(() => null)
  const catalogue = await withinLimit(asked, voicesLimitMs, null, timers)
  const service = catalogue?.providers.find(({ name }) => name === provider)
  // Without an answer the runner finds out; a service that the answer doesn't name is the user's own.
  const needsKey = catalogue !== null && (service?.requires_api_key ?? true)
  const apiKey = (needsKey && (await bridge.getTtsApiKey(provider).catch(() => null))) || ''
  if (!needsKey || apiKey) return { ok: true, apiKey }
  return { ok: false, message: `${provider} TTS 키가 없어요. Hadric 개발자 화면에서 등록해 주세요.` }
}

/**
 * Why the member's voice can't speak. Asked before work of many minutes begins that ends in a narration; null when nothing is
 * known against it.
 */
export async function whyNoNarration(context: Voices, member: string): Promise<string | null> {
  const loaded = loadCompanyVoiceCatalog(context.bridge).catch(() => null)
  const voices = await withinLimit(loaded, voicesLimitMs, null, context.timers)
  const row = voices && styleVoiceRow(voices, loadStyleProfile(member))
  const key = row && (await narrationKey(context, row.provider))
  return key && !key.ok ? key.message : null
}

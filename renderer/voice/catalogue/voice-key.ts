/** Names one voice everywhere: its service, a bar, and its id there. */
export function voiceKey(provider: string, voice: string): string {
  return `${provider}|${voice}`
}

export interface VoiceOfKey {
  readonly provider: string
  readonly voice: string
}

/** The id may hold bars of its own. */
export function parseVoiceKey(key: string): VoiceOfKey | null {
  const bar = key.indexOf('|')
  const voice = key.slice(bar + 1)
  return bar > 0 && voice ? { provider: key.slice(0, bar), voice } : null
}

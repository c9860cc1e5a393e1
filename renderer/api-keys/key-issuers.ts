import type { ApiKeyId } from './key-access.ts'
import { type TtsKeyProvider, ttsKeyProviders } from './speech-key-providers.ts'

/** Where a service gives the user a key, and what such a key looks like. */
export interface KeyIssuer {
  readonly issueUrl: string
  /** What the service calls the place. */
  readonly issueLabel: string
  readonly placeholder: string
}

const speechIssuer = (id: TtsKeyProvider['id'], issueLabel: string): KeyIssuer => {
  const { issueUrl = '', placeholder = '' } = ttsKeyProviders.find((provider) => provider.id === id) ?? {}
  return { issueUrl, issueLabel, placeholder }
}

export const apiKeyIssuers: Readonly<Record<ApiKeyId, KeyIssuer>> = {
  youtube: {
    issueUrl: 'https://console.cloud.google.com/apis/credentials',
    issueLabel: 'Google Cloud Console',
    placeholder: 'AIza…',
  },
  gemini: {
    issueUrl: 'https://aistudio.google.com/apikey',
    issueLabel: 'Google AI Studio',
    placeholder: 'AQ.…',
  },
  anthropic: {
    issueUrl: 'https://console.anthropic.com/settings/keys',
    issueLabel: 'Claude Console',
    placeholder: 'sk-ant-…',
  },
  typecast: speechIssuer('typecast', 'Typecast'),
  fishaudio: speechIssuer('fishaudio', 'Fish Audio'),
  elevenlabs: speechIssuer('elevenlabs', 'ElevenLabs'),
  minimax: speechIssuer('minimax', 'MiniMax'),
}

export type KeyPricing = '무료' | '부분유료' | '유료'

/** A speech service that works with a key of the user's own. */
export interface TtsKeyProvider {
  readonly id: 'fishaudio' | 'elevenlabs' | 'typecast' | 'minimax'
  readonly name: string
  readonly pricing: KeyPricing
  readonly freeNote?: string
  /** Where the service issues keys. */
  readonly issueUrl: string
  /** What a key looks like. */
  readonly placeholder: string
}

export const ttsKeyProviders: readonly TtsKeyProvider[] = [
  {
    id: 'fishaudio',
    name: 'Fish Audio API 키',
    pricing: '부분유료',
    freeNote: '1만 자까지 무료',
    issueUrl: 'https://fish.audio/app/api-keys',
    placeholder: 'API 키',
  },
  {
    id: 'elevenlabs',
    name: 'ElevenLabs API 키',
    pricing: '부분유료',
    freeNote: '1만 자까지 무료',
    issueUrl: 'https://elevenlabs.io/app/settings/api-keys',
    placeholder: 'sk_…',
  },
  {
    id: 'typecast',
    name: 'Typecast API 키',
    pricing: '부분유료',
    freeNote: '1만 5천 자까지 무료',
    issueUrl: 'https://typecast.ai/developers/api/api-key',
    placeholder: '__plt…',
  },
  {
    id: 'minimax',
    name: 'MiniMax API 키',
    pricing: '유료',
    issueUrl: 'https://www.minimax.io/platform',
    placeholder: 'API 키',
  },
]

const tint = (color: string) => ({
  text: color,
  background: `color-mix(in srgb, ${color} 12%, transparent)`,
  line: `color-mix(in srgb, ${color} 40%, transparent)`,
})

export const ttsPricingColours: Readonly<Record<KeyPricing, ReturnType<typeof tint>>> = {
  무료: tint('#7BD88A'),
  부분유료: tint('#F0C674'),
  유료: tint('#F0919B'),
}

import type { TtsProvider } from '../../../common/speech/voice-catalogue.ts'
import { ttsKeyProviders } from '../../api-keys/speech-key-providers.ts'
import type { SpeechKeyId } from '../../api-keys/speech-keys.ts'

/** One speech engine of the studio, or its dashboard. */
export interface StudioTab {
  readonly id: string
  /** Also the service's name in sentences about keys. */
  readonly label: string
  readonly sub: string
  readonly badge?: string
  readonly fee: string
  readonly feeCls: 'free' | 'part' | 'paid'
  /** The engine that the tab works with. */
  readonly provider: TtsProvider | null
  /** Whose key it needs. */
  readonly keyProvider: SpeechKeyId | null
  /** Whose voices it lists. */
  readonly providers: readonly TtsProvider[]
  readonly billing: 'company' | 'byok'
  readonly hasWorkshop: boolean
  readonly zone: '' | 'free' | 'paid'
  /** Where the service issues keys. */
  readonly issueUrl?: string
}

const hosted = (keyProvider: SpeechKeyId) => {
  const issueUrl = ttsKeyProviders.find(({ id }) => id === keyProvider)?.issueUrl
  return {
    provider: keyProvider,
    keyProvider,
    providers: [keyProvider],
    billing: 'byok',
    hasWorkshop: true,
    zone: 'paid',
    ...(issueUrl && { issueUrl }),
  } as const
}

export const studioTabs: readonly StudioTab[] = [
  {
    id: 'dash',
    label: '전체 대쉬보드',
    sub: '한눈에 파악',
    fee: '',
    feeCls: 'free',
    provider: null,
    keyProvider: null,
    providers: [],
    billing: 'byok',
    hasWorkshop: false,
    zone: '',
  },
  {
    id: 'tlw',
    label: 'TLW 보이스',
    sub: '우리 소속 성우',
    fee: '무료',
    feeCls: 'free',
    provider: 'local',
    keyProvider: null,
    providers: ['local'],
    billing: 'company',
    hasWorkshop: true,
    zone: 'free',
  },
  {
    ...hosted('fishaudio'),
    id: 'fish',
    label: '피시오디오',
    sub: '템플릿 제공 · 가격 저렴',
    badge: '추천',
    fee: '부분유료',
    feeCls: 'part',
  },
  {
    ...hosted('elevenlabs'),
    id: 'eleven',
    label: '일레븐랩스',
    sub: '1만자까지 무료',
    fee: '부분유료',
    feeCls: 'part',
  },
  {
    ...hosted('typecast'),
    id: 'typecast',
    label: '타입캐스트',
    sub: '1만 5천 자까지 무료 · 자연스러움',
    fee: '부분유료',
    feeCls: 'part',
  },
  { ...hosted('minimax'), id: 'minimax', label: '미니맥스', sub: '가격 저렴', fee: '유료', feeCls: 'paid' },
]

export function studioTab(id: string): StudioTab {
  const tab = studioTabs.find((row) => row.id === id)
  if (!tab) throw new Error(`unknown studio tab: ${id}`)
  return tab
}

/** The tab that lists the voices of a service. */
export function studioTabOfProvider(provider: string): StudioTab | null {
  return studioTabs.find(({ providers }) => providers.some((own) => own === provider)) ?? null
}

export const studioProviders: readonly TtsProvider[] = [...new Set(studioTabs.flatMap(({ providers }) => providers))]

export const studioZoneColors = { free: '#7BD88A', paid: '#F0C674' } as const
export const dashboardColor = '#60A5FA'
export const howToColor = '#B48CFF'

export const studioFeeColors: Readonly<
  Record<StudioTab['feeCls'], { readonly text: string; readonly ground: string }>
> = {
  free: { text: '#9BE3A8', ground: 'rgb(123 216 138 / 13%)' },
  part: { text: '#8FD0F5', ground: 'rgb(96 165 250 / 14%)' },
  paid: { text: '#F0C674', ground: 'rgb(240 198 116 / 13%)' },
}

/** A favourite handed to a tab. Handing over the same one again counts as another time. */
export interface StudioFocus {
  readonly tab: string
  readonly speed: number
  readonly n: number
}

/** Whether the free engine of this computer can be used; null until that is known. */
export type LocalEngineState = { readonly available: boolean; readonly platformUnsupported: boolean } | null

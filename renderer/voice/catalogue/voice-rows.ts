import type { TtsProviderEntry, VoiceMeta } from '../../../common/speech/voice-catalogue.ts'
import { type ParsedVoiceLabel, parseVoiceLabel } from './voice-label.ts'

/** Who pays: nobody, the company, or the user with a key of their own. */
export type VoiceCost = 'free' | 'company' | 'byok'

/** One voice as lists show it. The same voice may stand there twice, once for each way to pay. */
export interface VoiceRow {
  readonly provider: string
  readonly providerLabel: string
  readonly providerChip: string
  readonly requiresKey: boolean
  readonly cost: VoiceCost
  readonly id: string
  readonly parsed: ParsedVoiceLabel
  readonly meta: VoiceMeta | null
}

const ownKeyServiceNames: Readonly<Record<string, string>> = {
  fishaudio: '피시오디오',
  typecast: '타입캐스트',
  elevenlabs: '일레븐랩스',
  minimax: '미니맥스',
}

/** Two letters for those who look after the voices. */
export const providerShortLabels: Readonly<Record<string, string>> = {
  google: '제미',
  fishaudio: '피시',
  local: '자체',
  typecast: '타입',
}

/** Services as sentences name them. */
export const voiceProviderLabels: Readonly<Record<string, string>> = {
  fishaudio: '피시오디오',
  elevenlabs: '일레븐랩스',
  minimax: '미니맥스',
  typecast: '타입캐스트',
  local: '무료 목소리',
}

export function voiceCostClass({ cost, requires_api_key }: TtsProviderEntry): VoiceCost {
  if (cost === 'free' || cost === 'company' || cost === 'byok') return cost
  return requires_api_key ? 'byok' : 'free'
}

function providerChipText({ name, label }: TtsProviderEntry, cost: VoiceCost): string {
  if (cost === 'byok') return [ownKeyServiceNames[name], '개인 키'].filter(Boolean).join(' ')
  return name === 'fishaudio' ? label : '무료'
}

export function voiceProviderLabel({ cost, provider, providerLabel }: VoiceRow): string {
  return (cost === 'byok' && ownKeyServiceNames[provider]) || providerLabel
}

export function voiceCostTag({ cost, provider }: VoiceRow): string | null {
  if (cost !== 'company') return null
  return provider === 'google' ? '쇼츠 전용' : '내 키 필요'
}

/** Where a voice of Fish Audio comes from; null for every other service. */
export function voiceOrigin({ provider, meta }: VoiceRow): 'template' | 'picked' | 'official' | 'mine' | null {
  if (provider !== 'fishaudio') return null
  if (!meta) return 'template'
  return meta.category === 'picked' || meta.category === 'official' ? meta.category : 'mine'
}

export function isPickedVoice({ meta }: VoiceRow): boolean {
  return meta?.category === 'picked'
}

/** The web sites on which the user can pick more voices for a service. */
const pickedVoiceSites: Readonly<Record<string, string>> = { fishaudio: 'fish.audio', elevenlabs: 'elevenlabs.io' }

export function pickedVoiceSite(provider: string): string | null {
  return pickedVoiceSites[provider] ?? null
}

/** All voices in the order of lists: free ones and the company's first, those on the user's own keys last. */
export function flattenVoiceCatalog(entries: readonly TtsProviderEntry[]): readonly VoiceRow[] {
  const known = flattened.get(entries)
  if (known) return known
  const rows = entries.toSorted((a, b) => listRank(a) - listRank(b)).flatMap(rowsOf)
  flattened.set(entries, rows)
  return rows
}

/** A screen and the dialog it opens ask for the same, and there may be thousands of voices. */
const flattened = new WeakMap<readonly TtsProviderEntry[], readonly VoiceRow[]>()

function listRank(entry: TtsProviderEntry): number {
  if (voiceCostClass(entry) === 'byok') return 2
  return entry.name === 'fishaudio' ? 1 : 0
}

function rowsOf(entry: TtsProviderEntry): readonly VoiceRow[] {
  const cost = voiceCostClass(entry)
  const service = {
    provider: entry.name,
    providerLabel: entry.label,
    providerChip: providerChipText(entry, cost),
    requiresKey: entry.requires_api_key,
    cost,
  }
  return entry.voices.map(({ id, label, meta }) => {
    const parsed = parseVoiceLabel(label)
    const told = meta?.gender
    const gender = parsed.gender === '기타' && (told === '남성' || told === '여성') ? told : parsed.gender
    return { ...service, id, parsed: { ...parsed, gender }, meta }
  })
}

import type { SpeechAccount } from '../../../../../common/speech/narration.ts'
import { parseVoiceKey } from '../../../../voice/catalogue/voice-key.ts'
import type { VoiceRow } from '../../../../voice/catalogue/voice-rows.ts'
import type { NarrowingRule } from './option-values.ts'

/** What the user's account and the chosen voices leave of a service's engines and emotions. */
export function narrowingRules(
  account: SpeechAccount | null,
  rows: readonly VoiceRow[],
  chosenKeys: readonly string[],
): readonly NarrowingRule[] {
  const voices = [...new Set(chosenKeys)].flatMap((key) => {
    const chosen = parseVoiceKey(key)
    const row = rows.find(({ provider, id }) => provider === chosen?.provider && id === chosen.voice)
    return row?.meta ? [row.meta] : []
  })
  const rules = [
    { ids: account?.models.map(({ id }) => id) ?? [], note: '내 계정에서 쓸 수 있는 엔진만 보여요' },
    { ids: sharedBy(voices.map(({ models }) => models)), note: '고른 성우가 지원하는 엔진만 보여요' },
    { ids: sharedBy(voices.map(({ emotions }) => emotions)), note: '고른 성우가 지원하는 감정만 보여요' },
  ]
  return rules.filter(({ ids }) => ids.length > 0)
}

/** What every list holds. A voice that names nothing is no limit. */
function sharedBy(lists: readonly (readonly string[])[]): readonly string[] {
  const [first = [], ...others] = lists.filter((list) => list.length > 0)
  return first.filter((name) => others.every((list) => list.includes(name)))
}

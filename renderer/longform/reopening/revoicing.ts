import { krwText } from '../../../common/money.ts'
import type { PinnedSettings } from '../../../common/projects/longform-state.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'

/** When a reopened project is made again with another voice than the one it was made with. */

export interface RevoiceRequest {
  /** Lines of the script whose speech would have to be made. */
  readonly plan: { readonly changedLines: number; readonly missingLines: number }
  /** The voice that is chosen now. */
  readonly provider: string
  readonly voiceId: string
  readonly speed: number | null
  readonly engine: string | null
  readonly pinned: PinnedSettings | null
}

export interface RevoiceDecision {
  readonly ask: boolean
  /** Lines that already have a voice would cost again. */
  readonly paidChanges: boolean
  readonly pinnedDiffers: boolean
  /** Nothing changes; the lines that never got a voice get one. */
  readonly remainderOnly: boolean
}

const freeProviders: readonly string[] = ['local', 'fishaudio']
/** Lines may be spoken again without a question. */
export const speaksForFree = (provider: string): boolean => freeProviders.includes(provider)
const sameSpeedWithin = 0.000_001

export function revoiceDecision({ plan, provider, pinned, ...voice }: RevoiceRequest): RevoiceDecision {
  const paidChanges = !speaksForFree(provider) && plan.changedLines > 0
  const pinnedDiffers = pinned !== null && !isSameVoice(pinned, { provider, ...voice })
  const ask = paidChanges || pinnedDiffers
  return {
    ask,
    paidChanges,
    pinnedDiffers,
    remainderOnly: !ask && plan.changedLines === 0 && plan.missingLines > 0,
  }
}

function isSameVoice(
  pinned: PinnedSettings,
  { voiceId, provider, speed, engine }: Pick<RevoiceRequest, 'voiceId' | 'provider' | 'speed' | 'engine'>,
): boolean {
  // What was not noted down back then can't differ.
  const same = (one: string | null, other: string | null) => !one || !other || one === other
  const isSameSpeed = pinned.ttsSpeed === null || speed === null || Math.abs(pinned.ttsSpeed - speed) <= sameSpeedWithin
  return (
    pinned.voiceId === voiceId && same(pinned.voiceProvider, provider) && same(pinned.ttsEngine, engine) && isSameSpeed
  )
}

/** Why the voice of back then can't be used; null when it can. */
export function pinnedVoiceProblem({
  pinned,
  hasKey,
  voiceKnown,
}: {
  readonly pinned: PinnedSettings | null
  /** This computer has a key for the voice's provider. */
  readonly hasKey: boolean
  readonly voiceKnown: boolean
}): string | null {
  if (!pinned) return '그때 쓴 목소리 기록이 없어요'
  if (profileVoiceProvider(pinned) !== 'local' && !hasKey) return '그때 목소리의 API 키가 이 PC 에 없어요'
  return voiceKnown ? null : '그때 목소리가 이 PC 목록에 없어요'
}

/** Without a price where nobody knows one: "약 ₩0" would be agreed to by everybody. */
export function revoiceCostText(lines: number, usd: number): string {
  const price = usd > 0 ? `(약 ${wonText(usd)})` : ''
  return `이미 만든 목소리 ${lines}줄을 다시 만들어야 해요${price}.`
}

/** "₩2,025" */
export function wonText(usd: number): string {
  return `₩${krwText(usd).replace(/원$/, '')}`
}

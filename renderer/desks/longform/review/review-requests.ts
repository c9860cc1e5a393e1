import type { JsonRecord } from '../../../../common/json-fields.ts'
import { defaultLongformProfile, type LongformProfile } from '../../../../common/longform/longform-profile.ts'
import type { RemakeMode } from '../../../../common/projects/movie-review-state.ts'
import { providerFromVoiceId } from '../../../../common/speech/voice-provider.ts'
import { getReviewChannelName, loadReviewRenderStyle, reviewRenderParams } from './render-style.ts'
import type { ReviewSnapshot } from './review-reopening.ts'
import { reviewRemakeMode, reviewStyle, reviewTtsSpeed, reviewVoiceId } from './review-settings.ts'

/** What the service process makes a movie review from. */
export interface ReviewProduceRequest {
  /** The film; empty where the open project names it. */
  readonly sourcePath: string
  readonly openToken?: string
  readonly profile: LongformProfile
  readonly ttsSpeed: number
  readonly ttsProvider: string
  readonly style?: JsonRecord
  readonly referenceUrl: string
  readonly reviewStyle: string
  readonly remakeMode: RemakeMode
}

/** A new episode, with the settings as they are now. */
export function newReviewRequest(sourcePath: string, referenceUrl: string): ReviewProduceRequest {
  const voiceId = reviewVoiceId.get()
  return {
    sourcePath,
    profile: { ...defaultLongformProfile, channelName: getReviewChannelName(), voiceId },
    ttsSpeed: reviewTtsSpeed,
    ttsProvider: providerFromVoiceId(voiceId),
    style: reviewRenderParams(loadReviewRenderStyle()),
    referenceUrl,
    reviewStyle: reviewStyle.get(),
    remakeMode: reviewRemakeMode.get(),
  }
}

/** Orders a finished episode once more, with the settings of back then. */
export function reviewProduceRequest(snap: ReviewSnapshot, openToken: string): ReviewProduceRequest {
  const { referenceUrl, reviewStyle, remakeMode, style, voiceId, channelName } = snap
  return {
    sourcePath: '',
    openToken,
    profile: { ...defaultLongformProfile, channelName, voiceId },
    ttsSpeed: snap.ttsSpeed ?? reviewTtsSpeed,
    ttsProvider: providerFromVoiceId(voiceId),
    ...(style && { style }),
    referenceUrl,
    reviewStyle,
    remakeMode,
  }
}

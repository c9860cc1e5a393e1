import { Generation } from '../../../common/races.ts'
import type { SpeechPreview } from '../../../common/speech/narration.ts'
import { createStore } from '../../../common/store.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { voiceKey } from '../catalogue/voice-key.ts'
import type { VoiceRow } from '../catalogue/voice-rows.ts'
import { speechFailureSentence } from '../speech-refusal.ts'

export interface PreviewActivity {
  /** The voice's key, or the name of another sound. */
  readonly key: string
  readonly phase: 'generating' | 'playing'
  /** The part that was played, 0 to 1. */
  readonly progress: number
}

export type PreviewedVoice = Pick<VoiceRow, 'provider' | 'id' | 'requiresKey' | 'providerLabel' | 'cost'>

type PreviewBridge = Pick<Desktop, 'getTtsApiKey' | 'ttsPreview'>

const voicePreviewSentence = '며칠 뒤 시험 결과가 우편으로 도착하는데, 봉투를 여는 손이 떨리고 있었다'

/** Samples as playable addresses, for the life of the window: each is paid for only once. */
const previewAudioCache = new Map<string, Promise<string>>()

/** Says one sentence with a voice, so that the user knows what they choose. Each screen has a player of its own. */
export class VoicePlayer {
  readonly activity = createStore<PreviewActivity | null>(null)
  readonly error = createStore<string | null>(null)
  readonly #bridge: PreviewBridge
  readonly #runs = new Generation()
  #audio: HTMLAudioElement | null = null

  constructor(bridge: PreviewBridge) {
    this.#bridge = bridge
  }

  /** The same voice once more stops it. */
  play(voice: PreviewedVoice, speed: number): Promise<void> {
    return this.playSound(voiceKey(voice.provider, voice.id), () => sampleOf(this.#bridge, voice, speed))
  }

  /** Plays what is made for the purpose: a playable address, under a name of the caller's choice. */
  async playSound(key: string, make: () => Promise<string>): Promise<void> {
    const isPlaying = this.activity.get()?.key === key
    this.stop()
    if (isPlaying) return
    this.error.reset()
    this.activity.set({ key, phase: 'generating', progress: 0 })
    const run = this.#runs.current
    try {
      const address = await make()
      if (!this.#runs.isStale(run)) this.#sound(key, address)
    } catch (failure) {
      if (this.#runs.isStale(run)) return
      this.stop()
      this.error.set(speechFailureSentence(failure) || '음성 생성 실패')
    }
  }

  stop(): void {
    this.#runs.begin()
    this.#audio?.pause()
    this.#audio = null
    this.activity.set(null)
  }

  #sound(key: string, address: string): void {
    const run = this.#runs.current
    const audio = new Audio(address)
    const end = (problem: string | null = null) => {
      if (this.#runs.isStale(run)) return
      this.stop()
      this.error.set(problem)
    }
    this.#audio = audio
    this.activity.set({ key, phase: 'playing', progress: 0 })
    audio.addEventListener('timeupdate', () => {
      if (this.#runs.isStale(run) || !(audio.duration > 0)) return
      this.activity.set({ key, phase: 'playing', progress: audio.currentTime / audio.duration })
    })
    audio.addEventListener('ended', () => end())
    audio.addEventListener('error', () => end('음성 재생 실패'))
    audio.play().catch(() => end('음성 재생을 시작하지 못했어요.'))
  }
}

function sampleOf(bridge: PreviewBridge, voice: PreviewedVoice, speed: number): Promise<string> {
  const billing = voice.cost === 'company' ? 'company' : 'byok'
  const name = [billing, voice.provider, voice.id, speed].join('|')
  const known = previewAudioCache.get(name)
  if (known) return known
  const sample = makeSample(bridge, voice, speed, billing)
  previewAudioCache.set(name, sample)
  sample.catch(() => previewAudioCache.delete(name))
  return sample
}

async function makeSample(
  bridge: PreviewBridge,
  { provider, id, requiresKey, providerLabel }: PreviewedVoice,
  speed: number,
  billing: 'company' | 'byok',
): Promise<string> {
  const apiKey = (requiresKey && (await bridge.getTtsApiKey(provider))) || ''
  if (requiresKey && !apiKey) {
    const service = provider === 'fishaudio' ? 'Fish Audio' : providerLabel || provider
    throw new Error(`${service} API 키가 없어요 — 설정에서 등록해주세요.`)
  }
  return playableAddress(
    await bridge.ttsPreview({
      text: voicePreviewSentence,
      provider,
      voice: id,
      api_key: apiKey,
      speed,
      billing,
      agent_id: 'preview',
    }),
  )
}

/** An answer without a sound is a failure: it must not be kept as the sample. */
export function playableAddress({ mime_type, audio_b64 }: SpeechPreview): string {
  if (audio_b64 === '') throw new Error('소리가 오지 않았어요 — 다시 눌러 주세요.')
  return `data:${mime_type};base64,${audio_b64}`
}

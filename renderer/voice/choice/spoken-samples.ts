import { keepNewest } from '../../../common/keep-newest.ts'
import type { SpeechPreviewRequest } from '../../../common/speech/narration.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { playableAddress } from '../preview/voice-player.ts'

const most = 60

/** Texts that a service has spoken, as playable addresses. Each costs money, so none is ordered twice. */
export class SpokenSamples {
  readonly #bridge: Pick<Desktop, 'ttsPreview'>
  readonly #samples = new Map<string, Promise<string>>()

  constructor(bridge: Pick<Desktop, 'ttsPreview'>) {
    this.#bridge = bridge
  }

  address(spoken: SpeechPreviewRequest): Promise<string> {
    const name = JSON.stringify(spoken)
    const known = this.#samples.get(name)
    if (known) return known
    const sample = this.#bridge.ttsPreview(spoken).then(playableAddress)
    this.#samples.set(name, sample)
    // What failed may be tried again.
    sample.catch(() => this.#samples.delete(name))
    keepNewest(this.#samples, most)
    return sample
  }
}

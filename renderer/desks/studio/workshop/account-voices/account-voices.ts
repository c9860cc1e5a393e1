import { useEffect, useState } from 'react'
import { Generation } from '../../../../../common/races.ts'
import type { TtsStudioError } from '../../../../../common/speech/narration.ts'
import type { TtsProvider, TtsProviderEntry, Voice } from '../../../../../common/speech/voice-catalogue.ts'
import { createStore, patchStore } from '../../../../../common/store.ts'
import { type TextPlace, textTaken, unfinishedText } from '../../../../kit/saving/unfinished-texts.ts'
import { type Desktop, useDesktop } from '../../../../kit/service/desktop-context.ts'
import { voiceKey } from '../../../../voice/catalogue/voice-key.ts'
import type { VoiceFocus } from '../../../../voice/list/voice-focus.ts'
import { refusalText, unknownTtsError } from '../../../../voice/speech-refusal.ts'
import { pickedVoiceTexts } from './picked-voice-texts.ts'
import {
  addPickedVoice,
  maxPickedVoices,
  type PickedVoiceProvider,
  pickedVoices,
  removePickedVoices,
  supportsPickedVoices,
} from './picked-voices.ts'

export interface AccountVoicesState {
  /** The voices of the user's account and those they picked; null until they have come. */
  readonly remote: readonly Voice[] | null
  readonly picked: readonly string[]
  /** Picked voices that the service could not load. */
  readonly missing: readonly string[]
  readonly error: TtsStudioError | null
  /** What became of the last voice that was added. */
  readonly message: { readonly ok: boolean; readonly text: string } | null
  /** The voice that the list should show. */
  readonly focus: VoiceFocus | undefined
}

const notLoadedYet: AccountVoicesState = {
  remote: null,
  picked: [],
  missing: [],
  error: null,
  message: null,
  focus: undefined,
}

/** Where the user types or pastes a voice; it stays there until the voice is in the list. */
export const pastedVoice = (provider: TtsProvider): TextPlace => ({ desk: 'studio', field: `voice of ${provider}` })

type VoicesBridge = Pick<Desktop, 'ttsRemoteVoices'>

/** The voices that a service keeps for the user, and those that the user picked on its web site. */
export class AccountVoices {
  readonly state = createStore(notLoadedYet)
  readonly provider: TtsProvider
  /** Null where the service has no voices to pick. */
  readonly picks: PickedVoiceProvider | null
  readonly #bridge: VoicesBridge
  readonly #lookUps = new Generation()
  /** Added a moment ago; the next answer tells whether the service has it. */
  #unverified: string | null = null
  #region: string | null = null

  constructor(bridge: VoicesBridge, provider: TtsProvider) {
    this.#bridge = bridge
    this.provider = provider
    this.picks = supportsPickedVoices(provider) ? provider : null
    this.#readPicked()
  }

  /** Returns the function that ends it. */
  follow(region: string | null): () => void {
    if (region !== this.#region) patchStore(this.state, { remote: null })
    this.#region = region
    void this.#lookUp()
    const unsubscribe =
      this.picks &&
      pickedVoices[this.picks].subscribe(() => {
        this.#readPicked()
        void this.#lookUp()
      })
    return () => {
      unsubscribe?.()
      this.#lookUps.begin()
    }
  }

  add(pasted: string): void {
    if (!this.picks) return
    const texts = pickedVoiceTexts[this.picks]
    const { result, id } = addPickedVoice(this.picks, pasted)
    if (result === 'invalid') this.#say(false, texts.invalid)
    if (result === 'full') {
      this.#say(false, `최대 ${maxPickedVoices}개까지 담을 수 있어요 — 안 쓰는 목소리를 먼저 빼 주세요.`)
    }
    if (result === 'exists' && id) {
      if (this.state.get().missing.includes(id)) {
        this.#say(false, '이미 담겨 있지만 지금 불러오지 못하는 목소리예요.')
      } else {
        this.#say(true, '이미 담겨 있어요.')
        this.#taken(id)
        this.#show(id)
      }
    }
    if (result === 'added') {
      // Its look-up is under way already, but has not been answered.
      this.#unverified = id
      this.#say(true, texts.checking)
    }
  }

  remove(ids: readonly string[]): void {
    patchStore(this.state, { message: null })
    if (this.picks) removePickedVoices(this.picks, ids)
  }

  removeMissing(): void {
    const { missing } = this.state.get()
    patchStore(this.state, { missing: [] })
    this.remove(missing)
  }

  async #lookUp(): Promise<void> {
    const run = this.#lookUps.begin()
    const { provider } = this
    const { picked } = this.state.get()
    patchStore(this.state, { error: null })
    const answer = await this.#bridge
      .ttsRemoteVoices({
        provider,
        ...(this.#region && { options: { region: this.#region } }),
        ...(picked.length > 0 && { voice_ids: picked }),
      })
      .catch((failure: unknown) => ({ ok: false, error: unknownTtsError(failure, provider) }) as const)
    if (this.#lookUps.isStale(run)) return
    const added = picked.find((id) => id === this.#unverified)
    if (added) this.#unverified = null
    if (answer.ok) {
      patchStore(this.state, { remote: answer.voices, missing: answer.missing })
      // Also for whoever left while theirs was looked up.
      for (const { id } of answer.voices) if (picked.includes(id)) this.#taken(id)
      if (added) this.#verify(added, answer.missing.includes(added) ? undefined : answer.voices)
    } else {
      // What was read before is still there; only the latest isn't known.
      const { remote } = this.state.get()
      patchStore(this.state, { remote: remote ?? [], missing: [], error: answer.error })
      if (added) this.#refuse(added, `확인하지 못해 담지 않았어요 — ${refusalText(answer.error)}`)
    }
  }

  #verify(id: string, voices: readonly Voice[] | undefined): void {
    const voice = voices?.find((known) => known.id === id)
    if (!voice) {
      if (this.picks) this.#refuse(id, pickedVoiceTexts[this.picks].notFound)
      return
    }
    if (voice.meta?.category === 'picked') {
      const rate = voice.meta.rate ?? 1
      const price = rate > 1 ? ` 이 목소리는 글자당 크레딧이 ${rate}배 들어요.` : ''
      this.#say(true, `추가했어요 — 「📌 내가 고른 목소리」 구역에 있어요.${price}`)
    } else {
      this.remove([id])
      this.#say(true, '이미 내 계정 목록에 있는 목소리예요 — 목록에서 바로 고르세요.')
    }
    this.#show(id)
  }

  #refuse(id: string, text: string): void {
    this.remove([id])
    this.#say(false, text)
  }

  #say(ok: boolean, text: string): void {
    patchStore(this.state, { message: { ok, text } })
  }

  /** What was typed since is for the next one. */
  #taken(id: string): void {
    const place = pastedVoice(this.provider)
    const pasted = unfinishedText(place)
    if (pasted.toLowerCase().includes(id.toLowerCase())) textTaken(place, pasted)
  }

  #show(id: string): void {
    patchStore(this.state, { focus: { key: voiceKey(this.provider, id) } })
  }

  #readPicked(): void {
    if (this.picks) patchStore(this.state, { picked: pickedVoices[this.picks].get() })
  }
}

/** Asks the service while the workshop is open; never for those that keep no voices. */
export function useAccountVoices(provider: TtsProvider, isOn: boolean, region: string | null): AccountVoices {
  const bridge = useDesktop()
  const [voices] = useState(() => new AccountVoices(bridge, provider))
  useEffect(() => (isOn ? voices.follow(region) : undefined), [voices, isOn, region])
  return voices
}

/** The service's own entry, with the user's voices before those of the catalogue. */
export function mergeRemoteVoices(
  entries: readonly TtsProviderEntry[],
  { provider, picks }: Pick<AccountVoices, 'provider' | 'picks'>,
  { remote, picked }: Pick<AccountVoicesState, 'remote' | 'picked'>,
): readonly TtsProviderEntry[] {
  if (!remote) return entries
  // What was taken out of the list goes at once, and not when the service has answered again.
  const isShown = ({ id, meta }: Voice) => !picks || meta?.category !== 'picked' || picked.includes(id)
  const own = remote.filter(isShown)
  const ids = new Set(own.map(({ id }) => id))
  return entries.map((entry) =>
    entry.name === provider ? { ...entry, voices: [...own, ...entry.voices.filter(({ id }) => !ids.has(id))] } : entry,
  )
}

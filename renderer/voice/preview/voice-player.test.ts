import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { flattenVoiceCatalog } from '../catalogue/voice-rows.ts'
import { service, voice } from '../voices-for-tests.ts'
import { VoicePlayer } from './voice-player.ts'

class SoundDouble extends EventTarget {
  /**
   * Shared by all tests, hence emptied before each one.
   */
  static readonly made: SoundDouble[] = []
  readonly address: string
  playing = false
  constructor(address: string) {
    super()
    this.address = address
    SoundDouble.made.push(this)
  }
  /**
   * Resolves at once, as the player takes a rejection for a failure to start.
   */
  async play() {
    this.playing = true
  }
  pause() {
    this.playing = false
  }
}

beforeEach(() => {
  SoundDouble.made.length = 0
  vi.stubGlobal('Audio', SoundDouble)
})
afterEach(() => vi.unstubAllGlobals())

let names = 0
/** Samples are kept for the life of the window, so each test has voices of its own. */
function start(cost = 'free') {
  // Resolvers of the open requests, oldest first.
  const answers: ((text: string) => void)[] = []
  const { desktop, calls } = createDesktopDouble({
    getTtsApiKey: () => null,
    ttsPreview: () =>
      new Promise((resolve) => {
        answers.push((audio_b64) => resolve({ mime_type: 'audio/wav', audio_b64 }))
      }),
  })
  names += 1
  const [first, second] = flattenVoiceCatalog([service('fishaudio', cost, [voice(`a${names}`), voice(`b${names}`)])])
  if (!first || !second) throw new Error('no voices')
  const answer = async (text: string) => {
    // The request may come some time after play was called, so this waits for it before taking a
    // resolver.
    await vi.waitFor(() => expect(answers.length).toBeGreaterThan(0))
    answers.shift()?.(text)
  }
  const player = new VoicePlayer(desktop)
  return { player, calls, answer, first, second }
}

const phase = (player: VoicePlayer) => player.activity.get()?.phase ?? null

it('pays for a sample once, and plays it again from memory', async () => {
  const { player, calls, answer, first } = start()
  const played = player.play(first, 1.1)
  expect(phase(player)).toBe('generating')
  await answer('QQ==')
  await played
  expect([phase(player), SoundDouble.made[0]?.address]).toEqual(['playing', 'data:audio/wav;base64,QQ=='])
  SoundDouble.made[0]?.dispatchEvent(new Event('ended'))
  expect(phase(player)).toBeNull()
  // Nobody answers here: a second request would leave this await hanging.
  await player.play(first, 1.1)
  expect(phase(player)).toBe('playing')
  expect(calls).toHaveLength(1)
  // The speed isn't part of the playing key, so the same voice at another speed stops the sound
  // too.
  void player.play(first, 1.15)
  expect(phase(player)).toBeNull()
})

it('does not play what was given up, but keeps it', async () => {
  const { player, calls, answer, first, second } = start()
  const givenUp = player.play(first, 1)
  // The second press only stops the run and returns; the request itself goes on.
  await player.play(first, 1)
  expect(phase(player)).toBeNull()
  await answer('QQ==')
  await givenUp
  // The answer came for a stale run, so no sound was made, yet the sample went into the cache, as
  // the next play shows.
  expect(SoundDouble.made).toHaveLength(0)
  await player.play(first, 1)
  expect(calls).toHaveLength(1)
  void player.play(second, 1)
  // Another voice silences the first at once, before its own sample is there.
  expect([SoundDouble.made[0]?.playing, phase(player)]).toEqual([false, 'generating'])
})

it('falls silent for good when its screen goes, also while a sample is made', async () => {
  const { player, answer, first } = start()
  const played = player.play(first, 1)
  player.stop()
  await answer('QQ==')
  await played
  expect(SoundDouble.made).toHaveLength(0)
})

it('asks for a missing key instead of the service', async () => {
  const { player, calls, first } = start('byok')
  await player.play(first, 1)
  expect(player.error.get()).toBe('Fish Audio API 키가 없어요 — 설정에서 등록해주세요.')
  // The key lookup is the only call, so no sample was requested.
  expect([phase(player), calls]).toEqual([null, [['getTtsApiKey', 'fishaudio']]])
})

// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { service, voice } from '../voices-for-tests.ts'
import { SpokenSamples } from './spoken-samples.ts'
import { type ChosenVoice, type TtsChoice, useTtsChoice } from './use-tts-choice.ts'

const shown: { now: TtsChoice | null } = { now: null }

function Probe({ chosen }: { readonly chosen: ChosenVoice | null }) {
  shown.now = useTtsChoice({ chosen, geminiKey: '', settingsOpen: false })
  return null
}

test('begins with the usual voice, keeps a stored one, and looks up the key of every service that needs one', async () => {
  const { desktop } = createDesktopDouble({
    ttsVoices: () => ({
      providers: [
        service('local', 'free', [voice('calm')]),
        service('elevenlabs', 'byok', [voice('anna'), voice('bo')]),
      ],
      default_provider: 'local',
    }),
    getTtsApiKey: (provider) => (provider === 'elevenlabs' ? 'handle' : null),
  })
  const page = await mountForTest(<Probe chosen={null} />, desktop)
  await vi.waitFor(() => expect(shown.now).toMatchObject({ provider: 'local', voice: 'calm', apiKey: '', ready: true }))
  await page.render(<Probe chosen={{ provider: 'elevenlabs', voice: 'bo' }} />)
  await vi.waitFor(() => expect(shown.now).toMatchObject({ voice: 'bo', apiKey: 'handle', ready: true }))
  await page.render(<Probe chosen={{ provider: 'elevenlabs', voice: 'calm' }} />)
  expect(shown.now?.voice).toBe('anna')
  await page.render(<Probe chosen={{ provider: 'google', voice: 'Kore' }} />)
  expect(shown.now).toMatchObject({ voice: 'Kore', ready: false })
  await page.unmount()
})

test('a text is paid for once, unless it failed or sounds different', async () => {
  const ttsPreview = vi.fn(async () => ({ mime_type: 'audio/wav', audio_b64: 'QQ==' }))
  ttsPreview.mockRejectedValueOnce(new Error('busy'))
  const samples = new SpokenSamples(createDesktopDouble({ ttsPreview }).desktop)
  const spoken = { text: '안녕', provider: 'google', voice: 'Kore', api_key: 'k', speed: 1 }
  await expect(samples.address(spoken)).rejects.toThrow('busy')
  expect(await samples.address(spoken)).toBe('data:audio/wav;base64,QQ==')
  await samples.address(spoken)
  expect(ttsPreview).toHaveBeenCalledTimes(2)
  await samples.address({ ...spoken, speed: 1.3 })
  expect(ttsPreview).toHaveBeenCalledTimes(3)
  for (let index = 0; index < 60; index += 1) await samples.address({ ...spoken, text: String(index) })
  await samples.address({ ...spoken, text: '59' })
  expect(ttsPreview).toHaveBeenCalledTimes(63)
  await samples.address(spoken)
  expect(ttsPreview).toHaveBeenCalledTimes(64)
})

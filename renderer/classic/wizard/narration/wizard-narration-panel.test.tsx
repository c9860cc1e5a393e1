// @vitest-environment happy-dom
import { type ComponentProps, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { findByText, mountForTest, press } from '../../../kit/mount-for-test.tsx'
import { SpokenSamples } from '../../../voice/choice/spoken-samples.ts'
import { service, voice } from '../../../voice/voices-for-tests.ts'
import { openWizardForTests } from '../engine/wizard-for-tests.ts'
import { WizardRoomContext } from '../wizard-room.ts'
import type { NarrationSettings } from './narration-settings.ts'
import { WizardNarrationPanel } from './wizard-narration-panel.tsx'

/**
 * An EventTarget, so that listeners can be added as on a real Audio. It fires no event of its own,
 * not even the one for the end of a sound, so a line that was started isn't ended by it.
 */
class SoundDouble extends EventTarget {
  async play() {
    // Heard until somebody stops it.
  }
  pause() {
    // Nothing sounds here.
  }
}

beforeEach(() => vi.stubGlobal('Audio', SoundDouble))
afterEach(() => vi.unstubAllGlobals())

type PanelProps = Pick<ComponentProps<typeof WizardNarrationPanel>, 'samples' | 'onVoice'>

/**
 * Keeps the settings as the panel's owner would, so that changes come back as props. Each mount
 * starts with narration off, which is why listen has to switch it on again.
 */
function Panel({ chosen, ...rest }: PanelProps & Pick<NarrationSettings, 'chosen'>) {
  const [settings, setSettings] = useState<NarrationSettings>({ include: false, chosen, speed: 1 })
  return (
    <WizardNarrationPanel
      {...rest}
      settings={settings}
      naLines={[{ id: 3, text: '그날이었다' }]}
      onChange={(changes) => setSettings((current) => ({ ...current, ...changes }))}
    />
  )
}

// Mounts the panel three times over the same samples. The first two use the same voice and may
// cost one request between them; the third has another voice and needs its own.
test('a line is heard in the chosen voice and paid for once, also after the panel was away', async () => {
  const ttsPreview = vi.fn(async (_spoken: unknown) => ({ mime_type: 'audio/wav', audio_b64: 'QQ==' }))
  const { context, leave } = openWizardForTests({
    ttsPreview,
    // One service that needs no key and is the default, and one for which a key handle is saved.
    ttsVoices: () => ({
      providers: [service('local', 'free', [voice('calm')]), service('minimax', 'byok', [voice('anna')])],
      default_provider: 'local',
    }),
    getTtsApiKey: (provider) => (provider === 'minimax' ? 'handle' : null),
  })
  const samples = new SpokenSamples(context.bridge)
  const onVoice = vi.fn()
  const room = { wizard: context, openSettings: vi.fn(), settingsOpen: false, openSearch: vi.fn() }
  const panel = (chosen: NarrationSettings['chosen']) => (
    <WizardRoomContext value={room}>
      <Panel chosen={chosen} samples={samples} onVoice={onVoice} />
    </WizardRoomContext>
  )
  // The label with the word for stop appears as soon as the line is active, which includes the
  // time when its sound is still being made.
  const listen = async () => {
    await press(findByText('button', '나레이션 TTS 사용하기'))
    await press(findByText('button', '미리듣기: 그날이었다'))
    await vi.waitFor(() => findByText('button', '정지: 그날이었다'))
  }

  const first = await mountForTest(panel(null), context.bridge)
  // Nothing was chosen, so the default service and its one voice are expected, with an empty key.
  await vi.waitFor(() => expect(onVoice).toHaveBeenLastCalledWith({ provider: 'local', voice: 'calm', apiKey: '' }))
  await listen()
  await first.unmount()
  const second = await mountForTest(panel(null), context.bridge)
  await listen()
  expect(ttsPreview).toHaveBeenCalledTimes(1)
  await second.unmount()

  // The stored voice isn't in the service's list: the service is to be kept and the voice replaced
  // by one that it has.
  const stored = await mountForTest(panel({ provider: 'minimax', voice: 'gone' }), context.bridge)
  await vi.waitFor(() =>
    expect(onVoice).toHaveBeenLastCalledWith({ provider: 'minimax', voice: 'anna', apiKey: 'handle' }),
  )
  await listen()
  // Index 1 is the second request of the whole test, the first having been for the voice 'calm'.
  expect(ttsPreview.mock.calls[1]).toMatchObject([{ provider: 'minimax', voice: 'anna', api_key: 'handle', speed: 1 }])
  await stored.unmount()
  leave()
})

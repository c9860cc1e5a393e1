import { type Desktop, useDesktop } from '../../../../kit/service/desktop-context.ts'
import { useStore } from '../../../../kit/use-store.ts'
import { parseVoiceKey, voiceKey } from '../../../../voice/catalogue/voice-key.ts'
import { SpokenSamples } from '../../../../voice/choice/spoken-samples.ts'
import { useVoicePreview } from '../../../../voice/preview/use-voice-preview.ts'
import { unknownTtsError } from '../../../../voice/speech-refusal.ts'
import { noteSpending, tellFailure } from '../recording/recordings.ts'
import type { Workshop } from '../use-workshop.ts'
import type { StudioParagraph } from './script.ts'

const maxHeard = 200

/** What is heard of a paragraph before it is recorded: its first line. */
export const firstLine = (text: string) => (text.trim().split('\n')[0] ?? '').trim().slice(0, maxHeard)

/** Whoever leaves while a paragraph is being spoken finds it on coming back, and pays for none twice. */
const samplesOfPages = new WeakMap<object, SpokenSamples>()

function samplesOf(desktop: Desktop): SpokenSamples {
  const samples = samplesOfPages.get(desktop) ?? new SpokenSamples(desktop)
  samplesOfPages.set(desktop, samples)
  return samples
}

const soundOf = ({ id }: StudioParagraph) => `paragraph ${id}`

/** Lets the user hear a paragraph, or its voice while there is nothing to read. One sound at a time. */
export function useParagraphSound(workshop: Workshop) {
  const desktop = useDesktop()
  const player = useVoicePreview()
  const activity = useStore(player.activity)
  const { tab, service, usualVoice, speed, sentOptions: options, entry } = workshop

  const makeSound = async ({ voice, text }: StudioParagraph): Promise<string> => {
    const chosen = parseVoiceKey(voice || usualVoice)
    const { keyProvider } = tab
    const apiKey = keyProvider && (await desktop.getTtsApiKey(keyProvider).catch(() => null))
    const sound = await samplesOf(desktop).address({
      agent_id: 'studio',
      text: firstLine(text),
      provider: chosen?.provider ?? tab.providers[0] ?? 'local',
      ...(chosen && { voice: chosen.voice }),
      api_key: apiKey ?? '',
      speed,
      billing: tab.billing,
      options,
    })
    if (keyProvider && entry?.account_check) noteSpending()
    return sound
  }
  return {
    /** Something is being made that may cost money; another press must not make it again. */
    isMaking: activity?.phase === 'generating' && activity.key.startsWith('paragraph '),
    phaseOf: (paragraph: StudioParagraph) => {
      const voice = parseVoiceKey(paragraph.voice || usualVoice)
      const key = paragraph.text.trim() || !voice ? soundOf(paragraph) : voiceKey(voice.provider, voice.voice)
      return activity?.key === key ? activity.phase : null
    },
    toggle: async (paragraph: StudioParagraph) => {
      const row = workshop.rowOf(paragraph.voice)
      const hasText = paragraph.text.trim() !== ''
      if (!hasText && !row) return
      tellFailure(tab.id, null)
      if (hasText) await player.playSound(soundOf(paragraph), () => makeSound(paragraph))
      else if (row) await player.play(row, speed)
      const failure = player.error.get()
      if (failure !== null) tellFailure(tab.id, { error: unknownTtsError(failure, service), paragraph: paragraph.id })
    },
    stop: () => player.stop(),
  }
}

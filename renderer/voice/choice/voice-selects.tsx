import type { ReactNode } from 'react'
import type { ChosenVoice, TtsChoice } from './use-tts-choice.ts'

interface VoiceSelectsProps {
  readonly choice: TtsChoice
  readonly onChoose: (chosen: ChosenVoice) => void
  readonly disabled?: boolean
  /** What stands in the list for a service, if not its own name. */
  readonly nameOf?: (service: { readonly name: string; readonly label: string }) => string
  /** What there is to say of the chosen service. */
  readonly remark?: ReactNode
}

/** The speech service and its voice. Another service begins with its usual voice. */
export function VoiceSelects({ choice, onChoose, disabled = false, nameOf, remark }: VoiceSelectsProps) {
  const { providers, entry, provider, voice } = choice
  const services = providers.length > 0 ? providers : [{ name: provider, label: provider }]
  const voices = entry?.voices ?? [{ id: voice, label: voice || '로딩 중…' }]
  return (
    <>
      <label>
        <span>제공자{remark}</span>
        <select
          value={provider}
          disabled={disabled}
          onChange={(event) => onChoose({ provider: event.target.value, voice: '' })}
        >
          {services.map((service) => (
            <option key={service.name} value={service.name}>
              {nameOf?.(service) ?? service.label}
            </option>
          ))}
        </select>
      </label>
      <label>
        <span>음성</span>
        <select
          value={voice}
          disabled={disabled || !entry}
          onChange={(event) => onChoose({ provider, voice: event.target.value })}
        >
          {voices.map(({ id, label }) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </select>
      </label>
    </>
  )
}

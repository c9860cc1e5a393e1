import { useMemo } from 'react'
import type { TtsProviderEntry } from '../../common/speech/voice-catalogue.ts'
import { Button } from '../kit/button.tsx'
import { useStore } from '../kit/use-store.ts'
import { defaultVoiceRow, findVoiceRow } from './catalogue/find-voice.ts'
import { parseVoiceKey } from './catalogue/voice-key.ts'
import { flattenVoiceCatalog, voiceProviderLabels } from './catalogue/voice-rows.ts'
import { voiceFavorites } from './favorites/voice-favorites.ts'
import { defaultVoiceSpeed } from './list/voice-list.tsx'
import { useVoicePreview } from './preview/use-voice-preview.ts'
import { VoicePreviewButton } from './preview/voice-preview-button.tsx'
import styles from './voice-chip.module.css'

interface VoiceChipProps {
  readonly providers: readonly TtsProviderEntry[]
  /** The chosen voice's key. */
  readonly value: string
  readonly defaultProvider: string | null
  /** Nothing speaks before the user has chosen a voice. */
  readonly isUnset?: boolean
  /** The user wants another voice. */
  readonly onOpen: () => void
  readonly speed?: number
}

/** The voice that a screen speaks with, to hear and to change. */
export function VoiceChip(props: VoiceChipProps) {
  const { providers, value, defaultProvider, isUnset = false, onOpen, speed = defaultVoiceSpeed } = props
  const preview = useVoicePreview()
  const error = useStore(preview.error)
  const favorites = useStore(voiceFavorites)
  const rows = useMemo(() => flattenVoiceCatalog(providers), [providers])
  const voice = parseVoiceKey(value)
  const chosen = voice && findVoiceRow(rows, voice.provider, voice.voice)
  // It speaks all the same, so no other one may stand in its place.
  const isUnlisted = voice !== null && !chosen && rows.length > 0
  const row = isUnlisted || isUnset ? null : (chosen ?? defaultVoiceRow(rows, providers, defaultProvider))
  const nick = voice && favorites.find(({ key }) => key === value)?.nick
  const [title, ...facts] = isUnset
    ? ['목소리 미설정', '「바꾸기」에서 골라 주세요']
    : isUnlisted
      ? ['직접 고른 목소리', voiceProviderLabels[voice.provider], '지금 목록에 없는 목소리예요']
      : row
        ? [
            row.parsed.title,
            !chosen && '기본',
            nick && nick !== row.parsed.title && row.parsed.title,
            row.providerChip,
            row.parsed.code,
          ]
        : ['기본 목소리', '목록을 불러오는 중이에요']
  return (
    <div className={styles.frame}>
      <div className={styles.chip}>
        {row ? (
          <VoicePreviewButton preview={preview} row={row} speed={speed} />
        ) : (
          <span className={styles.noPreview} aria-hidden="true">
            ▶
          </span>
        )}
        <div className={styles.words}>
          <p className={styles.name}>
            {nick && <span className={styles.star}>★ </span>}
            {nick || title || '기본 목소리'}
          </p>
          <p className={styles.facts}>{facts.filter(Boolean).join(' · ')}</p>
        </div>
        <Button
          look="tiny"
          onClick={() => {
            preview.stop()
            onOpen()
          }}
        >
          바꾸기
        </Button>
      </div>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  )
}

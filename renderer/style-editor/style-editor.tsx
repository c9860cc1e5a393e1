import { memo, useMemo, useState } from 'react'
import { nameWithoutTitle } from '../../common/staff/staff-entry.ts'
import { staffById } from '../../common/staff/staff-roster.ts'
import { useSavedSpeechKeys } from '../api-keys/speech-keys.ts'
import { appEvents, fireAppEvent } from '../kit/app-events.ts'
import { Button } from '../kit/button.tsx'
import { type CompanyVoiceCatalog, styleVoiceRow, useCompanyVoiceCatalog } from '../voice/catalogue/company-voices.ts'
import { voiceProviderLabel } from '../voice/catalogue/voice-rows.ts'
import { styleLayers, styleSummary } from './layers.ts'
import { useStyleDesk } from './style-desk.ts'
import { StyleDialog } from './style-dialog.tsx'
import styles from './style-editor.module.css'
import type { StyleProfile } from './style-profile.ts'

interface StyleEditorProps {
  /** Whose videos are dressed. Another member needs an editor of its own: give it the member as its key. */
  readonly member?: string
  /** A video of the member is being made. Only opening is locked; what is open stays usable. */
  readonly locked: boolean
}

/**
 * How a member's videos look and sound, in one line, and the dialog in which that is changed. Stands on desks that are
 * drawn anew with every key and every step of an export, none of which is a matter of style.
 */
export const StyleEditor = memo(function StyleEditor({ member = 'zorrow', locked }: StyleEditorProps) {
  const desk = useStyleDesk(member)
  const voices = useCompanyVoiceCatalog()
  const [savedKeys, setSaved] = useSavedSpeechKeys()
  const [open, setOpen] = useState(false)
  const [layer, setLayer] = useState('voice')
  const { ttsProvider, ttsVoice } = desk.style
  // Looks through every voice, which no slider should wait for.
  const voice = useMemo(() => voiceText(voices, { ttsProvider, ttsVoice }), [voices, ttsProvider, ttsVoice])
  const facts = {
    ...desk,
    voice,
    keyCount: Object.values(savedKeys).filter(Boolean).length,
  }
  const staff = staffById(member)
  const close = () => setOpen(false)
  return (
    <div className={styles.bar}>
      <b className={styles.title}>🎨 API 등록 및 스타일</b>
      <span className={styles.summary}>{styleSummary(facts)}</span>
      <Button
        look="tiny"
        disabled={locked}
        {...(locked && { title: '제작 중엔 바꿀 수 없어요 — 이번 판은 지금 스타일로 만들어져요' })}
        onClick={() => setOpen(true)}
      >
        {locked ? '제작 중 🔒' : '바꾸기'}
      </Button>
      {open && (
        <StyleDialog
          title={staff ? nameWithoutTitle(staff) : '스타일'}
          layers={styleLayers(facts)}
          selected={layer}
          onSelect={setLayer}
          desk={desk}
          voices={voices}
          savedKeys={savedKeys}
          onSaved={setSaved}
          onOpenClass={() => {
            close()
            fireAppEvent(appEvents.openClass)
          }}
          onClose={close}
        />
      )}
    </div>
  )
})

function voiceText(voices: CompanyVoiceCatalog, style: Pick<StyleProfile, 'ttsProvider' | 'ttsVoice'>): string {
  const row = styleVoiceRow(voices, style)
  if (row) return `${row.parsed.title || row.providerLabel} · ${voiceProviderLabel(row)}`
  const provider = voices.allProviders.find(({ name }) => name === style.ttsProvider)
  return provider?.label ?? '기본 목소리'
}

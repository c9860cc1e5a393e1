/*
 * Shows the voices of the given providers in a modal and keeps the user's choice in local state
 * until it is confirmed. The rows flattened from the providers feed the list, the count and the
 * lookup behind the local engine notice. A choice travels as one string key, and the empty string
 * stands for the usual voice. The confirming button and a quick pick both go through the same
 * function, while cancelling calls onClose alone and leaves the parent's value as it was.
 */
import { type ReactNode, useId, useMemo, useState } from 'react'
import type { TtsProviderEntry } from '../../common/speech/voice-catalogue.ts'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { DialogHead } from '../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../kit/dialogs/modal-layer.tsx'
import { findVoiceRow } from './catalogue/find-voice.ts'
import { parseVoiceKey, voiceKey } from './catalogue/voice-key.ts'
import { flattenVoiceCatalog } from './catalogue/voice-rows.ts'
import { VoiceList, type VoiceListProps, voiceSearchMinRows } from './list/voice-list.tsx'
import { VoiceSearchBox } from './list/voice-search-box.tsx'
import { LocalEngineNotice } from './local-model/local-engine-notice.tsx'
import { useVoicePreview } from './preview/use-voice-preview.ts'
import { StudioStarHint } from './studio-star-hint.tsx'
import styles from './voice-picker-dialog.module.css'

type ListOptions = Pick<VoiceListProps, 'speed' | 'canRemove' | 'onRemove' | 'emptyHint' | 'focus'>

interface VoicePickerDialogProps extends ListOptions {
  readonly providers: readonly TtsProviderEntry[]
  /** The chosen voice's key; empty for the screen's usual voice. */
  readonly value: string
  readonly onPick: (key: string) => void
  readonly onClose: () => void
  readonly title?: string
  /** Offers the screen's usual voice under this name. */
  readonly defaultLabel?: string
  readonly studioHint?: boolean
  /** Stands under the list. */
  readonly extra?: ReactNode
}

/** Choosing a voice in peace: nothing changes before the user says so. */
export function VoicePickerDialog({
  providers,
  value,
  onPick,
  onClose,
  title = '목소리 고르기',
  defaultLabel,
  studioHint = true,
  extra,
  ...listOptions
}: VoicePickerDialogProps) {
  const id = useId()
  const preview = useVoicePreview()
  const [selected, setSelected] = useState(value)
  const [query, setQuery] = useState('')
  const { focus } = listOptions
  // Holds the props that the state was last matched to. The comparison runs during render, so
  // React renders again with the new state before anything reaches the screen, where an effect
  // would first show the old selection. Storing the new pair makes the condition false on the next
  // pass; without that the render would loop.
  const [seen, setSeen] = useState({ value, focus })
  if (seen.value !== value || seen.focus !== focus) {
    setSeen({ value, focus })
    // A voice that is to be shown has to be in the list.
    setQuery('')
    // A change of focus alone clears the search but keeps a selection that is not confirmed yet.
    if (seen.value !== value) setSelected(value)
  }
  // Typing in the search box renders the dialog again, so the rows are kept for as long as the
  // same providers array is passed in.
  const rows = useMemo(() => flattenVoiceCatalog(providers), [providers])
  const voice = parseVoiceKey(selected)
  // A local key counts only while its voice is among the rows, so the notice stays away for a
  // voice that has left the list.
  const isLocal = voice?.provider === 'local' && findVoiceRow(rows, voice.provider, voice.voice) !== null
  // The preview is stopped first, then the key is handed out and only then is the dialog closed,
  // so the parent has the choice when it is told to close. The key may be empty, which picks the
  // usual voice.
  const pick = (key: string) => {
    preview.stop()
    onPick(key)
    onClose()
  }
  return (
    <ModalLayer labelledBy={id} className={styles.dialog} onClose={onClose}>
      <DialogHead id={id} title={title} onClose={onClose}>
        {rows.length >= voiceSearchMinRows && (
          <VoiceSearchBox className={styles.search} value={query} onChange={setQuery} />
        )}
        <span className={styles.count}>{`${rows.length}개`}</span>
      </DialogHead>
      {defaultLabel && (
        <button
          type="button"
          className={classNames(styles.usual, !selected && styles.chosen)}
          aria-pressed={!selected}
          onClick={() => setSelected('')}
        >
          <span className={styles.check}>{!selected && '✓'}</span>
          {defaultLabel}
        </button>
      )}
      <VoiceList
        {...listOptions}
        rows={rows}
        selected={selected || null}
        onSelect={({ provider, id: voiceId }) => setSelected(voiceKey(provider, voiceId))}
        onQuickPick={({ provider, id: voiceId }) => pick(voiceKey(provider, voiceId))}
        preview={preview}
        query={query}
        fill
      />
      {extra}
      {studioHint && <StudioStarHint />}
      {isLocal && <LocalEngineNotice />}
      <footer className={styles.actions}>
        <Button look="bannerQuiet" onClick={onClose}>
          취소
        </Button>
        <Button look="banner" onClick={() => pick(selected)}>
          이 목소리로
        </Button>
      </footer>
    </ModalLayer>
  )
}

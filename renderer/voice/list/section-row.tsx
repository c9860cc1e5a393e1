import { memo } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { voiceDescriptor } from '../catalogue/voice-label.ts'
import { pickedVoiceSite, type VoiceRow, voiceCostTag } from '../catalogue/voice-rows.ts'
import { usePreviewPhase, VoicePreviewButton } from '../preview/voice-preview-button.tsx'
import { useServiceMark } from './service-mark.ts'
import { starredVoiceOf } from './voice-list-content.ts'
import type { VoiceRowProps } from './voice-row-props.ts'
import styles from './voice-rows.module.css'

interface SectionRowProps extends VoiceRowProps {
  readonly onStar: (row: VoiceRow) => void
  /** Present for a voice that the user may take out of the list. */
  readonly onRemove: ((row: VoiceRow) => void) | null
}

/** Drawn anew only when something of its own has changed, and not with every turn of the wheel. */
export const SectionRow = memo(function SectionRow(props: SectionRowProps) {
  const { row, selected, preview, speed, onSelect, onStar, onRemove } = props
  const playing = usePreviewPhase(preview, row) === 'playing'
  const chips = [useServiceMark(row.provider), row.cost !== 'free' && row.providerChip, voiceCostTag(row)]
  return (
    <li
      className={classNames(styles.row, styles.plain, selected && styles.chosen)}
      data-voice={starredVoiceOf(row).key}
    >
      <VoicePreviewButton preview={preview} row={row} speed={speed} />
      <button type="button" className={styles.pick} aria-pressed={selected} onClick={() => onSelect(row)}>
        {row.parsed.title}
      </button>
      {playing && (
        <span className={styles.playing} aria-hidden="true">
          <i />
          <i />
          <i />
        </span>
      )}
      <span className={styles.facts}>{voiceDescriptor(row.parsed)}</span>
      {chips.map(
        (chip) =>
          chip && (
            <span key={chip} className={styles.chip}>
              {chip}
            </span>
          ),
      )}
      <button
        type="button"
        className={styles.tool}
        title="즐겨찾기에 담기 — 모든 제작탭 맨 위에 떠요"
        onClick={() => onStar(row)}
      >
        ☆
      </button>
      {onRemove && (
        <button
          type="button"
          className={classNames(styles.tool, styles.remove)}
          title={`내가 고른 목소리에서 빼기 — ${pickedVoiceSite(row.provider) ?? '사이트'} 의 목소리는 그대로예요`}
          onClick={() => onRemove(row)}
        >
          빼기
        </button>
      )}
      {selected && <span className={styles.inUse}>쓰는 중</span>}
    </li>
  )
})

import { useRef, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { voiceCostTag } from '../catalogue/voice-rows.ts'
import { favoriteSpeedLabel } from '../favorites/favorite-speed.ts'
import { removeVoiceFavorite, renameVoiceFavorite } from '../favorites/voice-favorites.ts'
import { VoicePreviewButton } from '../preview/voice-preview-button.tsx'
import { NickField } from './nick-field.tsx'
import { useServiceMark } from './service-mark.ts'
import type { StarEntry } from './voice-list-content.ts'
import type { VoiceRowProps } from './voice-row-props.ts'
import styles from './voice-rows.module.css'

interface StarRowProps extends VoiceRowProps, StarEntry {}

/** A voice that the user starred: one press and it is chosen. */
export function StarRow({ star, row, selected, preview, speed, onSelect }: StarRowProps) {
  const [renaming, setRenaming] = useState(false)
  const renameButton = useRef<HTMLButtonElement>(null)
  const { title, code } = row.parsed
  const facts = [
    title !== star.nick && title,
    row.providerChip,
    voiceCostTag(row),
    code !== title && code,
    favoriteSpeedLabel(star),
    useServiceMark(row.provider),
  ]
  return (
    <li className={classNames(styles.row, styles.star, selected && styles.chosen)} data-voice={star.key}>
      <VoicePreviewButton preview={preview} row={row} speed={speed} />
      <div className={styles.words}>
        {renaming ? (
          <NickField
            nick={star.nick}
            onEnter={() => renameButton.current?.focus()}
            onLeave={(nick) => {
              setRenaming(false)
              renameVoiceFavorite(star.id, nick)
            }}
          />
        ) : (
          <button
            type="button"
            className={styles.pick}
            title={`${title} — 누르면 바로 이 목소리로`}
            onClick={() => onSelect(row)}
          >
            {star.nick}
          </button>
        )}
        <span className={styles.facts}>{facts.filter(Boolean).join(' · ')}</span>
      </div>
      <button
        ref={renameButton}
        type="button"
        className={styles.tool}
        title="별명 바꾸기 — 모든 화면에 같이 적용돼요"
        onClick={() => setRenaming(true)}
      >
        ✎
      </button>
      <span className={styles.quick}>바로쓰기</span>
      <button
        type="button"
        className={classNames(styles.tool, styles.gold)}
        title="이 별 빼기 — 같은 목소리의 다른 별은 그대로 남아요"
        onClick={() => removeVoiceFavorite(star.id)}
      >
        ★
      </button>
    </li>
  )
}

import { classNames } from '../../../../kit/class-names.ts'
import { voiceDescriptor } from '../../../../voice/catalogue/voice-label.ts'
import {
  isPickedVoice,
  type VoiceRow,
  voiceOrigin,
  voiceProviderLabel,
} from '../../../../voice/catalogue/voice-rows.ts'
import type { Workshop } from '../use-workshop.ts'
import type { ParagraphCardProps } from './paragraph-card.tsx'
import styles from './voice-slot.module.css'

type VoiceSlotProps = Omit<ParagraphCardProps, 'onManageKey'>

/** Who speaks a paragraph. A press anywhere changes that; the keys at its end have their own work. */
export function VoiceSlot(props: VoiceSlotProps) {
  const { workshop, paragraph, number, stars, sound, onPickVoice, onRemove } = props
  const row = workshop.rowOf(paragraph.voice)
  const badge = row && badgeOf(row)
  const star = row && stars.stateOf(row)
  return (
    <div className={styles.slot}>
      <span className={styles.number} aria-hidden="true">
        {number}
      </span>
      <div className={styles.words}>
        <button
          type="button"
          className={styles.pick}
          title="눌러서 성우 고르기 — 목록에서 하나씩 들어 보고 고를 수 있어요"
          onClick={onPickVoice}
        >
          <span className={styles.name}>{row ? row.parsed.title : emptySlotText(workshop)}</span>
          <span className={styles.swap}>목소리 바꾸기 ▾</span>
        </button>
        <span className={styles.facts}>
          {row ? factsOf(row) : '눌러서 고르세요'}
          {badge && <span className={classNames(styles.badge, styles[badge.look])}>{badge.text}</span>}
        </span>
      </div>
      <div className={styles.keys}>
        <PlayKey {...props} row={row} />
        <button
          type="button"
          className={classNames(styles.key, star?.kind === 'same' && styles.faded)}
          disabled={!row}
          title={star ? starTitles[star.kind] : undefined}
          onClick={() => row && stars.press(row)}
        >
          <span className={classNames(star && star.kind !== 'none' && styles.gold)}>
            {star && star.kind !== 'none' ? '★' : '☆'}
          </span>{' '}
          즐겨찾기
        </button>
        {onRemove && (
          <button
            type="button"
            className={styles.key}
            title="단락 삭제"
            aria-label={`단락 ${number} 삭제`}
            onClick={() => {
              if (sound.phaseOf(paragraph) === 'playing') sound.stop()
              onRemove()
            }}
          >
            ✕
          </button>
        )}
      </div>
    </div>
  )
}

const starTitles = {
  none: '즐겨찾기에 저장',
  same: '이미 이 목소리로 저장되어진 게 있어요',
  other: '저장된 값과 달라요 — 눌러서 수정할지 새로 담을지 고르세요',
}

function emptySlotText({ isLoaded, catalogFailure, rows }: Workshop): string {
  if (!isLoaded) return '불러오는 중…'
  return rows.length > 0 || catalogFailure !== null ? '성우 고르기' : '내 계정에 목소리가 없어요'
}

function factsOf(row: VoiceRow): string {
  return [voiceDescriptor(row.parsed), voiceProviderLabel(row), !row.requiresKey && '무료'].filter(Boolean).join(' · ')
}

const badges = {
  template: '목소리 템플릿',
  mine: '내 계정 목소리',
  picked: '내가 고른 목소리',
  official: 'Fish Audio 공식',
}

function badgeOf(row: VoiceRow) {
  const look = voiceOrigin(row) ?? (isPickedVoice(row) ? 'picked' : null)
  return look && { look, text: badges[look] }
}

interface PlayKeyProps extends VoiceSlotProps {
  readonly row: VoiceRow | null
}

function PlayKey({ workshop, paragraph, number, sound, row }: PlayKeyProps) {
  const phase = sound.phaseOf(paragraph)
  return (
    <button
      type="button"
      className={classNames(styles.key, styles.round)}
      disabled={!row || sound.isMaking || workshop.isEngineMissing}
      title={playTitle(phase, row, paragraph.text.trim() !== '')}
      aria-label={phase === 'playing' ? `단락 ${number} 멈추기` : `단락 ${number} 들어보기`}
      onClick={() => void sound.toggle(paragraph)}
    >
      {phase === 'generating' ? '…' : phase === 'playing' ? '■' : '▶'}
    </button>
  )
}

function playTitle(phase: 'generating' | 'playing' | null, row: VoiceRow | null, hasText: boolean): string {
  if (!row) return '성우를 먼저 고르세요'
  if (phase) return phase === 'generating' ? '만드는 중…' : '멈추기'
  const isPaid = row.cost !== 'free'
  if (!hasText) return `${row.parsed.title} 들어보기 (견본 문장${isPaid ? ' · 처음 한 번만 요금이 나가요' : ''})`
  const price = isPaid ? ' — 실제로 만들어 들려드려서 크레딧이 조금 나가요' : ''
  return `대본 첫 줄(엔터 친 데까지)을 이 목소리로 들어봐요${price}`
}

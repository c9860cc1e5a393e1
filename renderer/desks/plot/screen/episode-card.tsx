import { memo } from 'react'
import {
  type PlotEpisode,
  type PlotNarration,
  storyPartLabels,
  storyParts,
} from '../../../../common/plot/plot-records.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { CopyButton } from '../../../kit/copy-button.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { plotSession } from '../session/plot-session.ts'
import { type NarrationSlot, narrationTextOf } from '../session/plot-state.ts'
import { narrationPlainText, storyLength } from '../session/plot-texts.ts'
import styles from './episode-card.module.css'

interface EpisodeCardProps {
  readonly episode: PlotEpisode
  readonly slot: NarrationSlot
}

export const EpisodeCard = memo(({ episode, slot }: EpisodeCardProps) => {
  const { no, theme, scenes, titles, caption } = episode
  return (
    <article className={styles.card}>
      <h4 className={styles.head}>
        <span className={styles.number}>{`${no}편`}</span>
        {theme}
      </h4>
      {scenes && (
        <p className={styles.scenes}>
          <span className={styles.label}>엮을 장면</span>
          {scenes}
        </p>
      )}
      <dl className={styles.story}>
        {storyParts.map((part) => (
          <div key={part} className={styles.part}>
            <dt>{storyPartLabels[part]}</dt>
            <dd>{episode[part]}</dd>
          </div>
        ))}
      </dl>
      <p className={styles.label}>{`🔖 제목 ${titles.length}개`}</p>
      {titles.length === 0 && <p className={styles.quiet}>이번 편엔 제목 후보가 없어요 — 다시 뽑아 보세요.</p>}
      <ol className={styles.titles}>
        {titles.map((title, index) => (
          <li key={title} className={styles.title}>
            <span className={styles.place}>{index + 1}</span>
            <span className={styles.text}>{title}</span>
            <span className={styles.quiet}>{`${title.length}자`}</span>
            <CopyButton text={title} name={`${no}편 제목 ${index + 1} 복사`} />
          </li>
        ))}
      </ol>
      {caption && (
        <p className={styles.title}>
          <span className={styles.label}>하단 캡션</span>
          <span className={styles.text}>{caption}</span>
          <CopyButton text={caption} name={`${no}편 하단 캡션 복사`} />
        </p>
      )}
      <Narration no={no} slot={slot} />
    </article>
  )
})

function Narration({ no, slot }: { readonly no: number; readonly slot: NarrationSlot }) {
  const desktop = useDesktop()
  const text = narrationTextOf(slot)
  const length = text?.type === 'story' ? storyLength(text.text) : null
  const canRewrite = slot.kind === 'done' || slot.kind === 'error' || slot.kind === 'stopped'
  const status = statusOf(slot, text !== null)
  return (
    <section className={styles.narration}>
      <div className={styles.title}>
        <span className={styles.label}>🎤 나레이션</span>
        <span className={classNames(styles.quiet, styles.text)}>
          {length && `공백 포함 ${length.characters}자 · 약 ${length.seconds}초`}
        </span>
        {text && <CopyButton text={narrationPlainText(text)} label="나레이션 복사" />}
        {canRewrite && (
          <Button
            look="tiny"
            label={`${no}편 나레이션 다시 쓰기`}
            onClick={() => void plotSession.narrations.order(desktop, [no])}
          >
            {slot.kind === 'done' ? '다시 쓰기' : '나레이션 다시 쓰기'}
          </Button>
        )}
      </div>
      {status && (
        <p className={styles.status} role="status">
          {slot.kind === 'writing' && <Spinner small />}
          {status}
        </p>
      )}
      {text && (
        <div className={classNames(styles.words, slot.kind !== 'done' && styles.dimmed)}>
          <NarrationText narration={text} />
        </div>
      )}
    </section>
  )
}

const keepsText = '다 쓸 때까지 앞 글을 그대로 둬요'

function statusOf(slot: NarrationSlot, hasText: boolean): string | null {
  switch (slot.kind) {
    case 'queued':
      return `차례 기다리는 중… (셋씩 이어서 써요)${hasText ? ` — ${keepsText}` : ''}`
    case 'writing':
      return hasText ? `나레이션 다시 쓰는 중… ${keepsText}` : '나레이션 쓰는 중…'
    case 'stopped':
      return '중단됨 — 앱이 꺼졌거나 다시 뽑기·다시 가져오기로 멈췄어요. 「나레이션 다시 쓰기」로 이어서 받으세요.'
    case 'error':
      return `⚠️ ${slot.message}`
    case 'done':
      return slot.error ? `⚠️ 다시 쓰기 실패 — 앞 글을 그대로 뒀어요. ${slot.error}` : null
  }
}

function NarrationText({ narration }: { readonly narration: PlotNarration }) {
  if (narration.type === 'story') return <p className={styles.storyText}>{narration.text}</p>
  return narration.beats.map(({ beat, narration: said, main_caption, drips }) => (
    <div key={`${beat} ${said}`} className={styles.beat}>
      <span className={styles.place}>{beat}</span>
      <span className={styles.text}>{said}</span>
      {main_caption && <span className={styles.caption}>{main_caption}</span>}
      {drips.map((drip) => (
        <span key={drip} className={styles.drip}>
          {drip}
        </span>
      ))}
    </div>
  ))
}

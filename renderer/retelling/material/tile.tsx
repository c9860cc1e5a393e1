import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { pickMarks } from '../marquee/marquee-rules.ts'
import styles from './tile.module.css'

interface TileProps {
  /** What the tile stands for. */
  readonly mark: string
  /** Chosen, or under the rectangle that is being drawn. */
  readonly marked: boolean
  /** Part of the short. */
  readonly included: boolean
  readonly shape: 'wide' | 'square'
  readonly picture: ReactNode
  /** Its place among those that are part of the short. */
  readonly number?: number | undefined
  readonly badge?: ReactNode
  readonly action: ReactNode
  readonly children: ReactNode
}

/** A clip or a picture that can go into the short. */
export function Tile({ mark, marked, included, shape, picture, number, badge, action, children }: TileProps) {
  return (
    <li
      {...{ [pickMarks.item]: mark }}
      className={classNames(styles.tile, marked && styles.marked, !included && styles.out)}
    >
      <div className={classNames(styles.frame, styles[shape])}>
        {picture}
        {number !== undefined && <span className={styles.number}>{number}</span>}
        {badge && <span className={styles.badge}>{badge}</span>}
        {action}
      </div>
      <div className={styles.words}>{children}</div>
    </li>
  )
}

interface TileActionProps {
  /** What is pressed is a cross, or says what it does. */
  readonly text: string
  readonly title: string
  readonly disabled?: boolean
  readonly onClick: () => void
}

export function TileAction({ text, title, disabled = false, onClick }: TileActionProps) {
  return (
    <button
      type="button"
      className={classNames(styles.action, text === '✕' && styles.cross)}
      title={title}
      aria-label={text === '✕' ? title : undefined}
      disabled={disabled}
      onClick={onClick}
    >
      {text}
    </button>
  )
}

/** Pictures come when they are in sight; until then, and for those that don't come, the word stands there. */
export function TilePicture({ src, word }: { readonly src: string | null; readonly word: string }) {
  return (
    <>
      <span className={styles.word}>{word}</span>
      {src && (
        <img
          className={styles.picture}
          src={src}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          referrerPolicy="no-referrer"
          onError={({ currentTarget }) => {
            currentTarget.hidden = true
          }}
        />
      )}
    </>
  )
}

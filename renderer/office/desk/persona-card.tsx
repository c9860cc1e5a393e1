import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './persona-card.module.css'
import { ZoomablePhoto } from './zoomable-photo.tsx'

export interface PersonaCardProps {
  /** Without a face there is no picture and nothing to enlarge. */
  readonly face?: string | undefined
  readonly title: string
  readonly chip?: string | undefined
  readonly tag?: string | undefined
  readonly quote: string
  /** Follows the quote after a dash, also when it is empty. */
  readonly tail?: ReactNode
  readonly zoomName: string
  readonly zoomLine?: string | undefined
  readonly facePosition?: string | undefined
  /** Stands after the title's pills. */
  readonly action?: ReactNode
  readonly zoomSrc?: string | undefined
}

/** A member's face with what they have to say. */
export function PersonaCard(props: PersonaCardProps) {
  const { face, facePosition = 'center 22%' } = props
  return (
    <div className={styles.card}>
      {face && (
        <ZoomablePhoto
          className={styles.face}
          src={props.zoomSrc ?? face}
          alt={props.zoomName}
          caption={props.zoomName}
          captionRest={props.zoomLine}
        >
          <img
            className={styles.picture}
            style={{ objectPosition: facePosition }}
            src={face}
            alt=""
            draggable={false}
          />
        </ZoomablePhoto>
      )}
      <div className={styles.words}>
        <div className={styles.line}>
          <h1 className={styles.title}>{props.title}</h1>
          {props.chip && <span className={classNames(styles.pill, styles.chip)}>{props.chip}</span>}
          {props.tag && <span className={classNames(styles.pill, styles.tag)}>{props.tag}</span>}
          {props.action}
        </div>
        {props.quote && (
          <p className={styles.quote}>
            <strong>{`"${props.quote}"`}</strong>
            {props.tail !== undefined && <> — {props.tail}</>}
          </p>
        )}
      </div>
    </div>
  )
}

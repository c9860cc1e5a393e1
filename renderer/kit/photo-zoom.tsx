import { type ReactNode, useState } from 'react'
import { ModalLayer } from './dialogs/modal-layer.tsx'
import styles from './photo-zoom.module.css'

interface PhotoZoomProps {
  readonly src: string
  readonly alt: string
  readonly caption?: ReactNode
  /** Follows the caption in grey, after a dash. */
  readonly captionRest?: string
  readonly hint?: string
  readonly closeLabel?: string
  readonly onClose: () => void
}

/** A picture over the whole window. A click anywhere closes it. */
export function PhotoZoom({ src, alt, caption, captionRest, hint, closeLabel = '닫기', onClose }: PhotoZoomProps) {
  // Drawn pictures have no size of their own, so the window's decides; until the shape is known nothing shows.
  const [ratio, setRatio] = useState<number | null>(null)
  return (
    <ModalLayer label={alt} backdropClassName={styles.backdrop} onClose={onClose}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Escape and the button close it by key */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div className={styles.content} onClick={onClose}>
        <img
          className={styles.picture}
          style={{ '--picture-ratio': ratio ?? 1, visibility: ratio ? 'visible' : 'hidden' }}
          src={src}
          alt={alt}
          onLoad={({ currentTarget }) => setRatio(currentTarget.naturalWidth / currentTarget.naturalHeight || 1)}
        />
        {caption && (
          <p className={styles.caption}>
            {caption}
            {captionRest && <span className={styles.rest}>{` — ${captionRest}`}</span>}
          </p>
        )}
        {hint && <p className={styles.hint}>{hint}</p>}
        {/* Its click reaches the content around it, which closes. */}
        <button type="button" className={styles.close} aria-label={closeLabel} title={closeLabel}>
          ✕
        </button>
      </div>
    </ModalLayer>
  )
}

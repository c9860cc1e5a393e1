import { type ReactNode, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { PhotoZoom } from '../../kit/photo-zoom.tsx'
import styles from './zoomable-photo.module.css'

interface ZoomablePhotoProps {
  /** What a click enlarges; without it the content stays plain. */
  readonly src?: string | undefined
  readonly alt: string
  readonly caption?: ReactNode
  readonly captionRest?: string | undefined
  readonly className?: string | undefined
  /** What is shown small. */
  readonly children: ReactNode
}

export function ZoomablePhoto({ src, alt, caption, captionRest, className, children }: ZoomablePhotoProps) {
  const [zoomed, setZoomed] = useState(false)
  if (!src) return <div className={classNames(styles.photo, styles.still, className)}>{children}</div>
  return (
    <>
      <button
        type="button"
        className={classNames(styles.photo, className)}
        title="눌러서 크게 보기"
        aria-label={alt}
        onClick={() => setZoomed(true)}
      >
        {children}
      </button>
      {zoomed && (
        <PhotoZoom
          src={src}
          alt={alt}
          caption={caption}
          {...(captionRest ? { captionRest } : {})}
          onClose={() => setZoomed(false)}
        />
      )}
    </>
  )
}

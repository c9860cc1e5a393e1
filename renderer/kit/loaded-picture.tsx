import { type HTMLAttributeReferrerPolicy, useState } from 'react'

interface LoadedPictureProps {
  readonly src: string | null | undefined
  /** For pictures that say something of their own. */
  readonly alt?: string
  readonly className?: string | undefined
  readonly referrerPolicy?: HTMLAttributeReferrerPolicy
}

/** A picture from somewhere else. One that can't be loaded gives way to what lies behind it. */
export function LoadedPicture({ src, alt = '', className, referrerPolicy }: LoadedPictureProps) {
  const [failedSrc, setFailedSrc] = useState<string | null>(null)
  if (!src || src === failedSrc) return null
  return (
    <img
      className={className}
      src={src}
      alt={alt}
      draggable={false}
      referrerPolicy={referrerPolicy}
      onError={() => setFailedSrc(src)}
    />
  )
}

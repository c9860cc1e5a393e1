import { type HTMLAttributeReferrerPolicy, useState } from 'react'

interface LoadedPictureProps {
  readonly src: string | null | undefined
  readonly className?: string | undefined
  readonly referrerPolicy?: HTMLAttributeReferrerPolicy
}

/** A picture from somewhere else. One that can't be loaded gives way to what lies behind it. */
export function LoadedPicture({ src, className, referrerPolicy }: LoadedPictureProps) {
  const [failedSrc, setFailedSrc] = useState<string | null>(null)
  if (!src || src === failedSrc) return null
  return (
    <img
      className={className}
      src={src}
      alt=""
      draggable={false}
      referrerPolicy={referrerPolicy}
      onError={() => setFailedSrc(src)}
    />
  )
}

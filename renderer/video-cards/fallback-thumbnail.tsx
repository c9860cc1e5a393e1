import { useState } from 'react'
import { classNames } from '../kit/class-names.ts'
import styles from './fallback-thumbnail.module.css'

/** The platform answers with a small grey picture where it has none of the size that was asked for. */
const placeholderWidth = 120

interface FallbackThumbnailProps {
  /** The best one first. */
  readonly candidates: readonly string[]
  /** Whole pictures lie on a blurred copy of themselves. */
  readonly fit: 'cover' | 'contain'
}

/** A picture that goes on to the next address while one can't be had. A small last one stays. */
export function FallbackThumbnail({ candidates, fit }: FallbackThumbnailProps) {
  const key = candidates.join('\n')
  const [tried, setTried] = useState({ key, index: 0 })
  const index = tried.key === key ? tried.index : 0
  const src = candidates[Math.min(index, candidates.length - 1)]
  if (!src) return null
  const goOn = () => {
    if (index < candidates.length - 1) setTried({ key, index: index + 1 })
  }
  // A picture that can't be had at all leaves the ground in its place.
  if (tried.key === key && index >= candidates.length) return null
  return (
    <>
      {fit === 'contain' && <img className={classNames(styles.image, styles.ground)} src={src} alt="" loading="lazy" />}
      <img
        className={classNames(styles.image, styles[fit])}
        src={src}
        alt=""
        loading="lazy"
        draggable={false}
        onError={({ currentTarget }) => {
          // Until the next one is there; a torn picture would flash otherwise.
          currentTarget.style.visibility = 'hidden'
          setTried({ key, index: index + 1 })
        }}
        onLoad={({ currentTarget }) => {
          currentTarget.style.visibility = ''
          if (currentTarget.naturalWidth <= placeholderWidth) goOn()
        }}
      />
    </>
  )
}

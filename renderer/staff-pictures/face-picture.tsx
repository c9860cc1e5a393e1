import { classNames } from '../kit/class-names.ts'
import styles from './face-picture.module.css'

interface FacePictureProps {
  readonly src: string
  readonly size?: number
  /** A ring in the desk's accent instead of a faint one. */
  readonly accent?: boolean
  /** Empty where the name stands beside it. */
  readonly alt?: string
}

/** A member's round face. */
export function FacePicture({ src, size = 40, accent = false, alt = '' }: FacePictureProps) {
  return (
    <img
      className={classNames(styles.face, accent ? styles.accent : styles.plain)}
      src={src}
      alt={alt}
      width={size}
      height={size}
      draggable={false}
    />
  )
}

/** A member's portrait as a tall tile. */
export function PortraitPicture({ src, alt = '' }: { readonly src: string; readonly alt?: string }) {
  return <img className={styles.portrait} src={src} alt={alt} draggable={false} />
}

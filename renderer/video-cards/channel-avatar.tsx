import { LoadedPicture } from '../kit/loaded-picture.tsx'
import styles from './channel-avatar.module.css'

interface ChannelAvatarProps {
  readonly title: string
  readonly src: string | undefined
  readonly size: number
}

/** A channel's round picture; its first letter where it has none. */
export function ChannelAvatar({ title, src, size }: ChannelAvatarProps) {
  return (
    <span className={styles.avatar} style={{ width: size, height: size, fontSize: size * 0.45 }} aria-hidden="true">
      {[...title][0] ?? '?'}
      <LoadedPicture src={src} className={styles.picture} />
    </span>
  )
}

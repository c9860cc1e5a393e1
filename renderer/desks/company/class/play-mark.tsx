import { classNames } from '../../../kit/class-names.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import styles from './play-mark.module.css'

/** The round sign in the middle of a film that can be played. */
export function PlayMark({ size, className }: { readonly size: number; readonly className?: string | undefined }) {
  return (
    <span className={classNames(styles.mark, className)} style={{ width: size, height: size }}>
      <Icon path={iconPaths.play} size={Math.round(size * 0.5)} fill="currentColor" strokeWidth={1} />
    </span>
  )
}

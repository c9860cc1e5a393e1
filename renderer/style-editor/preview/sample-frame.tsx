import stylePreviewSample from '../../../resources/sample-frame.webp'
import { classNames } from '../../kit/class-names.ts'
import styles from './sample-frame.module.css'

interface SampleFrameProps {
  readonly flip: boolean
  /** 1 is the original size. */
  readonly zoom: number
  /** Covers the area instead of fitting into it. */
  readonly fill?: boolean
}

/** A picture that stands for whatever film is being dressed. */
export function SampleFrame({ flip, zoom, fill = false }: SampleFrameProps) {
  return (
    <img
      src={stylePreviewSample}
      alt=""
      draggable={false}
      className={classNames(styles.picture, fill && styles.fill)}
      style={{ transform: `scale(${flip ? -zoom : zoom}, ${zoom})` }}
    />
  )
}

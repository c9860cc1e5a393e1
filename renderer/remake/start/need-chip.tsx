import { classNames } from '../../kit/class-names.ts'
import styles from './need-chip.module.css'

/** Says whether a field has to be filled. */
export function NeedChip({ needed }: { readonly needed: boolean }) {
  return <span className={classNames(styles.chip, needed && styles.needed)}>{needed ? '필수' : '선택'}</span>
}

import { classNames } from '../kit/class-names.ts'
import styles from './required-chip.module.css'

export function RequiredChip({ required }: { readonly required: boolean }) {
  return <span className={classNames(styles.chip, required && styles.required)}>{required ? '필수' : '선택'}</span>
}

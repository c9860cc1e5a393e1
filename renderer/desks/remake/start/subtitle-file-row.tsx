import { pathBaseName } from '../../../../common/path-parts.ts'
import { RequiredChip } from '../../../api-keys/required-chip.tsx'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import styles from './material-row.module.css'

interface SubtitleFileRowProps {
  readonly path: string | null
  readonly onChange: (path: string | null) => void
}

/** The original's subtitle file, which finds scenes more exactly than sound does. */
export function SubtitleFileRow({ path, onChange }: SubtitleFileRowProps) {
  const desktop = useDesktop()
  if (path) {
    return (
      <div className={styles.chosen}>
        <span aria-hidden="true">💬</span>
        <p className={classNames(styles.words, styles.name)} title={path}>
          {pathBaseName(path)}
        </p>
        <Button look="tiny" onClick={() => onChange(null)}>
          빼기
        </Button>
        <RequiredChip required={false} />
      </div>
    )
  }
  const pick = async () => {
    // A dialog that fails counts as closed without a choice.
    const picked = await desktop.remakePickSrtFile().catch(() => null)
    if (picked) onChange(picked)
  }
  return (
    <button type="button" className={styles.open} onClick={pick}>
      <span className={styles.words}>
        ＋ 원본 자막 파일 고르기 (SRT·SMI)
        <span className={styles.note}>자막이 있으면 훨씬 퀄리티가 좋아집니다.</span>
      </span>
      <RequiredChip required={false} />
    </button>
  )
}

import { Button } from '../kit/button.tsx'
import styles from './style-change-button.module.css'

export const styleLockedNotice =
  '이미 제작에 들어갔어요 — 이번 편은 지금 스타일로 만들어요. 끝나면 다시 바꿀 수 있어요.'

interface StyleChangeButtonProps {
  /** A video with the style is being made. */
  readonly locked: boolean
  readonly onOpen: () => void
}

export function StyleChangeButton({ locked, onOpen }: StyleChangeButtonProps) {
  if (!locked) {
    return (
      <Button look="tiny" onClick={onOpen}>
        바꾸기
      </Button>
    )
  }
  return (
    <span className={styles.locked} title={styleLockedNotice}>
      🔒 제작중
    </span>
  )
}

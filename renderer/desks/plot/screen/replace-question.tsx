import { Button } from '../../../kit/button.tsx'
import styles from './plot-planner.module.css'
import type { ReplacePrompt, Replacing } from './plot-planner-screen.tsx'

export function ReplaceQuestion({ replacing, by }: { readonly replacing: Replacing; readonly by: ReplacePrompt }) {
  if (replacing.prompt !== by) return null
  return (
    <p className={styles.question} role="alert">
      <span>{replacing.question}</span>
      <Button look="tiny" onClick={() => replacing.run(by)}>
        바꾸기
      </Button>
      <Button look="tiny" onClick={replacing.cancel}>
        취소
      </Button>
    </p>
  )
}

export function ErrorBox({ message }: { readonly message: string }) {
  return (
    <p className={styles.error} role="alert">
      <span aria-hidden="true">⚠️</span>
      <span>{message}</span>
    </p>
  )
}

/** "59초", "1분 0초" */
export function plotDurationText(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1_000))
  return seconds < 60 ? `${seconds}초` : `${Math.floor(seconds / 60)}분 ${seconds % 60}초`
}

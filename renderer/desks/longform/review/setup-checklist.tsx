import { type ReactNode, useState } from 'react'
import { Button } from '../../../kit/button.tsx'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { FishAudioKeyForm } from './fish-audio-key.tsx'
import styles from './review-desk.module.css'
import type { ReviewKeys } from './review-keys.ts'

interface ReviewSetupChecklistProps {
  readonly keys: ReviewKeys
  readonly onOpenSettings: () => void
}

/** What film reviews need before the first one: asked for once, then out of the way. */
export function ReviewSetupChecklist({ keys, onOpenSettings }: ReviewSetupChecklistProps) {
  const { isLoaded, isReady, claude, fishAudio, isFreeVoice } = keys
  // Decided by the first answer; after that by the user.
  const [isOpen, setIsOpen] = useState<boolean | null>(null)
  if (isLoaded && isOpen === null) setIsOpen(!isReady)
  if (!isLoaded || isOpen === null) return <p className={styles.quiet}>제작 준비 상태 확인 중…</p>
  if (!isOpen) {
    return (
      <button type="button" className={styles.prepared} onClick={() => setIsOpen(true)}>
        <b>✓ 영화 롱폼 제작 준비 완료</b>
        <span className={styles.oneLine}>
          {fishAudio
            ? '대본(클로드)·목소리(Fish) 키가 등록돼 있어요 — 바로 시작할 수 있습니다'
            : '대본(클로드) 키가 등록돼 있고 목소리는 무료예요 — 바로 시작할 수 있습니다'}
        </span>
        <span>할 일 보기 ⌄</span>
      </button>
    )
  }
  const hasVoice = isFreeVoice || fishAudio
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3 className={styles.title}>📋 시작하기 전에 · 할 일 — 한 번만 넣으면 계속 쓰여요</h3>
        {isReady && (
          <button type="button" className={styles.link} onClick={() => setIsOpen(false)}>
            접기 ⌃
          </button>
        )}
      </header>
      <ChecklistRow number={1} done={claude} name="클로드(Claude) API 키">
        {claude ? (
          <span className={styles.good}>등록됨 ✓ · 대본은 이 키로 써요</span>
        ) : (
          <>
            <span className={styles.missing}>대본을 쓰는 머리예요 — 전체 설정의 「대본 API 키」에 등록해 주세요</span>
            <Button look="tiny" onClick={onOpenSettings}>
              ⚙ 설정 열기
            </Button>
          </>
        )}
      </ChecklistRow>
      <ChecklistRow
        number={2}
        done={hasVoice}
        name={
          <>
            목소리 API 키 <span className={styles.quiet}>(Fish Audio)</span>
          </>
        }
      >
        {isFreeVoice ? (
          <span className={styles.good}>무료 목소리를 골라서 키가 필요 없어요 — 내 PC에서 요금 없이 만들어요</span>
        ) : fishAudio ? (
          <span className={styles.good}>
            등록됨 ✓ · 나레이션은 대표님 계정으로 만들어져요{' '}
            <button type="button" className={styles.link} onClick={keys.replaceFishAudio}>
              키 다시 등록
            </button>
          </span>
        ) : (
          <FishAudioKeyForm />
        )}
      </ChecklistRow>
      {isReady && <p className={styles.good}>다 됐어요! 바로 시작하시면 돼요 😊</p>}
    </section>
  )
}

interface ChecklistRowProps {
  readonly number: number
  readonly done: boolean
  readonly name: ReactNode
  readonly children: ReactNode
}

function ChecklistRow({ number, done, name, children }: ChecklistRowProps) {
  return (
    <div className={styles.row}>
      <StepDot number={number} state={done ? 'passed' : 'ahead'} />
      <b>{name}</b>
      {children}
    </div>
  )
}

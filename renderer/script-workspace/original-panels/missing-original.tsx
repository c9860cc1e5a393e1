import type { ReactNode } from 'react'
import { Button } from '../../kit/button.tsx'
import { Spinner } from '../../kit/progress.tsx'
import { explainMatchFailure, type MatchFailure } from '../../production/failures/match-failure.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './missing-original.module.css'
import { GoOnButton, RematchButtons } from './rematch-buttons.tsx'

interface MissingOriginalProps {
  /** False once the user has chosen to go on without the original. */
  readonly canGoOn: boolean
}

/** Why there is no original, and the ways on. */
export function MissingOriginal({ canGoOn }: MissingOriginalProps) {
  const { rmMatchStalled, origPickMiss, origRematch, origError, onResumeMatch, onFindOriginal } = useWorkspaceHost()
  const goOn = canGoOn && <GoOnButton />
  const searching = origRematch && (
    <p className={styles.busy}>
      <Spinner small /> 대조 중…
    </p>
  )
  if (rmMatchStalled) {
    return (
      <MissingCard
        icon="🔎"
        title="원본 찾기가 끊겼어요"
        text="지난번에 원본에서 장면을 찾다가 멈췄어요. 「다시 찾기」를 누르면 고르신 작품 안에서 다시 찾아요."
      >
        {onResumeMatch && (
          <Button look="banner" onClick={onResumeMatch}>
            다시 찾기 →
          </Button>
        )}
        {goOn}
      </MissingCard>
    )
  }
  const failure = explainMatchFailure(origError)
  const failed = failure.kind !== 'none'
  // What broke off says nothing about the film that the user chose.
  if (origPickMiss && !failed) {
    return (
      <MissingCard
        icon="🎬"
        title="지정한 원본과 매칭되지 않았어요"
        text={`‘${origPickMiss.file_name}’ 에서 이 쇼츠의 소리를 찾지 못했어요. 다른 편집본·재믹싱이면 빗나갈 수 있어요.`}
      >
        {searching || (
          <>
            <RematchButtons missed />
            {goOn}
          </>
        )}
      </MissingCard>
    )
  }
  const advice = canGoOn ? ' 원본 없이 대본만 만들려면 오른쪽 버튼을 눌러 주세요.' : ''
  return (
    <MissingCard
      icon="🔎"
      title={titles[failure.kind]}
      warning={failed ? failure.text : null}
      text={
        onFindOriginal
          ? `Nolwen 팀장이 어떤 작품·몇 화인지 AI로 찾아줄 수 있어요.${advice}`
          : `다른 파일과 대조해 볼 수 있어요.${advice}`
      }
    >
      {searching || (
        <>
          {/* What broke off may work the next time; what was not there has to be found and handed in first. */}
          {(failed || !onFindOriginal) && <RematchButtons />}
          {onFindOriginal && (
            <Button look={failed ? 'bannerQuiet' : 'banner'} onClick={onFindOriginal}>
              Nolwen 팀장에게 출처 찾기 →
            </Button>
          )}
          {!failed && onFindOriginal && <RematchButtons later />}
        </>
      )}
      {goOn}
    </MissingCard>
  )
}

/** Only a search that went well can say that the original isn't there. */
const titles: Readonly<Record<MatchFailure['kind'], string>> = {
  none: '원본을 못 찾았어요',
  blocked: '레퍼런스 영상을 못 읽었어요',
  fetch: '레퍼런스 영상을 못 받아왔어요',
  other: '원본 대조가 실패했어요',
}

interface MissingCardProps {
  readonly icon: string
  readonly title: string
  readonly text: string
  readonly warning?: string | null
  readonly children: ReactNode
}

function MissingCard({ icon, title, text, warning, children }: MissingCardProps) {
  return (
    <section className={styles.card}>
      <span className={styles.icon} aria-hidden="true">
        {icon}
      </span>
      <div className={styles.words}>
        <h3 className={styles.title}>{title}</h3>
        {warning && <p className={styles.warning}>{warning}</p>}
        <p>{text}</p>
      </div>
      <div className={styles.ways}>{children}</div>
    </section>
  )
}

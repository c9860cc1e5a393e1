import { Button } from '../../../kit/button.tsx'
import { useInstalledDraft } from '../../../longform/delivery/installed-drafts.ts'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { FailureCard } from '../vlog/failure-card.tsx'
import { ReviewRequestForm } from './request-form.tsx'
import { ReviewResultCard } from './result-card.tsx'
import styles from './review-desk.module.css'
import { useReviewKeys } from './review-keys.ts'
import { ReviewSetupChecklist } from './setup-checklist.tsx'
import { ReviewStageProgress } from './stage-progress.tsx'

/** The desk of the freelancer who reviews whole films, the end included. */
export function ReviewDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  const { work, busy } = desk
  return (
    <div className={styles.room}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        tag="외주 프리랜서 PD"
        marginBottom={8}
        action={<ResumeButton member={desk.member} />}
      />
      {work.stage === 'result' ? (
        <ReviewResult desk={desk} />
      ) : busy ? (
        <ReviewStageProgress desk={desk} />
      ) : (
        <ReviewOrdering desk={desk} />
      )}
    </div>
  )
}

function ReviewOrdering({ desk }: { readonly desk: DeskViewModel }) {
  const { openKeysDesk } = useOfficeRoom()
  const keys = useReviewKeys()
  return (
    <>
      <ReviewSetupChecklist keys={keys} onOpenSettings={openKeysDesk} />
      <ReviewRequestForm desk={desk} keys={keys} />
    </>
  )
}

function ReviewResult({ desk }: { readonly desk: DeskViewModel }) {
  const { context } = useOfficeRoom()
  const { lfResult, lfPhase, lfError } = desk.work
  const result = useInstalledDraft(lfResult)
  const hasFailed = lfPhase === 'error' || (lfError !== null && !result)
  const startOver = () => clearDesk(context, desk.member)
  if (hasFailed || !result) {
    return (
      <FailureCard
        title={hasFailed ? '제작을 마치지 못했어요' : '작업 화면이 초기화됐어요'}
        text={lfError ?? '처음으로 돌아가 다시 맡겨 주세요 — 이미 만든 대본·목소리는 재사용돼 금방 끝나요.'}
        rerun={null}
        onStartOver={startOver}
      />
    )
  }
  return (
    <>
      <ReviewResultCard desk={desk} result={result} />
      <Button look="soft" onClick={startOver}>
        새 영상 또 만들기
      </Button>
    </>
  )
}

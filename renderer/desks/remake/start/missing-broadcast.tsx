import { useState } from 'react'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { LibraryPick, OriginalWork } from '../../../office/state/member-state.ts'
import { ExplainedSteps } from '../../../production/start/explained-steps.tsx'
import { StartCard } from '../../../production/start/start-cards.tsx'
import { WorkProgress } from '../../../production/start/work-progress.tsx'
import { varietyPdChibiFrames } from '../../../staff-pictures/progress-images.ts'
import { askArchive, canAskArchive } from '../run/ask-archive.ts'
import { rematchOriginal, resumeRemakeMatch } from '../run/find-again.ts'
import { startRemakeOver } from '../run/start-over.ts'
import { matchProblem } from './match-problem.ts'
import styles from './missing-broadcast.module.css'
import { WorkPicker } from './work-picker.tsx'

interface MissingBroadcastProps {
  readonly desk: DeskViewModel
  /** Goes on without an original. */
  readonly onGoOn: () => void
}

/** The reference has been read, but its scenes are in none of the broadcasts: what happened, and three ways on. */
export function MissingBroadcast({ desk, onGoOn }: MissingBroadcastProps) {
  const [picking, setPicking] = useState(false)
  const [searchedIn, setSearchedIn] = useState<'auto' | LibraryPick | null>(null)
  const { context } = useOfficeRoom()
  const { member, work } = desk
  const { rmMatchStalled: stalled, origError: error, origPickMiss: missed } = work
  const problem = matchProblem({ stalled, error, missed })
  const search = (where: 'auto' | LibraryPick) => {
    setSearchedIn(where)
    void rematchOriginal(context, member, where)
  }
  const searchIn = (remakeWork: OriginalWork) => {
    context.patch(member, { remakeWork })
    const [file] = remakeWork.files
    if (file) search(file)
  }
  if (work.origRematch) {
    const episode = searchedIn === 'auto' ? null : (searchedIn ?? missed)?.file_name || '고른 방송'
    return (
      <>
        <StartCard>
          <WorkProgress
            frames={varietyPdChibiFrames}
            title="원본 방송 다시 대조하는 중"
            percent={null}
            detail={
              episode
                ? `‘${episode}’에서 이 쇼츠의 소리를 맞춰 보고 있어요…`
                : '맡기신 방송을 전부 뒤져 같은 소리가 나는 편을 찾고 있어요…'
            }
            onCancel={() => startRemakeOver(context, member)}
          />
        </StartCard>
        <StartCard>
          <ExplainedSteps
            lead="다시 대조하는 동안 잠시만요 — 끝나면 바로 대본 화면으로 이어져요."
            steps={problem.ways}
          />
        </StartCard>
      </>
    )
  }
  const retry = {
    label: problem.retryLabel,
    go: () => (stalled ? void resumeRemakeMatch(context, member) : search(problem.retryIn)),
  }
  const pick = { label: '다른 방송 고르기', go: () => setPicking(true) }
  const [first, second] = problem.retryFirst ? [retry, pick] : [pick, retry]
  return (
    <>
      <StartCard>
        <h2 className={classNames(styles.title, problem.isOutside && styles.outside)}>
          <span aria-hidden="true">{problem.icon}</span>
          {problem.title}
        </h2>
        <p className={styles.text}>{problem.text}</p>
        {problem.detail && (
          <details className={styles.detail}>
            <summary>자세한 내용(개발자에게 알릴 때)</summary>
            <pre>{problem.detail}</pre>
          </details>
        )}
        <div className={styles.ways}>
          <Button look="banner" onClick={first.go}>
            {`${first.label} →`}
          </Button>
          <Button look="bannerQuiet" onClick={second.go}>
            {second.label}
          </Button>
          {problem.isNowhere && canAskArchive(context) && (
            <Button look="bannerQuiet" onClick={() => askArchive(context, member)}>
              Nolwen 팀장에게 찾아 달라기
            </Button>
          )}
          <Button look="quiet" onClick={onGoOn}>
            원본 없이 진행 →
          </Button>
          <Button look="quiet" onClick={() => startRemakeOver(context, member)}>
            ‹ 처음부터 다시
          </Button>
        </div>
      </StartCard>
      <StartCard>
        <ExplainedSteps lead={problem.lead} steps={problem.ways} />
      </StartCard>
      {picking && <WorkPicker member={member} episodes onPick={searchIn} onClose={() => setPicking(false)} />}
    </>
  )
}

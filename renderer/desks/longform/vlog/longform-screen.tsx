import { useEffect, useRef } from 'react'
import { Button } from '../../../kit/button.tsx'
import { useInstalledDraft } from '../../../longform/delivery/installed-drafts.ts'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { missingEditorProjectNote } from '../../../office/projects/reopen-texts.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { isBusyStage } from '../../../office/state/member-busy.ts'
import { CompletionScreen } from '../completion/completion-screen.tsx'
import { assembleLongform } from '../run/write-longform.ts'
import { FailureCard } from './failure-card.tsx'
import styles from './longform-screen.module.css'
import { LongformSetupBar } from './longform-setup-bar.tsx'
import { OrderCards } from './order-cards.tsx'
import { RestoreBanner, RestoreNoticeCard } from './restored-project.tsx'
import { type LongformSetup, useLongformSetup } from './use-longform-setup.ts'
import { WorkCards } from './work-cards.tsx'

/** The desk of the freelancer who makes long videos out of travel vlogs. */
export function LongformScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  return (
    <div className={styles.room}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        tag="외주 프리랜서 PD"
        marginBottom={8}
        action={<ResumeButton member={desk.member} />}
        quote="외국인 브이로그 링크만 넣으면 300원에 10분짜리 영상을 제작해 드려요. 편집시간(10분이내)"
      />
      <VlogDesk desk={desk} />
    </div>
  )
}

function VlogDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { work } = desk
  const setup = useLongformSetup()
  if (work.stage === 'result') return <VlogResult desk={desk} setup={setup} />
  const isBusy = work.lfPhase === 'writing' || isBusyStage(work.stage)
  return (
    <>
      <LongformSetupBar setup={setup} locked={isBusy} />
      {isBusy ? (
        <WorkCards desk={desk} provider={setup.voice.provider} editor={setup.editor} />
      ) : (
        <OrderCards desk={desk} setup={setup} />
      )}
      {work.lfError && <ErrorBox key={work.lfError} desk={desk} canContinue={setup.canAssemble} />}
    </>
  )
}

function ErrorBox({ desk, canContinue }: { readonly desk: DeskViewModel; readonly canContinue: boolean }) {
  const { context } = useOfficeRoom()
  const { lfError, lfPhase, lfDir } = desk.work
  const box = useRef<HTMLDivElement>(null)
  // It stands under the cards, where a small window doesn't show it.
  useEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <div ref={box} className={styles.error} role="alert">
      <span aria-hidden="true">⚠️</span>
      <p>{lfError}</p>
      {lfPhase === 'error' && lfDir && (
        <Button
          look="tiny"
          disabled={!canContinue}
          title={canContinue ? '' : '위 「🎨 API 등록 및 스타일」에서 채널 설정을 먼저 저장해 주세요'}
          onClick={() => void assembleLongform(context, desk.member)}
        >
          ↻ 이어서 만들기
        </Button>
      )}
    </div>
  )
}

function VlogResult({ desk, setup }: { readonly desk: DeskViewModel; readonly setup: LongformSetup }) {
  const { context } = useOfficeRoom()
  const { member, persona, work } = desk
  const { lfRestore, lfPhase, lfError, lfResult, lfOpenToken } = work
  const { provider } = setup.voice
  const result = useInstalledDraft(lfResult)
  const hasFailed = lfPhase === 'error' || (lfError !== null && !result)
  const rerun = lfRestore?.mode === 'view' ? null : () => void assembleLongform(context, member)
  const startOver = () => clearDesk(context, member)
  if (!result && !hasFailed && lfRestore?.notice) {
    const isFree = provider === 'local'
    return <RestoreNoticeCard desk={desk} restore={lfRestore} rerun={rerun} isFree={isFree} onStartOver={startOver} />
  }
  if (hasFailed || !result) {
    return (
      <>
        {/* A project from another computer may fail for what is set here. */}
        <LongformSetupBar setup={setup} locked={false} />
        <FailureCard
          title={hasFailed ? '제작을 마치지 못했어요' : '작업 화면이 초기화됐어요'}
          text={lfError ?? '처음으로 돌아가 다시 맡겨 주세요 — 같은 링크의 원본 영상은 다시 받지 않아요.'}
          rerun={hasFailed && work.lfDir ? rerun : null}
          onStartOver={startOver}
        />
      </>
    )
  }
  const canReassemble = lfRestore?.reassembleInstead && !lfRestore.sourceMissing && rerun
  const hint = [missingEditorProjectNote(result.draftName, result.editor), lfRestore?.reassembleNote]
  return (
    <>
      {lfRestore && <RestoreBanner desk={desk} restore={lfRestore} rerun={rerun} />}
      <CompletionScreen
        result={result}
        dir={work.lfDir}
        pdName={persona.name}
        ttsProvider={provider}
        writeCost={work.lfWriteCost}
        madeSec={work.lfMadeSec}
        writeSec={work.lfWriteSec}
        openToken={lfOpenToken}
        onReset={startOver}
        {...(lfRestore && {
          restored: {
            reassemble: canReassemble ? { onClick: canReassemble, hint: hint.filter(Boolean).join(' ') } : null,
          },
        })}
      />
    </>
  )
}

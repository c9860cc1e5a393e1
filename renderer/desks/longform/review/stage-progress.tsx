import { useState } from 'react'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { renderBoldMarkup } from '../../../kit/texts/bold-markup.tsx'
import { useClock } from '../../../kit/use-clock.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import styles from './review-desk.module.css'
import { reviewSnapshots } from './review-reopening.ts'
import { reviewRemakeMode, reviewVoiceId } from './review-settings.ts'
import { hasCostMoney, reviewStageOf, reviewStages } from './review-stages.ts'

const longWaitMinutes = 15

/** A film review in the making. */
export function ReviewStageProgress({ desk }: { readonly desk: DeskViewModel }) {
  const { context } = useOfficeRoom()
  const confirm = useConfirm()
  const { member, persona, work, procDetail } = desk
  const { lfStartedAt, lfProjectId, pct } = work
  const [seen, setSeen] = useState({ detail: procDetail, stage: reviewStageOf(procDetail, 1) })
  if (seen.detail !== procDetail) setSeen({ detail: procDetail, stage: reviewStageOf(procDetail, seen.stage) })
  // Whoever comes back finds a stop that was asked for earlier.
  const [isStopping, setIsStopping] = useState(!context.runs.isRunning(member))
  const now = useClock(true)
  const seconds = lfStartedAt === null ? 0 : Math.max(0, Math.floor((now - lfStartedAt) / 1000))
  const minutes = Math.floor(seconds / 60)
  const stop = async () => {
    const remade = lfProjectId ? reviewSnapshots.get(lfProjectId)?.snap : null
    const order = remade ?? { remakeMode: reviewRemakeMode.get(), voiceId: reviewVoiceId.get() }
    const isSure = await confirm({
      title: '지금 중지할까요?',
      description: hasCostMoney(seen.stage, order) ? paidText : keptText,
      confirmLabel: '그래도 중지',
      cancelLabel: '계속 만들기',
    })
    if (!isSure) return
    setIsStopping(true)
    context.runs.drop(member)
  }
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h2 className={styles.title}>
          <Spinner small />
          의뢰 접수 — 제작 중입니다
        </h2>
        <span className={styles.quiet}>{minutes > 0 ? `${minutes}분째` : `${seconds}초째`}</span>
      </header>
      <div
        className={styles.track}
        role="progressbar"
        aria-label="제작 진행"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={pct}
      >
        <div className={styles.stripes} style={{ width: `${pct}%` }} />
      </div>
      <ol className={styles.stages}>
        {reviewStages.map(({ name, description, usual }, index) => {
          const isCurrent = index + 1 === seen.stage
          const state = isCurrent ? 'current' : index + 1 < seen.stage ? 'passed' : 'ahead'
          return (
            <li
              key={name}
              className={classNames(styles.stage, state === 'ahead' && styles.later)}
              aria-current={isCurrent ? 'step' : undefined}
            >
              <StepDot number={index + 1} state={state} />
              <div>
                <b>{name}</b>
                {isCurrent && (
                  <>
                    <span className={styles.dots} aria-hidden="true">
                      <i>.</i>
                      <i>.</i>
                      <i>.</i>
                    </span>
                    <p aria-live="polite">
                      {procDetail || description}
                      <span className={styles.quiet}>{` · 보통 ${usual}`}</span>
                    </p>
                  </>
                )}
              </div>
            </li>
          )
        })}
      </ol>
      <div className={styles.word}>
        <img className={styles.face} src={memberImages(persona.id).face} alt="" draggable={false} />
        <p className={styles.bubble}>
          {renderBoldMarkup(minutes >= longWaitMinutes ? longWaitText(minutes) : waitText)}
        </p>
      </div>
      <Button look="soft" disabled={isStopping} onClick={() => void stop()}>
        {isStopping ? '중지 요청됨 — 하던 단계만 마무리하고 멈춰요 (최대 30초)' : '중지하기'}
      </Button>
    </section>
  )
}

const paidText =
  '여기까지 만든 대본·목소리 비용은 이미 결제됐어요. 다만 전부 저장돼 있어서 — 같은 영화를 다시 맡기면 그대로 재사용되고, 그만큼만 싸게 끝나요.'
const keptText = '여기까지 한 일은 전부 저장돼 있어서 — 같은 영화를 다시 맡기면 그대로 재사용돼요.'
const waitText =
  '처음 맡기는 영화는 보통 **10~20분**, 한 번 만든 영화는 **3~5분**이면 됩니다 — **컴퓨터 성능에 따라 더 걸릴 수도** 있어요. 그동안 다른 탭에서 일 보셔도 돼요, 끝나면 여기에 결과를 올려 둘게요. 앱만 끄지 말아 주세요!'
const longWaitText = (minutes: number) =>
  `벌써 **${minutes}분**째네요 — 긴 영화나 **사양이 낮은 컴퓨터**면 **20~30분**까지도 갑니다. 멈춘 게 아니니 조금만 더 기다려 주세요. 위에서 점이 깜빡이고 막대가 흐르면 잘 돌고 있는 거예요!`

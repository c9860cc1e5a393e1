import { useState } from 'react'
import type { NarrationType } from '../../../../common/plot/plot-records.ts'
import { Button } from '../../../kit/button.tsx'
import { CopyButton } from '../../../kit/copy-button.tsx'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { plotSession } from '../session/plot-session.ts'
import type { PlotPlannerState } from '../session/plot-state.ts'
import { narrationTypeLabels, plotExportText } from '../session/plot-texts.ts'
import { EpisodeCard } from './episode-card.tsx'
import styles from './plot-planner.module.css'
import { ErrorBox, plotDurationText } from './replace-question.tsx'
import { canPlan } from './style-card.tsx'

interface PlanAreaProps {
  readonly state: PlotPlannerState
  readonly now: number
  readonly onNewWork: () => void
}

const otherType = (type: NarrationType): NarrationType => (type === 'highlight' ? 'story' : 'highlight')

export function PlanArea({ state, now, onNewWork }: PlanAreaProps) {
  const desktop = useDesktop()
  const [isLeaving, setIsLeaving] = useState(false)
  const { type, episodes, episodesType, scenesBusyAt, scenesError, narrations } = state
  if (scenesBusyAt > 0) {
    return (
      <section className={styles.card} role="status">
        <p className={styles.busyTitle}>
          <Spinner small />
          <span>{`${narrationTypeLabels[type]}으로 8편 기획 중…`}</span>
          <span className={styles.clock}>{plotDurationText(now - scenesBusyAt)}</span>
        </p>
        <p className={styles.note}>
          줄거리를 장면으로 쪼개 편마다 기승전결·제목 5개를 짜는 중이에요. 오면 나레이션을 이어서 써요.
        </p>
      </section>
    )
  }
  const used = episodesType ?? type
  const other = otherType(used)
  const done = (episodes ?? []).filter(({ no }) => narrations[no]?.kind === 'done').length
  return (
    <>
      {scenesError && <ErrorBox message={scenesError} />}
      {episodes && (
        <section className={styles.plan}>
          <div className={styles.head}>
            <StepDot number={3} state="current" />
            <h3 className={styles.cardTitle}>{`쇼츠 ${episodes.length}편 · ${narrationTypeLabels[used]}`}</h3>
            <span className={styles.note}>{`나레이션 ${done}/${episodes.length}`}</span>
            <span className={styles.grow} />
            <CopyButton text={plotExportText(state)} label="전체 복사" />
            <Button
              look="tiny"
              disabled={!canPlan(state)}
              title="지금 8편은 새로 뽑은 것으로 바뀌어요"
              onClick={() => {
                plotSession.update({ type: other })
                void plotSession.requestEpisodePlan(desktop)
              }}
            >
              {`${narrationTypeLabels[other]}으로 다시 뽑기`}
            </Button>
            {!isLeaving && (
              <Button look="tiny" onClick={() => setIsLeaving(true)}>
                새 작품
              </Button>
            )}
          </div>
          {isLeaving && (
            <p className={styles.question} role="alert">
              <span>지금 작품은 최근 프로젝트에 남아요 — 새로 시작할까요?</span>
              <Button
                look="tiny"
                onClick={() => {
                  plotSession.startNewWork(desktop)
                  setIsLeaving(false)
                  onNewWork()
                }}
              >
                새로 시작
              </Button>
              <Button look="tiny" onClick={() => setIsLeaving(false)}>
                취소
              </Button>
            </p>
          )}
          <div className={styles.episodes}>
            {episodes.map((episode) => (
              <EpisodeCard key={episode.no} episode={episode} slot={narrations[episode.no] ?? { kind: 'stopped' }} />
            ))}
          </div>
        </section>
      )}
    </>
  )
}

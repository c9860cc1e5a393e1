import { type CSSProperties, Fragment } from 'react'
import { plotMinChars } from '../../../../common/plot/plot-records.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { plotSession } from '../session/plot-session.ts'
import type { PlotPlannerState } from '../session/plot-state.ts'
import { narrationTypeLabels } from '../session/plot-texts.ts'
import { narrationStyles } from './narration-styles.ts'
import styles from './plot-planner.module.css'

export const canPlan = ({ plot, plotBusyAt, scenesBusyAt }: PlotPlannerState) =>
  plot.trim().length >= plotMinChars && plotBusyAt === 0 && scenesBusyAt === 0

export function StyleCard({ state }: { readonly state: PlotPlannerState }) {
  const desktop = useDesktop()
  const { type, plot, episodes } = state
  const length = plot.trim().length
  const isLongEnough = length >= plotMinChars
  return (
    <section className={styles.card}>
      <h3 className={styles.cardTitle}>
        <StepDot number={2} state={isLongEnough ? 'current' : 'ahead'} />
        나레이션 고르기
      </h3>
      <div className={styles.versus}>
        {narrationStyles.map(({ id, icon, accent, description, example }, index) => (
          <Fragment key={id}>
            {index > 0 && (
              <span className={styles.vs} aria-hidden="true">
                VS
              </span>
            )}
            <button
              type="button"
              aria-pressed={type === id}
              className={classNames(styles.style, type === id && styles.styleChosen)}
              style={{ '--style-accent': accent } as CSSProperties}
              onClick={() => plotSession.update({ type: id })}
            >
              <span className={styles.styleName}>
                {`${icon} ${narrationTypeLabels[id]}`}
                {type === id && <span className={styles.pill}>선택</span>}
              </span>
              <span className={styles.styleText}>{description}</span>
              <span className={styles.note}>{`예) ${example}`}</span>
            </button>
          </Fragment>
        ))}
      </div>
      <Button
        look="main"
        disabled={!canPlan(state)}
        title={isLongEnough ? '쇼츠 8편을 짜고, 편마다 나레이션까지 이어서 써요' : '① 에서 줄거리부터 받아 주세요'}
        onClick={() => void plotSession.requestEpisodePlan(desktop)}
      >
        {`${narrationTypeLabels[type]}${episodes ? '으로 8편 다시 뽑기' : '으로 쇼츠 8편 뽑기'} →`}
      </Button>
      {!isLongEnough && (
        <p className={styles.note}>
          {length > 0
            ? '줄거리가 너무 짧아요 — 200자 이상이어야 8편을 짤 수 있어요.'
            : '① 에서 줄거리를 받으면 열려요.'}
        </p>
      )}
    </section>
  )
}

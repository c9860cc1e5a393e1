import { groupedNumber } from '../../../../common/number-text.ts'
import { Button } from '../../../kit/button.tsx'
import { CopyButton } from '../../../kit/copy-button.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { plotSession } from '../session/plot-session.ts'
import type { PlotPlannerState } from '../session/plot-state.ts'
import { pastedLabel, workLabel } from '../session/plot-texts.ts'
import styles from './plot-planner.module.css'
import type { Replacing } from './plot-planner-screen.tsx'
import { ReplaceQuestion } from './replace-question.tsx'

interface PlotCardProps {
  readonly state: PlotPlannerState
  readonly replacing: Replacing
  readonly editing: { readonly isEditing: boolean; readonly setIsEditing: (isEditing: boolean) => void }
}

const previewLength = 600

/** The plot that the shorts are planned from, to be read and put right. */
export function PlotCard({ state, replacing, editing: { isEditing, setIsEditing } }: PlotCardProps) {
  const desktop = useDesktop()
  const { plot, plotFor, title, source } = state
  const isBusy = state.plotBusyAt > 0 || state.scenesBusyAt > 0
  const name = plotFor ? workLabel(plotFor) : title.trim()
  const url = source?.url
  return (
    <section className={styles.card}>
      <div className={styles.head}>
        <h3 className={styles.cardTitle}>{`📜 ${name} 줄거리`}</h3>
        <span className={styles.tag}>{source ? source.label : pastedLabel}</span>
        {source?.searched && source.kind === 'namu' && <span className={styles.tag}>Google 검색으로 보강</span>}
        <span className={styles.note}>{`${groupedNumber(plot.trim().length)}자`}</span>
      </div>
      <div className={styles.row}>
        {url && (
          <Button look="tiny" onClick={() => openLink(desktop, url)}>
            문서 열기
          </Button>
        )}
        <CopyButton text={plot} name="줄거리 복사" />
        <Button look="tiny" onClick={() => setIsEditing(!isEditing)}>
          {isEditing ? '접기 ⌃' : '펼쳐서 고치기 ⌄'}
        </Button>
        <Button
          look="tiny"
          disabled={isBusy || !plotFor}
          title={plotFor ? `「${workLabel(plotFor)}」 줄거리를 다시 가져와요` : ''}
          onClick={() => replacing.ask('plot')}
        >
          다시 가져오기
        </Button>
      </div>
      <ReplaceQuestion replacing={replacing} by="plot" />
      {isEditing ? (
        <textarea
          className={styles.area}
          rows={18}
          value={plot}
          aria-label="줄거리 고치기"
          onChange={(event) => plotSession.update({ plot: event.target.value, isPlotEdited: true })}
        />
      ) : (
        <button type="button" className={styles.preview} onClick={() => setIsEditing(true)}>
          {plot.slice(0, previewLength)}
        </button>
      )}
    </section>
  )
}

import { groupedNumber } from '../../../../common/number-text.ts'
import { longestTitle, type PlotKind, sameWork } from '../../../../common/plot/plot-records.ts'
import type { StaffEntry } from '../../../../common/staff/staff-entry.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import type { UnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { plotSession } from '../session/plot-session.ts'
import type { PlotPlannerState } from '../session/plot-state.ts'
import { validateWork } from '../session/plot-texts.ts'
import styles from './plot-planner.module.css'
import type { Replacing } from './plot-planner-screen.tsx'
import { ErrorBox, plotDurationText, ReplaceQuestion } from './replace-question.tsx'

interface WorkCardProps {
  /** A plot of the user's own, while they paste it. */
  readonly paste: UnfinishedText
  readonly state: PlotPlannerState
  readonly copy: Pick<StaffEntry, 'inputPh' | 'cta' | 'tip' | 'reassure'>
  readonly now: number
  readonly replacing: Replacing
}

export function WorkCard(props: WorkCardProps) {
  const isFetching = props.state.plotBusyAt > 0
  return (
    <section className={styles.card}>
      <h3 className={styles.cardTitle}>
        <StepDot number={1} state="current" />
        작품 정하기
      </h3>
      {isFetching ? <Fetching {...props} /> : <WorkForm {...props} />}
    </section>
  )
}

const lookupMs = 8_000

function Fetching({ state, copy, now }: WorkCardProps) {
  const { plotBusyFor, plotBusyAt, title } = state
  const episode = plotBusyFor?.episode ? ` ${plotBusyFor.episode}화` : ''
  const elapsed = now - plotBusyAt
  return (
    <>
      <p className={styles.busyTitle}>
        <span>{`「${plotBusyFor?.title ?? title.trim()}」${episode} 줄거리 가져오는 중`}</span>
        <span className={styles.clock}>{plotDurationText(elapsed)}</span>
      </p>
      <p className={styles.busyLine} role="status">
        <Spinner small />
        {elapsed < lookupMs ? '나무위키에서 줄거리 찾는 중…' : '줄거리 정리하는 중… 결말까지 쓰느라 1~2분 걸려요'}
      </p>
      {copy.reassure && <p className={styles.note}>{copy.reassure}</p>}
      <Button look="quiet" onClick={() => plotSession.stopPlotFetch()}>
        그만두기
      </Button>
    </>
  )
}

const kinds: readonly (readonly [kind: PlotKind, label: string])[] = [
  ['movie', '영화'],
  ['drama', '드라마'],
]

const digitsOf = (text: string, most: number) => text.replaceAll(/\D/g, '').slice(0, most)

function WorkForm({ paste, state, copy, replacing }: WorkCardProps) {
  const { title, year, kind, episodeNo, plot, plotFor, pasteOpen, plotError } = state
  const isPlanning = state.scenesBusyAt > 0
  const hasTitle = title.trim() !== ''
  const typed = validateWork(state)
  const isSamePlot = plot.trim() !== '' && 'work' in typed && sameWork(typed.work, plotFor)
  const change = (patch: Partial<PlotPlannerState>) => plotSession.update({ ...patch, plotError: null })
  const canFetch = hasTitle && !isPlanning
  return (
    <>
      <input
        className={styles.field}
        value={title}
        maxLength={longestTitle}
        placeholder={copy.inputPh}
        aria-label="작품 이름"
        spellCheck={false}
        onChange={(event) => change({ title: event.target.value })}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && !event.nativeEvent.isComposing && canFetch) replacing.ask('input')
        }}
      />
      <div className={styles.fields}>
        <input
          className={styles.field}
          value={year}
          inputMode="numeric"
          placeholder="연도 (선택)"
          aria-label="개봉·방영 연도"
          onChange={(event) => change({ year: digitsOf(event.target.value, 4) })}
        />
        <fieldset className={styles.switch} aria-label="작품 구분">
          {kinds.map(([option, label]) => (
            <button
              key={option}
              type="button"
              aria-pressed={kind === option}
              className={classNames(styles.switchButton, kind === option && styles.chosen)}
              onClick={() => change({ kind: option })}
            >
              {label}
            </button>
          ))}
        </fieldset>
        {kind === 'drama' && (
          <input
            className={styles.field}
            value={episodeNo}
            inputMode="numeric"
            placeholder="회차 (비우면 전체)"
            aria-label="회차"
            onChange={(event) => change({ episodeNo: digitsOf(event.target.value, 3) })}
          />
        )}
      </div>
      <Button
        look="main"
        disabled={!canFetch}
        title={hasTitle ? (copy.tip ?? '') : '작품 이름을 넣어 주세요'}
        onClick={() => replacing.ask('input')}
      >
        {`${copy.cta}${isSamePlot ? ' (다시)' : ''} →`}
      </Button>
      <ReplaceQuestion replacing={replacing} by="input" />
      {copy.reassure && <p className={styles.note}>{copy.reassure}</p>}
      <button
        type="button"
        className={styles.link}
        aria-expanded={pasteOpen}
        onClick={() => plotSession.update({ pasteOpen: !pasteOpen })}
      >
        {pasteOpen ? '붙여넣기 닫기' : '줄거리 직접 붙여넣기'}
      </button>
      {pasteOpen && (
        <>
          <textarea
            className={styles.area}
            rows={7}
            value={paste.text}
            placeholder="가진 줄거리를 결말까지 붙여 넣어 주세요(200자 이상). 위 작품 이름이 같이 쓰여요."
            aria-label="붙여 넣을 줄거리"
            onChange={(event) => paste.type(event.target.value)}
          />
          <div className={styles.row}>
            <Button look="soft" disabled={!canFetch} onClick={() => replacing.ask('paste')}>
              이 줄거리로 쓰기
            </Button>
            <span className={styles.note}>{`${groupedNumber(paste.text.trim().length)}자`}</span>
          </div>
          <ReplaceQuestion replacing={replacing} by="paste" />
        </>
      )}
      {plotError && <ErrorBox message={plotError} />}
    </>
  )
}

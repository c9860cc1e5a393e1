import { useState } from 'react'
import { type PlotWork, sameWork } from '../../../../common/plot/plot-records.ts'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useClock } from '../../../kit/use-clock.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { plotSession, usePlotPlanner } from '../session/plot-session.ts'
import { isOwnPlot } from '../session/plot-state.ts'
import { validateWork } from '../session/plot-texts.ts'
import { PlanArea } from './plan-area.tsx'
import { PlotCard } from './plot-card.tsx'
import styles from './plot-planner.module.css'
import { StyleCard } from './style-card.tsx'
import { WorkCard } from './work-card.tsx'

/** Which button asks whether the plan may be replaced. */
export type ReplacePrompt = 'input' | 'paste' | 'plot'

/** From the name of a film or series to eight planned shorts, in three steps on one page. */
export default function PlotPlannerScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  const desktop = useDesktop()
  const state = usePlotPlanner()
  const paste = useUnfinishedText(desk.member, 'plot')
  const now = useClock(state.plotBusyAt > 0 || state.scenesBusyAt > 0)
  const [isEditing, setIsEditing] = useState(false)
  const [prompt, setPrompt] = useState<ReplacePrompt | null>(null)

  const fetch = (work?: PlotWork) => {
    setIsEditing(false)
    void plotSession.fetchPlot(desktop, work)
  }
  const actions: Readonly<Record<ReplacePrompt, () => void>> = {
    input: () => fetch(),
    paste: () => {
      if (!plotSession.takePastedPlot(paste.text, desktop)) return
      paste.taken(paste.text)
      setIsEditing(false)
    },
    plot: () => state.plotFor && fetch(state.plotFor),
  }
  const typed = validateWork(state)
  /** Another work's plot is filed before it goes; this one's would be written over. */
  const losesOwnPlot = (which: ReplacePrompt) =>
    isOwnPlot(state) && (which === 'plot' || ('work' in typed && sameWork(typed.work, state.plotFor)))
  /** A new plot takes the plan away, and what the user has written, so they are asked first. */
  const replacing = {
    prompt,
    question: state.episodes ? replacesPlanText : replacesOwnPlotText,
    ask: (which: ReplacePrompt) => {
      if (state.episodes || losesOwnPlot(which)) setPrompt(which)
      else actions[which]()
    },
    run: (which: ReplacePrompt) => {
      setPrompt(null)
      actions[which]()
    },
    cancel: () => setPrompt(null),
  }
  const hasPlot = state.plot.trim() !== ''
  return (
    <div className={styles.room}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        marginBottom={8}
        zoomSrc={memberImages(desk.member).portrait}
        action={<ResumeButton member={desk.member} />}
      />
      {plotSession.hidesNewerWork && <p className={styles.question}>{newerWorkText}</p>}
      <div className={styles.steps}>
        <WorkCard paste={paste} state={state} copy={desk.persona} now={now} replacing={replacing} />
        <StyleCard state={state} />
      </div>
      {hasPlot && <PlotCard state={state} replacing={replacing} editing={{ isEditing, setIsEditing }} />}
      <PlanArea
        state={state}
        now={now}
        onNewWork={() => {
          setIsEditing(false)
          setPrompt(null)
        }}
      />
    </div>
  )
}

const newerWorkText =
  '새 버전 앱에서 하던 작품이 있어요 — 지금 앱으로는 열 수 없어 그대로 두었어요. 이어서 하려면 앱을 업데이트해 주세요.'
const replacesPlanText = '받아 둔 8편·나레이션이 지워져요. 줄거리를 바꿀까요?'
const replacesOwnPlotText = '직접 쓰신 줄거리가 새 글로 바뀌어요. 줄거리를 바꿀까요?'

export interface Replacing {
  readonly question: string
  readonly prompt: ReplacePrompt | null
  readonly ask: (which: ReplacePrompt) => void
  readonly run: (which: ReplacePrompt) => void
  readonly cancel: () => void
}

import { pathBaseName } from '../../../common/path-parts.ts'
import { LiveLine } from '../../kit/live-line.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { PanelCard, PanelFacts } from '../../kit/panel-card.tsx'
import { ProgressBar } from '../../kit/progress-bar.tsx'
import { openPath } from '../../kit/service/open-path.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { useDraftGenerating } from '../../production/draft/production-stores.ts'
import { type FinishedExport, finishedExports, productionSignals } from '../../production/progress/figure-signals.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { loadStyleProfile } from '../../style-editor/style-profile.ts'
import { remakeDeskOf } from './remake-desks.ts'
import styles from './remake-panel.module.css'

const exportsShown = 4

interface RemakePanelProps {
  readonly desk: DeskViewModel
}

/** The member beside their desk. */
export default function RemakePanel({ desk }: RemakePanelProps) {
  const writing = useDraftGenerating(desk.work.extract)
  const { figure } = remakeDeskOf(desk.member)
  if (!figure) return <WorkList desk={desk} />
  const signals = productionSignals(desk, { writing, matching: desk.work.origMatching })
  return <StandingFigure name={desk.persona.name} signals={signals} {...figure} />
}

/** For who has no figure: the work at hand, what came out of it, and how it is made. */
function WorkList({ desk }: RemakePanelProps) {
  const { bridge } = useOfficeRoom().context
  const finished = finishedExports(desk.work.exp).slice(0, exportsShown)
  return (
    <>
      <PanelCard title="🎬 지금 만드는 중">
        <CurrentWork desk={desk} />
      </PanelCard>
      <PanelCard title="✅ 최근 내보낸 초안">
        {finished.length === 0 && <p className={styles.note}>앱을 켠 뒤 내보낸 초안이 여기 쌓여요.</p>}
        {finished.map((draft) => (
          <FinishedDraft key={draft.path} draft={draft} onOpen={(path) => void openPath(bridge, path)} />
        ))}
      </PanelCard>
      <DirectorNote member={desk.member} name={desk.persona.name} />
    </>
  )
}

function CurrentWork({ desk }: RemakePanelProps) {
  const exporting = Object.values(desk.work.exp).find((progress) => progress.phase === 'exporting')
  if (!exporting && !desk.busy) {
    return <p className={styles.note}>지금은 쉬는 중이에요 — 원본을 맡기면 시작해요.</p>
  }
  const text = exporting ? exporting.detail || '초안 내보내는 중이에요' : desk.procDetail || desk.procTitle
  return (
    <>
      <LiveLine>{text}</LiveLine>
      <ProgressBar label={text} percent={Math.max(1, exporting?.pct ?? desk.work.pct)} />
    </>
  )
}

interface FinishedDraftProps {
  readonly draft: FinishedExport
  readonly onOpen: (path: string) => void
}

function FinishedDraft({ draft, onOpen }: FinishedDraftProps) {
  const facts = [draft.doneAt && dayLabel(draft.doneAt, pageTimers.now()), draft.warnings?.length && '⚠ 확인할 것 있음']
  return (
    <button type="button" className={styles.draft} title="초안 폴더 열기" onClick={() => onOpen(draft.path)}>
      <span className={styles.words}>
        <span className={styles.name}>{pathBaseName(draft.path)}</span>
        <span className={styles.note}>{facts.filter(Boolean).join(' · ')}</span>
      </span>
      📁 열기
    </button>
  )
}

/** "오늘", "어제", "3/7" */
function dayLabel(at: number, now: number): string {
  const day = new Date(at)
  const startOfDay = (moment: Date) => new Date(moment.getFullYear(), moment.getMonth(), moment.getDate()).getTime()
  const daysAgo = Math.round((startOfDay(new Date(now)) - startOfDay(day)) / 86_400_000)
  if (daysAgo <= 0) return '오늘'
  return daysAgo === 1 ? '어제' : `${day.getMonth() + 1}/${day.getDate()}`
}

function DirectorNote({ member, name }: { readonly member: string; readonly name: string }) {
  const style = loadStyleProfile(member)
  return (
    <PanelCard title="📝 연출 노트">
      <PanelFacts
        facts={[
          ['완성본 받는 곳', style.deliverTo === 'premiere' ? '프리미어' : '캡컷'],
          [
            '화면',
            style.letterbox
              ? `레터박스 위 ${style.letterboxTop}% · 아래 ${style.letterboxBottom}%`
              : `확대 ${style.zoomPct}%`,
          ],
          ['나레이션 목소리', style.ttsVoice ? '직접 고른 목소리' : '기본'],
        ]}
      />
      <p className={styles.note}>
        {`연출 노트는 ${name}가 기억해 둔 대표님 취향이에요 — 화면 안 「연출 노트」에서 바꿔요.`}
      </p>
    </PanelCard>
  )
}

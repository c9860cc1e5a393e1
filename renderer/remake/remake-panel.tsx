/*
 * Draws the side panel of a remake desk as three cards: the work under way, the latest finished
 * exports and the member's stored style. The desk's map of exports feeds the first two, read once
 * for a running export and once for finished ones, while the style card loads its profile by
 * member id. The panel keeps no state, so the day labels and the style are worked out again when
 * it renders.
 */
import { pathBaseName } from '../../common/path-parts.ts'
import { LiveLine } from '../kit/live-line.tsx'
import { pageTimers } from '../kit/page-timers.ts'
import { TeamProgress } from '../kit/team-progress.tsx'
import type { DeskOf } from '../office/desk/desk-view-model.ts'
import { type FinishedExport, finishedExports } from '../office/desk/figure-signals.ts'
import { PanelCard, PanelFacts } from '../office/desk/panel-card.tsx'
import { loadStyleProfile } from '../style-editor/style-profile.ts'
import styles from './remake-panel.module.css'

const exportsShown = 4

/** For remake desks whose member has no figure: the work at hand, what came out of it, and how it is made. */
export function RemakePanel({ desk }: { readonly desk: DeskOf<'remake'> }) {
  const finished = finishedExports(desk.prodExp).slice(0, exportsShown)
  return (
    <>
      <PanelCard title="🎬 지금 만드는 중">
        <WorkAtHand desk={desk} />
      </PanelCard>
      <PanelCard title="✅ 최근 내보낸 초안">
        {finished.length === 0 && <p className={styles.note}>앱을 켠 뒤 내보낸 초안이 여기 쌓여요.</p>}
        {finished.map((draft) => (
          <FinishedDraft key={draft.path} draft={draft} onOpen={desk.prodOpenPath} />
        ))}
      </PanelCard>
      <DirectorNote member={desk.active} name={desk.cur.name} />
    </>
  )
}

function WorkAtHand({ desk }: { readonly desk: DeskOf<'remake'> }) {
  // A running export goes before the desk's other work, even when both are under way. Of several
  // running exports, the first one in the map is shown.
  const exporting = Object.values(desk.prodExp).find((progress) => progress.phase === 'exporting')
  if (!exporting && !desk.busy) {
    return <p className={styles.note}>지금은 쉬는 중이에요 — 원본을 맡기면 시작해요.</p>
  }
  // An empty detail falls through to the next text. The percent below uses ?? instead, so an
  // export at 0 keeps its own value and is raised to 1, rather than borrowing the desk's procPct.
  const text = exporting ? exporting.detail || '초안 내보내는 중이에요' : desk.procDetail || desk.procTitle
  return (
    <>
      <LiveLine>{text}</LiveLine>
      <TeamProgress label={text} percent={Math.max(1, exporting?.pct ?? desk.procPct)} />
    </>
  )
}

interface FinishedDraftProps {
  readonly draft: FinishedExport
  readonly onOpen: (path: string) => void
}

function FinishedDraft({ draft, onOpen }: FinishedDraftProps) {
  // A missing doneAt or an empty warnings list leaves a falsy entry, which the filter below drops,
  // so the dot stands only between two facts that are both there.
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
  // Both times are cut to local midnight first, so 23:50 seen at 00:10 counts as one day although
  // only 20 minutes went by. Rounding takes up clock changes: a day of 23 hours gives 0.96, which
  // still becomes 1.
  const daysAgo = Math.round((startOfDay(new Date(now)) - startOfDay(day)) / 86_400_000)
  // A time that lies ahead of now, as after the clock was set back, gives a negative count and
  // reads as today.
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

import { TeamButton } from '../../kit/team-button.tsx'
import type { DeskOf } from '../../office/desk/desk-view-model.ts'
import { ScriptWorkspace } from '../workspace/script-workspace.tsx'
import styles from './remake-workspace.module.css'

interface RemakeWorkspaceProps {
  readonly desk: DeskOf<'prod' | 'remake'>
  /** As whom the workspace works. */
  readonly member: string
  /** What to bring along when the analysis has to be done again. */
  readonly materials: string
}

/** The script workspace on a desk that has read its reference. */
export function RemakeWorkspace({ desk, member, materials }: RemakeWorkspaceProps) {
  if (!desk.prodExtract) {
    return (
      <section className={styles.nothing}>
        <h2>분석 결과가 없어요</h2>
        <p>{`처음으로 돌아가 ${materials} 주세요.`}</p>
        <TeamButton look="soft" onClick={desk.onReset}>
          ← 처음으로
        </TeamButton>
      </section>
    )
  }
  return (
    <ScriptWorkspace
      key={desk.active}
      member={member}
      stage={desk.stage === 'export' ? 'export' : 'compose'}
      onTo={desk.prodTo}
      onReset={desk.onReset}
      extract={desk.prodExtract}
      srcUrl={desk.prodSrcUrl}
      jobId={desk.prodJobId}
      exp={desk.prodExp}
      busyExport={desk.prodExporting}
      onExport={desk.prodExport}
      prewarm={desk.prodPrewarm}
      prodTimes={desk.prodTimes}
      onOpenPath={desk.prodOpenPath}
      autoPilot={desk.autoPilot}
      onAutoPilotOff={desk.onAutoPilotOff}
      restoredFrom={desk.prodRestoredFrom}
      lastResult={desk.prodLastResult}
      {...(desk.kind === 'remake' && originalOf(desk))}
    />
  )
}

function originalOf(desk: DeskOf<'remake'>) {
  return {
    original: desk.prodOriginal,
    origMatching: desk.prodOrigMatching,
    matchStartedAt: desk.prodMatchStartedAt,
    matchPct: desk.prodMatchPct,
    matchDetail: desk.prodMatchDetail,
    origError: desk.prodOrigError,
    matchStalled: desk.prodMatchStalled,
    onResumeMatch: desk.prodResumeMatch,
    pickMiss: desk.prodPickMiss,
    rematchBusy: desk.prodRematchBusy,
    onRematch: desk.prodRematch,
    onFindOriginal: desk.prodFindOriginal,
  }
}

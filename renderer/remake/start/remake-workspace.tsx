/*
 * Fits a desk's view model to the script workspace. Without an extract it offers to start over,
 * worded for the kind of desk; with one it passes the desk's state and callbacks on. Remake desks
 * also hand over the state of the match with the original.
 */
import type { DeskOf } from '../../office/desk/desk-view-model.ts'
import { StartOverCard } from '../../production/start-over-card.tsx'
import { ScriptWorkspace } from '../workspace/script-workspace.tsx'

/** Whose ways the workspace knows. Any other member works as the first. */
const workers = { prod: ['merrit'], remake: ['zorrow', 'vadivuv', 'quenna'] } as const

/** What to bring along when the analysis has to be done again. */
const materials = {
  prod: '쇼츠 링크를 넣고 제작을 다시 시작해',
  remake: '원본과 레퍼런스를 넣고 다시 맡겨',
}

/** The script workspace on a desk that has read its reference. */
export function RemakeWorkspace({ desk }: { readonly desk: DeskOf<'prod' | 'remake'> }) {
  // This has to come first: the workspace below takes the extract as given, and the check also
  // narrows its type.
  if (!desk.prodExtract) {
    return (
      <StartOverCard
        title="분석 결과가 없어요"
        text={`처음으로 돌아가 ${materials[desk.kind]} 주세요.`}
        onStartOver={desk.onReset}
      />
    )
  }
  // The key makes React mount a new workspace when the active member changes, so local state of
  // one member's script doesn't carry over to the next. A remake member outside the list works as
  // 'zorrow', and a stage other than 'export' opens as 'compose'.
  return (
    <ScriptWorkspace
      key={desk.active}
      member={workers[desk.kind].find((member) => member === desk.active) ?? workers[desk.kind][0]}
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

/**
 * Takes a remake desk only, so the caller checks the kind first. For a 'prod' desk that check
 * yields false, and spreading false adds no props.
 */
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

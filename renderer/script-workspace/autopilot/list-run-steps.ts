import type { MatchFailure } from '../../production/failures/match-failure.ts'
import type { WorkspaceTarget } from '../workspace-host.ts'

/** The steps of a production without the user, as its view lists them. */
export interface RunStep {
  readonly state: 'done' | 'running' | 'ahead' | 'failed'
  readonly text: string
}

export interface RunMoment {
  readonly target: WorkspaceTarget
  readonly refLineCount: number
  readonly origMatching: boolean
  readonly isMissing: boolean
  readonly failure: MatchFailure['kind']
  /** Percent of the reference that was found; null without a match. */
  readonly coverage: number | null
  readonly hasScripts: boolean
  readonly isWriting: boolean
  readonly lineCount: number
  readonly narrationCount: number
  /** Name of the service that speaks; null while it is unknown. */
  readonly voice: string | null
  readonly isExporting: boolean
}

const exportTexts: Readonly<Record<WorkspaceTarget, readonly [before: string, now: string]>> = {
  install: ['컷·자막·프레이밍 → 캡컷 시안', '캡컷에 거는 중…'],
  premiere: ['프리미어 프로젝트(.prproj)', '프리미어에 거는 중…'],
}

export function listRunSteps(now: RunMoment): readonly RunStep[] {
  const [before, exporting] = exportTexts[now.target]
  const state = now.isExporting ? 'running' : 'ahead'
  return [
    { state: 'done', text: `레퍼런스 뜯기 — 대본 ${now.refLineCount}줄, 대사/나레이션 구분` },
    matchStep(now),
    scriptStep(now),
    now.lineCount > 0
      ? { state: 'done', text: `콘티 조합 — ${now.lineCount}줄` }
      : { state: 'ahead', text: '콘티 조합' },
    ...(now.narrationCount > 0
      ? [{ state, text: `나레이션 ${now.narrationCount}줄 — ${now.voice ?? '기본'} 목소리로 녹음` } as const]
      : []),
    { state, text: now.isExporting ? exporting : before },
  ]
}

function matchStep({ origMatching, isMissing, failure, coverage }: RunMoment): RunStep {
  if (origMatching) return { state: 'running', text: '원본에서 장면 찾는 중…' }
  if (isMissing) {
    const text = failure === 'blocked' ? '레퍼런스를 못 읽어 원본 대조를 못 했어요' : '원본을 못 찾았어요'
    return { state: 'failed', text }
  }
  return { state: 'done', text: `원본과 장면 맞추기${coverage === null ? '' : ` — ${coverage}%`}` }
}

function scriptStep({ hasScripts, isWriting }: RunMoment): RunStep {
  if (hasScripts) return { state: 'done', text: '대본 변주 — 1안 채택' }
  return isWriting ? { state: 'running', text: '대본 변주 뽑는 중…' } : { state: 'ahead', text: '대본 변주' }
}

import { isRecord, recordOf } from '../../../../common/json-fields.ts'
import { numberOrNull, text } from '../../../../common/json-shape.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { ProjectMode } from '../../../../common/projects/manifest-compat.ts'
import type { MovieReviewRerunPlan, MovieReviewState } from '../../../../common/projects/movie-review-state.ts'
import type { OpenedProject } from '../../../../common/projects/open-result.ts'
import { registerAccountReset } from '../../../kit/account/account-resets.ts'
import type { ConfirmOptions } from '../../../kit/dialogs/confirm.tsx'
import { wonText } from '../../../longform/reopening/revoicing.ts'
import { lastFinishedRun, runResultSummary, storedRuns } from '../../../longform/reopening/run-results.ts'
import { longformStateDefaults, type MemberProductionState } from '../../../office/state/member-state.ts'
import { newerFolderText, noFinishedEpisodeText, noFinishedEpisodeTitle } from './review-texts.ts'

/** The settings that an episode was made with. */
export type ReviewSnapshot = Pick<
  MovieReviewState,
  'referenceUrl' | 'remakeMode' | 'reviewStyle' | 'style' | 'voiceId' | 'channelName' | 'ttsSpeed'
>

/** Null when it can't be told how the episode was made, so that it can't be made again. */
export function reviewSnapshot(state: unknown): ReviewSnapshot | null {
  const { remakeMode, style, ttsSpeed, ...stored } = recordOf(state)
  if (remakeMode !== 'copy' && remakeMode !== 'vary') return null
  const speed = numberOrNull(ttsSpeed)
  return {
    referenceUrl: text(stored.referenceUrl).slice(0, 2_000),
    remakeMode,
    reviewStyle: text(stored.reviewStyle).slice(0, 64),
    style: isRecord(style) ? style : null,
    voiceId: text(stored.voiceId).slice(0, 256),
    channelName: text(stored.channelName).slice(0, 200),
    ttsSpeed: speed !== null && speed > 0 ? speed : null,
  }
}

/** How the open episodes were made, by project, for as long as they may be made again. */
export const reviewSnapshots = new Map<string, { readonly snap: ReviewSnapshot | null; readonly mode: ProjectMode }>()
registerAccountReset('review-snapshots', () => reviewSnapshots.clear())

export type ReviewLanding =
  | { readonly kind: 'refuse'; readonly title: string; readonly message: string }
  | {
      readonly kind: 'land'
      readonly result: LongformResult
      readonly snap: ReviewSnapshot | null
      /** When the script was paid for; null for one that cost nothing. */
      readonly paidAt: string | null
    }

export function reviewProjectLanding(opened: OpenedProject): ReviewLanding {
  const finished = lastFinishedRun(storedRuns(opened.manifest))
  if (!finished) return { kind: 'refuse', title: noFinishedEpisodeTitle, message: noFinishedEpisodeText }
  const result = runResultSummary(finished, opened)
  const paidAt = result.scriptUsd ? finished.endedAt : null
  return { kind: 'land', result, snap: reviewSnapshot(opened.manifest.state), paidAt }
}

export function reviewRestoredState(
  { result, paidAt }: Extract<ReviewLanding, { readonly kind: 'land' }>,
  projectId: string,
  now: number,
): Partial<MemberProductionState> {
  return {
    ...longformStateDefaults,
    stage: 'result',
    pct: 100,
    lfPhase: 'done',
    lfResult: result,
    lfProjectId: projectId,
    lfRestoredAt: now,
    lfWriteCost: paidAt ? { paidAt } : null,
  }
}

export type RemakeAgainPlan =
  | { readonly kind: 'newer'; readonly message: string }
  | {
      readonly kind: 'go'
      /** To be agreed to first: the script costs again. */
      readonly confirm: ConfirmOptions | null
      /** The new draft takes the place of the last one in CapCut. */
      readonly replaceDraft: boolean
    }

export function remakeAgainPlan(plan: MovieReviewRerunPlan, snap: ReviewSnapshot): RemakeAgainPlan {
  if (plan.newerArtifact) return { kind: 'newer', message: newerFolderText }
  const lines = [...plan.reasons.map(({ message }) => `· ${message}`), remakeAgainCostText(plan), '계속할까요?']
  const confirm = {
    title: '대본을 새로 써야 해요 — 비용이 들어요',
    description: lines.join('\n'),
    confirmLabel: '새로 써서 만들기',
    danger: false,
  }
  return {
    kind: 'go',
    confirm: plan.rewrite ? confirm : null,
    replaceDraft: snap.remakeMode === 'copy' && snap.referenceUrl.trim() !== '',
  }
}

function remakeAgainCostText({ mode, estClaudeUsd, ttsLines }: MovieReviewRerunPlan): string {
  const voice = ttsLines ? `목소리 전 ${ttsLines}줄` : '목소리 전 줄'
  if (mode === 'copy') return `클로드 비용 없음(그대로 모드) + ${voice}을 새로 만들어요.`
  const price = estClaudeUsd === undefined ? '' : `(약 ${wonText(estClaudeUsd)})`
  return `클로드 비용${price} + ${voice}을 새로 만들어요.`
}

import type { ExportPayload } from '../../../../common/production/export-progress.ts'
import type { RemakeExportRequest } from '../../../../common/production/remake-export.ts'
import type { MemberProductionState } from '../../../office/state/member-state.ts'
import { buildRemakeExportRequest, type NarrationPlan } from '../../../production/export/export-request.ts'
import { styleRenderParams } from '../../../style-editor/render-params.ts'
import { loadStyleProfile } from '../../../style-editor/style-profile.ts'
import { remakeDeskOf } from '../remake-desks.ts'

export interface DeskExport {
  readonly member: string
  readonly work: MemberProductionState
  readonly url: string
  readonly workDir: string
  readonly payload: ExportPayload
  readonly tts: NarrationPlan | null
}

/** The final script with what its desk adds: the matched original, the member's style and the manner of its cuts. */
export function deskExportRequest({ member, work, url, workDir, payload, tts }: DeskExport): RemakeExportRequest {
  const { scenes, exactSubtitles, exportSwitches } = remakeDeskOf(member)
  // Seconds count only when there is one for every line.
  const hasTimes = payload.lines.length > 0 && payload.lineRefSecs?.length === payload.lines.length
  return {
    ...buildRemakeExportRequest({
      url,
      lines: payload.lines,
      draftName: work.extract?.title || 'remake',
      workDir,
      layout: null,
      screenTexts: payload.screenTexts,
      topText: payload.topText,
      lineRefSecs: (hasTimes && payload.lineRefSecs) || [],
      lineRefTexts: payload.lineRefTexts ?? [],
      subtitleExactTiming: hasTimes && exactSubtitles,
      referenceSource: scenes === 'reference',
      style: styleRenderParams(loadStyleProfile(member)),
      tts,
      cutMedia: payload.cutMedia ?? [],
      spareMedia: payload.spareMedia ?? [],
      originalClips: work.origClips ?? [],
      unmatchedRanges: work.original?.unmatched_ranges ?? [],
    }),
    ...(work.remakeSrt ? { srt_path: work.remakeSrt } : { no_speculative_fill: true }),
    ...exportSwitches,
    agent_id: member,
    ...(work.jobId && { job_id: work.jobId }),
  }
}

/*
 * Builds the request that the runner gets for a desk's export. The payload brings the final lines
 * and chosen media, the work state brings the title, matched clips and job id, and the member's
 * defaults and stored style settle the rest. buildRemakeExportRequest makes the base, and the
 * fields spread after it win wherever a name occurs twice.
 */
import type { RemakeExportRequest } from '../../../common/production/remake-export.ts'
import type { MemberProductionState } from '../../office/state/member-state.ts'
import type { ExportPayload } from '../../production/export/export-progress.ts'
import { lineRefTiming, productionDefaults } from '../../production/production-defaults.ts'
import { styleRenderParams } from '../../style-editor/render-params.ts'
import { loadStyleProfile } from '../../style-editor/style-profile.ts'
import { buildRemakeExportRequest, type NarrationPlan } from './export-request.ts'

/** How the runner cuts for a desk, where it differs from the others. */
const deskSwitches: Readonly<Record<string, Readonly<Record<string, true>>>> = {
  vadivuv: { continuous_cuts: true },
  quenna: {
    narration_whole_sentence: true,
    subtitle_half_sentence: true,
    uniform_framing: true,
    mid_form_pacing: true,
  },
}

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
  // With any decorLayout but 'editor' the request carries a null layout, even if the payload has
  // one.
  const { decorLayout, sourceMode } = productionDefaults(member)
  // The line count and the reference seconds must come from the same payload as the lines sent
  // below, since the timing is worked out for that number of lines.
  const { lineRefSecs, subtitleExactTiming } = lineRefTiming(member, payload.lines.length, payload.lineRefSecs)
  // The request has either srt_path or no_speculative_fill, never both from these spreads. A
  // member without an entry in deskSwitches spreads undefined, which adds nothing, and an empty
  // job id is left out instead of being sent.
  return {
    ...buildRemakeExportRequest({
      url,
      lines: payload.lines,
      draftName: work.extract?.title || 'remake',
      workDir,
      layout: decorLayout === 'editor' ? payload.layout : null,
      screenTexts: payload.screenTexts,
      topText: payload.topText,
      lineRefSecs: lineRefSecs ?? [],
      lineRefTexts: payload.lineRefTexts ?? [],
      subtitleExactTiming,
      referenceSource: sourceMode === 'reference',
      style: styleRenderParams(loadStyleProfile(member)),
      tts,
      cutMedia: payload.cutMedia ?? [],
      spareMedia: payload.spareMedia ?? [],
      originalClips: work.origClips ?? [],
      unmatchedRanges: work.original?.unmatched_ranges ?? [],
    }),
    ...(work.remakeSrt ? { srt_path: work.remakeSrt } : { no_speculative_fill: true }),
    ...deskSwitches[member],
    agent_id: member,
    ...(work.jobId && { job_id: work.jobId }),
  }
}

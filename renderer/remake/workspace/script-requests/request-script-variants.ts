import type { ReferenceExtract, ScriptVariants } from '../../../../common/production/remake-script.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { scriptJobs } from '../../../office/progress/job-routes.ts'
import { initialSlots } from '../../../production/draft/production-draft.ts'
import {
  beginDraft,
  draftCache,
  endDraft,
  latestDraftGen,
  notifyDraftListeners,
  pendingDraft,
  prodScriptOverrides,
  remakeSrtByMember,
  remakeSrtWindowsByMember,
} from '../../../production/draft/production-stores.ts'
import type { WorkspaceDraft } from '../../../production/draft/working-draft.ts'
import { scriptVariantCount } from '../../../production/script-requests.ts'

const scriptStyles: Readonly<Record<string, string>> = { merrit: 'viral', vadivuv: 'variety', quenna: 'quenna' }

/** The manner in which a member's scripts are written; partial scripts are told apart by it. */
export function scriptStyleId(member: string): string {
  return prodScriptOverrides.get(member)?.style_id ?? scriptStyles[member] ?? 'movie_drama'
}

/** Members whose scripts are written without being asked for. */
export function autopilotByDefault(member: string): boolean {
  return member === 'merrit'
}

export interface ScriptWriter {
  readonly bridge: Pick<DeskContext['bridge'], 'modeCGenerateScripts'>
  readonly jobs: Pick<DeskContext['jobs'], 'bindJobs' | 'unbindJobs'>
}

export interface ScriptOrder {
  readonly extract: ReferenceExtract
  readonly member: string
  /** The reference as one text. */
  readonly text: string
  readonly count: number
  readonly jobId: string | null
  /** Writes anew even though there are scripts, or some are being written. */
  readonly force?: boolean
}

/**
 * Scripts for a reference: those it has, those that are being written, or new ones. They become part of its working
 * draft, whoever is looking by then. Rejects when the writer fails, and then the draft stays as it is.
 */
export async function requestScriptVariants(writer: ScriptWriter, order: ScriptOrder): Promise<ScriptVariants> {
  const { extract, force = false } = order
  const known = force ? null : (draftCache.get(extract)?.scripts ?? pendingDraft(extract))
  return known ?? writeScripts(writer, order)
}

function writeScripts({ bridge, jobs }: ScriptWriter, order: ScriptOrder): Promise<ScriptVariants> {
  const { extract, member } = order
  jobs.bindJobs(member, scriptJobs)
  const writing: Promise<ScriptVariants> = bridge
    .modeCGenerateScripts(scriptRequest(order))
    .then((scripts) => {
      // The user may have edited the draft meanwhile.
      draftCache.set(extract, { ...(draftCache.get(extract) ?? untouchedDraft(extract)), scripts })
      notifyDraftListeners(extract)
      return scripts
    })
    .finally(() => {
      endDraft(writing)
      if (latestDraftGen.get(member) !== writing) return
      latestDraftGen.delete(member)
      jobs.unbindJobs(member, scriptJobs)
    })
  beginDraft(extract, writing)
  latestDraftGen.set(member, writing)
  return writing
}

function scriptRequest({ member, text, count, jobId }: ScriptOrder) {
  const subtitles = remakeSrtByMember.get(member)
  return {
    agent_id: member,
    ...(jobId && { job_id: jobId }),
    style_id: scriptStyleId(member),
    raw_extract: text,
    variant_count: count,
    ...prodScriptOverrides.get(member)?.extra,
    ...(subtitles && { srt_path: subtitles, srt_windows: remakeSrtWindowsByMember.get(member) ?? [] }),
  }
}

function untouchedDraft(extract: ReferenceExtract): WorkspaceDraft {
  return {
    scripts: null,
    slots: initialSlots(extract),
    refKinds: null,
    screenTexts: [],
    topText: extract.top_text,
    refLines: null,
    refDirty: false,
  }
}

/** Has the first scripts written while the desk still looks for the original. */
export function pregenerateVariants(
  writer: ScriptWriter,
  extract: ReferenceExtract,
  member: string,
  jobId: string | null,
): void {
  if (!autopilotByDefault(member)) return
  const order = { extract, member, text: extract.raw, count: scriptVariantCount(member, false), jobId }
  requestScriptVariants(writer, order).catch(() => {
    // The workspace asks again when it opens, and shows what is wrong.
  })
}

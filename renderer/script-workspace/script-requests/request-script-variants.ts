import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import { initialSlots } from '../../production/draft/production-draft.ts'
import {
  beginDraft,
  draftCache,
  endDraft,
  notifyDraftListeners,
  pendingDraft,
  prodScriptOverrides,
  remakeSrtByMember,
  remakeSrtWindowsByMember,
} from '../../production/draft/production-stores.ts'
import type { WorkspaceDraft } from '../../production/draft/working-draft.ts'
import type { ScriptSession } from '../script-session.ts'

const nothingWritten = '대본이 한 줄도 오지 않았어요 — 다시 생성해 주세요.'

export type ScriptWriter = Pick<ScriptSession, 'bridge' | 'runs'>

export interface ScriptRequest {
  readonly extract: ReferenceExtract
  readonly member: string
  /** The manner in which the member's scripts are written. */
  readonly styleId: string
  /** The reference as one text. */
  readonly text: string
  readonly count: number
  readonly jobId: string | null
  /** The order that they are written for. */
  readonly order?: string
  readonly onNews?: (news: RunnerProgress) => void
}

/** The scripts that a reference has, or those that are being written for it; null when there are neither. */
export function knownScriptVariants(extract: ReferenceExtract): Promise<ScriptVariants> | null {
  const scripts = draftCache.get(extract)?.scripts
  return scripts ? Promise.resolve(scripts) : pendingDraft(extract)
}

/**
 * Has new scripts written for a reference. They become part of its working draft, whoever is looking by then. Rejects when
 * the writer fails, and then the draft stays as it is.
 */
export function requestScriptVariants({ bridge, runs }: ScriptWriter, request: ScriptRequest): Promise<ScriptVariants> {
  const { extract, member, order, onNews } = request
  const send = (run_token: string) => bridge.modeCGenerateScripts({ ...writerRequest(request), run_token })
  const writing: Promise<ScriptVariants> = runs
    .call({ owner: member, job: 'mode_c_scripts', send, onNews, order })
    .then((scripts) => {
      // The scripts that are there already stay.
      if (!scripts.variants.some(({ segments }) => segments.length > 0)) throw new Error(nothingWritten)
      // The user may have edited the draft meanwhile.
      draftCache.set(extract, { ...(draftCache.get(extract) ?? untouchedDraft(extract)), scripts })
      notifyDraftListeners(extract)
      return scripts
    })
    .finally(() => endDraft(writing))
  beginDraft(extract, writing)
  return writing
}

function writerRequest({ member, styleId, text, count, jobId }: ScriptRequest) {
  const subtitles = remakeSrtByMember.get(member)
  const override = prodScriptOverrides.get(member)
  return {
    agent_id: member,
    ...(jobId && { job_id: jobId }),
    style_id: override?.style_id ?? styleId,
    raw_extract: text,
    variant_count: count,
    ...override?.extra,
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

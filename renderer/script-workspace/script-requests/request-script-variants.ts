import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { UnderRunToken } from '../../../common/app/run-token.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import { stoppedWork } from '../../kit/error-text.ts'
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

export interface ScriptOrder {
  readonly extract: ReferenceExtract
  readonly member: string
  /** The manner in which the member's scripts are written. */
  readonly styleId: string
  /** The reference as one text. */
  readonly text: string
  readonly count: number
  readonly jobId: string | null
  /** Writes anew even though there are scripts, or some are being written. */
  readonly force?: boolean
  readonly onNews?: (news: RunnerProgress) => void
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

/**
 * Scripts that were ordered for the reference before the page was loaded anew, unless something is being written by now.
 * Null when there are none.
 */
export async function leftScriptVariants(
  writer: ScriptWriter,
  { extract, member, jobId }: Pick<ScriptOrder, 'extract' | 'member' | 'jobId'>,
): Promise<{ readonly scripts: Promise<ScriptVariants> } | null> {
  if (jobId === null) return null
  const job = { agent_id: member, job_id: jobId }
  const run = await writer.bridge.modeCLeftScripts(job).catch(() => null)
  if (!run || pendingDraft(extract)) return null
  const take = async () => {
    const scripts = await writer.bridge.modeCTakeLeftScripts(job)
    if (!scripts) throw stoppedWork()
    return scripts
  }
  return { scripts: keepScripts(writer, { extract, member }, take, run) }
}

function writeScripts(writer: ScriptWriter, order: ScriptOrder): Promise<ScriptVariants> {
  return keepScripts(writer, order, (run_token) =>
    writer.bridge.modeCGenerateScripts({ ...scriptRequest(order), run_token }),
  )
}

function keepScripts(
  { runs }: ScriptWriter,
  { extract, member, onNews }: Pick<ScriptOrder, 'extract' | 'member' | 'onNews'>,
  send: (run_token: string) => Promise<ScriptVariants>,
  run: UnderRunToken = {},
): Promise<ScriptVariants> {
  const writing: Promise<ScriptVariants> = runs
    .call({ owner: member, job: 'mode_c_scripts', send, onNews, ...run })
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

function scriptRequest({ member, styleId, text, count, jobId }: ScriptOrder) {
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

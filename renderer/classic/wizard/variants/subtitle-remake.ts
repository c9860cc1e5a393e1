/*
 * Keeps the retold texts of each analysis and fills them through rewrite and translate orders. A
 * store is fetched first, shared by all who ask for the same analysis, and it saves its texts to
 * the preferences whenever they are replaced. An order then takes a snapshot of that store, and
 * its answer is merged with whatever has been typed since.
 */
import {
  type RegeneratedSegments,
  type RemakeSegment,
  type RetellingRequest,
  readRegeneratedSegments,
} from '../../../../common/production/remake-variants.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { accountScope, registerAccountReset } from '../../../kit/account/account-resets.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { retellingOrder } from '../engine/remake-orders.ts'
import { orderWork, type WizardContext } from '../engine/wizard-context.ts'

export interface SubtitleRemake {
  readonly segments: readonly RemakeSegment[]
  /**
   * The stage under way, or null when idle. It also keeps a second order from starting.
   */
  readonly running: RetellingRequest['stage'] | null
  readonly problem: string | null
}

/** By their analysis: what was written or paid for is there again when the user comes back. */
const remakes = new Map<string, Store<SubtitleRemake>>()
// Empties the stores in memory only; the saved texts stay under the place of their own account.
registerAccountReset('subtitle-remakes', () => remakes.clear())

/**
 * Returning the known store lets an order that is still running deliver its answer to the panel
 * even after the user has left and come back.
 */
export function subtitleRemakeOf(analysisId: string, given: readonly RemakeSegment[]): Store<SubtitleRemake> {
  const known = remakes.get(analysisId)
  if (known) return known
  // Its account may have left when an answer comes.
  const place = `kestrelby:subtitle-remake:${accountScope()}:${analysisId}`
  // Kept texts win over the given ones, unless there are none.
  const { remake_segments: kept } = readRegeneratedSegments(preferences.readJson(place))
  let stored = kept.length > 0 ? kept : given
  const remake = createStore<SubtitleRemake>({ segments: stored, running: null, problem: null })
  remake.subscribe(() => {
    const { segments } = remake.get()
    // The store also reports changes of running and problem. Comparing the array by identity skips
    // those, and the texts it started with are not written back.
    if (segments === stored) return
    stored = segments
    preferences.writeJson(place, { remake_segments: segments } satisfies RegeneratedSegments)
  })
  remakes.set(analysisId, remake)
  return remake
}

export async function retellSubtitles(
  wizard: WizardContext,
  analysis_id: string,
  remake: Store<SubtitleRemake>,
  stage: RetellingRequest['stage'],
): Promise<void> {
  const { running, segments } = remake.get()
  // No await lies between this test and the setting of running in takeRetelling, so a second call
  // straight after the first is turned away.
  if (running) return
  const gemini_api_key = wizard.store.get().geminiKey.trim()
  // Spreading false adds nothing, so target_lang is present for 'translate' alone.
  const request = { analysis_id, stage, gemini_api_key, segments, ...(stage === 'translate' && { target_lang: 'ja' }) }
  await takeRetelling(remake, request, async () => (await orderWork(wizard, null, retellingOrder, { request })).answer)
}

/** Puts the answer to an order into the texts as they are by then. */
export async function takeRetelling(
  remake: Store<SubtitleRemake>,
  { stage, segments }: RetellingRequest,
  answer: () => Promise<RegeneratedSegments>,
): Promise<void> {
  patchStore(remake, { running: stage, problem: null })
  try {
    const { remake_segments: made } = await answer()
    // Thrown into the catch below, so an empty answer shows a message and leaves the texts alone.
    if (made.length === 0) throw new Error('결과가 비어 있어요 — 잠시 후 다시 시도해 주세요.')
    // What was typed meanwhile stays.
    remake.update((now) => ({
      ...now,
      segments: made.map((segment, at) => {
        const rewritten = now.segments[at]?.rewritten
        // Suppose 'a' was sent, 'b' typed meanwhile and 'c' answered: a rewrite keeps 'b', but
        // takes 'c' if the text is still 'a'. A translation keeps the current rewritten text in
        // either case. A segment beyond the present ones is taken whole from the answer.
        const isNewer = stage === 'translate' || rewritten !== segments[at]?.rewritten
        return rewritten !== undefined && isNewer ? { ...segment, rewritten } : segment
      }),
    }))
  } catch (failure) {
    const { text, aborted } = taskErrorText(failure)
    // An aborted order leaves no message.
    patchStore(remake, { problem: aborted ? null : text })
  } finally {
    // Runs after success and failure alike; otherwise the generate buttons would stay disabled.
    patchStore(remake, { running: null })
  }
}

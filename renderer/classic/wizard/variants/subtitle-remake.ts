import type { RemakeSegment } from '../../../../common/production/remake-variants.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { registerAccountReset } from '../../../kit/account-resets.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import type { WizardContext } from '../engine/wizard-context.ts'

export type RetellingStage = 'rewrite' | 'translate'

export interface SubtitleRemake {
  readonly segments: readonly RemakeSegment[]
  readonly running: RetellingStage | null
  readonly problem: string | null
}

/** By their analysis: what was written or paid for is there again when the user comes back. */
const remakes = new Map<string, Store<SubtitleRemake>>()
registerAccountReset('subtitle-remakes', () => remakes.clear())

export function subtitleRemakeOf(analysisId: string, given: readonly RemakeSegment[]): Store<SubtitleRemake> {
  const known = remakes.get(analysisId)
  if (known) return known
  const remake = createStore<SubtitleRemake>({ segments: given, running: null, problem: null })
  remakes.set(analysisId, remake)
  return remake
}

export async function retellSubtitles(
  { runs, bridge, store }: WizardContext,
  analysis_id: string,
  remake: Store<SubtitleRemake>,
  stage: RetellingStage,
): Promise<void> {
  const { running, segments } = remake.get()
  if (running) return
  patchStore(remake, { running: stage, problem: null })
  try {
    const { remake_segments: made } = await runs.call({
      owner: 'subtitle-remake',
      job: 'mode_c_remake_regen',
      send: (run_token) =>
        bridge.modeCRemakeRegen({
          analysis_id,
          stage,
          gemini_api_key: store.get().geminiKey.trim(),
          segments,
          run_token,
          ...(stage === 'translate' && { target_lang: 'ja' }),
        }),
    })
    // What was typed meanwhile stays.
    remake.update((now) => ({
      ...now,
      segments: made.map((segment, at) => {
        const rewritten = now.segments[at]?.rewritten
        const isNewer = stage === 'translate' || rewritten !== segments[at]?.rewritten
        return rewritten !== undefined && isNewer ? { ...segment, rewritten } : segment
      }),
    }))
  } catch (failure) {
    const { text, aborted } = taskErrorText(failure)
    patchStore(remake, { problem: aborted ? null : text })
  } finally {
    patchStore(remake, { running: null })
  }
}

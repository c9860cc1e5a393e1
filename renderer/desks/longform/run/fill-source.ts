import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { bringSource, fetchingSourceText, otherSourceText } from '../../../longform/source/bring-source.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { LongformRestore } from '../../../office/state/longform-piece.ts'

/** Brings the source video back into the project that was reopened on the desk. */
export async function fillLongformSource(
  { bridge, confirm, member: workOf, patch }: DeskContext,
  member: string,
  how: 'place' | 'fetch',
): Promise<void> {
  const { lfDir: dir, lfProjectId, lfRestore } = workOf(member)
  if (!dir || !lfProjectId || !lfRestore || lfRestore.sourceBusy || lfRestore.mode === 'view') return
  const isStillThere = () => {
    const work = workOf(member)
    return work.lfDir === dir && work.lfProjectId === lfProjectId && work.lfRestore !== null
  }
  const note = (changes: Partial<LongformRestore>) => {
    const current = workOf(member).lfRestore
    if (current && isStillThere()) patch(member, { lfRestore: { ...current, ...changes } })
  }
  note({ sourceBusy: true, sourceNote: how === 'fetch' ? fetchingSourceText : null })
  try {
    const outcome = await bringSource({ bridge, confirm }, dir, how, isStillThere)
    note({
      sourceBusy: false,
      sourceNote: outcome === 'differs' ? otherSourceText : null,
      ...(outcome === 'there' && { sourceMissing: false }),
    })
  } catch (error) {
    note({ sourceBusy: false, sourceNote: taskErrorText(error, 'video').text })
  }
}

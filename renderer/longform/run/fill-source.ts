import { longformSourceFile } from '../../../common/projects/project-files.ts'
import { formatDurationKo } from '../../kit/time-texts.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { LongformRestore } from '../../office/state/longform-piece.ts'
import { taskErrorText } from '../../production/failures/task-errors.ts'
import { lengthMismatchText } from '../../production/reopening/reopen-texts.ts'

/** Brings the source video back into a reopened project: a file of the user's, or another download. */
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
  note({ sourceBusy: true, sourceNote: how === 'fetch' ? '원본을 받는 중이에요 — 몇 분 걸릴 수 있어요.' : null })
  try {
    const answer = await (how === 'place' ? bridge.longformPlaceSource({ dir }) : bridge.longformFetchSource({ dir }))
    if (!isStillThere()) return
    if (!answer) return note({ sourceBusy: false, sourceNote: null })
    if (answer.matches === false) {
      const length = (seconds: number | undefined) => (seconds === undefined ? '?' : formatDurationKo(seconds))
      const keeps = await confirm({
        title: lengthMismatchText(length(answer.durationSec), length(answer.expectedDurationSec)),
        confirmLabel: '그래도 쓰기',
        cancelLabel: '아니요',
        danger: false,
      })
      if (!keeps) {
        const sourceNote = `원본 자리에 놓인 파일이 이 영상과 달라 보여요 — 폴더에서 ${longformSourceFile} 를 지운 뒤 다시 지정해 주세요.`
        return note({ sourceBusy: false, sourceNote })
      }
    }
    note({ sourceBusy: false, sourceMissing: false, sourceNote: null })
  } catch (error) {
    note({ sourceBusy: false, sourceNote: taskErrorText(error).text })
  }
}

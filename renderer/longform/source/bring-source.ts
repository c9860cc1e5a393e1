import { longformSourceFile } from '../../../common/projects/project-files.ts'
import { formatDurationKo } from '../../kit/texts/time-texts.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { lengthMismatchText } from '../../office/projects/reopen-texts.ts'

export const fetchingSourceText = '원본을 받는 중이에요 — 몇 분 걸릴 수 있어요.'
export const otherSourceText = `원본 자리에 놓인 파일이 이 영상과 달라 보여요 — 폴더에서 ${longformSourceFile} 를 지운 뒤 다시 지정해 주세요.`

/** Puts a source video into the folder: a file of the user's, or another download. */
export async function bringSource(
  { bridge, confirm }: Pick<DeskContext, 'bridge' | 'confirm'>,
  dir: string,
  how: 'place' | 'fetch',
  isWanted: () => boolean,
): Promise<'there' | 'differs' | 'none'> {
  const answer = await (how === 'place' ? bridge.longformPlaceSource({ dir }) : bridge.longformFetchSource({ dir }))
  if (!answer || !isWanted()) return 'none'
  if (answer.matches !== false) return 'there'
  const length = (seconds: number | undefined) => (seconds === undefined ? '?' : formatDurationKo(seconds))
  const keeps = await confirm({
    title: lengthMismatchText(length(answer.durationSec), length(answer.expectedDurationSec)),
    confirmLabel: '그래도 쓰기',
    cancelLabel: '아니요',
    danger: false,
  })
  return keeps ? 'there' : 'differs'
}

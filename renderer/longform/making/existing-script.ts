import type { ChoiceRequest } from '../../kit/dialogs/choice-dialog.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { MemberTask } from '../../office/actions/member-task.ts'
import { openRecentProject } from '../../office/projects/project-actions.ts'
import { existingScriptText } from '../../office/projects/reopen-texts.ts'
import { youtubeVideoId } from '../../production/video-links.ts'

const writeAnew = { key: 'new', label: '새로 쓰기' }
const cancel = { key: 'cancel', label: '취소' }
const cannotTell: ChoiceRequest = {
  title: '이 영상으로 쓴 대본이 이미 있는지 확인하지 못했어요',
  body: '이미 있다면 대본 값이 한 번 더 들어요.',
  choices: [writeAnew, cancel],
}

/** A video that already has a script is only written about again when the user says so. */
export async function mayWriteAnew(
  context: DeskContext,
  task: Pick<MemberTask, 'member' | 'isStale'>,
  url: string,
): Promise<boolean> {
  const videoId = youtubeVideoId(url)
  if (!videoId) return true
  const found = await context.bridge.projectsFindByVideo({ member: task.member, videoId }).catch(() => null)
  if (task.isStale()) return false
  const [latest] = found ?? []
  if (found && !latest) return true
  const question = latest && {
    title: existingScriptText(latest.updatedAt),
    ...(latest.title && { body: latest.title }),
    choices: [{ key: 'open', label: '열기', primary: true }, writeAnew, cancel],
  }
  const answer = await context.choose(question ?? cannotTell)
  if (task.isStale()) return false
  if (latest && answer === 'open') void openRecentProject(context, latest.projectId, task.member)
  return answer === 'new'
}

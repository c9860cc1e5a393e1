import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import { openRecentProject } from '../../../office/projects/project-actions.ts'
import { existingScriptText } from '../../../office/projects/reopen-texts.ts'
import { youtubeVideoId } from '../../../production/video-links.ts'

/** A video that already has a script is only written about again when the user says so. */
export async function mayWriteAnew(
  context: DeskContext,
  task: Pick<MemberTask, 'member' | 'isStale'>,
  url: string,
): Promise<boolean> {
  const videoId = youtubeVideoId(url)
  const found = videoId
    ? await context.bridge.projectsFindByVideo({ member: task.member, videoId }).catch(() => [])
    : []
  if (task.isStale()) return false
  const [latest] = found
  if (!latest) return true
  const { projectId, updatedAt, title } = latest
  const answer = await context.choose({
    title: existingScriptText(updatedAt),
    ...(title && { body: title }),
    choices: [
      { key: 'open', label: '열기', primary: true },
      { key: 'new', label: '새로 쓰기' },
      { key: 'cancel', label: '취소' },
    ],
  })
  if (task.isStale()) return false
  if (answer === 'open') void openRecentProject(context, projectId, task.member)
  return answer === 'new'
}

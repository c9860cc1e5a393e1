import { humanizeTaskError } from '../../../kit/texts/task-errors.ts'
import { bringSource, fetchingSourceText, otherSourceText } from '../../../longform/source/bring-source.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { pickOwnFileLabel, refetchSourceLabel, resumeButton } from '../../../office/projects/reopen-texts.ts'
import { type ChatPdButton, type ChatPdSession, getChatPdSession, isChatPdBusy } from '../chat-pd-session.ts'
import { say, troubleText } from './chat-work.ts'

export const fillSourceButtons: readonly ChatPdButton[] = [
  { label: pickOwnFileLabel, action: 'place' },
  { label: refetchSourceLabel, action: 'fetch' },
]

/** A finished video has nothing to take up, but can be changed. */
const folderOf = ({ resumeDir, dir }: ChatPdSession) => resumeDir ?? dir

/** Folders whose source is on its way. */
const underWay = new Set<string>()

/** Brings back the source video of the project in the room, so that its script can be assembled. */
export async function fillChatSource(context: DeskContext, how: 'place' | 'fetch'): Promise<void> {
  const session = getChatPdSession()
  const dir = folderOf(session)
  if (!dir || underWay.has(dir) || isChatPdBusy(session)) return
  const isWanted = () => folderOf(getChatPdSession()) === dir
  underWay.add(dir)
  if (how === 'fetch') say(fetchingSourceText)
  try {
    const outcome = await bringSource(context, dir, how, isWanted)
    if (outcome === 'none' || !isWanted()) return
    if (outcome === 'there') {
      if (getChatPdSession().resumeDir) {
        say('원본을 채웠어요 — 이제 이어서 만들 수 있어요.', { buttons: [resumeButton] })
      } else say('원본을 채웠어요 — 이제 고칠 곳을 말씀해 주세요.')
    } else say(otherSourceText, { buttons: fillSourceButtons })
  } catch (error) {
    if (isWanted())
      say(troubleText('원본을 채우지 못했어요', humanizeTaskError(error, 'video')), { buttons: fillSourceButtons })
  } finally {
    underWay.delete(dir)
  }
}

import type { TaskErrorInfo } from '../../../kit/texts/task-errors.ts'
import { appendChatPdMessage, type ChatPdMessage } from '../chat-pd-session.ts'

type More = Omit<ChatPdMessage, 'who' | 'text'>

export const say = (text: string, more: More = {}): void => appendChatPdMessage({ who: 'pd', text, ...more })
/** What happened, said by nobody. */
export const note = (text: string, more: More = {}): void => appendChatPdMessage({ who: 'sys', text, ...more })

/** A failure's sentence, with what the failing layer said below it. */
export const troubleText = (trouble: string, { text, detail }: TaskErrorInfo): string =>
  `${trouble} — ${text}${detail ? `\n(자세한 내용: ${detail})` : ''}`

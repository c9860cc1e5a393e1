import type { TasteMemoryOp } from '../../../../common/longform/taste-memory.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { videoLinkProblem, withSecureScheme } from '../../../production/video-links.ts'
import { appendChatPdMessage, getChatPdSession, isChatPdBusy } from '../chat-pd-session.ts'
import { notesButton } from '../piece/chat-texts.ts'
import { say } from '../piece/chat-work.ts'
import { keepForNext } from '../piece/next-piece.ts'
import { showResultPanels } from '../piece/show-result.ts'
import { type Readiness, reviseChatPiece, startChatPiece } from '../piece/write-piece.ts'
import { openNotes } from '../room-view.ts'
import { changeTasteNotes, tasteNotes } from '../taste/taste-notes.ts'
import {
  chatLinkIn,
  namedSkillsInMessage,
  parseMemoryIntent,
  parseTargetMinutes,
  resultPanelRequests,
  textWithoutLink,
} from './chat-intents.ts'

/** Does what a line of the user's asks for. Wishes for the notes and for one piece may stand beside anything else. */
export async function sendChatLine(context: DeskContext, input: string, ready: Readiness): Promise<void> {
  // Pasted from some computers, Hangul comes in pieces that no phrase is found in.
  const line = input.normalize('NFC').trim()
  if (line === '' || isChatPdBusy(getChatPdSession())) return
  appendChatPdMessage({ who: 'me', text: line })
  const link = chatLinkIn(line)
  const hasWishes = takeWishes(context, line)
  if (!link && followMemory(context, line)) return
  const { phase, result } = getChatPdSession()
  if (link) {
    const problem = videoLinkProblem(link) ?? signInFirst(context)
    if (problem) return say(problem)
    return startChatPiece(context, withSecureScheme(link), textWithoutLink(line, link), ready)
  }
  if (phase !== 'done') {
    if (hasWishes) return
    keepForNext('wishes', [line])
    return say('네, 기억해 둘게요 — 링크 주시면 그 요청까지 얹어서 만들게요.')
  }
  const requests = result ? resultPanelRequests(line) : []
  if (requests.length > 0) return showResultPanels(context, requests)
  return reviseChatPiece(context, line)
}

/** A length for all pieces, and skills for the next one. Tells whether the line named any. */
function takeWishes(context: DeskContext, line: string): boolean {
  const minutes = parseTargetMinutes(line)
  if (minutes !== null) {
    remember(context, { kind: 'setTargetMinutes', minutes }, `앞으로 ${minutes}분 안팎으로 만들어요.`)
  }
  const known = tasteNotes.get()?.skills.map(({ name }) => name) ?? []
  const named = namedSkillsInMessage(line, known)
  if (named.length > 0) {
    keepForNext('skills', named)
    say(`이번 편엔 「${named.join('」「')}」 스킬을 얹어요.`)
  }
  return minutes !== null || named.length > 0
}

function followMemory(context: DeskContext, line: string): boolean {
  const intent = parseMemoryIntent(line)
  if (intent?.kind === 'showMemory') openNotes()
  if (intent?.kind === 'rule') {
    const { text } = intent
    remember(context, { kind: 'addRule', text }, `기억했어요 — 앞으로 모든 편에 적용해요.\n「${text}」`)
  }
  return intent !== null
}

/** The answer comes at once: the notes are kept in step with other computers, which can take its time. */
function remember({ bridge }: DeskContext, op: TasteMemoryOp, answer: string): void {
  say(answer, { buttons: [notesButton] })
  void changeTasteNotes(bridge, op).then((isWritten) => {
    if (!isWritten) say('방금 말씀은 취향 노트에 적지 못했어요 — 잠시 뒤 다시 말해 주세요.', { buttons: [notesButton] })
  })
}

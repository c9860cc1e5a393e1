import { newPiece, type PiecePlace, type ScriptWish } from '../../../../common/longform/piece-facts.ts'
import { chatPd, longformPd } from '../../../../common/staff/desk-roles.ts'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { mayWriteAnew } from '../../../longform/making/existing-script.ts'
import { makePiece, prepareVideo } from '../../../longform/making/make-piece.ts'
import { cutOffText } from '../../../longform/making/piece-texts.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { giveOrder, type OrderWays } from '../../../office/actions/orders.ts'
import { projectLockNotice, viewOnlyNewerText } from '../../../office/projects/reopen-texts.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import {
  beginChatPdWork,
  chatPdLinkToSend,
  clearResumePatch,
  getChatPdSession,
  isChatPdBusy,
  setChatPdProject,
  updateChatPdSession,
} from '../chat-pd-session.ts'
import { openStyle } from '../room-view.ts'
import { chatDesk } from './chat-desk.ts'
import { assemblyTexts, goesOnText, reviseTexts, startTexts, styleButton } from './chat-texts.ts'
import { note, say } from './chat-work.ts'
import { chatLineField, keepForNext, linesOf, nextPiece } from './next-piece.ts'

/** What the chat PD needs before a piece. */
export interface Readiness {
  /** Null while nobody knows. */
  readonly hasKey: boolean | null
  readonly canSpeak: boolean
}

/** Makes a video from the link, or keeps the link until key and voice are there. */
export async function startChatPiece(
  context: DeskContext,
  url: string,
  wish: string,
  { hasKey, canSpeak }: Readiness,
): Promise<void> {
  const keepWish = () => keepForNext('wishes', linesOf(wish))
  if (hasKey === false || !canSpeak) {
    dropPiece(context)
    keepWish()
    updateChatPdSession({ pendingUrl: url })
    if (hasKey !== false) return say(startTexts.noVoice, { buttons: [styleButton] })
    openStyle('prep')
    return say(startTexts.noKey)
  }
  if (context.member(longformPd).lfPhase === 'writing') {
    // The writer would refuse: what lies here and what was wished for stay for the next try.
    keepWish()
    return say(startTexts.writerBusy)
  }
  const isStale = beginChatPdWork()
  if (!(await mayWriteAnew(context, { member: chatPd, isStale }, url))) {
    if (!isStale()) note('새로 쓰지 않았어요.')
    return
  }
  dropPiece(context)
  keepWish()
  updateChatPdSession({ pendingUrl: null })
  say(startTexts.begun(profileKeepers.kembo.store.get().profile.editor ?? ''))
  const { wishes, skills, sourceFile } = nextPiece()
  await write(context, { url, note: wishes.join('\n'), sourceFile, skillsOnce: skills })
}

/** Nothing that is said from now on is about the piece before. */
function dropPiece({ bridge }: DeskContext): void {
  setChatPdProject(bridge, null, null)
  updateChatPdSession({ ...clearResumePatch(), dir: null, phase: 'idle', result: null })
  ledgerBook.resetPieceCost(chatPd)
}

/** Begins with the link that waited, once nothing is missing any more. */
export async function startWaitingLink(context: DeskContext, ready: Readiness): Promise<void> {
  const session = getChatPdSession()
  const url = ready.hasKey && !isChatPdBusy(session) ? chatPdLinkToSend(session, ready.canSpeak) : null
  if (!url) return
  updateChatPdSession({ pendingUrl: null })
  await startChatPiece(context, url, '', ready)
}

/** Has the piece's script changed as the user says, and the video made again. */
export async function reviseChatPiece(context: DeskContext, wish: string): Promise<void> {
  const session = getChatPdSession()
  const { dir, projectId, openToken } = session
  if (!dir) return
  const locked = projectLockNotice(session)
  if (locked) return say(locked)
  say(reviseTexts.begun)
  const order = { url: '', note: wish, sourceFile: '', skillsOnce: nextPiece().skills }
  await write(context, order, { dir, projectId, openToken })
}

function write(context: DeskContext, wish: ScriptWish, place: PiecePlace | null = null): Promise<void> {
  // She is at work from now on, or the next line would begin another piece.
  updateChatPdSession({ phase: 'writing', cancelRequested: false })
  const script = { cost: getChatPdSession().paidWrite, writeSec: null }
  return giveOrder(context, chatPieceOrder, chatPd, { ...newPiece, wish, place, script })
}

/** Makes the video from a script that was written earlier. */
export async function resumeChatPiece(context: DeskContext): Promise<void> {
  const session = getChatPdSession()
  const { resumeDir: dir, projectId, openToken } = session
  if (isChatPdBusy(session)) return
  if (session.viewOnly) return say(viewOnlyNewerText)
  if (!dir) return say(assemblyTexts.nothingToResume)
  say(assemblyTexts.resumed)
  updateChatPdSession({ dir, phase: 'assembling', writeStartAt: 0, cancelRequested: false, failedAt: 0, result: null })
  const desk = chatDesk(context)
  const request = await prepareVideo(context, desk, dir)
  if (!request) return
  const place = { dir, projectId, openToken }
  await giveOrder(context, chatPieceOrder, chatPd, { ...newPiece, place, script: desk.script(), request })
}

export const chatPieceOrder: OrderWays<'chatPiece'> = {
  kind: 'chatPiece',
  carryOut: (context, task) => {
    const { startedAt, facts } = task
    const { wish, place, script, request } = facts
    const { bridge } = context
    // The conversation is gone with the page that showed it.
    if (getChatPdSession().msgs.length === 0) note(goesOnText)
    if (place) setChatPdProject(bridge, place.projectId, place.openToken)
    updateChatPdSession({
      ...(place && { dir: place.dir }),
      phase: request ? 'assembling' : 'writing',
      writeStartAt: wish ? startedAt : 0,
      writeEndAt: startedAt + (script.writeSec ?? 0) * 1_000,
      paidWrite: script.cost,
      prep: null,
      failedAt: 0,
    })
    // She names the editor while she works.
    void profileKeepers.kembo.load(bridge)
    return makePiece(context, chatDesk(context, wish), task)
  },
  cutOff: (_context, { facts }) => {
    const { wish, request } = facts
    note(cutOffText)
    const line = { desk: chatPd, field: chatLineField }
    if (wish && !request && !unfinishedText(line)) keepText(line, wish.url || wish.note)
  },
}

import type { LongformWriteArgs, WriterResult } from '../../../../common/longform/job-records.ts'
import type { ScriptUnderWay } from '../../../../common/longform/work-under-way.ts'
import { chatPd, longformPd } from '../../../../common/staff/desk-roles.ts'
import { brokeOff } from '../../../kit/error-text.ts'
import { humanizeTaskError } from '../../../kit/task-errors.ts'
import { wholePercent } from '../../../kit/whole-percent.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { projectLockNotice, resumeButton } from '../../../office/projects/reopen-texts.ts'
import { closeProjectToken } from '../../../office/state/project-tokens.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { noteBookedScript } from '../../../production/ledger/lost-script.ts'
import { scriptAfterAll } from '../../longform/run/after-disconnect.ts'
import { mayWriteAnew } from '../../longform/run/existing-script.ts'
import { whyNotWritten } from '../../longform/run/why-not-written.ts'
import { profileKeepers } from '../../longform/style/profile-keeper.ts'
import {
  beginChatPdWork,
  type ChatPdSession,
  chatPdLinkToSend,
  clearResumePatch,
  getChatPdSession,
  isChatPdBusy,
  noteChatPdProgress,
  resetChatPdSession,
  resumeDirPatch,
  setChatPdProject,
  updateChatPdSession,
} from '../chat-pd-session.ts'
import { openStyle } from '../room-view.ts'
import { assembleChatPiece } from './assemble-piece.ts'
import { goesOnText, interruptedText, reviseTexts, startTexts, stoppedText, styleButton } from './chat-texts.ts'
import { note, say, troubleText } from './chat-work.ts'
import { keepForNext, linesOf, type NextPiece, nextPiece, nextPieceWritten } from './next-piece.ts'
import { refuseWhenStopped } from './stop-piece.ts'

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
  const said = nextPiece()
  updateChatPdSession({ pendingUrl: null })
  say(startTexts.begun(profileKeepers.kembo.store.get().profile.editor ?? ''))
  await writeAndAssemble(context, {
    folder: (isStale) => newProject(context, isStale),
    write: (dir) => writeScript(context, dir, { url, note: said.wishes.join('\n') }, said),
    said,
    phaseAfterFailure: 'idle',
    texts: startTexts,
  })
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
  const { dir } = session
  if (!dir) return
  const locked = projectLockNotice(session)
  if (locked) return say(locked)
  say(reviseTexts.begun)
  const said = { skills: nextPiece().skills }
  await writeAndAssemble(context, {
    folder: async () => dir,
    write: () => writeScript(context, dir, { url: '', note: reviseTexts.order(wish) }, said),
    said,
    phaseAfterFailure: 'done',
    texts: reviseTexts,
  })
}

/** Goes on with a script that was ordered before the page was loaded anew. */
export async function joinChatScript(context: DeskContext, script: ScriptUnderWay): Promise<void> {
  const { dir, run_token, startedAt, project, order } = script
  const { url, note: wishes, skillsOnce: skills, sourceFile } = order
  resetChatPdSession(context.bridge, { ...project, dir })
  note(goesOnText)
  await writeAndAssemble(context, {
    folder: async () => dir,
    said: url ? { wishes: linesOf(wishes), skills, sourceFile } : { skills },
    phaseAfterFailure: 'idle',
    texts: url ? startTexts : reviseTexts,
    startedAt,
    write: () => context.bridge.longformScriptOutcome({ run_token }),
  })
}

interface WriteOrder {
  /** Null when nobody waits for the piece any more. */
  readonly folder: (isStale: () => boolean) => Promise<string | null>
  readonly write: (dir: string) => Promise<WriterResult>
  /** What goes along of what was said for the next piece. */
  readonly said: Partial<NextPiece>
  /** Now, unless it began earlier. */
  readonly startedAt?: number
  /** A piece that was finished before stays. */
  readonly phaseAfterFailure: ChatPdSession['phase']
  readonly texts: {
    readonly notWritten: (summary: string) => string
    readonly incomplete: (missing: string) => string
  }
}

async function writeAndAssemble(context: DeskContext, order: WriteOrder): Promise<void> {
  const { bridge, now, runs } = context
  const { phaseAfterFailure: phase, texts, startedAt = now() } = order
  const isStale = beginChatPdWork()
  const fail = (text: string, more?: Parameters<typeof say>[1]) => {
    updateChatPdSession({ phase, prep: null, failedAt: now() })
    say(text, more)
  }
  updateChatPdSession({ phase: 'writing', writeStartAt: startedAt, prep: null, cancelRequested: false, failedAt: 0 })
  const ledger = ledgerBook.ofThisAccount()
  /** The script has been paid for: whatever goes wrong from here on, it can be assembled later. */
  let writtenDir: string | null = null
  try {
    const dir = await order.folder(isStale)
    if (!dir) return
    const { projectId } = getChatPdSession()
    const written = await runs.call({
      owner: chatPd,
      job: 'longform_prepare',
      send: () => scriptAfterAll(bridge, chatPd, order.write(dir)),
      onNews: ({ percent, detail }) => {
        const pct = Math.max(1, wholePercent(percent))
        noteChatPdProgress({
          prep: percent >= 100 ? null : { pct, detail: typeof detail === 'string' && detail ? detail : '재료 준비' },
        })
      },
    })
    // What was spent is spent, whatever became of the script.
    ledger.addPieceUsd(chatPd, written.costUsd ?? 0)
    noteBookedScript(projectId, written.costUsd ?? 0)
    if (written.ok) nextPieceWritten(order.said)
    if (isStale()) return
    addToPaidWrite(written.costUsd ?? 0)
    updateChatPdSession({ writeEndAt: now() })
    if (!written.ok) return fail(texts.notWritten(whyNotWritten(written.summary)))
    writtenDir = dir
    const { ok, missing, suggestedDraftName } = await bridge.longformProbe({ dir })
    if (isStale()) return
    if (!ok) return fail(texts.incomplete(missing.join(', ')))
    if (getChatPdSession().cancelRequested) {
      // Pressed in the script's last moment: it still holds, and no paid assembly follows.
      updateChatPdSession({ phase, prep: null, ...resumeDirPatch(dir) })
      return note(stoppedText, { buttons: [resumeButton] })
    }
    await assembleChatPiece(context, suggestedDraftName, isStale)
  } catch (error) {
    if (isStale()) return
    const failure = humanizeTaskError(error)
    const more = writtenDir ? { buttons: [resumeButton] } : {}
    if (writtenDir) updateChatPdSession(resumeDirPatch(writtenDir))
    if (!brokeOff(error)) return fail(troubleText('문제가 생겼어요', failure), more)
    if (!getChatPdSession().cancelRequested) return fail(interruptedText, more)
    updateChatPdSession({ phase, prep: null })
    note(stoppedText, more)
  }
}

async function newProject({ bridge }: DeskContext, isStale: () => boolean): Promise<string | null> {
  const { dir, projectId = null, openToken = null } = await bridge.longformNewProject({ member: chatPd })
  if (isStale()) {
    // Nobody will ever see the project, so it doesn't stay open.
    closeProjectToken(bridge, openToken)
    return null
  }
  setChatPdProject(bridge, projectId, openToken)
  updateChatPdSession({ dir })
  return dir
}

async function writeScript(
  { bridge }: DeskContext,
  dir: string,
  { url, note: wishes }: Required<Pick<LongformWriteArgs, 'url' | 'note'>>,
  { skills: skillsOnce = [], sourceFile }: Partial<NextPiece>,
): Promise<WriterResult> {
  // Read anew each time, for the user may change the rules. Without them the writer refuses, and says what to do.
  const rules = await bridge.chatpdSkill().catch(() => null)
  refuseWhenStopped()
  return bridge.longformWrite({
    dir,
    url,
    hero: chatPd,
    skillsOnce,
    ...(sourceFile && { sourceFile }),
    ...(wishes && { note: wishes }),
    ...(rules && { constitution: rules.content }),
  })
}

/** The open project has paid for one script more. */
function addToPaidWrite(usd: number): void {
  const { paidWrite } = getChatPdSession()
  if (paidWrite && usd > 0) updateChatPdSession({ paidWrite: { ...paidWrite, usd: (paidWrite.usd ?? 0) + usd } })
}

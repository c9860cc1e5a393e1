import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import { type LongformProfile, longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import { type LongformResult, readLongformResult } from '../../../../common/longform/longform-result.ts'
import type { AssemblyUnderWay } from '../../../../common/longform/work-under-way.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { cleanInvokeError, stoppedWork } from '../../../kit/error-text.ts'
import { humanizeTaskError } from '../../../kit/task-errors.ts'
import { wholePercent } from '../../../kit/whole-percent.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { resumeButton, viewOnlyNewerText } from '../../../office/projects/reopen-texts.ts'
import { type LedgerBook, ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { bookLostScript } from '../../../production/ledger/lost-script.ts'
import { voiceUsd } from '../../longform/completion/cost-notes.ts'
import { capcutButtonLabel, deliveredDraftNote, isPremiereDelivered } from '../../longform/delivery/draft-place.ts'
import { revoiceCostText, revoiceDecision, speaksForFree } from '../../longform/reopening/revoicing.ts'
import { videoAfterAll } from '../../longform/run/after-disconnect.ts'
import { runWithReproduceConsent } from '../../longform/run/reproduce-consent.ts'
import {
  beginChatPdWork,
  type ChatPdButton,
  getChatPdSession,
  isChatPdBusy,
  noteChatPdProgress,
  resetChatPdSession,
  resumeDirPatch,
  updateChatPdSession,
} from '../chat-pd-session.ts'
import { assemblyTexts, goesOnText, stoppedText, styleButton } from './chat-texts.ts'
import { note, say, troubleText } from './chat-work.ts'
import { finishedRows } from './finished-rows.ts'
import { refuseWhenStopped } from './stop-piece.ts'

const defaultDraftName = 'Sabeth_초안'
/** What outer layers say of a voice that is gone. */
const voiceFailure = /Reference not found|TTS/i

/** Makes the video from the script in the room's folder. Without success the script waits to be taken up again. */
export function assembleChatPiece(context: DeskContext, suggestedName: string, isStale: () => boolean): Promise<void> {
  const { bridge, choose, runs } = context
  const { dir } = getChatPdSession()
  const draftName = suggestedName || defaultDraftName
  return deliver(context, draftName, isStale, (profile, onNews) =>
    runWithReproduceConsent(choose, (consent) => {
      if (isStale() || !dir) throw stoppedWork()
      refuseWhenStopped()
      return runs.call({
        owner: chatPd,
        job: 'longform_execute',
        send: (run_token) =>
          videoAfterAll(
            bridge,
            chatPd,
            run_token,
            bridge.longformExecute({ dir, draftName, profile, hero: chatPd, run_token, ...consent }),
          ),
        onNews,
      })
    }),
  )
}

/** Goes on with an assembly that was ordered before the page was loaded anew. */
export function joinChatAssembly(context: DeskContext, assembly: AssemblyUnderWay): Promise<void> {
  const { dir, run_token, project, script } = assembly
  const { bridge, runs } = context
  resetChatPdSession(bridge, { ...project, dir, phase: 'assembling', paidWrite: { usd: script.usd, at: script.at } })
  note(goesOnText)
  return deliver(context, defaultDraftName, beginChatPdWork(), (_profile, onNews) =>
    runs.call({
      owner: chatPd,
      job: 'longform_execute',
      run_token,
      send: () => videoAfterAll(bridge, chatPd, run_token, bridge.longformVideoOutcome({ run_token })),
      onNews,
    }),
  )
}

type Assemble = (
  profile: LongformProfile,
  onNews: (news: RunnerProgress) => void,
) => Promise<LongformResult | 'declined'>

async function deliver(
  { bridge, now }: DeskContext,
  draftName: string,
  isStale: () => boolean,
  assemble: Assemble,
): Promise<void> {
  const { dir } = getChatPdSession()
  if (!dir) return
  const book = ledgerBook.ofThisAccount()
  const wait = (failedAt = 0) =>
    updateChatPdSession({ phase: 'idle', prep: null, statusLine: null, failedAt, ...resumeDirPatch(dir) })
  try {
    const profile = longformProfileOf(await bridge.getLongformProfile(chatPd))
    if (isStale()) return
    if (!profile) {
      wait()
      return say(assemblyTexts.noProfile, { buttons: [styleButton, resumeButton] })
    }
    const { editor } = profile
    updateChatPdSession({ phase: 'assembling', prep: null, statusLine: assemblyTexts.progress(editor, 1, null) })
    const answer = await assemble(profile, ({ percent, detail }) =>
      noteChatPdProgress({ statusLine: assemblyTexts.progress(editor, wholePercent(percent), detail) }),
    )
    if (answer !== 'declined') return finish(book, readLongformResult(answer), draftName, now(), isStale)
    if (isStale()) return
    wait()
    note(stoppedText, { buttons: [resumeButton] })
  } catch (error) {
    if (isStale()) return
    const failure = humanizeTaskError(error)
    wait(failure.aborted ? 0 : now())
    if (failure.aborted) return note(stoppedText, { buttons: [resumeButton] })
    if (voiceFailure.test(cleanInvokeError(error))) {
      return say(assemblyTexts.noVoice, { buttons: [styleButton, resumeButton] })
    }
    say(troubleText('조립에서 문제가 생겼어요', failure), { buttons: [resumeButton] })
  }
}

function finish(
  book: LedgerBook,
  result: LongformResult,
  draftName: string,
  now: number,
  isStale: () => boolean,
): void {
  const spokenUsd = voiceUsd(result.invoice)
  const ledger = book.addPieceTtsUsd(chatPd, spokenUsd)
  if (isStale()) return
  const session = getChatPdSession()
  const { paidWrite } = session
  book.recordFinishedWork(chatPd, {
    title: result.titles[0]?.trim() || result.draftName || draftName,
    durationSec: result.durationSec,
    draftPath: result.draftPath,
    at: now,
    usd: paidWrite ? (paidWrite.usd ?? 0) + spokenUsd : ledger.pieceUsd + ledger.pieceTtsUsd,
  })
  updateChatPdSession({ phase: 'done', statusLine: null, result, resumeDir: null })
  const text = isPremiereDelivered(result) ? assemblyTexts.premiereDone : deliveredDraftNote(result)
  say(`✅ 다 됐어요 — ${text}`, {
    rows: finishedRows(session, result, ledger, now),
    buttons: [openButton(result)],
  })
  say(assemblyTexts.whatNext)
}

const openButton = (result: LongformResult): ChatPdButton => ({
  label: isPremiereDelivered(result) ? '🎬 프리미어에서 열기' : capcutButtonLabel(result, 'chat'),
  action: 'open',
})

/** Makes the video from a script that was written earlier. */
export async function resumeChatPiece(context: DeskContext): Promise<void> {
  const session = getChatPdSession()
  const { resumeDir: dir } = session
  if (isChatPdBusy(session)) return
  if (session.viewOnly) return say(viewOnlyNewerText)
  if (!dir) return say(assemblyTexts.nothingToResume)
  say(assemblyTexts.resumed)
  const { bridge, now } = context
  const isStale = beginChatPdWork()
  const fail = (text: string, buttons: readonly ChatPdButton[]) => {
    updateChatPdSession({ phase: 'idle', statusLine: null, failedAt: now() })
    say(text, { buttons })
  }
  updateChatPdSession({
    dir,
    phase: 'assembling',
    writeStartAt: 0,
    cancelRequested: false,
    failedAt: 0,
    result: null,
  })
  try {
    const { ok, missing, suggestedDraftName } = await bridge.longformProbe({ dir })
    if (isStale()) return
    if (!ok) return fail(assemblyTexts.folderIncomplete(missing.join(', ')), [])
    const isAgreed = await maySpeakAnew(context, dir)
    if (isStale()) return
    if (!isAgreed) {
      updateChatPdSession({ phase: 'idle', statusLine: null })
      return note(stoppedText, { buttons: [resumeButton] })
    }
    bookCutOffScript()
    await assembleChatPiece(context, suggestedDraftName, isStale)
  } catch (error) {
    if (!isStale()) fail(`문제가 생겼어요 — ${humanizeTaskError(error).text}`, [resumeButton])
  }
}

/** The assembly closes the script's record: from then on nobody could tell that its cost is missing. */
function bookCutOffScript(): void {
  const { paidWrite, projectId } = getChatPdSession()
  if (!paidWrite?.isUnbooked) return
  bookLostScript(chatPd, projectId, paidWrite.usd ?? 0)
  updateChatPdSession({ paidWrite: { ...paidWrite, isUnbooked: false } })
}

/** Lines that a paid voice has spoken already are only spoken by another one when the user says so. */
async function maySpeakAnew({ bridge, choose }: DeskContext, dir: string): Promise<boolean> {
  const profile = longformProfileOf(await bridge.getLongformProfile(chatPd))
  if (!profile) return true
  const voice = { provider: profileVoiceProvider(profile), voiceId: profile.voiceId.trim() }
  if (speaksForFree(voice.provider)) return true
  // Without an estimate nobody can agree to it.
  const plan = await bridge.longformTtsPlan({ dir, ...voice })
  if (!revoiceDecision({ plan, ...voice, speed: null, engine: null, pinned: null }).paidChanges) return true
  const answer = await choose({
    title: revoiceCostText(plan.changedLines, plan.estUsd),
    choices: [
      { key: 'go', label: '지금 목소리로 전부 새로' },
      { key: 'cancel', label: '취소' },
    ],
  })
  return answer === 'go'
}

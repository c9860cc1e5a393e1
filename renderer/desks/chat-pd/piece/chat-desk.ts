import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { ScriptWish } from '../../../../common/longform/piece-facts.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { brokeOff, cleanInvokeError } from '../../../kit/texts/error-text.ts'
import { humanizeTaskError } from '../../../kit/texts/task-errors.ts'
import { wholePercent } from '../../../kit/texts/whole-percent.ts'
import { capcutButtonLabel, deliveredDraftNote, isPremiereDelivered } from '../../../longform/delivery/draft-place.ts'
import type { PieceDesk, PieceEnd, PieceStep, WholeScript } from '../../../longform/making/make-piece.ts'
import { interruptedText } from '../../../longform/making/piece-texts.ts'
import { revoiceCostText, revoiceDecision, speaksForFree } from '../../../longform/reopening/revoicing.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { resumeButton } from '../../../office/projects/reopen-texts.ts'
import type { PdLedger } from '../../../production/ledger/pd-ledger.ts'
import {
  beginChatPdWork,
  getChatPdSession,
  noteChatPdProgress,
  resumeDirPatch,
  setChatPdProject,
  updateChatPdSession,
} from '../chat-pd-session.ts'
import { assemblyTexts, reviseTexts, startTexts, stoppedText, styleButton } from './chat-texts.ts'
import { note, say, troubleText } from './chat-work.ts'
import { finishedRows } from './finished-rows.ts'
import { linesOf, nextPieceWritten } from './next-piece.ts'

const defaultDraftName = 'Sabeth_초안'
/** What outer layers say of a voice that is gone. */
const voiceFailure = /Reference not found|TTS/i

/** The chat PD's room while a piece is made there: she says in her conversation what comes of it. */
export function chatDesk(context: DeskContext, wish: ScriptWish | null = null): PieceDesk {
  const { bridge, now } = context
  const isStale = beginChatPdWork()
  const progress = (percent: number, detail: unknown) =>
    assemblyTexts.progress(profileKeepers.kembo.store.get().profile.editor, percent, detail)

  function show(step: PieceStep): void {
    if (step.kind === 'writing') {
      const { dir, projectId, openToken } = step.place
      setChatPdProject(bridge, projectId, openToken)
      updateChatPdSession({ dir })
    } else if (step.kind === 'written') {
      const { paidWrite } = getChatPdSession()
      const { costUsd = 0 } = step.written
      // The open project has paid for one script more.
      const isPaid = paidWrite && costUsd > 0
      updateChatPdSession({
        writeEndAt: now(),
        ...(isPaid && { paidWrite: { ...paidWrite, usd: (paidWrite.usd ?? 0) + costUsd } }),
      })
    } else if (step.kind === 'making') {
      updateChatPdSession({ phase: 'assembling', prep: null, statusLine: progress(1, null) })
    } else if (step.kind === 'made') tellOfFinishedVideo(step.result, step.ledger, now())
    else tellWhyNoVideo(step, wish, now())
  }

  return {
    member: chatPd,
    isStale,
    isStopped: () => getChatPdSession().cancelRequested,
    show,
    hear: ({ percent, detail }) => {
      const pct = wholePercent(percent)
      const prep = { pct: Math.max(1, pct), detail: typeof detail === 'string' && detail ? detail : '재료 준비' }
      noteChatPdProgress(
        getChatPdSession().phase === 'assembling'
          ? { statusLine: progress(pct, detail) }
          : { prep: percent >= 100 ? null : prep },
      )
    },
    // Read anew each time, for the user may change them. Without them the writer refuses, and says what to do.
    tellWriter: async ({ url, note }) => {
      const rules = await bridge.chatpdSkill().catch(() => null)
      return { note: url ? note : reviseTexts.order(note), constitution: rules?.content ?? '' }
    },
    used: ({ url, note: wishes, skillsOnce: skills, sourceFile }) =>
      nextPieceWritten(url ? { wishes: linesOf(wishes), skills, sourceFile } : { skills }),
    videoRequest: async (script) => {
      const { dir, probe, profile, isFresh } = script
      if (isFresh || (await maySpeakAnew(context, script))) {
        return { dir, draftName: probe.suggestedDraftName || defaultDraftName, profile, hero: chatPd }
      }
      if (!isStale()) show({ kind: 'declined', at: 'video', paidDir: dir })
      return null
    },
    script: () => {
      const { paidWrite: cost, writeStartAt, writeEndAt } = getChatPdSession()
      return { cost, writeSec: writeStartAt > 0 ? (writeEndAt - writeStartAt) / 1_000 : null }
    },
    bill: () => {
      const { paidWrite } = getChatPdSession()
      return { scriptUsd: paidWrite ? (paidWrite.usd ?? 0) : null }
    },
  }
}

/** Says why there is no video. A script that is there all the same waits to be taken up again. */
function tellWhyNoVideo(end: PieceEnd, wish: ScriptWish | null, now: number): void {
  const { at, paidDir } = end
  const isRevision = wish?.url === ''
  const { text, needsStyle } = whyNoVideo(end, wish)
  updateChatPdSession({
    // A piece that was finished before stays.
    phase: at === 'script' && isRevision ? 'done' : 'idle',
    prep: null,
    statusLine: null,
    failedAt: text === stoppedText || end.kind === 'unset' ? 0 : now,
    ...(paidDir && resumeDirPatch(paidDir)),
  })
  const buttons = [...(needsStyle ? [styleButton] : []), ...(paidDir ? [resumeButton] : [])]
  const tell = text === stoppedText ? note : say
  tell(text, buttons.length > 0 ? { buttons } : {})
}

function whyNoVideo(end: PieceEnd, wish: ScriptWish | null): { readonly text: string; readonly needsStyle?: true } {
  const { at } = end
  const texts = wish?.url === '' ? reviseTexts : startTexts
  switch (end.kind) {
    case 'stopped':
    case 'declined':
      return { text: stoppedText }
    case 'unwritten':
      return { text: texts.notWritten(end.why) }
    case 'incomplete': {
      const { missing } = end.probe
      return { text: at === 'script' ? texts.incomplete(missing) : assemblyTexts.folderIncomplete(missing.join(', ')) }
    }
    case 'unset':
      return { text: assemblyTexts.noProfile, needsStyle: true }
    case 'failed': {
      const { failure } = end
      const trouble = humanizeTaskError(failure)
      if (!wish && at !== 'video') return { text: `문제가 생겼어요 — ${trouble.text}` }
      if (at === 'script' && brokeOff(failure)) {
        return { text: getChatPdSession().cancelRequested ? stoppedText : interruptedText }
      }
      if (at === 'script') return { text: troubleText('문제가 생겼어요', trouble) }
      if (trouble.aborted) return { text: stoppedText }
      if (voiceFailure.test(cleanInvokeError(failure))) return { text: assemblyTexts.noVoice, needsStyle: true }
      return { text: troubleText('조립에서 문제가 생겼어요', trouble) }
    }
  }
}

function tellOfFinishedVideo(result: LongformResult, ledger: PdLedger, now: number): void {
  const session = getChatPdSession()
  updateChatPdSession({ phase: 'done', statusLine: null, result, resumeDir: null })
  const isPremiere = isPremiereDelivered(result)
  say(`✅ 다 됐어요 — ${isPremiere ? assemblyTexts.premiereDone : deliveredDraftNote(result)}`, {
    rows: finishedRows(session, result, ledger, now),
    buttons: [{ label: isPremiere ? '🎬 프리미어에서 열기' : capcutButtonLabel(result, 'chat'), action: 'open' }],
  })
  say(assemblyTexts.whatNext)
}

/** Lines that a paid voice has spoken already are only spoken by another one when the user says so. */
async function maySpeakAnew({ bridge, choose }: DeskContext, { dir, profile }: WholeScript): Promise<boolean> {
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

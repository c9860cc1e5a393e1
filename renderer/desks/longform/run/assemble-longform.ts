import type { LongformTtsPlan } from '../../../../common/longform/job-records.ts'
import { type LongformProfile, longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import { type LongformResult, readLongformResult } from '../../../../common/longform/longform-result.ts'
import type { AssemblyUnderWay } from '../../../../common/longform/work-under-way.ts'
import { krwText } from '../../../../common/money.ts'
import type { PinnedSettings } from '../../../../common/projects/longform-state.ts'
import { isTtsProvider } from '../../../../common/speech/voice-catalogue.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { longformHeroId } from '../../../../common/staff/member-kinds.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { type MemberTask, runMemberTask } from '../../../office/actions/member-task.ts'
import type { LongformProbe } from '../../../office/state/longform-piece.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { bookLostScript } from '../../../production/ledger/lost-script.ts'
import { workNews } from '../../../production/progress/work-news.ts'
import { longformNarrationSpeed } from '../../../voice/catalogue/narrator-voices.ts'
import { favoriteSpeedOr } from '../../../voice/favorites/favorite-speed.ts'
import { voiceUsd } from '../completion/cost-notes.ts'
import { pinnedVoiceProblem, revoiceCostText, revoiceDecision } from '../reopening/revoicing.ts'
import { videoAfterAll } from './after-disconnect.ts'
import { draftNameFor, isCurrentRunDir, longformExecuteArgs, missingFilesMessage } from './execute-args.ts'
import { recordFinishedPiece } from './finished-piece.ts'
import { channelSetupMissingBeforeAssembly } from './missing-setup.ts'
import { pieceNotes } from './piece-notes.ts'
import { runWithReproduceConsent } from './reproduce-consent.ts'

interface Assembly {
  readonly dir: string
  readonly probe: LongformProbe
  /** The script has just been written: its voice and name are as they should be. */
  readonly fromWrite: true
}

/** Makes the video from the script that lies in the folder, or goes on where an earlier run ended. */
export async function assembleLongform(context: DeskContext, member: string, fresh?: Assembly): Promise<void> {
  const { bridge, member: workOf } = context
  const dir = fresh?.dir ?? workOf(member).lfDir
  const { lfRestore } = workOf(member)
  if (!dir || lfRestore?.mode === 'view' || lfRestore?.sourceMissing) return
  await runMemberTask(context, member, async (task) => {
    try {
      const profile = longformProfileOf(await bridge.getLongformProfile(longformHeroId(member)))
      if (task.isStale()) return
      if (!profile) return task.patch({ lfPhase: 'error', lfError: channelSetupMissingBeforeAssembly })
      await assemble(context, task, { dir, profile, fresh })
    } catch (error) {
      // Settings that can't be read are not missing.
      task.patch({ lfPhase: 'error', lfError: taskErrorText(error).text })
    }
  })
}

interface Order {
  readonly dir: string
  readonly profile: LongformProfile
  readonly fresh: Assembly | undefined
}

interface Voice {
  readonly profile: LongformProfile
  readonly speed: number
  readonly approvedNewChars?: number
}

async function assemble(context: DeskContext, task: MemberTask, { dir, profile, fresh }: Order): Promise<void> {
  const { bridge, member: workOf, now } = context
  const { member } = task
  const startedAt = now()
  const probe =
    fresh?.probe ??
    (await bridge.longformProbe({ dir }).catch((error: unknown) => {
      showFailure(task, taskErrorText(error).text, null)
      return null
    }))
  if (!probe || task.isStale()) return
  const missing = missingFilesMessage(probe)
  if (missing) return showFailure(task, missing, probe)

  const provider = profileVoiceProvider(profile)
  const usual: Voice = { profile, speed: favoriteSpeedOr(provider, profile.voiceId, longformNarrationSpeed) }
  const voice = fresh ? usual : await chooseVoice(context, task, dir, usual, (text) => showFailure(task, text, probe))
  if (!voice || task.isStale()) return

  const before = workOf(member)
  const request = longformExecuteArgs({
    dir,
    probe,
    draftName: draftNameFor({ ...(fresh && { fromWrite: true }), probe }),
    profile: voice.profile,
    ttsSpeed: voice.speed,
    ...(voice.approvedNewChars !== undefined && { approvedNewChars: voice.approvedNewChars }),
    resume: !fresh,
  })
  const notes = pieceNotes.of(member)
  // The assembly closes the script's record: from then on nobody could tell that its cost is missing.
  if (notes.isWriteUnbooked) bookLostScript(member, before.lfProjectId, notes.writeUsd)
  notes.isWriteUnbooked = false
  await deliver(context, task, { dir, probe, startedAt }, async () => {
    const answer = await runWithReproduceConsent(context.choose, (consent) =>
      task.call(
        'longform_execute',
        (run_token) =>
          videoAfterAll(bridge, member, run_token, bridge.longformExecute({ ...request, ...consent, run_token })),
        workNews,
      ),
    )
    if (answer !== 'declined') return readLongformResult(answer)
    const { stage, pct, lfPhase, lfError, lfResult } = before
    task.patch({ stage, pct, lfPhase, lfError, lfResult })
    return null
  })
}

/** Goes on with an assembly that was ordered before the page was loaded anew. */
export function joinAssembly(context: DeskContext, assembly: AssemblyUnderWay): Promise<void> {
  const { member, dir, run_token, startedAt, project, script } = assembly
  const { openToken } = project
  return runMemberTask(context, member, async (task) => {
    context.tokens.hold(member, openToken)
    Object.assign(pieceNotes.of(member), { writeMs: script.writeMs, writeUsd: script.usd ?? 0 })
    task.patch({
      ...longformStateDefaults,
      lfDir: dir,
      lfOpenToken: openToken,
      lfStartedAt: startedAt,
      lfWriteCost: script.at ? { paidAt: script.at } : null,
    })
    const outcome = () =>
      videoAfterAll(context.bridge, member, run_token, context.bridge.longformVideoOutcome({ run_token }))
    await deliver(context, task, { dir, probe: null, startedAt }, () =>
      task.call('longform_execute', outcome, workNews, run_token),
    )
  })
}

interface Delivery {
  readonly dir: string
  readonly probe: LongformProbe | null
  readonly startedAt: number
}

/** Shows the assembly on the desk, and what comes of it. Nothing does when the user didn't agree to it. */
async function deliver(
  context: DeskContext,
  task: MemberTask,
  { dir, probe, startedAt }: Delivery,
  make: () => Promise<LongformResult | null>,
): Promise<void> {
  const { member: workOf, now } = context
  const { member } = task
  task.patch({
    stage: 'making',
    pct: 0,
    procDetail: null,
    lfPhase: 'running',
    lfError: null,
    lfResult: null,
    lfProbe: probe,
  })
  const ledger = ledgerBook.ofThisAccount()
  const isGone = () => task.isStale() || !isCurrentRunDir({ runDir: dir, currentDir: workOf(member).lfDir })
  try {
    const result = await make()
    if (!result) return
    // What was spent is spent, whoever looks at the desk by now.
    ledger.addPieceTtsUsd(member, voiceUsd(result.invoice))
    if (!isGone()) finish(context, task, dir, result, now() - startedAt)
  } catch (error) {
    if (isGone()) return
    const failure = taskErrorText(error)
    if (failure.aborted) task.patch({ stage: 'input', pct: 0, lfPhase: 'idle' })
    else showFailure(task, failure.text, probe)
  }
}

const showFailure = (task: MemberTask, lfError: string, lfProbe: LongformProbe | null) =>
  task.patch({ stage: 'result', pct: 0, lfPhase: 'error', lfResult: null, lfProbe, lfError })

function finish(context: DeskContext, task: MemberTask, dir: string, result: LongformResult, tookMs: number): void {
  const { member } = task
  const notes = pieceNotes.of(member)
  const lfWriteSec = notes.writeMs === null ? null : Math.round(notes.writeMs / 1000)
  const { lfRestore } = context.member(member)
  task.patch({
    stage: 'result',
    pct: 100,
    lfPhase: 'done',
    lfResult: result,
    lfMadeSec: lfWriteSec === null ? null : lfWriteSec + Math.round(tookMs / 1000),
    lfWriteSec,
    ...(lfRestore && {
      lfRestore: {
        ...lfRestore,
        notice: null,
        banner: null,
        reassembleNote: null,
        writeInterrupted: false,
        reassembleInstead: false,
      },
    }),
  })
  if (notes.recordedDir === dir) return
  notes.recordedDir = dir
  recordFinishedPiece(ledgerBook, member, result, notes.writeUsd, context.now())
}

/** Asks before lines that already have a voice would cost again. Null when the assembly is not to go on. */
async function chooseVoice(
  context: DeskContext,
  task: MemberTask,
  dir: string,
  usual: Voice,
  fail: (text: string) => void,
): Promise<Voice | null> {
  const { bridge, choose, member: workOf } = context
  const plan = async ({ profile, speed }: Voice): Promise<LongformTtsPlan | null> => {
    try {
      const provider = profileVoiceProvider(profile)
      const answer = await bridge.longformTtsPlan({ dir, provider, voiceId: profile.voiceId.trim(), speed })
      if (answer.planErrors.length === 0) return task.isStale() ? null : answer
      fail(`조립을 시작할 수 없어요 — ${answer.planErrors.join(' · ')}`)
    } catch (error) {
      fail(taskErrorText(error).text)
    }
    return null
  }
  const now = await plan(usual)
  if (!now) return null
  const pinned = workOf(task.member).lfRestore?.pinned ?? null
  const provider = profileVoiceProvider(usual.profile)
  const { voiceId } = usual.profile
  const decision = revoiceDecision({ plan: now, provider, voiceId, speed: usual.speed, engine: null, pinned })
  if (!decision.ask) return { ...usual, approvedNewChars: now.newChars }

  const problem = await checkPinnedVoice(context, pinned)
  if (task.isStale()) return null
  const cost = now.estUsd > 0 ? `(약 ${krwText(now.estUsd)})` : ''
  const answer = await choose({
    title: now.changedLines > 0 ? revoiceCostText(now.changedLines, now.estUsd) : '그때와 목소리 설정이 달라요',
    ...(decision.pinnedDiffers && {
      body: '지금 스타일 목소리(이 영상과 달라요)로 만들면 이미 만든 줄도 새로 만들어요.',
    }),
    choices: [
      {
        key: 'pinned',
        label: '그때 목소리로 이어서',
        ...(problem ? { disabled: true, reason: problem, primary: false } : { primary: true }),
      },
      { key: 'current', label: `지금 목소리로 전부 새로${cost}`, ...(problem !== null && { primary: true }) },
      { key: 'cancel', label: '취소' },
    ],
  })
  if (task.isStale()) return null
  if (answer === 'current') return { ...usual, approvedNewChars: now.newChars }
  if (answer !== 'pinned' || !pinned || problem) return null
  const back = {
    profile: { ...usual.profile, voiceId: pinned.voiceId, voiceProvider: profileVoiceProvider(pinned) },
    speed: pinned.ttsSpeed ?? usual.speed,
  }
  const then = await plan(back)
  return then && { ...back, approvedNewChars: then.newChars }
}

/** Why the voice that a project was made with can't be used any more; null when it can. */
export async function checkPinnedVoice(
  { bridge }: Pick<DeskContext, 'bridge'>,
  pinned: PinnedSettings | null,
): Promise<string | null> {
  if (!pinned) return pinnedVoiceProblem({ pinned, hasKey: false, voiceKnown: false })
  const provider = profileVoiceProvider(pinned)
  if (provider !== 'local') {
    const key = isTtsProvider(provider) ? await bridge.getTtsApiKey(provider).catch(() => null) : null
    return pinnedVoiceProblem({ pinned, hasKey: Boolean(key), voiceKnown: true })
  }
  const answer = await bridge.ttsVoices({ providers: ['local'] }).catch(() => null)
  const voiceKnown = !answer || answer.providers.some(({ voices }) => voices.some(({ id }) => id === pinned.voiceId))
  return pinnedVoiceProblem({ pinned, hasKey: true, voiceKnown })
}

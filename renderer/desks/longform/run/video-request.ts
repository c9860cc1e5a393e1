import type { LongformExecuteRequest, LongformTtsPlan } from '../../../../common/longform/job-records.ts'
import type { LongformProfile } from '../../../../common/longform/longform-profile.ts'
import { krwText } from '../../../../common/money.ts'
import type { PinnedSettings } from '../../../../common/projects/longform-state.ts'
import { isTtsProvider } from '../../../../common/speech/voice-catalogue.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { draftNameFor, longformExecuteArgs } from '../../../longform/making/execute-args.ts'
import type { WholeScript } from '../../../longform/making/make-piece.ts'
import { pinnedVoiceProblem, revoiceCostText, revoiceDecision } from '../../../longform/reopening/revoicing.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import { longformNarrationSpeed } from '../../../voice/catalogue/narrator-voices.ts'
import { favoriteSpeedOr } from '../../../voice/favorites/favorite-speed.ts'

interface Voice {
  readonly profile: LongformProfile
  readonly speed: number
  readonly approvedNewChars?: number
}

/** What a video is ordered with. A script that has just been written gets the voice and name that are set. */
export async function videoRequest(
  context: DeskContext,
  task: MemberTask,
  { dir, probe, profile, isFresh }: WholeScript,
  fail: (text: string) => void,
): Promise<LongformExecuteRequest | null> {
  const provider = profileVoiceProvider(profile)
  const usual: Voice = { profile, speed: favoriteSpeedOr(provider, profile.voiceId, longformNarrationSpeed) }
  const voice = isFresh ? usual : await chooseVoice(context, task, dir, usual, fail)
  return (
    voice &&
    longformExecuteArgs({
      dir,
      draftName: draftNameFor({ fromWrite: isFresh, probe }),
      profile: voice.profile,
      ttsSpeed: voice.speed,
      ...(voice.approvedNewChars !== undefined && { approvedNewChars: voice.approvedNewChars }),
      resume: !isFresh,
    })
  )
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
  const planVoices = async ({ profile, speed }: Voice): Promise<LongformTtsPlan | null> => {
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
  const plan = await planVoices(usual)
  if (!plan) return null
  const pinned = workOf(task.member).lfRestore?.pinned ?? null
  const provider = profileVoiceProvider(usual.profile)
  const { voiceId } = usual.profile
  const decision = revoiceDecision({ plan, provider, voiceId, speed: usual.speed, engine: null, pinned })
  if (!decision.ask) return { ...usual, approvedNewChars: plan.newChars }

  const problem = await checkPinnedVoice(context, pinned)
  if (task.isStale()) return null
  const cost = plan.estUsd > 0 ? `(약 ${krwText(plan.estUsd)})` : ''
  const answer = await choose({
    title: plan.changedLines > 0 ? revoiceCostText(plan.changedLines, plan.estUsd) : '그때와 목소리 설정이 달라요',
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
  if (answer === 'current') return { ...usual, approvedNewChars: plan.newChars }
  if (answer !== 'pinned' || !pinned || problem) return null
  const pinnedVoice = {
    profile: { ...usual.profile, voiceId: pinned.voiceId, voiceProvider: profileVoiceProvider(pinned) },
    speed: pinned.ttsSpeed ?? usual.speed,
  }
  const pinnedPlan = await planVoices(pinnedVoice)
  return pinnedPlan && { ...pinnedVoice, approvedNewChars: pinnedPlan.newChars }
}

/** Why the voice that a project was made with can't be used any more; null when it can. */
async function checkPinnedVoice(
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

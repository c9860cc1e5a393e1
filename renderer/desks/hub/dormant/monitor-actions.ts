import { failureSentence } from '../../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MonitorSection } from '../../../office/state/member-state.ts'
import { typedAt, typedTaken } from '../../../office/state/typed-link.ts'

const ownerOf = (context: DeskContext) => context.session().email.trim().toLowerCase()

/** What the monitor refuses stands on the desk in its own words. */
async function attempt(context: DeskContext, member: string, work: () => Promise<void>): Promise<void> {
  try {
    await work()
  } catch (failure) {
    context.patch(member, { monError: failureSentence(failure, 'company') })
  }
}

/** Registers the channel that the user has typed. */
export function monAddChannel(context: DeskContext, member: string): Promise<void> {
  return attempt(context, member, async () => {
    const sent = typedAt(member)
    if (!sent.trim()) return
    const { status, channel } = await context.bridge.monitorAddChannel(sent.trim(), ownerOf(context))
    if (status === 'already_exists') {
      context.patch(member, { monError: `이미 등록된 채널입니다: ${channel.title}` })
      return
    }
    const { monConfig } = context.member(member)
    typedTaken(member, sent)
    context.patch(member, {
      monConfig: monConfig && { ...monConfig, channels: [...monConfig.channels, channel] },
      monError: null,
    })
  })
}

/** Has every channel looked at now. */
export function monCheckNow(context: DeskContext, member: string): Promise<void> {
  return attempt(context, member, async () => {
    const { monConfig, monHasKey } = context.member(member)
    const problem = !monConfig?.channels.length
      ? '먼저 채널을 등록해 주세요.'
      : monHasKey
        ? null
        : 'YouTube Data API 키가 필요해요. Hadric 개발자 화면에서 등록해 주세요.'
    context.patch(member, { monError: problem })
    if (problem) return
    const owner = ownerOf(context)
    await context.bridge.monitorNudgeNow(owner)
    context.patch(member, { stage: 'dashboard' })
    if (owner) await context.bridge.monitorMarkSeen(owner)
  })
}

/** Moves a find on to the next bucket. */
export function monPromote(
  context: DeskContext,
  member: string,
  videoId: string,
  status: MonitorSection,
): Promise<void> {
  return attempt(context, member, async () => {
    await context.bridge.monitorSetMatchStatus([videoId], status, ownerOf(context))
    const { monMatches } = context.member(member)
    context.patch(member, {
      monMatches: monMatches.map((match) => (match.videoId === videoId ? { ...match, status } : match)),
    })
  })
}

import { clearDesk } from '../../../office/actions/clear-desk.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { isExporting } from '../../../office/state/member-busy.ts'
import { typeAt, typedAt } from '../../../office/state/typed-link.ts'
import { chooseOriginal } from './choose-original.ts'

/**
 * Back to the link, with what the user chose for the original. Whatever was under way is stopped. The link of a short that
 * has just been made is done with; whoever opens an earlier one again wants its own.
 */
export function startRemakeOver(context: DeskContext, member: string): void {
  const { remakeWork: work, remakeSrt: srtPath, srcUrl, prodTimes, rmRestoredFrom } = context.member(member)
  const isMade = prodTimes?.exportSec !== undefined
  if (!isMade && srcUrl && (rmRestoredFrom || !typedAt(member))) typeAt(member, srcUrl)
  if (work || srtPath) chooseOriginal(member, { work, srtPath })
  clearDesk(context, member)
  // Scripts that are still being written for the reference keep nobody busy any more.
  context.patch(member, { extract: null, remakeWork: null, remakeSrt: null })
}

/** One press doesn't throw away what is on its way into an editor: its voices may have been paid for. */
export async function askToStartOver(context: DeskContext, member: string): Promise<void> {
  const goesOn =
    !isExporting(context.member(member)) ||
    (await context.confirm({
      title: '만들던 것을 멈추고 처음으로 갈까요?',
      description: '지금 만드는 초안은 완성되지 않아요. 대본은 「최근 프로젝트」에 남아 있어요.',
      confirmLabel: '멈추고 처음으로',
      cancelLabel: '계속 만들기',
    }))
  if (goesOn) startRemakeOver(context, member)
}

import { clearDesk } from '../../../office/actions/clear-desk.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { resetRemakeSrt } from '../../../production/draft/production-stores.ts'

/** Back to the link, with what the user chose for the original. Whatever was under way is stopped. */
export function startRemakeOver(context: DeskContext, member: string): void {
  const { remakeSrt } = context.member(member)
  clearDesk(context, member)
  resetRemakeSrt(member, remakeSrt)
  // Scripts that are still being written for the reference keep nobody busy any more.
  context.patch(member, { extract: null })
}

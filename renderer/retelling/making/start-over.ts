import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { setScriptOverride } from '../../production/draft/production-stores.ts'
import { clearedBoard } from '../short-board.ts'
import { dropWork, type ShortDesk } from '../short-desk.ts'

/** Back to the link, with this one or another. */

/** Empties the desk and lets go of its project. What the user typed stays. */
export function startOver(context: DeskContext, desk: ShortDesk): void {
  const { member, board } = desk
  // Its last save is made from the board as it still is.
  context.tokens.releaseProjectToken(member)
  context.beginMemberRequest(member)
  dropWork(desk)
  setScriptOverride(member, null)
  board.update(clearedBoard)
}

/** Stops reading the reference, and nothing else that the runner does. */
export function cancelPrepare(context: DeskContext, desk: ShortDesk): void {
  context.beginMemberRequest(desk.member)
  dropWork(desk)
}

/** The script again, as it was put together. */
export function backToScript({ board, side }: ShortDesk): void {
  patchStore(side, { held: null, planning: false })
  patchStore(board, { confirmed: false, error: null, stall: null })
}

/** Another desk or the assistant has a link for this one. */
export function takeLink(context: DeskContext, desk: ShortDesk, link: string): void {
  const { board, member } = desk
  const url = link.trim()
  const before = board.get()
  // Whoever hands over a link has let go of the desk's project, so nothing on it would be saved any more.
  const isLetGo = before.project !== null && !before.project.viewOnly && context.tokens.held(member) === null
  if (!url || (url === before.url && !isLetGo)) return
  startOver(context, desk)
  patchStore(board, { url, longRef: null })
}

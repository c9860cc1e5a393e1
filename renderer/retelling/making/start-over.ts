import { patchStore } from '../../../common/store.ts'
import { showToast } from '../../kit/toast.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { draftCache, isDraftGenerating, setScriptOverride } from '../../production/draft/production-stores.ts'
import { isSaveRefused } from '../../production/saving/project-saving.ts'
import { clearedBoard, type ShortBoard } from '../short-board.ts'
import { dropWork, type ShortDesk } from '../short-desk.ts'

/** Back to the link, with this one or another. */

/** Begins anew, once the user agrees. Tells whether they do. */
export async function leaveShort(context: DeskContext, desk: ShortDesk): Promise<boolean> {
  const asked = desk.boards.current
  const agrees = isSafe(desk) || (await agreesToLeave(context))
  if (agrees && !desk.boards.isStale(asked)) startOver(context, desk)
  return agrees
}

/** A project keeps what lies there, or there is nothing to lose yet. */
export function isSafe({ board, member }: ShortDesk): boolean {
  const now = board.get()
  return (now.project !== null && !isSaveRefused(member)) || !isWorkedOn(now)
}

export function agreesToLeave({ confirm }: Pick<DeskContext, 'confirm'>): Promise<boolean> {
  return confirm({
    title: '만들던 쇼츠를 지우고 새로 시작할까요?',
    description:
      '이 쇼츠는 프로젝트로 남아 있지 않아서, 지우면 대본과 고른 재료를 다시 볼 수 없어요. 이미 내보낸 초안은 그대로 있어요.',
    confirmLabel: '지우고 새로 시작',
    cancelLabel: '계속 만들기',
  })
}

/** A reference that was only read is read again in a moment. */
function isWorkedOn({ extract, script }: ShortBoard): boolean {
  if (script || !extract) return script !== null
  const draft = draftCache.get(extract)
  return isDraftGenerating(extract) || Boolean(draft?.scripts || draft?.slots.some(({ line }) => line))
}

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

/** Another desk or the assistant has a link for this one. It waits where the user would rather finish what lies there. */
export async function takeLink(context: DeskContext, desk: ShortDesk, link: string): Promise<void> {
  const { board, member } = desk
  const url = link.trim()
  const before = board.get()
  // Whoever hands over a link has let go of the desk's project, so nothing on it would be saved any more.
  const isLetGo = before.project !== null && !before.project.viewOnly && context.tokens.held(member) === null
  if (!url || (url === before.url && !isLetGo)) return
  patchStore(board, { nextUrl: url })
  if (await leaveShort(context, desk)) return
  showToast({ kind: 'info', text: '받은 링크는 잘 뒀어요 — 이 쇼츠를 마치고 「처음으로」를 누르면 링크 칸에 있어요.' })
}

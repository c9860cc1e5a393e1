import { patchStore } from '../../../common/store.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { isSameVideo, typedAt } from '../../office/state/typed-link.ts'
import { draftCache, isDraftGenerating, setScriptOverride } from '../../production/draft/production-stores.ts'
import { isSaveRefused } from '../../production/saving/project-saving.ts'
import { putTypedBack } from '../link/typed-for-short.ts'
import { finalScript } from '../rules/reference-script.ts'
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

/** A project keeps what lies there, its draft is in the editor as it lies there, or there is nothing to lose yet. */
export function isSafe({ board, member }: ShortDesk): boolean {
  const now = board.get()
  return (now.project !== null && !isSaveRefused(member)) || isInEditor(now) || !isWorkedOn(now)
}

function isInEditor({ exportOutcome, scenesChanged, confirmed, script, ...board }: ShortBoard): boolean {
  const { extract, card, tone } = board
  if (exportOutcome !== 'done' || scenesChanged || !extract || !card) return false
  const draft = draftCache.get(extract)
  // Only whoever has gone back to the script can have changed it.
  if (confirmed || !draft) return true
  const lines = draft.slots.flatMap(({ line }) => (line ? [{ text: line.text, sec: null }] : []))
  const scriptNow = finalScript({ topText: draft.topText, lines }, { extract, card, tone })
  return JSON.stringify(scriptNow) === JSON.stringify(script)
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

/** Back to the fields, where the link of a short stands that was never made. */
export function startOver(context: DeskContext, desk: ShortDesk): void {
  const { member, board } = desk
  const { card, isDelivered } = board.get()
  if (card && !isDelivered) putTypedBack(member, board.get())
  // Its last save is made from the board as it still is.
  context.tokens.releaseProjectToken(member)
  context.beginMemberRequest(member)
  emptyDesk(desk)
}

/** Nothing lies on the desk any more, and nothing that was under way reaches it. */
export function emptyDesk(desk: ShortDesk): void {
  const { member, board } = desk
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

/** Another desk has typed a link here. It waits in its field where the user would rather finish what lies there. */
export async function makeRoom(context: DeskContext, desk: ShortDesk): Promise<void> {
  const { board, member } = desk
  const { card, url } = board.get()
  patchStore(board, { longRef: null })
  if (!card || isSameVideo(typedAt(member), url) || (await leaveShort(context, desk))) return
  showToast({ kind: 'info', text: '받은 링크는 잘 뒀어요 — 이 쇼츠를 마치고 「처음으로」를 누르면 링크 칸에 있어요.' })
}

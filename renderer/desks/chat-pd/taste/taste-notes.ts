import type { ToastRecord } from '../../../../common/app/toast.ts'
import type { TasteMemory, TasteMemoryOp } from '../../../../common/longform/taste-memory.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore } from '../../../../common/store.ts'
import { registerAccountReset } from '../../../kit/account/account-resets.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'

export const notWrittenDown: ToastRecord = {
  kind: 'error',
  text: '취향 노트에 적지 못했어요 — 잠시 뒤 다시 해 주세요.',
}

/** What the user told the chat PD to keep to, as the service process last gave it; null as long as it never did. */
export const tasteNotes = createStore<TasteMemory | null>(null)
const accounts = new Generation()
registerAccountReset('chatpd-notes', () => {
  accounts.begin()
  tasteNotes.reset()
})

/** What was known stays when they can't be read. */
export async function loadTasteNotes(bridge: Pick<Desktop, 'chatpdMemoryGet'>): Promise<void> {
  await take(bridge.chatpdMemoryGet())
}

/** Tells whether the change was written down; to an account that has left there is nothing more to tell. */
export function changeTasteNotes(bridge: Pick<Desktop, 'chatpdMemoryUpdate'>, op: TasteMemoryOp): Promise<boolean> {
  return take(bridge.chatpdMemoryUpdate(op))
}

/** Shows at once: the notes are kept in step with other computers, which can take its time. */
export async function noteLength(bridge: Pick<Desktop, 'chatpdMemoryUpdate'>, minutes: number): Promise<boolean> {
  const before = tasteNotes.get()
  tasteNotes.update((notes) => notes && { ...notes, targetMinutes: minutes })
  const shown = tasteNotes.get()
  const isWritten = await changeTasteNotes(bridge, { kind: 'setTargetMinutes', minutes })
  if (!isWritten && tasteNotes.get() === shown) tasteNotes.set(before)
  return isWritten
}

async function take(answer: Promise<TasteMemory>): Promise<boolean> {
  const { current } = accounts
  try {
    const notes = await answer
    if (!accounts.isStale(current)) tasteNotes.set(notes)
    return true
  } catch {
    return accounts.isStale(current)
  }
}

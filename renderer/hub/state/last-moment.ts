import { sendFilter } from '../folders/folder-filter.ts'
import type { Hub } from './hub.ts'

/** Memos and names are stored when their field is left. Some ways out take the field away before that. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Whoever closes the window loses nothing that they have just typed or chosen. */
export function followLastMoment(hub: Hub): () => void {
  const saveAll = () => {
    leaveField()
    sendFilter(hub)
  }
  // Each way to close a window tells its page in only one of these; what is sent from here still arrives.
  const lastMoments = ['beforeunload', 'pagehide'] as const
  for (const moment of lastMoments) window.addEventListener(moment, saveAll)
  return () => {
    for (const moment of lastMoments) window.removeEventListener(moment, saveAll)
  }
}

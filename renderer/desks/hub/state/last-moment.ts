import { onLastMoment } from '../../../kit/saving/last-moments.ts'
import { sendFilter } from '../folders/folder-filter.ts'
import type { Hub } from './hub.ts'

/** Memos and names are stored when their field is left. Some ways out take the field away before that. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Whoever closes the window loses nothing that they have just typed or chosen. */
export function followLastMoment(hub: Hub): () => void {
  return onLastMoment(() => {
    leaveField()
    sendFilter(hub)
  })
}

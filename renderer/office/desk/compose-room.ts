import { createStore } from '../../../common/store.ts'
import { useStore } from '../../kit/use-store.ts'

/** Width of the desk's side panel, in pixels. */
const composeRoomWidth = 290

/** On while a wide script workspace takes the side panel's room. */
const composeRoom = createStore(false)

export const setComposeRoomOpen = (open: boolean): void => composeRoom.set(open)
export const isComposeRoomOpen = (): boolean => composeRoom.get()

export function useComposeRoom(): boolean {
  return useStore(composeRoom)
}

/**
 * Whether a row is too narrow for its columns beside the panel. While the panel is away its width doesn't count, else it
 * would come back at a width at which it has to go again.
 */
export function isNarrowWithCompose(width: number, open: boolean, minWidth: number): boolean {
  return (open ? width - composeRoomWidth : width) < minWidth
}

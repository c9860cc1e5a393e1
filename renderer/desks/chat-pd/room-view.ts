import { createStore, patchStore } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import type { StyleLayerId } from '../../longform/style/style-layers.ts'

interface RoomView {
  /** Where the style dialog begins; null while it is closed. */
  readonly styleLayer: StyleLayerId | null
  readonly areNotesOpen: boolean
}

/** What lies over the chat PD's room. The conversation opens it as well as the room's own buttons. */
export const roomView = createStore<RoomView>({ styleLayer: null, areNotesOpen: false })
registerAccountReset('chatpd-room', roomView.reset)

export const openStyle = (styleLayer: StyleLayerId) => patchStore(roomView, { styleLayer })
export const openNotes = () => patchStore(roomView, { areNotesOpen: true })

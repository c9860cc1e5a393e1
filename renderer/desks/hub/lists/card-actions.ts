import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { patchStore } from '../../../../common/store.ts'
import type { VideoCardActions } from '../../../video-cards/video-card.tsx'
import { openChannel } from '../figures/channel-drawer.ts'
import { toggleFavorite } from '../references/saved-references.ts'
import type { Hub } from '../state/hub.ts'

const previewDelayMs = 300
const previewLifeMs = 20_000

/** The video plays when the pointer rests on it for a moment, and not for ever. */
function startPreview(hub: Hub, { id }: HubItem): void {
  const { store, office, desk } = hub
  const run = (delay: number, then: () => void) => {
    desk.preview = office.timers.after(delay, then)
  }
  endPreview(hub)
  run(previewDelayMs, () => {
    patchStore(store, { previewItemId: id })
    run(previewLifeMs, () => endPreview(hub))
  })
}

function endPreview(hub: Hub): void {
  hub.desk.preview?.cancel()
  if (hub.store.get().previewItemId !== null) patchStore(hub.store, { previewItemId: null })
}

/** Nothing plays on while the user is elsewhere. */
export function followPreview(hub: Hub): () => void {
  const end = () => endPreview(hub)
  const leavers = [
    [window, 'blur'],
    [document, 'visibilitychange'],
    [document.documentElement, 'pointerleave'],
  ] as const
  for (const [place, event] of leavers) place.addEventListener(event, end)
  return () => {
    for (const [place, event] of leavers) place.removeEventListener(event, end)
    end()
  }
}

/** One record for all cards, so that none is drawn anew for it. */
export const cardActions = (hub: Hub): VideoCardActions => ({
  open: ({ id }) => {
    endPreview(hub)
    patchStore(hub.store, { openItemId: id })
  },
  openChannel: ({ id }) => openChannel(hub, id),
  openMenu: ({ id }, at) => {
    endPreview(hub)
    patchStore(hub.store, { referenceMenu: { itemId: id, ...at } })
  },
  toggleFavorite: (item) => void toggleFavorite(hub, item),
  enter: (item) => startPreview(hub, item),
  leave: () => endPreview(hub),
  toggleSound: () => patchStore(hub.store, { previewHasSound: !hub.store.get().previewHasSound }),
})

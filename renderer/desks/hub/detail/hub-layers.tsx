import { ChannelDrawer } from '../channels/drawer/channel-drawer.tsx'
import { AddReferencesDialog } from '../references/add-dialog.tsx'
import { ReferenceFilterDrawer } from '../references/reference-filter.tsx'
import { ReferenceMenu, RemovalDialog } from '../references/reference-menu.tsx'
import { VideoDetail } from './video-detail.tsx'

/** Everything that opens over the hub's lists; what comes later lies above. */
export function HubLayers() {
  return (
    <>
      <ReferenceFilterDrawer />
      <VideoDetail />
      <ChannelDrawer />
      <AddReferencesDialog />
      <RemovalDialog />
      <ReferenceMenu />
    </>
  )
}

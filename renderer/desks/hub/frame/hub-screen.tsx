/*
 * Ties a desk to the hub of the office's context. The hub gets the session and the desk's place
 * through effects, and the layout below reads it from HubContext.
 */
import { useEffect, useLayoutEffect, useMemo } from 'react'
import { useStore } from '../../../kit/use-store.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { HubContext, setHubSession } from '../state/hub.ts'
import { hubPlaceOf } from '../state/hub-place.ts'
import { hubOf } from '../state/make-hub.ts'
import { openHub } from '../state/open-hub.ts'
import { HubLayout } from './hub-layout.tsx'

/** The desks of those who collect videos: by hand, or out of the channels that the user watches. */
export default function HubScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { context, session, department } = useOfficeRoom()
  const hub = hubOf(context)
  const { member } = desk
  const place = useMemo(() => hubPlaceOf(member, department), [member, department])
  useEffect(() => setHubSession(hub, session), [hub, session])
  useLayoutEffect(() => openHub(hub, place), [hub, place])
  // Compared by identity, which is why place is memoized. Until openHub has put this very object
  // into the record nothing is laid out, so the desk never shows the place before it.
  const isOpen = useStore(hub.store, (record) => record.place === place)
  return <HubContext value={hub}>{isOpen && <HubLayout desk={desk} />}</HubContext>
}

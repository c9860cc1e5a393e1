import { lazy, Suspense } from 'react'
import { useStore } from '../../kit/use-store.ts'
import { useComposeRoom } from '../desk/compose-room.ts'
import type { DeskViewModel } from '../desk/desk-view-model.ts'
import { DeskLayout } from '../workspace-layout.tsx'
import { deskScreens } from './desk-screens.tsx'
import { useOfficeRoom } from './office-room.ts'

const DeskSidePanel = lazy(() => import('../desk/desk-side-panel.tsx'))

/** The desk of the selected member, with its panel. */
export function OpenDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { department, scouting } = useOfficeRoom()
  const isScouting = useStore(scouting)
  const composeRoom = useComposeRoom()
  const { Screen, alone, ownTopLine, anewFor = [] } = deskScreens[desk.kind]
  const parts = { tab: department.tab.id, member: desk.active }
  const screen = (
    <Suspense>
      <Screen key={[desk.kind, ...anewFor.map((part) => parts[part])].join(' ')} desk={desk} />
    </Suspense>
  )
  if (alone) return <DeskLayout>{screen}</DeskLayout>
  const hasTopLine = !ownTopLine && !desk.hideTopSteps
  const hasPanel = !desk.hideCoachPanel && !composeRoom
  return (
    <DeskLayout
      view={`${desk.active} ${desk.stage}`}
      topLine={hasTopLine ? { feat: desk.cur.feat, steps: desk.stepper } : null}
      sidePanel={
        hasPanel && (
          <Suspense>
            <DeskSidePanel key={desk.active} desk={desk} scouting={isScouting && desk.kind !== 'scout'} />
          </Suspense>
        )
      }
    >
      {screen}
    </DeskLayout>
  )
}

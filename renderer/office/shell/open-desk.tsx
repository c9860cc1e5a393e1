import { lazy, Suspense, useEffect } from 'react'
import { loadWholeFont } from '../../kit/load-fonts.ts'
import { CoachPanel } from '../desk/coach-panel.tsx'
import { useComposeRoom } from '../desk/compose-room.ts'
import type { DeskViewModel } from '../desk/desk-view-model.ts'
import { DeskLayout } from '../workspace-layout.tsx'
import { useOfficeRoom } from './office-room.ts'
import styles from './open-desk.module.css'

/** A desk whose work can't be done yet shows its member, and what they will do there. */
const InPreparation = lazy(() => import('../desk/desk-in-preparation.tsx'))

/** Shown with the first desk, so that nothing it needs waits behind the fonts. */
function FontsAhead() {
  useEffect(() => loadWholeFont(window), [])
  return null
}

/** The desk of the selected member, with its panel. */
export function OpenDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { department, context } = useOfficeRoom()
  const composeRoom = useComposeRoom()
  const { Screen = InPreparation, Panel = CoachPanel, layout = {} } = context.desks[desk.kind]
  const parts = { tab: department.tab.id, member: desk.member }
  const screen = (
    <Suspense>
      <Screen key={[desk.kind, ...(layout.anewFor ?? []).map((part) => parts[part])].join(' ')} desk={desk} />
      <FontsAhead />
    </Suspense>
  )
  if (layout.alone) return <DeskLayout>{screen}</DeskLayout>
  const hasTopLine = !layout.ownTopLine && !desk.persona.hideTopSteps
  const hasPanel = !desk.persona.hideCoachPanel && !composeRoom
  return (
    <DeskLayout
      view={[department.tab.id, desk.member, desk.work.stage, desk.work.lfPhase === 'writing'].join(' ')}
      topLine={hasTopLine ? { feat: desk.persona.feat, steps: desk.stepper } : null}
      sidePanel={
        hasPanel && (
          <div className={styles.panel}>
            <Suspense>
              <Panel key={desk.member} desk={desk} />
            </Suspense>
          </div>
        )
      }
    >
      {screen}
    </DeskLayout>
  )
}

import { CoachPanel } from '../office/desk/coach-panel.tsx'
import type { DeskViewModel } from '../office/desk/desk-view-model.ts'
import { TierHelp } from './tier-help.tsx'

export default function HubPanel({ desk }: { readonly desk: DeskViewModel }) {
  return (
    <>
      <CoachPanel desk={desk} />
      <TierHelp />
    </>
  )
}

import type { ComponentType } from 'react'
import type { StaffKind } from '../../../common/staff/staff-entry.ts'
import { createStore } from '../../../common/store.ts'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { useStore } from '../../kit/use-store.ts'
import { openOfficeForTests } from '../actions/office-for-tests.ts'
import { buildDeskViewModel, type DeskOf, type DeskViewModel } from '../desk/desk-view-model.ts'
import { openDepartment } from '../state/department.ts'
import { showMember } from '../state/workspace-state.ts'
import { type OfficeRoom, OfficeRoomContext } from './office-room.ts'

/** A desk's screen in an office at work, without the rooms around it. */
export async function openDeskForTests<Kind extends StaffKind>(
  member: string,
  kind: Kind,
  Screen: ComponentType<{ readonly desk: DeskOf<Kind> }>,
  answers: Parameters<typeof openOfficeForTests>[0],
) {
  const office = openOfficeForTests(answers)
  const { store, actions, context, desktop } = office
  const goTo = (other: string) => () => store.change(showMember(other))
  const room: OfficeRoom = {
    session: context.session(),
    replaceSession: () => undefined,
    ownerTitle: '',
    setOwnerTitle: () => undefined,
    department: openDepartment(''),
    actions,
    context,
    openArchiveDesk: goTo('nolwen'),
    openKeysDesk: goTo('hadric'),
    openClassDesk: goTo('kelden'),
    scouting: createStore(false),
  }
  const isOwnDesk = (desk: DeskViewModel): desk is DeskOf<Kind> => desk.kind === kind
  function Desk() {
    const desk = buildDeskViewModel(useStore(store.shown), actions)
    return isOwnDesk(desk) && <Screen desk={desk} />
  }
  actions.select(member)
  const mounted = await mountForTest(
    <OfficeRoomContext value={room}>
      <Desk />
    </OfficeRoomContext>,
    desktop,
  )
  return {
    ...office,
    mounted,
    text: () => mounted.container.textContent ?? '',
    close: async () => {
      await mounted.unmount()
      office.leave()
    },
  }
}

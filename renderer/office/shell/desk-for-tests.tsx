import { archiveManager, keyKeeper } from '../../../common/staff/desk-roles.ts'
import { createStore } from '../../../common/store.ts'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { useStore } from '../../kit/use-store.ts'
import { openOfficeForTests } from '../actions/office-for-tests.ts'
import type { DeskPart, DeskTable } from '../desk/desk-kind.ts'
import { buildDeskViewModel } from '../desk/desk-view-model.ts'
import { openDepartment } from '../state/department.ts'
import { useTypedLink } from '../state/typed-link.ts'
import { showMember } from '../state/workspace-state.ts'
import { type OfficeRoom, OfficeRoomContext } from './office-room.ts'

/** A desk's screen in an office at work, without the rooms around it. */
export async function openDeskForTests(
  member: string,
  Screen: DeskPart,
  answers: Parameters<typeof openOfficeForTests>[0],
  kinds: Partial<DeskTable> = {},
) {
  const office = openOfficeForTests(answers, {}, kinds)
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
    openArchiveDesk: goTo(archiveManager),
    openKeysDesk: goTo(keyKeeper),
    openClassDesk: goTo('kelden'),
    scouting: createStore(false),
  }
  function Desk() {
    const state = useStore(store.shown)
    return <Screen desk={buildDeskViewModel({ ...state, typed: useTypedLink(state.member) }, context.desks)} />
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

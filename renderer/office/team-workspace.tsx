import { lazy, Suspense, useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { accountScopeId } from '../../common/account/account-scope.ts'
import type { AccountSession } from '../../common/account/account-session.ts'
import { archiveManager } from '../../common/staff/desk-roles.ts'
import { markOfficeConfigSettled, officeConfigStore, setAdminView } from '../../common/staff/office-config.ts'
import { activeStaff } from '../../common/staff/staff-roster.ts'
import { createStore } from '../../common/store.ts'
import { useChoiceDialog } from '../kit/dialogs/choice-dialog.tsx'
import { useConfirm } from '../kit/dialogs/confirm.tsx'
import { nextPageFrame } from '../kit/frame-store.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { teamAccent, teamAccentText } from '../kit/team-accents.ts'
import { useStore } from '../kit/use-store.ts'
import { Support } from '../shell/support/support.tsx'
import { createOffice, type Office } from './actions/office.ts'
import { type Audience, questionsInTurn } from './actions/questions-in-turn.ts'
import { buildDeskViewModel } from './desk/desk-view-model.ts'
import { desks, orders, projectSaving, StudioRoom } from './desks.ts'
import { type OfficeRoom, OfficeRoomContext, useOfficeRoom } from './shell/office-room.ts'
import { OpenDesk } from './shell/open-desk.tsx'
import { ownerLabel } from './sidebar/owner-label.ts'
import { sidebarItems } from './sidebar/sidebar-items.ts'
import { StaffSidebar } from './sidebar/staff-sidebar.tsx'
import { readOwnerTitle } from './sidebar/stored-owner-title.ts'
import { openDepartment, shownTabs } from './state/department.ts'
import { useTypedLink } from './state/typed-link.ts'
import {
  openClassDesk,
  openKeysDesk,
  openOwnerPage,
  openStudio,
  showMember,
  switchTab,
  type TeamWorkspaceState,
} from './state/workspace-state.ts'
import { DepartmentTabBar } from './tabs/department-tab-bar.tsx'
import { studioTabColor, studioTabTint } from './tabs/tab-colours.ts'
import { WorkspaceLayout } from './workspace-layout.tsx'
// Its account reset has to be in force from the start.
import './workspace-memory.ts'

const AccountPage = lazy(() => import('./owner/account-page.tsx'))

export interface TeamWorkspaceProps {
  readonly session: AccountSession
  /** Hands in the record that a changed profile came back with. */
  readonly onSessionChange: (session: AccountSession) => void
  /** Without it nothing is drawn, but everybody goes on with their work. */
  readonly isShown: boolean
}

/** The office of one account: its departments, its staff, and the desk that is open. */
export default function TeamWorkspace({ session, onSessionChange, isShown }: TeamWorkspaceProps) {
  const bridge = useDesktop()
  const confirm = useConfirm()
  const { ask, dismiss, element: choiceDialog } = useChoiceDialog()
  const [audience] = useState(() => createStore<Audience>(isShown ? 'here' : 'away'))
  useEffect(() => audience.set(isShown ? 'here' : 'away'), [audience, isShown])
  useEffect(() => () => audience.set('gone'), [audience])
  const [office] = useState(() => {
    const inTurn = questionsInTurn(audience)
    return createOffice({
      desks,
      orders,
      saving: projectSaving,
      bridge,
      confirm: inTurn(confirm, false),
      choose: inTurn(ask, null),
      dismissChoice: dismiss,
      timers: pageTimers,
      nextFrame: nextPageFrame,
      session,
    })
  })
  const { store, actions, context } = office
  const { shown, change } = store
  const signedIn = session.status === 'valid'

  useLayoutEffect(() => office.setSession(session), [office, session])
  useEffect(() => {
    setAdminView(true)
    // No tab-visibility document is on its way.
    markOfficeConfigSettled()
    return office.open()
  }, [office])

  useStore(officeConfigStore)
  const tabId = useStore(shown, (state) => state.tabId)
  const view = useStore(shown, (state) => state.view)
  const openMember = useStore(shown, (state) => state.member)
  const department = openDepartment(tabId)
  const [ownerTitle, setOwnerTitle] = useState(() => readOwnerTitle(accountScopeId(session)))
  const [scouting] = useState(() => createStore(false))

  const room = useMemo<OfficeRoom>(
    () => ({
      session,
      replaceSession: onSessionChange,
      ownerTitle,
      setOwnerTitle,
      department,
      actions,
      context,
      openArchiveDesk: () => change(showMember(archiveManager)),
      openKeysDesk: () => change(openKeysDesk),
      openClassDesk: () => change(openClassDesk),
      scouting,
    }),
    [session, onSessionChange, ownerTitle, department, actions, context, change, scouting],
  )
  const owner = useMemo(() => ownerLabel(session, ownerTitle), [session, ownerTitle])
  const groups = useMemo(() => sidebarItems(department.groups, department.copy), [department])
  const openOwner = useMemo(() => (signedIn ? () => change(openOwnerPage) : undefined), [signedIn, change])
  const colors = roomColors(view, openMember)
  if (!isShown) return null
  return (
    <OfficeRoomContext value={room}>
      <WorkspaceLayout
        profile={session.profile}
        support={<Support />}
        accent={colors.accent}
        accentText={colors.accentText}
        tabBar={
          <DepartmentTabBar
            tabs={shownTabs()}
            currentId={tabId}
            studioOpen={view === 'studio'}
            onSwitch={(id) => change(switchTab(id))}
            onOpenStudio={() => change(openStudio)}
          />
        }
        sidebar={
          <StaffSidebar
            owner={owner}
            ownerEditorOpen={view === 'owner'}
            onEditOwner={openOwner}
            staffLabel={department.category?.staffLabel}
            groups={view === 'studio' ? [] : groups}
            openMember={openMember}
            office={shown}
            onSelect={actions.select}
            recent={{
              tab: view === 'desk' ? tabId : null,
              onOpen: actions.openRecentProject,
              onViewProgress: actions.select,
            }}
          />
        }
      >
        <Suspense>
          {view === 'owner' && <AccountPage />}
          {view === 'studio' && <StudioRoom />}
        </Suspense>
        {view === 'desk' && <DeskRoom shown={shown} />}
      </WorkspaceLayout>
      {choiceDialog}
    </OfficeRoomContext>
  )
}

/** Each member lends the office their colours; the other rooms have their own. */
function roomColors(view: TeamWorkspaceState['view'], member: string) {
  if (view === 'owner') return { accent: teamAccent, accentText: teamAccentText }
  return view === 'studio' ? { accent: studioTabColor, accentText: studioTabTint } : activeStaff(member)
}

/** The only part of the office that is drawn anew with every step of the open desk's work. */
function DeskRoom({ shown }: { readonly shown: Office['store']['shown'] }) {
  const { department } = useOfficeRoom()
  const member = useStore(shown, (state) => state.member)
  const work = useStore(shown, (state) => state.members[state.member])
  const typed = useTypedLink(member)
  const received = useStore(shown, (state) => state.received)
  const desk = useMemo(() => {
    const state = { member, members: work ? { [member]: work } : {}, typed, received }
    return buildDeskViewModel(state, desks, department.copy, department.screens)
  }, [member, work, typed, received, department])
  return <OpenDesk desk={desk} />
}

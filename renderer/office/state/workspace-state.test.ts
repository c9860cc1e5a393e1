import { describe, expect, it } from 'vitest'
import {
  initialWorkspaceState,
  keepValidPlace,
  openClassDesk,
  openKeysDesk,
  openStudio,
  showMember,
  switchTab,
  type TeamWorkspaceState,
} from './workspace-state.ts'

const office = (...changes: ((state: TeamWorkspaceState) => TeamWorkspaceState)[]) =>
  changes.reduce((state, change) => change(state), initialWorkspaceState())
const place = ({ tabId, member, view }: TeamWorkspaceState) => [tabId, member, view]

describe('the way through the office', () => {
  it.each([
    ['begins at the secretary’s', [], 'support', 'orrin'],
    ['meets a category’s producer first', [switchTab('movie')], 'movie', 'zorrow'],
    [
      'finds the member of last time',
      [switchTab('movie'), showMember('nolwen'), switchTab('support'), switchTab('movie')],
      'movie',
      'nolwen',
    ],
    ['goes to where a member works', [switchTab('longform'), showMember('nolwen')], 'movie', 'nolwen'],
    ['stays on a tab that has the member', [switchTab('variety'), showMember('nolwen')], 'variety', 'nolwen'],
    ['finds nobody for a member without a desk', [switchTab('movie'), showMember('tembry')], 'movie', 'zorrow'],
    ['takes the first of a tab without producer', [switchTab('movie'), switchTab('pobbin')], 'pobbin', 'kivra2'],
    ['registers keys with the developer', [switchTab('movie'), openKeysDesk], 'support', 'hadric'],
    ['learns from the developer', [openClassDesk], 'edu', 'hadric'],
    ['comes back from the studio by any tab', [openStudio, switchTab('support')], 'support', 'orrin'],
    ['comes back from the studio by any member', [openStudio, showMember('ferrin')], 'support', 'ferrin'],
  ] as const)('%s', (_case, changes, tabId, member) => {
    expect(place(office(...changes))).toEqual([tabId, member, 'desk'])
  })

  it('never leaves the user at a desk that is gone', () => {
    const lost = { ...office(openStudio), tabId: 'closed', member: 'marlo' }
    expect(place(keepValidPlace(lost))).toEqual(['support', 'orrin', 'studio'])
  })
})

import { describe, expect, it } from 'vitest'
import { readLongformResult } from '../../../common/longform/longform-result.ts'
import {
  initialWorkspaceState,
  keepValidPlace,
  openClassDesk,
  openKeysDesk,
  openStudio,
  patchMember,
  showMember,
  switchTab,
  type TeamWorkspaceState,
  typeAt,
  typedAt,
  typedTaken,
  unfinishedLink,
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

  it('keeps what was typed for each member, until it has been taken', () => {
    const link = 'https://youtu.be/a'
    const away = office(typeAt('zorrow', link), showMember('nolwen'), typeAt('nolwen', '영화'), openStudio)
    const back = showMember('zorrow')(away)
    expect([typedAt(back, 'zorrow'), typedAt(back, 'nolwen'), typedAt(back, 'quenna')]).toEqual([link, '영화', ''])
    expect(typedAt(typedTaken('zorrow', 'https://youtu.be/')(back), 'zorrow')).toBe(link)
    expect(typedAt(typedTaken('zorrow', link)(back), 'zorrow')).toBe('')
  })

  it('keeps a link until its video is there, also while another one lies on the desk', () => {
    const result = (url: string) => patchMember('marlo', { lfResult: readLongformResult({ source: { url } }) })
    const typed = office(typeAt('marlo', 'https://youtu.be/nextvideo11'))
    expect(unfinishedLink(typed, 'marlo')).not.toBe('')
    expect(unfinishedLink(result('https://youtu.be/olderone111')(typed), 'marlo')).not.toBe('')
    expect(unfinishedLink(result('https://www.youtube.com/watch?v=nextvideo11')(typed), 'marlo')).toBe('')
  })

  it('still has the link of a run that failed while the user was elsewhere', () => {
    const srcUrl = 'https://youtu.be/a'
    const failed = patchMember('quenna', { stage: 'input', srcUrl, prodError: '문제가 생겨서 멈췄어요' })
    expect(typedAt(office(switchTab('movie'), failed, showMember('quenna')), 'quenna')).toBe(srcUrl)
  })

  it('never leaves the user at a desk that is gone', () => {
    const lost = { ...office(openStudio), tabId: 'closed', member: 'marlo' }
    expect(place(keepValidPlace(lost))).toEqual(['support', 'orrin', 'studio'])
  })
})

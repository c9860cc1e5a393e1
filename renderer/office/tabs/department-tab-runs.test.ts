import { expect, it } from 'vitest'
import { builtinTabGroups, builtinTeamTabs, type DepartmentTab } from '../../../common/staff/office-tabs.ts'
import { departmentTabRuns } from './department-tab-runs.ts'

const outline = (tabs: readonly DepartmentTab[]) =>
  departmentTabRuns(tabs, builtinTabGroups).map(({ key, label, tabs }) => [key, label, tabs.length])

it('puts neighbouring tabs of a group together and the studio before the classes', () => {
  const tabs = builtinTeamTabs.filter((tab) => tab.id !== 'pobbin')
  expect(outline(tabs)).toEqual([
    ['support', null, 1],
    ['production', '영상제작', tabs.filter((tab) => tab.group === 'production').length],
    ['freelance', '외주제작', 1],
    ['studio', null, 0],
    ['education', '교육', 1],
  ])
  expect(outline(tabs.filter((tab) => tab.id === 'support'))).toEqual([
    ['support', null, 1],
    ['studio', null, 0],
  ])
})

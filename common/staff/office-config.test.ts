/*
 * Checks how the office layout reacts to tab-visibility documents, and how tabs shape members and
 * sidebars. The layout sits in one shared store that applyOfficeConfig writes and officeTabs
 * reads, so the tests depend on a reset between them. Later tests work on the built-in tabs and
 * pass a tab's category on to the staff and sidebar functions.
 */
import { afterEach, expect, test } from 'vitest'
import {
  apiKeysTabId,
  applyOfficeConfig,
  defaultSinkCategory,
  findOfficeTab,
  officeConfigStore,
  officeTabs,
} from './office-config.ts'
import { isHiddenEntry, visibleEntries } from './office-tabs.ts'
import { defaultSidebarGroups, sidebarGroupsFor, supportSidebar } from './sidebar-groups.ts'
import { entryOnTab, greetingFor } from './staff-entry.ts'
import { activeStaff, staffById } from './staff-roster.ts'

// Without this, a tab opened by one test would still be open in the next.
afterEach(() => officeConfigStore.reset())

const visibleIds = () => visibleEntries(officeTabs(), false).map((tab) => tab.id)

test('a tab-visibility document opens a hidden tab, and only its latest version counts', () => {
  expect(visibleIds()).not.toContain('pobbin')
  // "open" is no known visibility, so only the access "use" is taken over; null and the numeric id
  // are skipped without spoiling the rest.
  expect(applyOfficeConfig({ tabs: [{ id: 'pobbin', access: 'use', visibility: 'open' }, null, { id: 7 }] })).toBe(true)
  expect(visibleIds()).toContain('pobbin')
  const opened = findOfficeTab('pobbin')
  // Access opens the tab but leaves its badge: with no valid visibility given, the badge still
  // follows hiddenTabIds.
  expect(opened && isHiddenEntry(opened)).toBe(true)

  expect(applyOfficeConfig({ tabs: [] })).toBe(false)
  expect(visibleIds()).toContain('pobbin')

  // Each document is laid over the built-in tabs, not over the previous result. This one gives no
  // access, so the earlier "use" is gone and the tab is hidden again.
  applyOfficeConfig({ tabs: [{ id: 'pobbin', visibility: 'public' }] })
  expect(visibleIds()).not.toContain('pobbin')
})

test('hiding every tab hides none', () => {
  applyOfficeConfig({ tabs: officeTabs().map((tab) => ({ id: tab.id, access: 'hidden' })) })
  // Support, six categories, edu and pobbin make nine; when nothing is left to show, the
  // unfiltered list comes back, pobbin included.
  expect(visibleIds()).toHaveLength(9)
})

test('the built-in office knows its default category and where keys are registered', () => {
  expect(defaultSinkCategory()?.id).toBe('viral')
  // The edu tab lists hadric as well, so the answer rests on support coming first in tab order.
  expect(apiKeysTabId()).toBe('support')
})

test('a tab changes what a member does there, not who the member is', () => {
  const movie = findOfficeTab('movie')?.category
  const scout = entryOnTab(activeStaff('hotclip'), movie?.copyOverrides, movie?.screenOverrides)
  expect(scout).toMatchObject({ kind: 'rights', feat: '영드채널 빅데이터 분석실', name: 'Dovane 스카우터' })
  expect(staffById('hotclip')?.kind).toBe('hotclip')
  expect(activeStaff('nobody').id).toBe('orrin')
})

test('a nickname lands in the greeting as it is written', () => {
  // "$&" and "$'" are patterns in a replacement string of String.replace, which would expand them;
  // here they must survive literally.
  expect(greetingFor(activeStaff('zorrow').greet, "$&$' 대표님")).toBe(
    "$&$' 대표님, 잘 나가는 그 쇼츠처럼 만들어 드릴게요 🎬",
  )
})

test('sidebars come from the tab, from the steps, or from the company without the other producers', () => {
  const members = (...args: Parameters<typeof sidebarGroupsFor>) =>
    sidebarGroupsFor(...args).flatMap((group) => group.members)
  expect(sidebarGroupsFor(defaultSidebarGroups, null)).toEqual(supportSidebar)
  expect(members([{ label: 'x', members: ['hadric'] }], null)).toEqual(['hadric'])
  expect(members(defaultSidebarGroups, findOfficeTab('shopping')?.category ?? null)).toEqual([
    'kivra',
    'shoppd',
    'shoppd2',
  ])
  const freelancers = [{ label: '외주', members: ['teodin', 'marlo', 'kembo'] as const }]
  // With empty steps the given groups are used: teodin, a movie member, drops out, while kembo
  // stays beside marlo.
  expect(members(freelancers, { producer: 'marlo', steps: [] })).toEqual(['marlo', 'kembo'])
  // A group that loses its last member is removed instead of leaving a bare heading.
  expect(sidebarGroupsFor([{ label: '외주', members: ['teodin'] }], { producer: 'marlo' })).toEqual([])
})

test('every member whom a tab names is shown there', () => {
  for (const { id, category, sidebar } of officeTabs()) {
    const named = category?.steps ?? sidebar
    // The id is the assertion's message, so a failure tells which tab lost a member.
    expect(sidebarGroupsFor(defaultSidebarGroups, category, sidebar), id).toEqual(named)
  }
})

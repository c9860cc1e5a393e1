/*
 * Checks the rules of the recent-projects panel: whose projects it lists, in what order cards
 * stand, which are folded together and what each one offers. The functions take plain values and a
 * storage object, so small literals stand in for sessions and cards. The preview tests chain two
 * modules, since the predicate made from a session decides which members the panel keeps.
 */
import { expect, test } from 'vitest'
import { isAdmin, previewPredicate } from './preview-gate.ts'
import {
  canExportZip,
  cardDateText,
  foldRootMissing,
  isLiveRunningCard,
  keepCardOrder,
  readRecentCollapsed,
  recentPanelMembers,
} from './recent-projects.ts'

const account = { status: 'valid', role: null, permissions: [] } as const

test('preview decides which members a panel covers', () => {
  const ordinary = previewPredicate(account)
  expect(recentPanelMembers('movie')).toEqual(expect.arrayContaining(['zorrow', 'quenna', 'teodin', 'plotpd']))
  // Without the preview permission teodin and plotpd fall away, being listed in devOnlyMembers.
  expect(recentPanelMembers('movie', undefined, ordinary)).toEqual(['zorrow', 'quenna'])
  // Shopping has members, but their kind is not among recentKinds; support matches no genre at
  // all.
  expect(recentPanelMembers('shopping')).toEqual([])
  expect(recentPanelMembers('support')).toEqual([])
  expect(previewPredicate({ ...account, permissions: ['app.preview'] })).toBe(true)
  // A refused session yields a function that judges member by member, not false, hence the negated
  // check.
  expect(previewPredicate({ ...account, status: 'unvalidated', permissions: ['app.preview'] })).not.toBe(true)
})

test('an administrator is who the role list names, and the single role only without such a list', () => {
  expect(isAdmin({ ...account, role: 'admin' })).toBe(true)
  // An empty role list still counts as a list, so the single role is not consulted.
  expect(isAdmin({ ...account, role: 'admin', roles: [] })).toBe(false)
  expect(isAdmin({ ...account, status: 'none', role: 'admin' })).toBe(false)
})

test('cards stay where they are when the list loads again', () => {
  const cards = ['C', 'D', 'A'].map((projectId) => ({ projectId }))
  const order = (previous: readonly string[] | null) =>
    keepCardOrder(previous, cards)
      .map((card) => card.projectId)
      .join('')
  // A and C have places 0 and 2; D is new and gets 3, the length of the old list. B has no card
  // any more and leaves no gap.
  expect(order(['A', 'B', 'C'])).toBe('ACD')
  expect(order([])).toBe('CDA')
})

test('a moved work folder is one line, a single lost card stays a card', () => {
  const lost = { check: 'root_missing' }
  const fine = { check: 'ok' }
  expect(foldRootMissing([lost, fine])).toEqual({ cards: [lost, fine], rootMissingLine: false })
  // Two lost cards are the threshold: three cards less one present makes two, so both fold into
  // the line.
  expect(foldRootMissing([lost, fine, lost])).toEqual({ cards: [fine], rootMissingLine: true })
})

test('what a card offers', () => {
  expect(isLiveRunningCard({ status: 'running', check: 'missing' })).toBe(false)
  // Only "missing" and "root_missing" rule a running card out; a check still under way does not.
  expect(isLiveRunningCard({ status: 'running', check: 'checking' })).toBe(true)
  const ready = { zipEnabled: true, openable: true, live: false }
  expect(canExportZip({ kind: 'longform' }, ready)).toBe(true)
  expect(canExportZip({ kind: 'longform' }, { ...ready, live: true })).toBe(false)
  expect(canExportZip({ kind: 'remake' }, ready)).toBe(false)
  // The date is local, so this expects a time zone at least eight hours ahead of UTC: at UTC+9 the
  // moment is 01:00 on 5 January.
  expect(cardDateText('2026-01-04T16:00:00Z')).toBe('01/05')
  expect(cardDateText('soon')).toBe('')
})

test('storage that refuses leaves the panel open', () => {
  const storage = (value: string | null) => ({ getItem: () => value, setItem: () => {} })
  expect(readRecentCollapsed(storage('1'))).toBe(true)
  // Only the exact string "1" means collapsed.
  expect(readRecentCollapsed(storage('true'))).toBe(false)
  const refusing = {
    getItem: () => {
      throw new Error('denied')
    },
    setItem: () => {},
  }
  // The exception from getItem is caught and read as "not collapsed".
  expect(readRecentCollapsed(refusing)).toBe(false)
})

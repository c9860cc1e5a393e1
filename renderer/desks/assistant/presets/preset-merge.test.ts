/*
 * Checks how the presets on this computer and those of the account become one list, and also the
 * moving, expiry, reading and highlighting around them. Small builders make presets and documents
 * from ids and times, and shown reduces a document to two strings, so a case fits into a row of a
 * table. Times are plain numbers handed in, so no clock has to be faked.
 */
import { expect, it } from 'vitest'
import { highlightPassages } from './highlight-passages.ts'
import { type HeldPresets, mergePresetDocs, takeAccountPresets } from './preset-merge.ts'
import {
  dropExpiredTrash,
  makeProductionPreset,
  movePreset,
  type PresetDoc,
  type ProductionPreset,
  readPresetDoc,
  trashDaysLeft,
} from './production-preset.ts'

/**
 * The id and time come after the spread to replace the generated ones. The name defaults to the
 * id, which lets shown print names where the cases speak of ids.
 */
const preset = (id: string, updatedAt = 1, name = id): ProductionPreset => ({
  ...makeProductionPreset({ name }, 0),
  id,
  updatedAt,
})
/**
 * Deletions are pairs of id and time. The preset inside such an entry has the time 1, earlier than
 * the deletions in the merge cases.
 */
const doc = (
  presets: readonly ProductionPreset[],
  deleted: readonly (readonly [string, number])[] = [],
): PresetDoc => ({
  presets,
  trash: deleted.map(([id, deletedAt]) => ({ preset: preset(id), deletedAt })),
})
/**
 * Names for the list, because two copies with one id differ only there and show which has won; ids
 * for the trash.
 */
const shown = ({ presets, trash }: PresetDoc) => [
  presets.map(({ name }) => name).join(' '),
  trash.map((entry) => entry.preset.id).join(' '),
]

// Each row has the local document, the account's, and the expected list and trash. On a tie the
// deletion wins: changed at 5 and deleted at 5 stays deleted, changed at 6 comes back. The trash
// has the latest deletion first and each id once.
it.each([
  [
    'keeps the account’s order, and adds our own',
    doc([preset('B'), preset('A')]),
    doc([preset('A'), preset('C')]),
    'A C B',
    '',
  ],
  ['takes the newer copy', doc([preset('A', 3, 'ours')]), doc([preset('A', 2, 'theirs')]), 'ours', ''],
  [
    'takes the account’s of two equal copies',
    doc([preset('A', 2, 'ours')]),
    doc([preset('A', 2, 'theirs')]),
    'theirs',
    '',
  ],
  ['keeps deleted what has not changed since', doc([preset('A', 5)]), doc([preset('B')], [['A', 5]]), 'B', 'A'],
  ['brings back what was changed after its deletion', doc([preset('A', 6)]), doc([preset('B')], [['A', 5]]), 'B A', ''],
  [
    'sorts the trash',
    doc([preset('B')], [['A', 5]]),
    doc(
      [preset('B')],
      [
        ['C', 9],
        ['A', 2],
      ],
    ),
    'B',
    'C A',
  ],
])('a merge %s', (_case, local, server, presets, trash) => {
  expect(shown(mergePresetDocs(local, server))).toEqual([presets, trash])
})

/**
 * The account is the one these presets belong to, null for none yet; pending means that changes
 * here still wait for their upload.
 */
const held = (ours: PresetDoc, account: string | null, pending = false): HeldPresets => ({
  doc: ours,
  mark: { account, base: null, pending },
})
const usual = () => preset('usual')
const ours = doc([preset('ours')])
const theirs = doc([preset('theirs')])
const answer = { account: 'me', doc: theirs, updatedAt: 'r1', waiting: null }

// Each row has the state before, the account's reply, the expected names and whether an upload is
// pending afterwards. Local presets survive beside the account's only if changes are pending or
// they had been waiting for this account. In the last row each side has deleted the other's
// preset; B returns because its deletion at 9 is later than A's at 8.
it.each([
  ['gives way to the account', held(ours, 'me'), answer, 'theirs', false],
  ['is merged while changes wait', held(ours, 'me', true), answer, 'theirs ours', true],
  ['becomes the account’s first', held(ours, null), { ...answer, doc: null }, 'ours', true],
  ['of somebody else stays away', held(ours, 'other', true), answer, 'theirs', false],
  ['of somebody else is not given to a new account', held(ours, 'other'), { ...answer, doc: null }, 'usual', true],
  ['has waited for its account', held(theirs, 'other'), { ...answer, waiting: ours }, 'theirs ours', true],
  ['is never nothing', held(ours, 'me'), { ...answer, doc: doc([]) }, 'usual', true],
  [
    'brings back the last deletion where two computers have deleted everything',
    held(doc([preset('A')], [['B', 9]]), 'me', true),
    { ...answer, doc: doc([preset('B')], [['A', 8]]) },
    'B',
    true,
  ],
] as const)('what lies on this computer %s', (_case, before, reply, presets, pending) => {
  const after = takeAccountPresets(before, reply, usual, 0)
  expect(shown(after.doc)[0]).toBe(presets)
  // Looks at these two fields only; the base of the mark goes unchecked.
  expect(after.mark).toMatchObject({ account: 'me', pending })
})

it('moves a preset directly before the other one', () => {
  const list = ['A', 'B', 'C', 'D'].map((id) => preset(id))
  // Each move starts from the same list, not from the result of the one before. An unknown target
  // leaves the order alone.
  const moved = (id: string, target: string) => movePreset(list, id, target).map((entry) => entry.id)
  expect([moved('A', 'C'), moved('D', 'B'), moved('A', 'X')]).toEqual([
    ['B', 'A', 'C', 'D'],
    ['A', 'D', 'B', 'C'],
    ['A', 'B', 'C', 'D'],
  ])
})

it('keeps a deleted preset for five days', () => {
  const day = 86_400_000
  // A begun day counts as a whole one: after 4.5 days half a day remains and is given as 1.
  expect([0, 4.5 * day, 5 * day].map((now) => trashDaysLeft(0, now))).toEqual([5, 1, 0])
  const { trash } = doc([], [['A', 0]])
  // The entry is still there in the last millisecond and gone at exactly five days.
  expect([5 * day - 1, 5 * day].map((now) => dropExpiredTrash(trash, now).length)).toEqual([1, 0])
})

it('reads what others have stored, and fills in what is missing', () => {
  const stored = readPresetDoc({
    presets: [{ id: 'A', name: '하나', editor: 'Premiere', colour: 3 }, { id: 4 }, null],
    trash: [{}],
  })
  expect(stored.trash).toEqual([])
  // The entry with the number as its id and the null are dropped, an unknown editor turns into
  // capcut, and the unknown field colour is kept.
  expect(stored.presets).toEqual([expect.objectContaining({ id: 'A', editor: 'capcut', edits: [], colour: 3 })])
  expect(makeProductionPreset({ name: '  ' }, 0).name).toBe('새 프리셋')
})

it('marks the first place of each passage, and of two that overlap the first', () => {
  const marked = (text: string, ...passages: string[]) =>
    highlightPassages(text, passages)
      .map((part) => (part.marked ? `[${part.text}]` : part.text))
      .join('')
  // "둘 셋" covers 3 to 6, so "셋 둘" at 5 overlaps it and is skipped. "하" is shorter than two
  // characters, "없음" doesn't occur, and the second "둘 셋" stays plain.
  expect(marked('하나 둘 셋 둘 셋', '둘 셋', '셋 둘', '하', '없음')).toBe('하나 [둘 셋] 둘 셋')
})

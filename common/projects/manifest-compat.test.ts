/*
 * Runs the compatibility check on one sound manifest with a few fields changed per case, and
 * compares the verdict as a single string. The table uses the real schema numbers, so a first
 * migration for the remake kind would turn the sound case into "ok edit migrate".
 */
import { expect, it } from 'vitest'
import { checkManifestCompat } from './manifest-compat.ts'

/**
 * Without minReaderFormat, minReader and minWriter, these fall back to format and schema: format 5
 * alone is refused, but passes with minReaderFormat 1.
 */
const sound = {
  tlw: 'project',
  format: 1,
  kind: 'remake',
  member: 'zorrow',
  schema: 1,
  projectId: '12345678-abcd',
  createdBy: { packaged: true },
}

// Schema 2 with only minReader 1 leaves minWriter at 2, above the application's 1, hence view;
// minWriter 1 allows edit.
it.each([
  ['a sound manifest', {}, 'ok edit'],
  ['a newer format that old readers can read', { format: 5, minReaderFormat: 1 }, 'ok edit'],
  ['a newer format', { format: 5 }, 'refused newer_format'],
  ['a reader format of 2', { minReaderFormat: 2 }, 'refused newer_format'],
  ['no mark', { tlw: 'other' }, 'refused corrupt'],
  ['schema 0', { schema: 0 }, 'refused corrupt'],
  ['half a schema', { schema: 1.5 }, 'refused corrupt'],
  ['an absurd schema', { schema: 1_000_001 }, 'refused corrupt'],
  ['a reader that is no number', { minReader: null }, 'refused corrupt'],
  ['an id that leaves the folder', { projectId: '../../../etc' }, 'refused corrupt'],
  ['an unknown kind', { kind: 'opera' }, 'refused unknown_kind'],
  ['a member who left', { member: 'someone' }, 'refused member_gone'],
  ['a member who is yet to come', { member: 'someone', schema: 2 }, 'refused newer_schema'],
  ['a member of another kind', { kind: 'issue' }, 'refused corrupt'],
  ['newer content', { schema: 2 }, 'refused newer_schema'],
  ['newer content that may be changed', { schema: 2, minReader: 1, minWriter: 1 }, 'needs_confirm edit newer_schema'],
  ['newer content to look at', { schema: 2, minReader: 1 }, 'needs_confirm view newer_writer'],
  ['a development build', { createdBy: { packaged: false } }, 'needs_confirm edit dev_build'],
])('judges %s', (_name, changes, expected) => {
  const compat = checkManifestCompat({ ...sound, ...changes })
  // A refusal carries one reason and no mode.
  const words = compat.status === 'refused' ? [compat.reason] : [compat.mode, ...compat.reasons]
  expect([compat.status, ...words].join(' ')).toBe(expected)
})

it('tells from where an older project must be brought up to date, without asking the user', () => {
  // Schema 1 is below the injected 3, and migrate alone never raises needs_confirm.
  expect(checkManifestCompat(sound, () => 3)).toMatchObject({
    status: 'ok',
    reasons: ['migrate'],
    migrateFrom: 1,
    mine: 3,
  })
})

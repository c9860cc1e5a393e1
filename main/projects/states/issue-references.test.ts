/*
 * Takes one issue state through its whole way on a real temporary disk: normalized, turned into
 * references, its folder renamed, then resolved from the new place, before and after the exported
 * folder is deleted. The same stored value serves both resolutions, so only the disk differs
 * between them. A table then checks `resolveFileRef` by form alone, with paths that need not
 * exist.
 */
import { mkdirSync, mkdtempSync, realpathSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { makeFileRefConverter, resolveFileRef } from './file-references.ts'
import { normalizeIssueDocument } from './issue-document.ts'
import { issueStateToRefs, resolveIssueState } from './issue-references.ts'

let home: string
beforeEach(() => {
  // The converter compares real paths with the project folder. If the temporary folder were
  // reached through a link, files inside would seem to lie outside and get `ext` instead of `rel`.
  home = realpathSync(mkdtempSync(join(tmpdir(), 'issue-references-')))
  mkdirSync(join(home, 'project', 'out'), { recursive: true })
  writeFileSync(join(home, 'project', 'bell.wav'), '')
})
afterEach(() => rmSync(home, { recursive: true }))

it('finds what an export made after the folder has moved, and says so when nothing is left of it', async () => {
  const folder = join(home, 'project')
  // Some values are meant to fall away: `relative.png` is not absolute, the network `zip_path` may
  // not be remembered, and the sound with an empty `ref` names nothing. The first sound has no
  // gain and gets 0.
  const document = normalizeIssueDocument({
    kind: 'issue',
    stage: 'made',
    state: {
      input: { mode: 'arlith', tone: 'news', targetSec: 30 },
      board: { card: { b: 1, a: 2 } },
      material: { candPath: { one: join(folder, 'bell.wav'), two: 'relative.png' } },
      lastExport: {
        result: { target: 'capcut', draft_path: join(folder, 'out'), zip_path: '//nas/share/x.zip', installed: true },
        style: {
          sfx: [{ ref: { builtin: 'pop' } }, { gainDb: -3, ref: { file: join(folder, 'bell.wav') } }, { ref: {} }],
        },
      },
    },
  })
  if (!document) throw new Error('no document')
  const stored = await issueStateToRefs(document.state, makeFileRefConverter(folder))
  expect(stored).toMatchObject({
    board: { cardShape: expect.stringMatching(/^[0-9a-f]{16}$/) },
    material: { candPath: { one: { rel: 'bell.wav' } } },
  })
  expect(stored.lastExport.result).toMatchObject({ draft_path: { rel: 'out' }, installed: true })
  // `toMatchObject` overlooks extra keys, so the absence needs its own check.
  expect(stored.lastExport.result).not.toHaveProperty('zip_path')

  const moved = join(home, 'moved')
  renameSync(folder, moved)
  // Lists must match in length too, so these two sounds also show that the third is gone.
  const sounds = [
    { gainDb: 0, ref: { builtin: 'pop' } },
    { gainDb: -3, ref: { file: join(moved, 'bell.wav') } },
  ]
  expect(await resolveIssueState(stored, moved)).toMatchObject({
    dropped: [],
    state: { lastExport: { result: { draft_path: join(moved, 'out') }, style: { sfx: sounds } } },
  })
  // `out` was the only path left in the result. `installed: true` alone does not keep it, so the
  // whole result is dropped under an empty name.
  rmSync(join(moved, 'out'), { recursive: true })
  expect(await resolveIssueState(stored, moved)).toMatchObject({
    dropped: [{ field: 'lastExport.result', name: '' }],
    state: { lastExport: { result: null } },
  })
})

/**
 * `resolve` adds the drive on Windows, which makes the expected paths absolute on either system.
 */
const project = resolve('/p')

// A leading or doubled slash yields an empty segment, which is refused like `..`. Backslash and
// drive forms are refused on every system, as Windows would read them as ways out of the folder.
it.each([
  [{ rel: 'a/b.png' }, join(project, 'a', 'b.png')],
  [{ rel: '../b.png' }, null],
  [{ rel: 'a//b.png' }, null],
  [{ rel: '/etc/passwd' }, null],
  [{ rel: 'a\\b.png' }, null],
  [{ rel: 'C:x' }, null],
  [{ ext: join(project, 'x.png'), size: 1 }, join(project, 'x.png')],
  [{ ext: '//nas/x.png' }, null],
  ['/x.png', null],
])('the reference %j leads to %s', (ref, path) => {
  expect(resolveFileRef(ref, project)).toBe(path)
})

/*
 * Runs the manifest store against real folders, and compares what it answers with what the disk
 * holds. Each test starts with an empty project folder and a store that remembers nothing; the
 * folder's path serves as its key. Several tests write to the manifest behind the store's back to
 * see when it trusts its memory and when the disk. Only the test of the busy disk puts a scripted
 * writer in the place of the real one.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { createJsonStore, type JsonProvider, type JsonStore, type JsonWriteResult } from '../../files/json-store.ts'
import { hostSystem } from '../../files/local-paths.ts'
import { manifestPath } from './manifest-file.ts'
import { ManifestStore } from './manifest-store.ts'

let folder: string
let store: ManifestStore

/**
 * A new store has an empty cache, as after a restart of the application.
 */
const freshStore = (json: Pick<JsonStore, 'writeJsonFile'> = createJsonStore()) =>
  new ManifestStore({
    system: { id: hostSystem, arch: 'x64', version: '1.2.3', packaged: true },
    json,
    now: () => Date.UTC(2026, 0, 5),
  })

beforeEach(() => {
  // The temporary folder can be reached through a link on some systems, while the store expects
  // canonical paths. The level above `project` lets a test clear or delete the project folder and
  // still leaves one place to clean up.
  folder = join(realpathSync(mkdtempSync(join(tmpdir(), 'manifest-'))), 'project')
  mkdirSync(folder)
  store = freshStore()
})
afterEach(() => rmSync(join(folder, '..'), { recursive: true, force: true }))

/**
 * Reads past the store's cache, so a change that was only kept in memory would show up here.
 */
const stored = () => recordOf(parseJson(readFileSync(manifestPath(folder), 'utf8')))
const files = () => readdirSync(join(folder, '.tlw')).sort()
const expectId = { projectId: 'project-1' }

it('creates a manifest once, whole and without leftovers', async () => {
  // 60 + 1 + 80 = 141 characters. The title is cut to 120, with the tab turned into a space: 60 +
  // 1 + 59.
  const title = `${'가'.repeat(60)}\t${'나'.repeat(80)}`
  const creations = await Promise.all([
    store.createProjectManifest(folder, 'marlo', { ...expectId, title }),
    store.createProjectManifest(folder, 'marlo', { title: 'late' }),
  ])
  // The queue of the folder runs the calls in their order, so the first one wins. The second fails
  // on the name that is already taken and leaves the first manifest as it was.
  expect(creations).toMatchObject([{ ok: true }, { ok: false, reason: 'exists' }])
  expect(files()).toEqual(['project.json'])
  expect(stored()).toMatchObject({ ...expectId, rev: 1, stage: 'created', status: 'new', kind: 'longform' })
  expect(stored().title).toBe(`${'가'.repeat(60)} ${'나'.repeat(59)}`)
  // The member is checked before the folder is looked at, so the answer is not `exists`.
  expect(await store.createProjectManifest(folder, 'orrin')).toEqual({ ok: false, reason: 'bad_member' })
})

it('lets desks change what is theirs and nothing else', async () => {
  await store.createProjectManifest(folder, 'marlo', expectId)
  const patch = (changes: object) =>
    store.patchProjectManifest(folder, (manifest) => ({ ...manifest, ...changes }), expectId)
  const refused = (path: string) => ({ ok: false, reason: 'unknown_path', path })
  expect(await patch({ kind: 'issue' })).toEqual(refused('kind'))
  expect(await patch({ extra: 1 })).toEqual(refused('extra'))
  // The check goes down through `state` and `write` and names the full path of the first key it
  // does not know.
  expect(await patch({ state: { write: { extra: 1 } } })).toEqual(refused('state.write.extra'))
  // Dropping the rest of the state is allowed, because every key that vanishes is one that may
  // change. Revision 2 shows that the three refusals before used none.
  expect(await patch({ state: { write: {} }, stage: 'writing' })).toMatchObject({ ok: true, rev: 2 })
  expect(await patch({})).toMatchObject({ ok: true, rev: 3 })
  expect(stored()).toMatchObject({ rev: 3, stage: 'writing', state: { write: {} } })
})

it('refuses what could not be read back later', async () => {
  await store.createProjectManifest(folder, 'issuepd', expectId)
  const patch = (state: unknown) => store.patchProjectManifest(folder, (manifest) => ({ ...manifest, state }), expectId)
  // This kind of project may change its state freely, so the list of allowed keys does not catch
  // this. The check of the JSON's shape does.
  expect(await patch({ words: parseJson('{"constructor":1}') })).toEqual({ ok: false, reason: 'bad_patch' })
  expect(await patch({ text: 'x'.repeat(2 * 1024 * 1024) })).toEqual({ ok: false, reason: 'too_large' })
  // Revision 3, not 2: the size is found out only by the write, after revision 2 was taken, and a
  // taken revision is not given out again. The bad patch was refused before that point.
  expect(await patch({ text: 'kept' })).toMatchObject({ ok: true, rev: 3 })
  expect(stored().state).toEqual({ text: 'kept' })
})

it('builds each of many changes at once on the one before', async () => {
  await store.createProjectManifest(folder, 'issuepd', { ...expectId, state: { count: 0 } })
  // The count is read inside the change, from the manifest the queue hands over. Read outside, all
  // twenty calls could start from 0 and write 1.
  const increase = () =>
    store.patchProjectManifest(
      folder,
      (manifest) => ({ ...manifest, state: { count: Number(recordOf(manifest.state).count) + 1 } }),
      expectId,
    )
  await Promise.all(Array.from({ length: 20 }, increase))
  expect(stored()).toMatchObject({ rev: 21, state: { count: 20 } })
})

it('goes on from a copy when the file is damaged, and keeps the damaged file', async () => {
  await store.createProjectManifest(folder, 'issuepd', expectId)
  const copy = { ...stored(), rev: 7, title: 'from the copy' }
  writeFileSync(join(folder, '.tlw', 'project.json.old-1'), JSON.stringify(copy))
  writeFileSync(manifestPath(folder), '{"tlw": "proj')
  // The old store would still answer from memory, with `recovered` false, and never turn to the
  // copy.
  store = freshStore()
  expect(await store.readManifest(folder)).toMatchObject({ kind: 'read', recovered: true })
  // The copy has revision 7, so the next is 8, although the damaged file had only reached 1.
  expect(await store.patchProjectManifest(folder, (manifest) => manifest, expectId)).toMatchObject({ ok: true, rev: 8 })
  expect(stored()).toMatchObject({ rev: 8, title: 'from the copy' })
  expect(files().some((name) => name.startsWith('project.json.corrupt-'))).toBe(true)
})

it('leaves folders alone that are cleared, gone or hold another project', async () => {
  await store.createProjectManifest(folder, 'issuepd', expectId)
  const patch = (id = 'project-1') => store.patchProjectManifest(folder, (manifest) => manifest, { projectId: id })
  expect(await patch('project-2')).toEqual({ ok: false, reason: 'project_mismatch' })
  // Marks the parent; the project is refused because it lies below.
  const done = store.markFolderClearing(join(folder, '..'))
  expect(await patch()).toEqual({ ok: false, reason: 'clearing' })
  // Clearing is checked before the disk, so the answer is not `exists`, although the manifest is
  // still there.
  expect(await store.createProjectManifest(folder, 'issuepd')).toEqual({ ok: false, reason: 'clearing' })
  done()
  rmSync(folder, { recursive: true })
  expect(await patch()).toEqual({ ok: false, reason: 'no_folder' })
  mkdirSync(folder)
  // The refusal for the missing folder also dropped the cached manifest. Otherwise the store would
  // go on with the old project in a folder that was made anew.
  expect(await patch()).toEqual({ ok: false, reason: 'no_manifest' })
})

it('goes on from what somebody else has put in the place of its file', async () => {
  await store.createProjectManifest(folder, 'issuepd', expectId)
  const rename = (title: string) => store.patchProjectManifest(folder, (manifest) => ({ ...manifest, title }), expectId)
  await rename('first')
  // The text of revision 2; the rename after it makes revision 3.
  const copy = readFileSync(manifestPath(folder), 'utf8')
  await rename('second')
  writeFileSync(manifestPath(folder), copy)
  expect(await store.readManifest(folder)).toMatchObject({ manifest: { title: 'first' } })
  // The content comes from revision 2, but the store remembers that 3 was used, so this write gets
  // 4.
  expect(await store.patchProjectManifest(folder, (manifest) => manifest, expectId)).toMatchObject({ rev: 4 })
  expect(stored()).toMatchObject({ title: 'first', rev: 4 })

  writeFileSync(manifestPath(folder), '{')
  // A file that can't be read as JSON does not replace what is in memory.
  expect(await store.readManifest(folder)).toMatchObject({ kind: 'read', manifest: expectId })
  writeFileSync(manifestPath(folder), copy.replace('project-1', 'project-2'))
  expect(await rename('third')).toEqual({ ok: false, reason: 'project_mismatch' })
  writeFileSync(manifestPath(folder), copy)
  // The other project was taken into memory before it was refused. Putting the copy back changes
  // the file's mark once more, so the store reads it again and finds the expected id.
  expect(await rename('third')).toMatchObject({ ok: true })
})

it('still writes what a busy disk has not taken, when a later change is refused', async () => {
  const written: unknown[] = []
  const busy = { ok: false, code: 'EBUSY', willRetry: true, failures: 1 } as const
  // `failures` above 0 makes the store write once more after the refusal, since the refused write
  // has ended the retries of the one before.
  const tooLarge = { ok: false, code: 'ETOOLARGE', willRetry: false, failures: 1 } as const
  const answers: JsonWriteResult[] = [busy, tooLarge, { ok: true }]
  const writeJsonFile = async (_path: string, content: JsonProvider) => {
    // The content is asked for at the moment of writing, so this notes what the store holds then,
    // not what the caller passed in.
    written.push(recordOf(content()).title)
    return answers[written.length - 1] ?? busy
  }
  store = freshStore({ writeJsonFile })
  await store.createProjectManifest(folder, 'issuepd', expectId)
  // Creating a manifest does not go through this writer, so it uses up none of the answers.
  expect(store.isUnwritten(folder)).toBe(false)
  for (const title of ['saved', 'refused']) {
    await store.patchProjectManifest(folder, (manifest) => ({ ...manifest, title }), expectId)
    expect(store.isUnwritten(folder)).toBe(true)
  }
  // After the refusal the store goes back to `saved` and writes that. It does not wait for this
  // third write, but the title is noted before the writer first pauses, so it is in the list by
  // now.
  expect(written).toEqual(['saved', 'refused', 'saved'])
})

it('gives a copied project an identity of its own', async () => {
  await store.createProjectManifest(folder, 'issuepd', { ...expectId, title: 'film' })
  const origin = { type: 'adopted', at: 'now', copyOf: 'project-1' } as const
  // A patch could not do this, as `projectId` is not among the keys it may change. Revisions go on
  // from those of the copied manifest.
  expect(await store.forkProjectManifest(folder, { expectProjectId: 'project-1', origin })).toMatchObject({
    ok: true,
    rev: 2,
  })
  expect(stored()).toMatchObject({ title: 'film', origin })
  expect(stored().projectId).not.toBe('project-1')
})

/*
 * Exercises the thumbnail operations on a real temporary folder, with a recorded platform and a
 * scripted runner around them. `beforeEach` makes a project with a manifest and opens it, which
 * leaves its token in the shared `token`. The helpers read `token` and `project` when they are
 * called, so a test changes what they ask for by calling `open` again. What a save leaves behind
 * is read straight from the disk, past the operations themselves.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, parseJson, recordOf } from '../../common/json-fields.ts'
import { normalizeThumbState, type ThumbnailState } from '../../common/projects/thumbnail-state.ts'
import { callForTests as call, silentLog as log } from '../app-core/core-for-tests.ts'
import { createJsonStore, type JsonStore } from '../files/json-store.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { ManifestStore } from '../projects/manifest/manifest-store.ts'
import { type OpenToken, OpenTokens } from '../projects/opening/open-tokens.ts'
import { RunLocks } from '../projects/running/run-locks.ts'
import { createThumbnails } from './thumbnails.ts'

let folder: string
let project: string
let platform: RecordedPlatform
let json: JsonStore
let manifests: ManifestStore
let locks: RunLocks
let tokens: OpenTokens
let thumbnails: ReturnType<typeof createThumbnails>
let token: OpenToken

const inProject = (...path: readonly string[]) => join(project, ...path)
const stateFile = () => inProject('.tlw', 'thumb.json')
const stored = () => recordOf(parseJson(readFileSync(stateFile(), 'utf8')))
/**
 * A complete state made from the defaults of an empty one, because a save refuses a body that
 * lacks a part or has one too many.
 */
const state = (changes: Partial<ThumbnailState> = {}): ThumbnailState => ({
  ...normalizeThumbState({}).state,
  ...changes,
})
/**
 * Takes `unknown`, so that tests can send bodies of a wrong shape as well.
 */
const save = (body: unknown) => thumbnails.operations.projectsThumbStateSave(call, { t: token.t, state: body })
const load = () => thumbnails.operations.projectsThumbStateGet(call, { t: token.t })
const put = (sourcePath: string) => thumbnails.operations.projectsThumbAssetPut(call, { t: token.t, sourcePath })
const get = (rel: string) => thumbnails.operations.projectsThumbAssetGet(call, { t: token.t, rel })

/**
 * Replaces the shared `token`. Without changes it fits the manifest made in `beforeEach` and the
 * owner who is signed in there.
 */
const open = (changes: Partial<OpenToken> = {}) => {
  const asked = {
    projectId: 'project-1',
    ownerKey: 'kim',
    dirKey: project,
    mode: 'edit',
    kind: 'longform',
    member: 'marlo',
  } as const
  token = tokens.issueOpenToken({ ...asked, ...changes })
}

/** What the runner answers with, by method. */
let runnerAnswers: Record<string, unknown>
/**
 * While true, the recent index reads as null. `missingFolder` counts that as listed, since
 * `list?.lock` is then undefined and so differs from 'none'. While false, the index is
 * `emptyList`.
 */
let isListed = true
/**
 * The lock has to be 'none': with another value the project would count as listed in spite of the
 * empty entries.
 */
const emptyList = { accountKey: 'kim', rev: 1, entries: [], lock: 'none', quarantine: false } as const
const runner = { call: async (method: string) => runnerAnswers[method] }

beforeEach(async () => {
  runnerAnswers = {}
  // The system's temporary folder can itself be reached through a link, as on macOS, and then a
  // path under it would differ from its resolved form.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'thumbnails-')))
  project = join(folder, 'project')
  mkdirSync(project)
  platform = createRecordedPlatform({ folder })
  json = createJsonStore()
  manifests = new ManifestStore({ system: platform.system, json, now: platform.timers.now })
  locks = new RunLocks({ manifests, now: platform.timers.now })
  tokens = new OpenTokens()
  // Some tests write straight into `.tlw` without making it, so the manifest has to be there
  // first.
  await manifests.createProjectManifest(project, 'marlo', { projectId: 'project-1' })
  thumbnails = createThumbnails(
    { platform, log, runner },
    {
      json,
      projects: {
        tokens,
        locks,
        manifests,
        places: { isDeleted: async () => true },
        recent: { readRecentIndex: async () => (isListed ? null : emptyList) },
        // Equals the `ownerKey` that `open` uses, otherwise the lookup would find no token.
        owner: () => 'kim',
      },
    },
  )
  open()
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

describe('the state of a thumbnail', () => {
  it('is what the editor saved last, and the project knows of it', async () => {
    expect(await load()).toEqual({ status: 'absent' })
    // All twenty saves begin before the first is awaited. Each has to succeed, and the one begun
    // last has to win, hence 'layer 19' below.
    const saves = Array.from({ length: 20 }, (_, number) => save(state({ order: [`layer ${number}`] })))
    expect(await Promise.all(saves)).toEqual(Array(20).fill({ ok: true, savedAt: expect.any(String) }))
    expect(await load()).toMatchObject({ status: 'loaded', state: { order: ['layer 19'] }, degraded: [] })
    expect(recordOf(manifests.cachedManifest(project)?.state).thumb).toEqual({ saved: true })
  })

  it('is the newest one for an editor that opens right after another one was left', async () => {
    await load()
    // Wherever the file is on its way to the disk.
    for (let moment = 0; moment < 40; moment += 1) {
      const order = [`layer ${moment}`]
      // Not awaited here: the load below has to meet this save while it is still under way.
      const leaving = save(state({ order }))
      // Lets the event loop turn `moment` times, so round 0 loads at once and round 39 after 39
      // turns. The rounds thus hit the save at different stages.
      for (let turn = 0; turn < moment; turn += 1) await new Promise(setImmediate)
      expect(await load()).toMatchObject({ status: 'loaded', state: { order } })
      // Lets this save finish before the next round starts its own.
      await leaving
    }
  })

  it('keeps what a newer editor wrote beside it, and an unrepaired copy of a damaged one', async () => {
    const sticker = { id: 's', asset: null, x: 1 }
    // Holds an unknown key, a frame path that is not accepted and a sticker with an empty id. The
    // last two are the entries that `degraded` names, while the sound sticker survives.
    const file = { future: { a: 1 }, schema: 1, base: { frame: '/etc/passwd' }, stickers: [{ id: '' }, sticker] }
    writeFileSync(stateFile(), JSON.stringify(file))
    const loaded = await load()
    expect(loaded).toMatchObject({
      status: 'loaded',
      degraded: ['base.frame', 'stickers[0]'],
      state: { stickers: [sticker] },
    })
    expect(await save(state({ stickers: [sticker] }))).toMatchObject({ ok: true })
    // A second save must not add another copy: the folder is expected to hold exactly one, with
    // the content from before the first save.
    await save(state())
    // The unknown key is still there after two saves, and in its old place at the front.
    expect(Object.keys(stored()).slice(0, 6)).toEqual(['future', 'schema', 'minReader', 'minWriter', 'savedAt', 'base'])
    const copies = readdirSync(inProject('.tlw', 'backup'))
    // Colons and dots of the time become hyphens, so 03:04:05.678Z ends up as 03-04-05-678Z in the
    // name.
    expect(copies).toEqual([`thumb.${new Date(platform.timers.now()).toISOString().replaceAll(/[:.]/g, '-')}.json`])
    expect(parseJson(readFileSync(inProject('.tlw', 'backup', copies[0] ?? ''), 'utf8'))).toEqual(file)
  })

  // A higher `minReader` withholds the content altogether; a higher `minWriter` still lets it be
  // shown, but not saved.
  it.each([
    [{ minReader: 2 }, { status: 'newer', state: null }, 'newer'],
    [{ minWriter: 2, order: ['a'] }, { status: 'newer', state: { order: ['a'] } }, 'newer'],
  ])('%j is never written over', async (content, loaded, reason) => {
    const text = JSON.stringify(content)
    writeFileSync(stateFile(), text)
    // Tried before the first load and again after it, since the refusal must not depend on the
    // editor having read the file.
    expect(await save(state())).toEqual({ ok: false, reason })
    expect(await load()).toMatchObject(loaded)
    expect(await save(state())).toEqual({ ok: false, reason })
    expect(readFileSync(stateFile(), 'utf8')).toBe(text)
  })

  it('begins anew where nobody can read it any more, and a copy of it stays', async () => {
    // Broken JSON, which a save may replace, unlike a file of a newer version.
    writeFileSync(stateFile(), '{')
    expect(await load()).toEqual({ status: 'failed', reason: 'corrupt' })
    expect(await save(state({ order: ['a'] }))).toMatchObject({ ok: true })
    expect(await load()).toMatchObject({ status: 'loaded', state: { order: ['a'] } })
    const [copy = ''] = readdirSync(inProject('.tlw', 'backup'))
    expect(readFileSync(inProject('.tlw', 'backup', copy), 'utf8')).toBe('{')
  })

  it('keeps the copy nowhere outside the project, whatever a link in it says', async () => {
    const elsewhere = join(folder, 'elsewhere')
    mkdirSync(elsewhere)
    // The link type matters on Windows only, where a junction needs no special rights.
    symlinkSync(elsewhere, inProject('.tlw', 'backup'), 'junction')
    writeFileSync(stateFile(), '{')
    // Where no copy can be made the save fails too, and the damaged file stays as it was.
    expect(await save(state())).toEqual({ ok: false, reason: 'backup_failed' })
    expect(readdirSync(elsewhere)).toEqual([])
    expect(readFileSync(stateFile(), 'utf8')).toBe('{')
  })

  // Runs while the tests are collected, before `beforeEach`. That works because `state` uses
  // nothing that is set there.
  const { order: _order, ...incomplete } = state()
  // Nests records: deep(2) is { a: { a: {} } }.
  const deep = (levels: number): JsonRecord => (levels === 0 ? {} : { a: deep(levels - 1) })
  it.each<[string, unknown]>([
    ['a missing part', incomplete],
    ['one part too many', { ...state(), more: 1 }],
    ['an id of 65 characters', state({ extras: [{ id: 'x'.repeat(65) }] })],
    ['a list of 201', state({ order: Array(201).fill('a') })],
    ['a list of 201 inside', state({ top: { a: Array(201).fill(1) } })],
    ['eight levels', state({ logo: deep(8) })],
    ['a key that could not be read back', state({ logo: { constructor: 1 } })],
    ['a path out of the project', state({ userFrames: ['.tlw/thumb_assets/../../x.png'] })],
  ])('with %s is refused', async (_name, body) => {
    expect(await save(body)).toEqual({ ok: false, reason: 'bad_shape' })
    // A refused body leaves no file at all, not even one with its sound parts.
    expect(existsSync(stateFile())).toBe(false)
  })

  it('belongs to an open longform project that may be changed now', async () => {
    open({ mode: 'view' })
    expect(await save(state())).toEqual({ ok: false, reason: 'read_only' })
    open({ kind: 'issue' })
    expect(await save(state())).toEqual({ ok: false, reason: 'bad_kind' })
    // Loading reports the wrong kind as 'bad_token', where saving says 'bad_kind'.
    expect(await load()).toEqual({ status: 'failed', reason: 'bad_token' })
    open({ ownerKey: 'lee' })
    expect(await save(state())).toEqual({ ok: false, reason: 'bad_token' })
    open()
    // Stands for a clearing of work folders under way; calling `done` ends it.
    const done = locks.takeClearingLock([project])
    expect(await save(state())).toEqual({ ok: false, reason: 'clearing' })
    done?.()
    // Only the data folder goes, the project's own folder stays. That is enough for 'no_folder'
    // while the project is listed.
    rmSync(inProject('.tlw'), { recursive: true })
    expect(await save(state())).toEqual({ ok: false, reason: 'no_folder' })
    // Off the list, and with `isDeleted` answering true, the same missing folder now means
    // 'deleted'.
    isListed = false
    expect(await save(state())).toEqual({ ok: false, reason: 'deleted' })
    // `beforeEach` does not set this variable, so it is put back here for the tests that follow.
    isListed = true
  })
})

describe('pictures of a thumbnail', () => {
  // The content follows from the file name, so a test can work out the expected data URL without
  // reading the file.
  const picture = (...path: readonly string[]) => {
    const file = join(folder, ...path)
    mkdirSync(join(file, '..'), { recursive: true })
    writeFileSync(file, `picture ${path.at(-1)}`)
    return file
  }

  it('come from where the application leaves them, or from what the user picked', async () => {
    const pasted = picture('data', 'Tallowin', 'pasted-images', 'paste.PNG')
    const answer = await put(pasted)
    expect(answer).toMatchObject({ ok: true, rel: expect.stringMatching(/^\.tlw\/thumb_assets\/[0-9a-f]{16}\.png$/) })
    // Putting the same picture again leads to the same name instead of a second copy.
    expect(await put(pasted)).toEqual(answer)
    const rel = answer.ok ? answer.rel : ''
    const dataUrl = `data:image/png;base64,${Buffer.from('picture paste.PNG').toString('base64')}`
    expect(await get(rel)).toEqual({ ok: true, dataUrl })
    // A file that already bears the right name is not enough: the next put has to restore its
    // content.
    writeFileSync(inProject(rel), 'damaged')
    expect(await put(pasted)).toEqual(answer)
    expect(await get(rel)).toEqual({ ok: true, dataUrl })

    const own = picture('Desktop', 'own.webp')
    expect(await put(own)).toEqual({ ok: false, reason: 'outside' })
    thumbnails.rememberPickedImage(own)
    expect(await put(own)).toMatchObject({ ok: true })
    // Together with `own` these are 33 picks. The oldest is forgotten, so `own` is outside once
    // more.
    for (let number = 0; number < 32; number += 1) thumbnails.rememberPickedImage(`/other/${number}.png`)
    expect(await put(own)).toEqual({ ok: false, reason: 'outside' })
  })

  // The SVG does not exist either, yet its type is the reason given, so the type is looked at
  // before the disk.
  it.each([
    ['//server/a.png', 'bad_path'],
    ['a.png', 'bad_path'],
    ['/a.svg', 'bad_type'],
    ['/nowhere/a.png', 'missing'],
  ])('"%s" is refused', async (path, reason) => {
    expect(await put(path)).toEqual({ ok: false, reason })
  })

  it('never lead out of the project, neither by their name nor by a link', async () => {
    const secret = picture('secret.png')
    // The picture `a.png` is made only so that its folder exists; the link is put beside it. It
    // lies in an accepted folder, but its target does not.
    symlinkSync(secret, join(picture('data', 'Tallowin', 'pasted-images', 'a.png'), '..', 'link.png'))
    expect(await put(join(folder, 'data', 'Tallowin', 'pasted-images', 'link.png'))).toEqual({
      ok: false,
      reason: 'outside',
    })
    // A well-formed name, so the refusal below comes from the link behind it and not from its
    // spelling.
    const rel = '.tlw/thumb_assets/0123456789abcdef.png'
    mkdirSync(inProject('.tlw', 'thumb_assets'))
    symlinkSync(secret, inProject(rel))
    expect(await get(rel)).toEqual({ ok: false, reason: 'missing' })
    // One name climbs out, one has capital hex digits and one lies in another folder.
    for (const name of ['../secret.png', '.tlw/thumb_assets/0123456789ABCDEF.png', 'thumbframes/t1.jpg']) {
      expect(await get(name)).toEqual({ ok: false, reason: 'bad_rel' })
    }
  })
})

describe('pictures for the editor', () => {
  const png = `data:image/png;base64,${Buffer.from('picture').toString('base64')}`

  it('go into the folder of the video, each under a name of its own, and nowhere else', async () => {
    // Hides the outer `save` within this test and writes a picture instead of a state.
    const save = (dataUrl: string, dir = project) => thumbnails.operations.longformSaveThumbnail(call, { dir, dataUrl })
    await expect(save(png)).rejects.toThrow('롱폼 작업 폴더가 아니에요')
    // This file is what makes the folder pass as one of a longform video; the same call was
    // refused just before.
    writeFileSync(join(project, 'plan.json'), '{}')
    const names = [await save(png), await save(png), await save(png)].map((path) => basename(path))
    expect(names).toEqual(['thumbnail.png', 'thumbnail_2.png', 'thumbnail_3.png'])
    await expect(save('data:image/jpeg;base64,AAAA')).rejects.toThrow('PNG 가 아니에요')
    await expect(save('data:image/png;base64,')).rejects.toThrow('크기가 이상해요')
    await expect(save(png, join(folder, 'gone'))).rejects.toThrow('작업 폴더를 찾지 못했어요')
  })

  it('come with their content, and a bitmap as what projects can keep', async () => {
    const pick = (path: string, cutout = false) => thumbnails.operations.longformThumbImage(call, { path, cutout })
    // The smallest useful bitmap: 54 bytes of headers and one pixel of 3 bytes, padded to a row of
    // 4, make 58.
    const bitmap = Buffer.alloc(58)
    bitmap.write('BM')
    // The offset of the pixels, then width and height, each as 32 bits. The colour depth below
    // takes only 16.
    for (const [at, value] of [
      [10, 54],
      [18, 1],
      [22, 1],
    ] as const)
      bitmap.writeUInt32LE(value, at)
    bitmap.writeUInt16LE(24, 28)
    writeFileSync(join(folder, 'a.bmp'), bitmap)
    const kept = await pick(join(folder, 'a.bmp'))
    expect([kept.sourcePath, kept.dataUrl]).toEqual([
      expect.stringMatching(/\.png$/),
      expect.stringMatching(/^data:image\/png/),
    ])
    // The bitmap lay outside the accepted folders and was not picked, so this passes only because
    // its converted copy lies where projects may take pictures from.
    expect(
      await thumbnails.operations.projectsThumbAssetPut(call, { t: token.t, sourcePath: kept.sourcePath }),
    ).toMatchObject({ ok: true })
    writeFileSync(join(folder, 'a.PNG'), 'x')
    writeFileSync(join(folder, 'cut.png'), 'y')
    // With a cutout, `path` is the runner's result while `sourcePath` stays the original picture.
    runnerAnswers['cutout.remove'] = { path: join(folder, 'cut.png') }
    expect(await pick(join(folder, 'a.PNG'), true)).toMatchObject({
      path: join(folder, 'cut.png'),
      sourcePath: join(folder, 'a.PNG'),
    })
    // The size is scripted, so a file of one byte passes for a picture too large to hand over
    // unscaled.
    platform.script.imageSize = { width: 12_000, height: 9_000 }
    await pick(join(folder, 'a.PNG'))
    expect(platform.callsTo('images.convert').at(-1)?.[1]).toMatchObject({ longestSide: 4096, format: 'png' })
    await expect(pick(join(folder, 'gone.png'))).rejects.toThrow('그림 파일을 찾지 못했어요.')
    writeFileSync(join(folder, 'a.gif'), 'x')
    await expect(pick(join(folder, 'a.gif'))).rejects.toThrow('png·jpg·webp·bmp 만 돼요')
    // The second frame has no time and a type that is not accepted. It is dropped, as the expected
    // list has one entry.
    runnerAnswers['longform.thumb_frames'] = {
      frames: [{ path: join(folder, 'a.PNG'), timeSec: 2 }, { path: 'a.gif' }],
    }
    expect((await thumbnails.operations.longformThumbFrames(call, { dir: project })).frames).toMatchObject([
      { timeSec: 2 },
    ])
  })
})

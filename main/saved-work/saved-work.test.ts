/*
 * Runs the history and template operations against real files in a temporary folder, made anew for
 * each test and removed after it. The recorded platform supplies the folders and a clock that
 * moves only when a test advances it, which gives entries distinct times. Failures are brought
 * about on disk: files are cut short, deleted, or replaced by folders of the same name.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { parseJson } from '../../common/json-fields.ts'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { editHistoryOperations } from './edit-history.ts'
import { remakeTemplateOperations } from './remake-templates.ts'

let folder: string
let platform: RecordedPlatform
const userData = (...path: readonly string[]) => join(platform.system.folders.userData, ...path)
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'saved-'))
  platform = createRecordedPlatform({ folder })
  mkdirSync(userData(), { recursive: true })
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

describe('the history of edits', () => {
  const work = {
    mode: 'A',
    title: '제목',
    source_url: 'u',
    short_count: 1,
    cut_count: 3,
    analysis: { a: 1 },
    edits: [],
  }
  // Shared by the tests of this group, so a test that checks the toasts has to empty it first.
  const toasts: string[] = []
  const openHistory = () => editHistoryOperations({ ...platform, showToast: ({ text }) => toasts.push(text) })
  const ids = async (history: ReturnType<typeof editHistoryOperations>) =>
    (await history.historyList(call)).map(({ id }) => id)

  it('follows a piece of work from its analysis to its drafts', async () => {
    const history = openHistory()
    const first = await history.historyCreate(call, { ...work, extra: 1 } as typeof work)
    // Without this step both entries would carry the same time, and their order would say nothing
    // about sorting.
    await platform.timers.advance(1000)
    const second = await history.historyCreate(call, work)
    // Neither the unknown field nor an undefined `thumb_url` may appear as a key.
    expect(first).toEqual(expect.not.objectContaining({ extra: 1, thumb_url: undefined }))
    expect(await ids(history)).toEqual([second.id, first.id])
    await platform.timers.advance(1000)
    await history.historySaveEdits(call, first.id, { cut: 2 })
    // Saving moved the older entry's time past the other's, so it now leads.
    expect(await ids(history)).toEqual([first.id, second.id])
    await history.historyMarkCompleted(call, first.id, { draft_paths: ['d'], zip_paths: ['z'], cut_count: 5 })
    // Completing again replaces the drafts, while the null `zip_paths` and the absent count keep
    // ['z'] and 5.
    const done = await history.historyMarkCompleted(call, first.id, { draft_paths: ['e'], zip_paths: null })
    expect(done).toMatchObject({ status: 'completed', draft_paths: ['e'], zip_paths: ['z'], cut_count: 5 })
    expect(await history.historyLoad(call, first.id)).toEqual({ entry: done, analysis: { a: 1 }, edits: { cut: 2 } })
    // With one of its two files gone, the entry is still listed but can't be opened.
    rmSync(userData('sessions', second.id, 'edits.json'))
    expect(await history.historyLoad(call, second.id)).toBeNull()
    expect(await history.historySaveEdits(call, 'unknown', {})).toBeNull()
    // The unknown id isn't counted, hence 2 and not 3.
    expect(await history.historyDeleteMany(call, [first.id, second.id, 'unknown'])).toBe(2)
    expect(readdirSync(userData('sessions'))).toEqual([])
    expect(await history.historyDelete(call, first.id)).toBe(false)
  })

  it('is not empty only because it cannot be read, and is opened as it was last written', async () => {
    const history = openHistory()
    const { id } = await history.historyCreate(call, work)
    // Deliberately not awaited: the load that follows must still see the edits of this save.
    const saving = history.historySaveEdits(call, id, { cut: 3 })
    expect(await history.historyLoad(call, id)).toMatchObject({ edits: { cut: 3 } })
    await saving
    rmSync(userData('history.json'))
    // A folder can't be read as a file, so this is a failed read rather than a missing or damaged
    // list, and it must not pass for an empty history.
    mkdirSync(userData('history.json'))
    await expect(history.historyList(call)).rejects.toThrow('만든 결과물 목록을 읽지 못했어요.')
  })

  it('loses nothing to a damaged list, to many changes at once, or to a full disk', async () => {
    const history = openHistory()
    writeFileSync(userData('history.json'), '{"not":"a list"}')
    expect(await ids(history)).toEqual([])
    // Each creation adds to the list it finds, so overlapping ones would lose entries if they
    // weren't run in turn.
    await Promise.all(Array.from({ length: 10 }, () => history.historyCreate(call, work)))
    expect(await ids(history)).toHaveLength(10)
    expect(readFileSync(userData('history.json.corrupt'), 'utf8')).toBe('{"not":"a list"}')
    rmSync(userData('history.json'))
    mkdirSync(userData('history.json'))
    await expect(history.historyCreate(call, work)).rejects.toThrow()
    // Still 10: the failed creation must not leave an eleventh folder that no entry leads to.
    expect(readdirSync(userData('sessions'))).toHaveLength(10)
  })

  it('makes a damaged list anew out of what can be read of it and of the folders beside it, and says so once', async () => {
    const history = openHistory()
    const first = await history.historyCreate(call, work)
    await platform.timers.advance(1000)
    // The remake's title and its two lines differ from the title and the count of 3 in `work`,
    // which shows where the rebuilt values come from.
    const remake = { url: 'https://youtu.be/a', extract: { title: '골목' }, lines: ['하나', '둘'] }
    const second = await history.historyCreate(call, { ...work, mode: 'C', edits: { shorts: [], remake } })
    await platform.timers.advance(1000)
    await history.historyMarkCompleted(call, first.id, { draft_paths: ['d'] })
    const listed = readFileSync(userData('history.json'), 'utf8')
    // The list is newest first, so `first` stands whole at the top and the cut falls inside
    // `second`, which then has to come from its folder.
    writeFileSync(userData('history.json'), listed.slice(0, listed.indexOf(second.id)))
    toasts.length = 0
    // A fresh instance, as after a new start, has to read the damaged file from disk.
    const rebuilt = await openHistory().historyList(call)
    expect(rebuilt).toHaveLength(2)
    // Status and drafts are only in the list, so this entry must have been rescued from the text.
    expect(rebuilt).toContainEqual(expect.objectContaining({ id: first.id, status: 'completed', draft_paths: ['d'] }))
    expect(rebuilt).toContainEqual(
      expect.objectContaining({ id: second.id, mode: 'C', title: '골목', source_url: remake.url, cut_count: 2 }),
    )
    expect(await history.historyDelete(call, first.id)).toBe(true)
    expect(await ids(history)).toEqual([second.id])
    // One toast for all the calls since the list was cut: the rebuilt list was written back and is
    // no longer damaged.
    expect(toasts).toEqual([expect.stringContaining('history.json')])
    // What a power cut leaves.
    writeFileSync(userData('history.json'), '')
    // Nothing can be rescued from an empty text, so the entry comes from its folder alone; the
    // deleted one has no folder and stays away.
    expect(await ids(history)).toEqual([second.id])
  })

  it('reaches no folder that a foreign list names', async () => {
    const history = openHistory()
    writeFileSync(userData('precious'), '')
    // Seen from the sessions folder, these ids would point at the user data folder itself and at
    // the file beside it.
    writeFileSync(userData('history.json'), JSON.stringify([{ id: '..' }, { id: '../precious' }]))
    expect(await history.historyDeleteMany(call, ['..', '../precious'])).toBe(0)
    expect(existsSync(userData('precious'))).toBe(true)
  })
})

describe('remake templates', () => {
  const skin = (bytes: string, type = 'image/png') => `data:${type};base64,${Buffer.from(bytes).toString('base64')}`
  const filesOf = (id: string) => readdirSync(userData('remake_templates', id)).sort()

  it('keep their skins in order, and the ones that are no pictures out', async () => {
    const templates = remakeTemplateOperations(platform.system)
    // The middle skin is dropped, and the third takes number 1 in its place.
    const draft = { name: '나', layout: { top: 1 }, skins: [skin('a'), 'no picture', skin('b', 'image/jpeg')] }
    const saved = await templates.remakeTemplateSave(call, draft)
    expect(filesOf(saved.id)).toEqual(['skin_0.png', 'skin_1.jpg', 'template.json'])
    expect(saved.skins).toEqual([skin('a'), skin('b', 'image/jpeg')])

    // No `skins` here, so the pictures must survive the new name and layout.
    const renamed = await templates.remakeTemplateSave(call, { id: saved.id, name: '가', layout: {} })
    expect(renamed).toEqual({ ...saved, name: '가', layout: {} })
    // Twelve skins reach two-digit numbers, where sorting the file names as text would put 10 and
    // 11 before 2.
    const many = Array.from({ length: 12 }, (_, number) => skin(`skin ${number}`))
    expect((await templates.remakeTemplateSave(call, { ...renamed, skins: many })).skins).toEqual(many)
    // An empty array, unlike an absent one, clears the pictures.
    expect((await templates.remakeTemplateSave(call, { ...renamed, skins: [] })).skins).toEqual([])
    expect(filesOf(saved.id)).toEqual(['template.json'])

    const other = await templates.remakeTemplateSave(call, { name: '나', layout: {} })
    // A folder without a template.json, which the list has to pass over.
    mkdirSync(userData('remake_templates', 'empty'))
    // '가' sorts before '나', so the renamed template comes first.
    expect((await templates.remakeTemplatesList(call)).map(({ id }) => id)).toEqual([saved.id, other.id])
    expect(await templates.remakeTemplateDelete(call, saved.id)).toBe(true)
    // Deleting what is already gone succeeds as well.
    expect(await templates.remakeTemplateDelete(call, saved.id)).toBe(true)
  })

  it('keep their old skins when the new ones can not be written', async () => {
    const templates = remakeTemplateOperations(platform.system)
    const saved = await templates.remakeTemplateSave(call, { name: '가', layout: 1, skins: [skin('old')] })
    // A folder where the mark should be stands for whatever stops the save.
    mkdirSync(userData('remake_templates', saved.id, 'template-set.json'))
    const change = { ...saved, layout: 2, skins: [skin('new'), skin('newer')] }
    await expect(templates.remakeTemplateSave(call, change)).rejects.toThrow()
    // Listing tries to finish the set again, and must still show the old layout and skin.
    expect(await templates.remakeTemplatesList(call)).toEqual([saved])
    expect(parseJson(readFileSync(userData('remake_templates', saved.id, 'template.json'), 'utf8'))).toMatchObject({
      layout: 1,
    })
  })

  it('live in folders of their own only', async () => {
    const templates = remakeTemplateOperations(platform.system)
    for (const id of ['../x', 'a/b', 'a.b', ' ']) {
      await expect(templates.remakeTemplateSave(call, { id, name: '', layout: {} })).rejects.toThrow(
        'invalid template id',
      )
      await expect(templates.remakeTemplateDelete(call, id)).rejects.toThrow('invalid template id')
    }
    // Only deletion refuses an empty id; for a save it means a new template.
    await expect(templates.remakeTemplateDelete(call, '')).rejects.toThrow('invalid template id')
  })
})

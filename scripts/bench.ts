/*
 * Builds the application, runs the benchmarks one after another and prints a line for each figure.
 * Start-ups are timed first, in one home folder that is used again. Then a single running
 * application serves the measures that need its page, some of them beside a bare carrier in the
 * same browser, and it is disposed of before the remaining measures run. The order matters: later
 * steps use the folder, film and figures of earlier ones, and running them together would let them
 * slow each other down.
 */
import { closeSync, fsyncSync, mkdtempSync, openSync, renameSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { createJsonStore } from '../main/files/json-store.ts'
import { launchService, pageWhere, startApplication } from '../tests/application.ts'
import { measureAssistant } from './assistant-speed.ts'
import { openBareCarrier } from './bare-carrier.ts'
import { measureBridge } from './bridge-speed.ts'
import { buildApplication } from './build.ts'
import { measureCuts } from './cuts-speed.ts'
import { makeLongFilm, measureSeeks } from './film-speed.ts'
import { measureHub } from './hub-speed.ts'
import { measureIdleShare } from './idle-share.ts'
import { measureLibrary } from './library-speed.ts'
import { measureOffice } from './office-speed.ts'
import { measureRights } from './rights-speed.ts'
import { measureScript } from './script-speed.ts'
import { measureStorage } from './storage-speed.ts'
import { measureStudio } from './studio-speed.ts'
import { ensureSystemPrograms } from './system-programs.ts'
import { measureThumbnail } from './thumbnail-speed.ts'

/** Prints one line for each figure, beside what the same work costs without the application around it. */
function report(name: string, milliseconds: number, baseline?: number): void {
  // Figures below 10 ms keep two decimals and others are rounded: 3.14159 prints as 3.14 and 42.7
  // as 43. With a baseline, 3 against 2 prints as "3.00 ms (1.50 × 2.00 ms)", the factor first and
  // the bare cost after it.
  const figure = milliseconds < 10 ? milliseconds.toFixed(2) : Math.round(milliseconds)
  const comparison =
    baseline === undefined ? '' : ` (${(milliseconds / baseline).toFixed(2)} × ${baseline.toFixed(2)} ms)`
  console.log(`${name}: ${figure} ms${comparison}`)
}

/**
 * Sorts a copy, so the caller's order stays. An even count yields the upper of the two middle
 * values: 30 rounds give index 15, the sixteenth smallest. An empty list gives NaN.
 */
function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN
}

/**
 * Starts the service once and reports two moments of the same start, then disposes of it so that
 * the next start can use the same home.
 */
async function startUp(home: string, situation = ''): Promise<void> {
  const service = await launchService({ home })
  const browser = await service.connect()
  const splash = await pageWhere(browser, async (page) => (await page.evaluate('poppedAt !== null')) === true)
  // poppedAt counts from the page's own timeOrigin. Their sum is a wall-clock time, which can be
  // set against startedAt from outside the page.
  report(
    `start to splash${situation}`,
    Number(await splash.evaluate('performance.timeOrigin + poppedAt')) - service.startedAt,
  )
  // Both halves are needed: a window may be visible while its root is still empty, or be filled
  // while still hidden.
  const usable = 'document.visibilityState === "visible" && !!document.getElementById("root")?.firstChild'
  await pageWhere(browser, async (page) => (await page.evaluate(usable)) === true)
  report(`start to usable window${situation}`, Date.now() - service.startedAt)
  await service.dispose()
}

/** What the page of somebody remembers who has typed and chosen much for a year: 3 MB. */
function fillPageMemory(home: string): void {
  // Each text repeats nine characters, 21 bytes in UTF-8, 500 times. That makes 10,500 bytes, and
  // 300 of them about 3.15 MB.
  const texts = Array.from({ length: 300 }, (_, id) => [`kestrelby:bench-${id}`, '길이가 다른 글 '.repeat(500)])
  const memory = { ...Object.fromEntries(texts), 'kestrelby:changes': '1' }
  writeFileSync(path.join(home, 'user-data', 'page-memory.json'), JSON.stringify(memory, null, 2))
}

/**
 * Compares the store's save with a bare one of the same state. Both run in each round, so a slow
 * spell of the disk falls on both, and the median keeps single outliers out of the report.
 */
async function jsonSave(folder: string): Promise<void> {
  const state = { rows: Array.from({ length: 2000 }, (_, id) => ({ id, title: `프로젝트 ${id}`, stage: 'script' })) }
  const store = createJsonStore()
  const file = path.join(folder, 'state.json')
  const saves: number[] = []
  const writes: number[] = []
  for (let round = 0; round < 30; round += 1) {
    const bareAt = performance.now()
    // The bare save writes a temporary file, forces it to disk and renames it over the old one.
    // Without the fsync the baseline would mostly time the system's cache.
    const handle = openSync(`${file}.bare.tmp`, 'w')
    writeSync(handle, JSON.stringify(state, null, 2))
    fsyncSync(handle)
    closeSync(handle)
    renameSync(`${file}.bare.tmp`, `${file}.bare`)
    writes.push(performance.now() - bareAt)
    const storeAt = performance.now()
    await store.writeJsonFile(file, () => state, { maxBytes: 8 * 1024 * 1024 })
    saves.push(performance.now() - storeAt)
  }
  report('JSON save', median(saves), median(writes))
}

ensureSystemPrograms()
await buildApplication()
const folder = mkdtempSync(path.join(os.tmpdir(), 'tallowin-bench-'))
// The first start meets a fresh home and the second one what the first has left there, so the same
// two names are printed twice.
await startUp(folder)
await startUp(folder)
// Written between two starts, while no service of this bench is running on the folder.
fillPageMemory(folder)
await startUp(folder, ', with a full memory')
const faults = path.join(folder, 'faults.json')
// The file has to exist before the start, because the application is given only its path.
writeFileSync(faults, JSON.stringify({ 'mode_c.extract_subtitles': { stall: true } }))
const application = await startApplication({ home: folder, env: { TALLOWIN_RUNNER_FAULTS: faults } })
/**
 * Taken before the other measures put any load on this application. A null result prints no line.
 */
const idle = await measureIdleShare(application.service.pid)
if (idle !== null) console.log(`idle, with its browser: ${(idle * 100).toFixed(1)} % of a core`)
const film = makeLongFilm(folder)
/**
 * Opened in the application's own browser, so both sides of a comparison run on the same engine.
 * It is closed once the bridge and the film are measured.
 */
const carrier = await openBareCarrier(application.browser, film)
const bridge = await measureBridge(application.page, carrier, folder)
report('bridge call', bridge.call, bridge.bareCall)
report('answer of 5 MB', bridge.largeAnswer, bridge.bareLargeAnswer)
const filmSpeed = await measureSeeks(application, carrier, film)
report('seek in a film of three hours, to its picture', filmSpeed.seek, filmSpeed.bareSeek)
// This is no time, so it bypasses report, which would write ms after it.
console.log(`memory taken by 40 seeks: ${filmSpeed.memory.toFixed(0)} MB`)
await carrier.close()
await jsonSave(folder)
const storage = await measureStorage()
report('recent projects of a tab, first time', storage.listProjects)
report('disk use of 100,000 files', storage.measure)
report('longest wait of another small write meanwhile', storage.othersWaited)
/**
 * Has to come before the script's measures, because openDesk is the baseline for coming back to a
 * script.
 */
const office = await measureOffice(application.page)
report('another member’s desk, from click to picture', office.openDesk)
report('news of a running job on the open desk', office.progressEvent)
const script = await measureScript(application.page)
report('key in a script of 300 lines', script.key)
report('wheel turn over its three columns', script.wheelTurn)
report('undo of all its lines at once', script.undo)
// Beside a desk without a script, for a busy computer slows both.
report('coming back to it from another desk', script.comeBack, office.openDesk)
const cuts = await measureCuts(application.page)
report('key among 300 cuts of the older screens', cuts.key)
report('from one cut to the next', cuts.nextCut)
// The measures below are not handed this application, so it is ended here and takes no processor
// time from them.
await application.dispose()
const library = await measureLibrary()
report('list of 5,000 films', library.films)
report('archive of 5,000 references', library.references)
const studio = await measureStudio()
report('studio’s list of 3,000 voices', studio.openVoices)
report('letter in its search box', studio.search)
report('wheel turn over it', studio.wheelTurn)
const thumbnail = await measureThumbnail()
report('pointer over a thumbnail of 40 layers', thumbnail.hover)
report('one of them dragged', thumbnail.drag)
report('cropped', thumbnail.crop)
report('turned', thumbnail.turn)
const assistant = await measureAssistant()
report('newest 100 of 500 conversations with the assistant', assistant.list)
report('longest pause while its agent looks at a picture of 10 MB', assistant.picturePause)
const hub = await measureHub()
report('10,000 videos of 300 channels, from click to picture', hub.open)
report('key in their search', hub.key)
report('another order of them', hub.sort)
report('wait for a picture while scrolling them, longer only one time in twenty', hub.scroll)
report('news of one changed video among them', hub.news)
report('page’s work while the day’s figures of all are read', hub.dailyRun)
const rights = measureRights()
report('tables and calendar of 10,000 life records', rights.tables)
report('a look for new ones without any', rights.poll)
rmSync(folder, { recursive: true, force: true })
// Ends the process even if a measure has left a timer or a connection open that would keep it
// alive.
process.exit(0)

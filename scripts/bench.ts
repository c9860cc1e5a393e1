import {
  closeSync,
  fsyncSync,
  mkdtempSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { createJsonStore } from '../main/files/json-store.ts'
import { launchService, pageWhere, type RunningApplication, startApplication } from '../tests/application.ts'
import { buildApplication } from './build.ts'
import { measureLibrary } from './library-speed.ts'
import { measureOffice } from './office-speed.ts'
import { measureScript } from './script-speed.ts'
import { measureStorage } from './storage-speed.ts'
import { ensureSystemPrograms } from './system-programs.ts'

/** Prints one line for each figure, beside what the same work costs without the application around it. */
function report(name: string, milliseconds: number, baseline?: number): void {
  const figure = milliseconds < 10 ? milliseconds.toFixed(2) : Math.round(milliseconds)
  const comparison =
    baseline === undefined ? '' : ` (${(milliseconds / baseline).toFixed(2)} × ${baseline.toFixed(2)} ms)`
  console.log(`${name}: ${figure} ms${comparison}`)
}

function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN
}

async function startUp(home: string): Promise<void> {
  const service = await launchService({ home })
  const browser = await service.connect()
  const splash = await pageWhere(browser, async (page) => (await page.evaluate('poppedAt !== null')) === true)
  report('start to splash', Number(await splash.evaluate('performance.timeOrigin + poppedAt')) - service.startedAt)
  const usable = 'document.visibilityState === "visible" && !!document.getElementById("root")?.firstChild'
  await pageWhere(browser, async (page) => (await page.evaluate(usable)) === true)
  report('start to usable window', Date.now() - service.startedAt)
  await service.dispose()
}

const callCount = 2000

/** The baseline is the same socket and the same message, refused at the door: no handler runs. */
async function bridgeCalls(page: Page): Promise<void> {
  const carrier = await page.evaluate(`(async () => {
    const socket = new WebSocket('ws://tallowin.localhost/service')
    await new Promise((resolve) => socket.addEventListener('open', resolve))
    const startedAt = performance.now()
    for (let id = 0; id < ${callCount}; id += 1) {
      socket.send(JSON.stringify({ kind: 'call', id, operation: 'getRecentDebugLogs', args: [] }))
      await new Promise((resolve) => socket.addEventListener('message', resolve, { once: true }))
    }
    socket.close()
    return (performance.now() - startedAt) / ${callCount}
  })()`)
  const call = await page.evaluate(`(async () => {
    const startedAt = performance.now()
    for (let call = 0; call < ${callCount}; call += 1) await desktop.accountSession()
    return (performance.now() - startedAt) / ${callCount}
  })()`)
  report('bridge call', Number(call), Number(carrier))
}

/** Five megabytes go to the service process as a log entry and come back as its event. */
async function largeEvent(page: Page): Promise<void> {
  const took = await page.evaluate(`(async () => {
    const data = Array.from({ length: 1500 }, (_, index) => String(index).padEnd(3500, 'event '))
    const arrived = new Promise((resolve) => { const leave = desktop.onDebugLog((entry) => {
      if (entry.message === 'bench') { leave(); resolve(performance.now()) }
    }) })
    const startedAt = performance.now()
    await desktop.debugLog('debug', 'bench', data)
    return (await arrived) - startedAt
  })()`)
  report('event of 5 MB, there and back', Number(took))
}

async function jsonSave(folder: string): Promise<void> {
  const state = { rows: Array.from({ length: 2000 }, (_, id) => ({ id, title: `프로젝트 ${id}`, stage: 'script' })) }
  const store = createJsonStore()
  const file = path.join(folder, 'state.json')
  const saves: number[] = []
  const writes: number[] = []
  for (let round = 0; round < 30; round += 1) {
    const bareAt = performance.now()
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

/** A sparse file: what is read of it costs the same, and it takes no room on the disk. */
async function mediaSeek({ page, service }: RunningApplication, folder: string): Promise<void> {
  const film = path.join(folder, 'film.mp4')
  writeFileSync(film, '')
  truncateSync(film, 4 * 1024 ** 3)
  const memory = () => Number(/VmRSS:\s+(\d+)/.exec(readStatus(service.pid))?.[1] ?? 0) / 1024
  const before = memory()
  const seek = await page.evaluate(`(async () => {
    const { url } = await desktop.getProxyMediaUrl({ analysis_id: 'bench', proxy_path: ${JSON.stringify(film)} })
    const times = []
    for (let second = 0; second < 40; second += 1) {
      const startedAt = performance.now()
      const answer = await fetch(url, { headers: { range: 'bytes=' + second * 100_000_000 + '-' } })
      const reader = answer.body.getReader()
      await reader.read()
      await reader.cancel()
      times.push(performance.now() - startedAt)
    }
    return times.sort((a, b) => a - b)[times.length / 2]
  })()`)
  report('seek in a film of 4 GB', Number(seek))
  console.log(`memory taken by 40 seeks: ${Math.max(0, memory() - before).toFixed(0)} MB`)
}

function readStatus(pid: number | undefined): string {
  return process.platform === 'linux' ? readFileSync(`/proc/${pid}/status`, 'utf8') : ''
}

ensureSystemPrograms()
await buildApplication()
const folder = mkdtempSync(path.join(os.tmpdir(), 'tallowin-bench-'))
await startUp(folder)
await startUp(folder)
const faults = path.join(folder, 'faults.json')
writeFileSync(faults, JSON.stringify({ 'mode_c.extract_subtitles': { stall: true } }))
const application = await startApplication({ home: folder, env: { TALLOWIN_RUNNER_FAULTS: faults } })
await bridgeCalls(application.page)
await largeEvent(application.page)
await jsonSave(folder)
await mediaSeek(application, folder)
const storage = await measureStorage()
report('recent projects of a tab, out of 2,000', storage.listProjects)
report('disk use of 100,000 files', storage.measure)
report('longest wait of another small write meanwhile', storage.othersWaited)
const office = await measureOffice(application.page)
report('another member’s desk, from click to picture', office.openDesk)
report('news of a running job on the open desk', office.progressEvent)
const script = await measureScript(application.page)
report('key in a script of 300 lines', script.key)
report('wheel turn over its three columns', script.wheelTurn)
report('undo of all its lines at once', script.undo)
report('coming back to it from another desk', script.comeBack)
await application.dispose()
const library = await measureLibrary()
report('list of 5,000 films', library.films)
report('archive of 5,000 references', library.references)
rmSync(folder, { recursive: true, force: true })
process.exit(0)

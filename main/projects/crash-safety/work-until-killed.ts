/*
 * Keeps six endless loops going at once on one desk, so that a kill can fall into saving,
 * clearing, moving the work root, changing settings, registering films or passing on bundles. The
 * loops wait for an answer before they report it through `tell`, and refused work goes unreported.
 * What is on the disk may thus be ahead of the output. The loops share one thread, so one that
 * never waited would stop the rest.
 */
import { mkdirSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { recordOf } from '../../../common/json-fields.ts'
import { openBundles, startTestRunner } from '../../bundles/bundles-for-tests.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { SearchLibraryList } from '../../library/library-list.ts'
import { createSettingsStore } from '../../settings/settings-store.ts'
import { openProjectsDesk } from '../projects-for-tests.ts'

/**
 * Works on projects as fast as it can until somebody kills it: `node work-until-killed.ts <home folder>`. Tells on its
 * output, one JSON text a line, what was answered as done; whoever killed it checks that against what is on the disk.
 */
export type Answered =
  | { readonly did: 'save'; readonly projectId: string; readonly dir: string; readonly count: number }
  | { readonly did: 'clear'; readonly projectId: string }
  | { readonly did: 'choose'; readonly root: string }
  | { readonly did: 'set'; readonly count: number }
  | { readonly did: 'register'; readonly film: string }
  | { readonly did: 'export'; readonly zip: string }
  | { readonly did: 'import'; readonly projectId: string; readonly dir: string }
  | { readonly did: 'start runner'; readonly pid: number }

const [home = ''] = process.argv.slice(2)
const desk = openProjectsDesk(home)
const { operations, projects, call, platform } = desk
const runner = startTestRunner(home)
const bundles = openBundles(desk, runner)
const { system, secureStrings } = platform

/** Written at once: a line that was buffered would die with the process. */
const tell = (answered: Answered) => writeSync(1, `${JSON.stringify(answered)}\n`)
/**
 * Longer content gives a kill more time to fall into the middle of a write.
 */
const filling = 'x'.repeat(20_000)

/**
 * Sends eight patches to each new project without waiting between them, so their writes follow
 * closely or overlap. Each carries its own `count`, which shows which of the accepted states the
 * disk holds.
 */
async function saveIssues(): Promise<void> {
  for (let job = 0; ; job += 1) {
    const { dir, projectId = '', openToken: t = '' } = await operations.issueNewProject(call, { jobId: `issue_${job}` })
    writeFileSync(join(dir, 'card.json'), '{}')
    // Waits for all eight, so no patch from here is still under way when the folder is cleared
    // below.
    await Promise.all(
      Array.from({ length: 8 }, async (_, count) => {
        const input = { mode: 'reference', tone: 'story', targetSec: count, addText: filling.slice(0, 3_000) }
        const state = { input, board: { card: { filling } }, material: {}, lastExport: {} }
        const patch = { kind: 'issue', stage: 'analyzed', title: `이슈 ${count}`, state }
        const saved = await operations.projectsPatchState(call, { t, patch })
        if (saved.ok) tell({ did: 'save', projectId, dir, count })
      }),
    )
    // Clears jobs 2, 5, 8 and so on. The other two of every three stay on the disk to be checked.
    if (job % 3 === 2) await clear(projectId, dir)
  }
}

/** As the clean-up of storage does it. */
async function clear(projectId: string, dir: string): Promise<void> {
  const dirKey = canonicalPathKey(dir)
  let release = projects.locks.takeClearingLock([dirKey])
  // No lock is given while the folder is in use. The pause lets the other loops run and finish;
  // trying again without it would block them for good.
  while (!release) {
    await setTimeout(1)
    release = projects.locks.takeClearingLock([dirKey])
  }
  const purge = await projects.prepareClearedFolderPurge([dir])
  // Told before the deletion starts: a kill from here on may leave the folder whole, partly
  // deleted or gone. If it were told afterwards, a kill in between would leave a folder missing
  // without a word.
  tell({ did: 'clear', projectId })
  rmSync(dir, { recursive: true })
  await purge([])
  release()
}

async function savePlots(): Promise<void> {
  for (let count = 0; ; count += 1) {
    const snapshot = { v: 1, title: '영화', count, filling }
    const saved = await operations.plotpdDemote(call, { snapshot })
    if (!saved.ok) continue
    // The answer to the save names no folder, so the project is opened to learn it. A save whose
    // project is refused here is not told.
    const opened = await operations.projectsOpen(call, { projectId: saved.projectId })
    if (opened.status !== 'refused') tell({ did: 'save', projectId: saved.projectId, dir: opened.dir, count })
  }
}

async function moveWorkRoot(): Promise<void> {
  for (let count = 0; ; count += 1) {
    // Goes round thirty folders: count 29 gives `Videos 29`, count 30 gives `Videos 0` again, so
    // later rounds choose roots that were used before.
    const root = join(home, `Videos ${count % 30}`, 'Tallowin')
    // Makes only the parent, `Videos 0` for the first root; the root itself is left to `choose`.
    mkdirSync(join(root, '..'), { recursive: true })
    if (await projects.workRoots.choose(root)) tell({ did: 'choose', root })
  }
}

async function changeSettings(): Promise<void> {
  const settings = createSettingsStore({ system, secureStrings, redactor: { registerSecret() {} } })
  for (let count = 0; ; count += 1) {
    settings.writeLongformProfile({ count, filling })
    tell({ did: 'set', count })
    // Nothing else in this loop waits. Without the pause it would never give up the thread, and
    // the other five loops would stand still.
    await setTimeout(3)
  }
}

async function registerFilms(): Promise<void> {
  const library = new SearchLibraryList(system.folders.userData)
  for (let count = 0; ; count += 1) {
    // The same name goes into the path, the video id and the output, so a told film can be looked
    // up in the list.
    const film = `film ${count}`
    await library.add(`/films/${film}.mp4`, { local_video_id: film, chunks: 1 }, '2026-01-05')
    tell({ did: 'register', film })
    await setTimeout(3)
  }
}

/** Packs a project, takes the bundle in as a new one and passes that on, over and over. */
async function passOn(): Promise<void> {
  const { dir, projectId: first = '' } = await operations.longformNewProject(call, { member: 'marlo' })
  // 50 times 20,000 characters make a file of 1,000,000 bytes for the bundle to carry.
  writeFileSync(join(dir, 'vlog_source_h264.mp4'), filling.repeat(50))
  const record = projects.records.beginLongformWrite({
    dir,
    member: 'marlo',
    url: 'https://youtu.be/abcdefghijk',
    sourceFile: null,
    mode: 'oneshot',
  })
  await record.filesWritten()
  mkdirSync(system.folders.downloads, { recursive: true })
  // The runner tells its own pid, so whoever kills this process can find that one too. Waiting for
  // the answer also means that the runner responds before the first export.
  tell({ did: 'start runner', pid: Number(recordOf(await runner.call('ping', {})).pid) })
  let projectId = first
  for (let count = 0; ; count += 1) {
    const zip = join(system.folders.downloads, `${count}.zip`)
    // Replaces the first waiting answer instead of adding one. An export refused before it asked
    // leaves its answer behind, and the next export would otherwise take that old path.
    platform.script.saveAnswers.splice(0, 1, zip)
    const exported = await bundles.operations.projectsExport(call, { projectId, purpose: 'keep' })
    // Refused while folders are cleared.
    if (exported.status !== 'done') continue
    tell({ did: 'export', zip })
    platform.script.openAnswers.splice(0, 1, [zip])
    const inspection = await bundles.operations.projectsImportInspect(call, {})
    if (inspection.status !== 'ready') continue
    const agreed = { token: inspection.token, acceptDegrade: true }
    const imported = await bundles.operations.projectsImportCommit(call, agreed)
    if (imported.status !== 'imported') continue
    // The next round exports what this one imported. After a refusal the id stays, and the same
    // project is packed again under the next number.
    projectId = imported.projectId
    const entry = await projects.recent.findRecentEntry(projects.owner(), projectId)
    tell({ did: 'import', projectId, dir: entry?.absHint ?? '' })
  }
}

// None of the loops returns, so this settles only when one throws. The error then ends the whole
// process instead of leaving the other loops to go on without it.
await Promise.race([saveIssues(), savePlots(), moveWorkRoot(), changeSettings(), registerFilms(), passOn()])

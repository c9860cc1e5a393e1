import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { expect, it, vi } from 'vitest'
import { recordOf } from '../../../common/json-fields.ts'
import { readZipDirectory } from '../../../stand-ins/runner/documents/zip.ts'
import { openBundles, startTestRunner } from '../../bundles/bundles-for-tests.ts'
import { SearchLibraryList } from '../../library/library-list.ts'
import { createSettingsStore } from '../../settings/settings-store.ts'
import { manifestPath } from '../manifest/manifest-file.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects-for-tests.ts'
import type { Answered } from './work-until-killed.ts'

/** How often the process dies. A hundred and more find what a few miss: `KILLS=200 npx vitest run main/projects/crash-safety` */
const kills = Number(process.env.KILLS ?? 6)
const program = fileURLToPath(new URL('work-until-killed.ts', import.meta.url))

it(
  'loses nothing that was answered as saved, whenever the process is killed',
  async () => {
    const done = new Map<string, number>()
    for (let kill = 0; kill < kills; kill += 1) {
      const desk = openProjectsDesk()
      const answers = await workUntilKilled(desk.home, Math.random() * 1_000)
      for (const { did } of answers) done.set(did, (done.get(did) ?? 0) + 1)
      const restarted = desk.restart()
      await checkProjects(restarted, answers)
      await checkLists(restarted, answers)
      await checkBundles(restarted, answers)
      desk.remove()
    }
    if (process.env.KILLS) console.log(`${kills} kills`, Object.fromEntries(done))
  },
  60_000 + kills * 3_000,
)

type Did<Name extends Answered['did']> = Extract<Answered, { readonly did: Name }>

const lastOf = <Name extends Answered['did']>(answers: readonly Answered[], did: Name): Did<Name> | undefined =>
  answers.findLast((answer): answer is Did<Name> => answer.did === did)

/** What the process had answered when it died, so many milliseconds after its first answer. */
async function workUntilKilled(home: string, ms: number): Promise<readonly Answered[]> {
  const child = spawn(process.execPath, [program, home], { stdio: ['ignore', 'pipe', 'inherit'] })
  let output = ''
  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    output += text
  })
  await once(child.stdout, 'data')
  await setTimeout(ms)
  const closed = once(child, 'close')
  child.kill('SIGKILL')
  await closed
  const answers: readonly Answered[] = output
    .split('\n')
    .slice(0, -1)
    .map((line) => JSON.parse(line))
  const runner = lastOf(answers, 'start runner')
  // It ends by itself when the application is gone.
  if (runner) await vi.waitFor(() => expect(() => process.kill(runner.pid, 0)).toThrow('ESRCH'), 5_000)
  return answers
}

async function checkProjects({ projects, operations, call }: ProjectsDesk, answers: readonly Answered[]) {
  const cleared = new Set(answers.flatMap((answer) => (answer.did === 'clear' ? [answer.projectId] : [])))
  const saved = new Map<string, { readonly dir: string; readonly count: number }>()
  for (const answer of answers) {
    if (answer.did === 'save' && !cleared.has(answer.projectId)) saved.set(answer.projectId, answer)
  }
  for (const [projectId, { dir, count }] of saved) {
    const read = await projects.manifests.readManifest(dir)
    const manifest = recordOf(read.kind === 'read' ? read.manifest : null)
    const state = recordOf(manifest.state)
    const stored = manifest.kind === 'issue' ? recordOf(state.input).targetSec : state.count
    expect({ projectId: manifest.projectId, kind: read.kind }).toEqual({ projectId, kind: 'read' })
    expect(stored).toBeGreaterThanOrEqual(count)
  }

  const index = await projects.recent.readRecentIndex(projects.owner() ?? '')
  expect(index?.quarantine).toBe(false)
  const imported = lastOf(answers, 'import')
  for (const kind of ['issue', 'plotpd', 'marlo']) {
    const last = kind === 'marlo' ? imported?.projectId : [...saved].findLast(([, { dir }]) => dir.includes(kind))?.[0]
    if (last === undefined) continue
    expect(index?.entries.map((entry) => entry.projectId)).toContain(last)
    expect(await operations.projectsOpen(call, { projectId: last })).not.toMatchObject({ status: 'refused' })
  }
}

async function checkLists({ projects, platform }: ProjectsDesk, answers: readonly Answered[]) {
  const root = lastOf(answers, 'choose')?.root
  if (root !== undefined) expect(projects.workRoots.knownRoots()).toContain(root)
  const { system, secureStrings } = platform
  const settings = createSettingsStore({ system, secureStrings, redactor: { registerSecret() {} } })
  const set = lastOf(answers, 'set')
  if (set) expect(settings.readLongformProfile()?.count).toBeGreaterThanOrEqual(set.count)
  const films = (await new SearchLibraryList(system.folders.userData).list()).map((film) => film.local_video_id)
  const registered = answers.flatMap((answer) => (answer.did === 'register' ? [answer.film] : []))
  expect(films.slice(0, registered.length)).toEqual(registered)
}

/** Every archive and every project from one is whole, and of what was under way nothing is left after the next start. */
async function checkBundles(desk: ProjectsDesk, answers: readonly Answered[]) {
  await openBundles(desk, startTestRunner(desk.home)).cleanIoJournal()
  const { downloads } = desk.platform.system.folders
  const archives = existsSync(downloads) ? readdirSync(downloads) : []
  expect(archives.filter((name) => !name.endsWith('.zip'))).toEqual([])
  for (const name of archives) expect((await readZipDirectory(join(downloads, name))).entries).not.toEqual([])
  for (const answer of answers) {
    if (answer.did === 'export') expect(existsSync(answer.zip)).toBe(true)
    if (answer.did === 'import') expect(existsSync(manifestPath(answer.dir))).toBe(true)
  }
  for (const workspace of desk.projects.places.workspaceDirs()) {
    const received = desk.projects.places.receivedFolder(workspace)
    for (const name of existsSync(received) ? readdirSync(received) : []) {
      const folder = join(received, name)
      const content = readdirSync(folder).filter((entry) => entry !== '.tlw')
      // Whoever dies between making the folder and noting it down leaves it empty.
      if (!existsSync(manifestPath(folder))) expect(content).toEqual([])
    }
  }
}

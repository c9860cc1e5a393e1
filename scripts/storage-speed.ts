import { mkdirSync, writeFileSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { createJsonStore } from '../main/files/json-store.ts'
import { openProjectsDesk, type ProjectsDesk } from '../main/projects/projects-for-tests.ts'
import { createStorage } from '../main/storage/storage.ts'

const projectsPerMember = 6
const folders = 1_000
const filesPerFolder = 100

export interface StorageSpeed {
  /** The cards of a tab whose members have as many projects as a list holds, right after a start. */
  readonly listProjects: number
  readonly measure: number
  /** The longest that a small write and read of something else took meanwhile. */
  readonly othersWaited: number
}

export async function measureStorage(): Promise<StorageSpeed> {
  const desk = openProjectsDesk()
  const { call, projects, platform } = desk
  try {
    const listProjects = await measureRecentList(desk)

    const workspace = projects.workFolders.workspaceDir()
    for (let folder = 0; folder < folders; folder += 1) {
      const dir = path.join(workspace, `job_${folder % 20}`, String(folder))
      mkdirSync(dir, { recursive: true })
      for (let file = 0; file < filesPerFolder; file += 1) writeFileSync(path.join(dir, `${file}.txt`), '')
    }
    const quiet = () => {}
    const log = { debug: quiet, info: quiet, warn: quiet, error: quiet }
    const storage = createStorage({ platform, log }, { json: createJsonStore(), projects })
    let measuring = true
    const measureAt = performance.now()
    const measured = storage.operations.storageGetUsage(call).then(() => {
      measuring = false
      return performance.now() - measureAt
    })
    const note = path.join(desk.home, 'note')
    let othersWaited = 0
    while (measuring) {
      const at = performance.now()
      await writeFile(note, 'x')
      await readFile(note)
      othersWaited = Math.max(othersWaited, performance.now() - at)
    }
    return { listProjects, measure: await measured, othersWaited }
  } finally {
    desk.remove()
  }
}

/** With as many projects as each member's list holds, after a restart: nothing is in memory yet. */
async function measureRecentList(made: ProjectsDesk): Promise<number> {
  for (const member of ['zorrow', 'quenna']) {
    for (let count = 0; count < projectsPerMember; count += 1) {
      const { openToken: t = '' } = await made.operations.remakeNewProject(made.call, { member })
      const extract = { title: member, segments: [{ timecode: '00:01', text: '안녕', kind: 'subtitle' }], raw: '' }
      const state = { srcUrl: 'https://youtu.be/aaaaaaaaaaa', extract, match: { status: 'skipped' }, exports: [] }
      const patch = { kind: 'remake', stage: 'compose', title: `${member} ${count}`, state }
      await made.operations.projectsPatchState(made.call, { t, patch })
      await made.operations.projectsClose(made.call, { t })
    }
  }
  const { operations, call } = made.restart()
  const listAt = performance.now()
  const { cards } = await operations.projectsList(call, { tab: 'movie' })
  const listProjects = performance.now() - listAt
  if (cards.length === 0) throw new Error('no project is in the list')
  return listProjects
}

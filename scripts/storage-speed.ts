import { mkdirSync, writeFileSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { defaultLongformState } from '../common/projects/longform-state.ts'
import { createJsonStore } from '../main/files/json-store.ts'
import { openProjectsDesk } from '../main/projects/projects-for-tests.ts'
import { recentEntryFromManifest } from '../main/projects/recent/recent-entry.ts'
import { createStorage } from '../main/storage/storage.ts'

const listedProjects = 2_000
const folders = 1_000
const filesPerFolder = 100

export interface StorageSpeed {
  /** The cards of a tab, out of thousands of recent projects. */
  readonly listProjects: number
  readonly measure: number
  /** The longest that a small write and read of something else took meanwhile. */
  readonly othersWaited: number
}

export async function measureStorage(): Promise<StorageSpeed> {
  const desk = openProjectsDesk()
  const { call, operations, projects, platform } = desk
  try {
    await operations.longformNewProject(call, { member: 'marlo' })
    const index = await projects.recent.readRecentIndex(projects.owner() ?? '')
    const manifest = { title: '프로젝트', state: defaultLongformState() }
    const place = { loc: { root: 'workspace', rel: 'marlo/gone' }, folder: desk.home } as const
    if (index) {
      index.entries = Array.from({ length: listedProjects }, (_, at) => {
        const minute = new Date(Date.UTC(2026, 0, 1, 0, at)).toISOString()
        return recentEntryFromManifest({ ...manifest, projectId: `project-${at}` }, 'marlo', place, minute)
      })
    }
    await operations.projectsList(call, { tab: 'longform' })
    const listAt = performance.now()
    await operations.projectsList(call, { tab: 'longform' })
    const listProjects = performance.now() - listAt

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

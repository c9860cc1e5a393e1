import { mkdirSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { openProjectsDesk } from '../projects-for-tests.ts'

/**
 * Works on projects as fast as it can until somebody kills it: `node work-until-killed.ts <home folder>`. Tells on its
 * output, one JSON text a line, what was answered as done; whoever killed it checks that against what is on the disk.
 */
export type Answered =
  | { readonly did: 'save'; readonly projectId: string; readonly dir: string; readonly count: number }
  | { readonly did: 'clear'; readonly projectId: string }
  | { readonly did: 'choose'; readonly root: string }

const [home = ''] = process.argv.slice(2)
const desk = openProjectsDesk(home)
const { operations, projects, call } = desk

/** Written at once: a line that was buffered would die with the process. */
const tell = (answered: Answered) => writeSync(1, `${JSON.stringify(answered)}\n`)
const filling = 'x'.repeat(20_000)

async function saveIssues(): Promise<void> {
  for (let job = 0; ; job += 1) {
    const { dir, projectId = '', openToken: t = '' } = await operations.issueNewProject(call, { jobId: `issue_${job}` })
    writeFileSync(join(dir, 'card.json'), '{}')
    await Promise.all(
      Array.from({ length: 8 }, async (_, count) => {
        const input = { mode: 'reference', tone: 'story', targetSec: count, addText: filling.slice(0, 3_000) }
        const state = { input, board: { card: { filling } }, material: {}, lastExport: {} }
        const patch = { kind: 'issue', stage: 'analyzed', title: `이슈 ${count}`, state }
        const saved = await operations.projectsPatchState(call, { t, patch })
        if (saved.ok) tell({ did: 'save', projectId, dir, count })
      }),
    )
    if (job % 3 === 2) await clear(projectId, dir)
  }
}

/** As the clean-up of storage does it. */
async function clear(projectId: string, dir: string): Promise<void> {
  const release = projects.locks.takeClearingLock([dir])
  if (!release) return
  const purge = projects.prepareClearedFolderPurge([dir])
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
    const opened = await operations.projectsOpen(call, { projectId: saved.projectId })
    if (opened.status !== 'refused') tell({ did: 'save', projectId: saved.projectId, dir: opened.dir, count })
  }
}

async function moveWorkRoot(): Promise<void> {
  for (let count = 0; ; count += 1) {
    const root = join(home, `Videos ${count % 30}`, 'Tallowin')
    mkdirSync(join(root, '..'), { recursive: true })
    if (await projects.workRoots.choose(root)) tell({ did: 'choose', root })
  }
}

await Promise.race([saveIssues(), savePlots(), moveWorkRoot()])

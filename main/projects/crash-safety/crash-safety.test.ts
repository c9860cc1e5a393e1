import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { recordOf } from '../../../common/json-fields.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects-for-tests.ts'
import type { Answered } from './work-until-killed.ts'

/** How often the process dies. A hundred and more find what a few miss: `KILLS=200 npx vitest run main/projects/crash-safety` */
const kills = Number(process.env.KILLS ?? 6)
const program = fileURLToPath(new URL('work-until-killed.ts', import.meta.url))

it(
  'loses nothing that was answered as saved, whenever the process is killed',
  async () => {
    for (let kill = 0; kill < kills; kill += 1) {
      const desk = openProjectsDesk()
      const answers = await workUntilKilled(desk.home, Math.random() * 250)
      await check(desk.restart(), answers)
      desk.remove()
    }
  },
  60_000 + kills * 2_000,
)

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
  return output
    .split('\n')
    .slice(0, -1)
    .map((line) => JSON.parse(line))
}

async function check({ projects, operations, call }: ProjectsDesk, answers: readonly Answered[]): Promise<void> {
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
  for (const kind of ['issue', 'plotpd']) {
    const last = [...saved].findLast(([, { dir }]) => dir.includes(kind))?.[0]
    if (last === undefined) continue
    expect(index?.entries.map((entry) => entry.projectId)).toContain(last)
    expect(await operations.projectsOpen(call, { projectId: last })).not.toMatchObject({ status: 'refused' })
  }

  const root = answers.findLast((answer) => answer.did === 'choose')?.root
  if (root !== undefined) expect(projects.workRoots.knownRoots()).toContain(root)
}

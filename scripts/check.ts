import { spawnSync } from 'node:child_process'
import path from 'node:path'
import { projectRoot } from './build.ts'

/** The quick part of the tests: types, lint, and the tests of the folders that are named. */
const program = (name: string) => path.join(projectRoot, 'node_modules', '.bin', name)
const run = (name: string, args: readonly string[]) =>
  spawnSync(program(name), [...args], { cwd: projectRoot, stdio: 'inherit' }).status ?? 1
const results = [run('tsc', ['-b']), run('biome', ['check']), run('vitest', ['run', ...process.argv.slice(2)])]
process.exit(Math.max(...results))

import { existsSync, readdirSync, statSync } from 'node:fs'
import path from 'node:path'
import { projectRoot } from './build.ts'
import { runTool } from './tools.ts'

/** The files of a folder, by their paths from the project's own; none where there is no such folder or file. */
function filesIn(place: string): readonly string[] {
  const full = path.resolve(projectRoot, place)
  if (!existsSync(full)) return []
  if (statSync(full).isFile()) return [place]
  return readdirSync(full, { recursive: true, encoding: 'utf8' }).map((file) => path.join(place, file))
}

/** The tests of the folders that are named, or where one has none of its own, the tests that use its files. */
function testsOf(places: readonly string[]): readonly string[] {
  const folders = places.map(filesIn)
  const isTested = folders.every((files) => files.length === 0 || files.some((file) => /\.test\.tsx?$/.test(file)))
  if (isTested) return ['run', ...places]
  return ['related', '--run', '--passWithNoTests', ...folders.flat().filter((file) => /\.tsx?$/.test(file))]
}

/** The quick part of the tests: types, lint, and what tests the folders that are named. */
const results = [runTool('tsc', ['-b']), runTool('biome', ['check']), runTool('vitest', testsOf(process.argv.slice(2)))]
process.exit(Math.max(...results))

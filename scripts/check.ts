import { runTool } from './tools.ts'

/** The quick part of the tests: types, lint, and the tests of the folders that are named. */
const results = [
  runTool('tsc', ['-b']),
  runTool('biome', ['check']),
  runTool('vitest', ['run', ...process.argv.slice(2)]),
]
process.exit(Math.max(...results))

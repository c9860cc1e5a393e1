import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { projectRoot } from './build.ts'

const packages = { tsc: 'typescript', biome: '@biomejs/biome', vitest: 'vitest' } as const

/**
 * Runs a tool of the project and returns its exit code. By the script that its package names, for the short commands that
 * npm makes can't be started without a shell on Windows.
 */
export function runTool(name: keyof typeof packages, args: readonly string[], env = process.env): number {
  const folder = path.join(projectRoot, 'node_modules', packages[name])
  const { bin }: { readonly bin: string | Readonly<Record<string, string>> } = JSON.parse(
    readFileSync(path.join(folder, 'package.json'), 'utf8'),
  )
  const script = path.join(folder, typeof bin === 'string' ? bin : (bin[name] ?? ''))
  return spawnSync(process.execPath, [script, ...args], { cwd: projectRoot, stdio: 'inherit', env }).status ?? 1
}

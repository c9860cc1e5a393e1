/*
 * Builds a fresh copy of the project for the emulator from what git lists, changed and untracked
 * files included. Files are copied byte for byte, except TypeScript with a using declaration,
 * which esbuild rewrites. The packages are linked in last.
 */
import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { projectRoot } from '../build.ts'
import type { Emulator } from './emulator.ts'

type Transform = (text: string, options: object) => Promise<{ readonly code: string }>

/**
 * Copies the working tree as it is now, without what git ignores, and puts the syntax simply that the emulated Node.js
 * doesn't know. Returns the files' names.
 */
export async function copyProject(copy: string, { tools, packages }: Emulator): Promise<readonly string[]> {
  rmSync(copy, { recursive: true, force: true })
  const listing = ['ls-files', '-z', '--cached', '--others', '--exclude-standard']
  // Names separated by NUL arrive unquoted, whatever letters they have.
  const listed = execFileSync('git', listing, { cwd: projectRoot, encoding: 'utf8', maxBuffer: 1 << 26 }).split('\0')
  // Git can list a file more than once during a merge, and still lists one that was deleted
  // without being staged.
  const files = [...new Set(listed)].filter((file) => file !== '' && existsSync(path.join(projectRoot, file)))
  // Resolved from the tools folder, so the project itself needn't have esbuild.
  const { transform }: { readonly transform: Transform } = createRequire(path.join(tools, 'package.json'))('esbuild')
  await Promise.all(
    files.map(async (file) => {
      const [from, to] = [path.join(projectRoot, file), path.join(copy, file)]
      mkdirSync(path.dirname(to), { recursive: true })
      const text = file.endsWith('.ts') ? readFileSync(from, 'utf8') : ''
      if (!/^\s*(await )?using /m.test(text)) return copyFileSync(from, to)
      // The inline map lets stack traces show the lines as they were written.
      const simple = await transform(text, { loader: 'ts', target: 'es2022', sourcemap: 'inline', sourcefile: to })
      writeFileSync(to, simple.code)
    }),
  )
  symlinkSync(packages, path.join(copy, 'node_modules'))
  return files
}

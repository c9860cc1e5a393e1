/*
 * Builds the page and the service side by side, unless the sources are the same as at the last
 * build. A hash over them is compared with the mark kept in dist, and a new mark is written once
 * both builds are done.
 */
import { createHash } from 'node:crypto'
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { build } from 'vite'

export const projectRoot = path.resolve(import.meta.dirname, '..')

/**
 * The lock file, the Vite configuration and this script count as sources too, so new dependencies
 * or options also lead to a build.
 */
const sources = [
  'common/**/*',
  'main/**/*',
  'bridge/**/*',
  'renderer/**/*',
  'package-lock.json',
  'vite.config.ts',
  'scripts/build.ts',
]

/** What the built application was made of; nothing is built twice. */
function sourceMark(): string {
  const hash = createHash('sha256')
  const files = sources.flatMap((pattern) => globSync(pattern, { cwd: projectRoot, withFileTypes: true }))
  for (const file of files) {
    // Patterns also match folders, which cannot be read as files. Tests are left out, so changing
    // one does not cause a build.
    if (!file.isFile() || file.name.includes('.test.')) continue
    const name = path.join(file.parentPath, file.name)
    // The path goes in with the content, so a renamed file changes the mark. It is relative, so
    // the project's own location does not.
    hash.update(path.relative(projectRoot, name)).update(readFileSync(name))
  }
  return hash.digest('hex')
}

/** Builds the page's bundle and the service process's one file into `dist/`. */
export async function buildApplication(): Promise<void> {
  const markFile = path.join(projectRoot, 'dist', 'built-from')
  const mark = sourceMark()
  if (existsSync(markFile) && readFileSync(markFile, 'utf8') === mark) return
  const startedAt = performance.now()
  await Promise.all([
    build({ configFile: path.join(projectRoot, 'vite.config.ts'), logLevel: 'warn' }),
    build({
      configFile: false,
      root: projectRoot,
      logLevel: 'warn',
      build: {
        ssr: path.join(projectRoot, 'main', 'service.ts'),
        outDir: path.join(projectRoot, 'dist', 'service'),
        target: 'node24',
        sourcemap: true,
        emptyOutDir: true,
        rolldownOptions: { output: { entryFileNames: 'service.js', chunkFileNames: '[name].js' } },
      },
    }),
  ])
  // Reached only when both builds have succeeded; after a failure the old mark stays and does not
  // vouch for the new sources.
  mkdirSync(path.dirname(markFile), { recursive: true })
  writeFileSync(markFile, mark)
  console.log(`Built in ${((performance.now() - startedAt) / 1000).toFixed(1)} s`)
}

// Importing this module, as the bench does, builds nothing by itself.
if (import.meta.main) await buildApplication()

// Entry of `npm start`, `npm test` and the others. Plain JavaScript, because it runs on whatever Node.js is there: it
// installs what is missing, then hands over to the pinned Node.js and the TypeScript of this folder.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

const root = path.resolve(path.dirname(fileURLToPath(import.meta.url)), '..')
const [task = 'start', ...rest] = process.argv.slice(2)

function run(program, args, options = {}) {
  return spawnSync(program, args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32', ...options })
}

function fail(sentence) {
  console.error(`\n${sentence}\n`)
  process.exit(1)
}

function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(path.join(root, 'package-lock.json')))
    .digest('hex')
  const marker = path.join(root, 'node_modules', '.installed-lock')
  if (existsSync(marker) && readFileSync(marker, 'utf8') === lock) return
  console.log('Installing packages…')
  // Only the packages' own files are wanted; none of them needs a script to run.
  const installed = run('npm', ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'])
  if (installed.status !== 0) fail('The packages could not be installed: see the lines above.')
  mkdirSync(path.dirname(marker), { recursive: true })
  writeFileSync(marker, lock)
}

/** The Node.js that the project pins, or the one at hand where npm has no build of it for this system. */
function pinnedNode() {
  const own = path.join(
    root,
    'node_modules',
    `node-${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}`,
  )
  const program = path.join(own, 'bin', process.platform === 'win32' ? 'node.exe' : 'node')
  if (existsSync(program)) return program
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  if (major > 24 || (major === 24 && minor >= 4)) return process.execPath
  return fail(`This system needs Node.js 24.4 or newer installed; ${process.versions.node} runs now.`)
}

installPackages()
const node = pinnedNode()
const env = { ...process.env, PATH: path.dirname(node) + path.delimiter + process.env.PATH }
const work = spawn(node, [path.join(root, 'scripts', `${task}.ts`), ...rest], { cwd: root, stdio: 'inherit', env })
work.on('exit', (code) => process.exit(code ?? 1))
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  // On Windows the whole console hears Ctrl+C, and a signal that is passed on ends its process without its last steps.
  process.on(signal, () => process.platform === 'win32' || work.kill(signal))
}
if (process.env.npm_lifecycle_event) {
  // Whoever ends npm ends the shell between npm and this process, and that one passes nothing on.
  const shell = process.ppid
  setInterval(() => process.ppid === shell || work.kill('SIGTERM'), 500)
}

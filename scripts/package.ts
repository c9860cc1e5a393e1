import {
  chmodSync,
  constants,
  copyFileSync,
  cpSync,
  existsSync,
  globSync,
  mkdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { buildApplication, projectRoot } from './build.ts'
import { withoutConsole } from './package/windows-program.ts'

/**
 * Writes the application into one folder that runs on a computer of this system without Node.js or npm: the Node.js
 * that runs this script, the built service and page, their packages and the resources. Returns what the user starts.
 */
export async function packageApplication(parent = path.join(projectRoot, 'dist', 'package')): Promise<string> {
  await buildApplication()
  const { productName, version, dependencies } = readPackage(projectRoot)
  const isMac = process.platform === 'darwin'
  const folder = path.join(parent, isMac ? `${productName}.app` : `${productName}-${process.platform}-${process.arch}`)
  const root = isMac ? path.join(folder, 'Contents', 'Resources') : folder
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  mkdirSync(root, { recursive: true })

  for (const part of ['dist/page', 'dist/service', 'resources']) copy(part, root)
  const built = globSync(path.join(root, 'dist/service/**/*.js*'))
  for (const map of built.filter((file) => file.endsWith('.map'))) rmSync(map)
  const service = built
    .filter((file) => file.endsWith('.js'))
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n')
  const used = Object.keys(dependencies).filter((name) => new RegExp(`["'\`]${name}["'\`]`).test(service))
  for (const name of withTheirOwn(used)) copy(`node_modules/${name}`, root)
  // By this the service knows that it is what users get.
  writeFileSync(
    path.join(root, 'package.json'),
    JSON.stringify({ productName, version, type: 'module', packaged: true }),
  )

  const runtime = path.join(root, 'runtime')
  mkdirSync(runtime)
  if (process.platform === 'win32') {
    writeFileSync(path.join(runtime, `${productName}.exe`), withoutConsole(readFileSync(process.execPath)))
    const command = path.join(folder, `${productName}.cmd`)
    const program = `"%~dp0runtime\\${productName}.exe" "%~dp0dist\\service\\service.js"`
    writeFileSync(command, `@start "" ${program}\r\n`)
    return command
  }
  copyFileSync(process.execPath, path.join(runtime, 'node'), constants.COPYFILE_FICLONE)
  chmodSync(path.join(runtime, 'node'), 0o755)
  const start = isMac ? path.join(folder, 'Contents', 'MacOS', productName) : path.join(folder, productName)
  mkdirSync(path.dirname(start), { recursive: true })
  const fromStart = path.relative(path.dirname(start), root) || '.'
  writeFileSync(start, startScript(fromStart), { mode: 0o755 })
  if (isMac) writeFileSync(path.join(folder, 'Contents', 'Info.plist'), propertyList(productName, version))
  return isMac ? folder : start
}

interface PackageFile {
  readonly productName: string
  readonly version: string
  readonly dependencies: Readonly<Record<string, string>>
  readonly optionalDependencies: Readonly<Record<string, string>>
}

function readPackage(folder: string): PackageFile {
  const file: Partial<PackageFile> = JSON.parse(readFileSync(path.join(folder, 'package.json'), 'utf8'))
  return { productName: '', version: '', dependencies: {}, optionalDependencies: {}, ...file }
}

/** The packages with all that they need in turn. Those for other systems are not installed. */
function withTheirOwn(names: readonly string[]): ReadonlySet<string> {
  const found = new Set<string>()
  const add = (name: string) => {
    const folder = path.join(projectRoot, 'node_modules', name)
    if (found.has(name) || !existsSync(folder)) return
    found.add(name)
    const { dependencies, optionalDependencies } = readPackage(folder)
    for (const own of Object.keys({ ...dependencies, ...optionalDependencies })) add(own)
  }
  for (const name of names) add(name)
  return found
}

function copy(part: string, root: string): void {
  cpSync(path.join(projectRoot, part), path.join(root, part), {
    recursive: true,
    dereference: true,
    mode: constants.COPYFILE_FICLONE,
  })
}

/** Found by its own place, however it is started: by a double click, by a link, from another folder. */
function startScript(root: string): string {
  return [
    '#!/bin/sh',
    'self=$0',
    'while [ -L "$self" ]; do',
    '  link=$(readlink "$self")',
    '  case $link in /*) self=$link ;; *) self=$(dirname "$self")/$link ;; esac',
    'done',
    `here=$(cd "$(dirname "$self")/${root}" && pwd)`,
    'exec "$here/runtime/node" "$here/dist/service/service.js"',
    '',
  ].join('\n')
}

function propertyList(name: string, version: string): string {
  const facts = {
    CFBundleName: name,
    CFBundleExecutable: name,
    CFBundleIdentifier: `app.${name.toLowerCase()}`,
    CFBundlePackageType: 'APPL',
    CFBundleShortVersionString: version,
  }
  const rows = Object.entries(facts).map(([key, value]) => `<key>${key}</key><string>${value}</string>`)
  return `<?xml version="1.0" encoding="UTF-8"?>\n<plist version="1.0"><dict>${rows.join('')}</dict></plist>\n`
}

if (import.meta.main) {
  const start = await packageApplication()
  const files = globSync('**/*', { cwd: path.dirname(start), withFileTypes: true }).length
  console.log(`Packaged ${files} files. Start it with ${path.relative(process.cwd(), start)}`)
}

/*
 * Packs a project folder into one zip archive and unpacks it elsewhere. Scanning and writing
 * choose their files by the same rules, so for equal parameters and an unchanged folder the
 * preview matches what is packed. Inspecting and extracting both begin by checking the archive's
 * head, entry names and file sizes. Inspecting also returns fingerprints of the archive, which
 * extracting expects back, so that what is unpacked is what was inspected.
 */
import { createHash } from 'node:crypto'
import { readdir, rm, stat } from 'node:fs/promises'
import path from 'node:path'
import { type JsonRecord, listOf, parseJson, recordOf } from '../../../common/json-fields.ts'
import { longformSourceFile, projectFileNames } from '../../../common/projects/project-files.ts'
import {
  extractZipEntries,
  readZipDirectory,
  readZipText,
  writeZip,
  type ZipDirectory,
  type ZipSource,
} from '../documents/zip.ts'
import { type MethodTable, RunnerFault, type Work } from '../work.ts'

const job = 'project_bundle'
const headFile = 'bundle.json'
const incomingFile = 'incoming.json'
/**
 * Written into each bundle as its format and as the lowest format a reader must know; it is also
 * the highest such demand that reading accepts.
 */
const bundleFormat = 1
/** Files of single steps, which the next run writes anew. */
const passing = /(^|\/)(_build|thumbframes|node_modules)(\/|$)|\.(tmp|part|log)$/i

/** Of the hidden folder only the thumbnail with its pictures travels; the rest is for this computer alone. */
const travels = (name: string) => !name.startsWith('.tlw/') || /^\.tlw\/(thumb\.json$|thumb_assets\/)/.test(name)

const bundleFault = (kind: string, message: string) => new RunnerFault(-32020, message, { kind })

interface ProjectFile {
  readonly path: string
  readonly size: number
}

async function filesIn(folder: string): Promise<readonly ProjectFile[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = entries.filter((entry) => entry.isFile())
  return Promise.all(
    files.map(async (entry) => {
      const file = path.join(entry.parentPath, entry.name)
      // Paths use forward slashes on every system, because the patterns above and the names inside
      // the archive are written that way.
      return { path: path.relative(folder, file).replaceAll(path.sep, '/'), size: (await stat(file)).size }
    }),
  )
}

async function choose(params: JsonRecord) {
  const all = (await filesIn(String(params.dir))).filter(({ path: name }) => travels(name))
  const isWanted = ({ path: name }: ProjectFile) =>
    !passing.test(name) &&
    (params.includeSource === true || name !== longformSourceFile) &&
    (params.includeUserMedia === true || !name.startsWith('media/'))
  // Only step files are listed as excluded. The source video or user media left out by choice are
  // missing from both lists but still found in "all".
  return { all, files: all.filter(isWanted), excluded: all.filter((file) => passing.test(file.path)) }
}

const bytesOf = (files: readonly { readonly size: number }[]) => files.reduce((sum, { size }) => sum + size, 0)

function missingRequired(names: readonly string[]): readonly string[] {
  const required = [projectFileNames.narration, projectFileNames.plan, projectFileNames.meta]
  // Each requirement is a list of names of which one is enough. When none is there, the first name
  // stands for the requirement in the report.
  return required.filter((choices) => !choices.some((name) => names.includes(name))).map(([name]) => name)
}

async function scan(params: JsonRecord, work: Work) {
  work.progress(job, 'scan', 50)
  const { all, files, excluded } = await choose(params)
  // Searched among all travelling files, not the chosen ones, so its size is known even when the
  // source is left out.
  const source = all.find((file) => file.path === longformSourceFile)
  return {
    totals: { files: files.length, bytes: bytesOf(files) },
    estimatedBytes: bytesOf(files),
    cloudBytes: 0,
    source: source ? { sizeBytes: source.size, cloud: false } : null,
    missingRequired: missingRequired(files.map((file) => file.path)),
    excluded: excluded.map((file) => file.path),
    files,
  }
}

async function write(params: JsonRecord, work: Work) {
  const { files } = await choose(params)
  // Fields from the caller's head come last and replace those above that have the same name.
  const head = {
    tlw: 'bundle',
    format: bundleFormat,
    minReaderFormat: bundleFormat,
    purpose: params.purpose,
    kind: params.kind,
    ...recordOf(params.head),
  }
  const manifest = {
    info: params.info,
    files: files.map((file) => ({ path: `project/${file.path}`, size: file.size })),
  }
  const sources: Record<string, ZipSource> = {
    [headFile]: { text: JSON.stringify({ head, manifest }) },
    [incomingFile]: { text: String(params.incoming) },
  }
  for (const file of files) sources[`project/${file.path}`] = { file: path.join(String(params.dir), file.path) }
  for (const [name, text] of Object.entries(recordOf(params.report))) sources[`report/${name}`] = { text: String(text) }
  // The archive is built and returned under this temporary name; putting it in its final place is
  // left to the caller.
  const part = `${params.dest}.tlw-part`
  const count = Object.keys(sources).length
  let done = 0
  try {
    const bytes = await writeZip(part, sources, work, (name) => {
      // Reports the share before counting the current entry: with four sources the values are 0,
      // 25, 50 and 75.
      work.progress(job, 'write', (100 * done) / count, name)
      done += 1
    })
    return { part, bytes }
  } catch (error) {
    // Removes the half-written archive before passing the error on; "force" keeps a file that was
    // never created from causing a second error.
    await rm(part, { force: true })
    throw error
  }
}

async function readBundle(archive: string) {
  const directory = await readZipDirectory(archive)
  const entry = directory.entries.find(({ name }) => name === headFile)
  if (!entry) throw bundleFault('not_bundle', '프로젝트 묶음이 아니에요.')
  const headText = await readZipText(archive, entry)
  const content = recordOf(parseJson(headText))
  const head = recordOf(content.head)
  if (head.tlw !== 'bundle') throw bundleFault('not_bundle', '프로젝트 묶음이 아니에요.')
  // Compares what the bundle demands of its reader, not its own format: one of format 3 that
  // demands only 1 can still be opened.
  if (Number(head.minReaderFormat) > bundleFormat) {
    throw bundleFault('too_new', '새 버전에서 만든 묶음이에요 — 앱을 업데이트해 주세요.')
  }
  const sizes = new Map(directory.entries.map(({ name, size }) => [name, size]))
  const files = listOf(recordOf(content.manifest).files).map(recordOf)
  // One link, or one name that leaves the folder, such as "project/../a", rejects the whole
  // archive. So does a listed file that is absent or has another size. Entries that the list does
  // not mention are allowed here.
  const isSound =
    directory.entries.every(({ name, link }) => !link && staysInFolder(name)) &&
    files.every((file) => sizes.get(String(file.path)) === file.size)
  if (!isSound) throw bundleFault('damaged', '묶음 안의 파일 목록이 맞지 않아요.')
  // Hashes the text as stored, not the parsed record, so even a change in spacing shows up later.
  const headSha256 = createHash('sha256').update(headText).digest('hex')
  return { directory, head, manifest: recordOf(content.manifest), headSha256 }
}

/** No step upwards, no drive and no root on the way to the file. */
const staysInFolder = (name: string) =>
  name.split('/').every((part) => part !== '' && !/^\.\.?$|^[a-z]:|\\|\0/i.test(part))

/** Where an entry belongs in the new folder; null for what this version does not know. */
function placeOf(name: string): string | null {
  // "project/media/a.mp4" goes to media/a.mp4 and "report/x.txt" to .tlw/report/x.txt, while
  // "project/.tlw/state.json" gets null because it does not travel.
  const [area = '', ...rest] = name.split('/')
  if (name === incomingFile) return path.join('.tlw', incomingFile)
  if (rest.length === 0) return null
  if (area === 'project') return travels(rest.join('/')) ? path.join(...rest) : null
  return area === 'report' ? path.join('.tlw', 'report', ...rest) : null
}

/**
 * The head file has no place in the new folder either, but it is known and has been read, so it is
 * not reported as vanishing.
 */
const unknownNames = ({ entries }: ZipDirectory) =>
  entries.map(({ name }) => name).filter((name) => name !== headFile && placeOf(name) === null)

async function inspect(params: JsonRecord, work: Work) {
  work.progress(job, 'inspect', 50)
  const { directory, head, manifest, headSha256 } = await readBundle(String(params.zipPath))
  const files = directory.entries.filter(({ name }) => name.startsWith('project/'))
  const names = files.map(({ name }) => name.slice('project/'.length))
  const source = files.find(({ name }) => name === `project/${longformSourceFile}`)
  return {
    head,
    manifest,
    vanishing: unknownNames(directory),
    missingRequired: missingRequired(names),
    includesSource: source !== undefined,
    totals: { files: files.length, bytes: bytesOf(files), sourceBytes: source?.size ?? 0 },
    zip: {
      size: directory.size,
      mtimeNs: directory.mtimeNs,
      centralSha256: directory.centralSha256,
      headSha256,
    },
  }
}

async function extract(params: JsonRecord, work: Work) {
  const archive = String(params.zipPath)
  const { directory, headSha256 } = await readBundle(archive)
  const expected = recordOf(params.expected)
  // Settled before anything is written to the destination. The modification time is not compared,
  // so a file that was merely touched still passes.
  const same =
    expected.size === directory.size &&
    expected.centralSha256 === directory.centralSha256 &&
    expected.headSha256 === headSha256
  if (!same) throw bundleFault('changed', '고른 뒤에 묶음 파일이 바뀌었어요 — 다시 골라 주세요.')
  const destination = String(params.destDir)
  const placed = directory.entries.flatMap((entry) => {
    const place = placeOf(entry.name)
    // An entry without a place is left out silently; inspecting has already named it as vanishing.
    return place === null ? [] : [{ entry, target: path.join(destination, place) }]
  })
  // Starts below zero so that 0 percent is reported too. Of 1,000 entries, numbers 10 to 19 all
  // give 1 percent, and only the first of them sends a message.
  let shown = -1
  await extractZipEntries(archive, placed, work, (index) => {
    const percent = Math.floor((100 * index) / placed.length)
    if (percent === shown) return
    shown = percent
    work.progress(job, 'extract', percent, placed[index]?.entry.name)
  })
  return { files: directory.entries.length }
}

export const bundleMethods: MethodTable = {
  'project.bundle_scan': scan,
  'project.bundle_write': write,
  'project.bundle_inspect': inspect,
  'project.bundle_extract': extract,
}

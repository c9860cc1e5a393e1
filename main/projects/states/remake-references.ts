import { mkdir, stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { isRecord, listOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import type { RemakeState } from '../../../common/projects/remake-state.ts'
import { atomicWrite, errorCode } from '../../files/atomic-write.ts'
import { isFile } from '../../files/file-presence.ts'
import { isReallyInside } from '../../files/local-paths.ts'
import { readPatiently } from '../../files/patience.ts'
import { recordIf } from './document-fields.ts'
import { type FileRef, type FileRefConverter, makeFileRefConverter, makeFileRefResolver } from './file-references.ts'
import type { PrivateOriginals } from './private-originals.ts'
import { normalizeRemakeDocument } from './remake-document.ts'

/** A subtitle file inside the project, and what it was called where it came from. */
export type SubtitleRef = { readonly rel: string; readonly name: string }

const subtitleExtensions = ['.srt', '.smi', '.vtt']
const subtitleBytesMax = 20 * 1024 * 1024
const assetNameLimit = 120
const assetsFolder = 'assets'

/** The state as the manifest keeps it. `projectFolder` is the folder's real path. */
export async function remakeStateToRefs(
  state: RemakeState,
  projectFolder: string,
  originals: PrivateOriginals,
): Promise<RemakeState<FileRef, SubtitleRef>> {
  const convert = makeFileRefConverter(projectFolder)
  const { original } = state.match
  const [remakeSrt, exports, files] = await Promise.all([
    state.remakeSrt === null ? null : copySubtitleIntoProject(state.remakeSrt, projectFolder, convert),
    Promise.all(
      state.exports.map(async (entry) => ({ ...entry, dest: entry.dest === null ? null : await convert(entry.dest) })),
    ),
    originals.privateOriginalFiles(original),
  ])
  return { ...state, remakeSrt, exports, originals: { algo: numberOrNull(original?.algo_version), files } }
}

/** Users tidy their downloads: the project keeps a subtitle file of its own. Fails when that can't be written now. */
async function copySubtitleIntoProject(
  path: string,
  projectFolder: string,
  convert: FileRefConverter,
): Promise<SubtitleRef | null> {
  if (!subtitleExtensions.includes(extname(path).toLowerCase())) return null
  const name = pathBaseName(path)
  const ref = await convert(path)
  if (ref === null) return null
  if ('rel' in ref) return { rel: ref.rel, name }
  const assetName = subtitleAssetName(name)
  const copy = join(projectFolder, assetsFolder, assetName)
  const kept = { rel: `${assetsFolder}/${assetName}`, name }
  // Tidied away since it was copied, or on a drive that is not there now.
  if (ref.size === null) return (await isFile(copy)) ? kept : null
  if (ref.size > subtitleBytesMax) return null
  const subtitles = await readPatiently(ref.ext)
  // A project from somebody else may have a link in the place of its assets.
  if (!(await isReallyInside(projectFolder, copy))) throw new Error(`the project's assets lie outside of it: ${copy}`)
  if (!(await hasContent(copy, subtitles))) {
    await makeAssetsFolder(projectFolder)
    await atomicWrite(copy, subtitles)
  }
  return kept
}

/** Never makes the project's own folder: that may just have been deleted. */
async function makeAssetsFolder(projectFolder: string): Promise<void> {
  try {
    await mkdir(join(projectFolder, assetsFolder))
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') throw error
  }
}

/** A corrected letter rarely changes a subtitle's size, so only the bytes tell. */
async function hasContent(path: string, content: Uint8Array): Promise<boolean> {
  const size = await stat(path).then(
    (file) => file.size,
    () => null,
  )
  return size === content.byteLength && (await readPatiently(path)).equals(content)
}

/** A name for the copy that every system accepts. */
function subtitleAssetName(fileName: string): string {
  const plain = fileName.replace(/[<>:"/\\|?*\x00-\x1f]/g, '_').trim()
  const extension = extname(plain)
  const stem = plain.slice(0, plain.length - extension.length).replace(/^\.+/, '_')
  return (stem.slice(0, assetNameLimit - extension.length) || 'subtitle') + extension
}

/** The state as the screen works with it; null when it is no state at all. */
export async function resolveRemakeState(stored: unknown, projectFolder: string): Promise<RemakeState | null> {
  if (!isRecord(stored)) return null
  const resolve = makeFileRefResolver(projectFolder)
  const { remakeSrt } = stored
  const isInside = isRecord(remakeSrt) && typeof remakeSrt.rel === 'string'
  const state = {
    ...stored,
    remakeSrt: isInside ? (await resolve({ rel: remakeSrt.rel })).path : null,
    exports: Array.isArray(stored.exports)
      ? await Promise.all(
          listOf(stored.exports).map(async (entry) =>
            isRecord(entry) ? { ...entry, dest: (await resolve(entry.dest)).path } : entry,
          ),
        )
      : stored.exports,
  }
  const document = normalizeRemakeDocument({ kind: 'remake', stage: 'compose', title: '', state })
  // The user is asked before a draft of another version is given up; until then it stays as it is stored.
  return document && { ...document.state, compose: recordIf(stored.compose) }
}

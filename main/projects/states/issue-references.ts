/*
 * Converts an issue state between the screen's form, with full paths, and the manifest's form,
 * with file references. On the way out, paths that cannot be remembered fall away silently. On the
 * way back, references become paths first and `normalizeIssueDocument` runs last, because it keeps
 * only paths that are texts and would discard raw references. Lost photos, materials and a wholly
 * lost export are reported to the caller; other lost files just disappear.
 */
import { isRecord, type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { pathLastPart } from '../../../common/path-parts.ts'
import {
  exportPathFields,
  type IssueExportResult,
  type IssueExportStyle,
  type IssueState,
} from '../../../common/projects/issue-state.ts'
import { recordIf } from './document-fields.ts'
import {
  convertPaths,
  convertValues,
  type FileRef,
  type FileRefConverter,
  type FileRefResolver,
  makeFileRefResolver,
} from './file-references.ts'
import { normalizeIssueDocument } from './issue-document.ts'

/** The state as the manifest keeps it. What can't be remembered is left out. */
export async function issueStateToRefs(state: IssueState, convert: FileRefConverter): Promise<IssueState<FileRef>> {
  const { material, lastExport } = state
  // The `&&` passes null through unconverted, so "no list" does not turn into an empty list; an
  // empty list is truthy and is converted to an empty one. The parts run side by side and share
  // `convert`, whose remembered answers spare a second look at a file used in several places.
  const [photos, photoOff, candPath, materials, result, style] = await Promise.all([
    material.photos && convertPaths(material.photos, convert),
    Promise.all(material.photoOff.map(convert)),
    convertValues(material.candPath, convert),
    material.materials && convertPaths(material.materials, convert),
    lastExport.result && exportResultToRefs(lastExport.result, convert),
    lastExport.style && exportStyleToRefs(lastExport.style, convert),
  ])
  return {
    ...state,
    material: { ...material, photos, photoOff: photoOff.filter((ref) => ref !== null), candPath, materials },
    lastExport: { ...lastExport, result, style },
  }
}

async function exportResultToRefs(
  result: IssueExportResult,
  convert: FileRefConverter,
): Promise<IssueExportResult<FileRef>> {
  // The path fields are taken out by name and all else goes into `facts` unchanged. A new path
  // field must be named here as well, or it would be stored as a plain path.
  const { draft_path, zip_path, installed_path, project_path, ...facts } = result
  const paths = Object.entries({ draft_path, zip_path, installed_path, project_path })
  // Absent fields are removed first, since the converter takes only texts.
  const present = Object.fromEntries(paths.flatMap(([field, path]) => (path === undefined ? [] : [[field, path]])))
  return { ...facts, ...(await convertValues(present, convert)) }
}

async function exportStyleToRefs(
  style: IssueExportStyle,
  convert: FileRefConverter,
): Promise<IssueExportStyle<FileRef>> {
  if (style.sfx === null) return { ...style, sfx: null }
  const sfx = await Promise.all(
    style.sfx.map(async ({ gainDb, ref }) => {
      // Built-in sounds have no file and pass as they are. Each effect yields a list of one or
      // none, so that `flat` drops the lost ones and keeps the order.
      if ('builtin' in ref) return [{ gainDb, ref }]
      const file = await convert(ref.file)
      return file === null ? [] : [{ gainDb, ref: { file } }]
    }),
  )
  return { ...style, sfx: sfx.flat() }
}

/** A file that the user had in the project and that is gone. Without a name: everything the last export made. */
export interface DroppedFile {
  readonly field: 'material.photos' | 'material.materials' | 'lastExport.result'
  readonly name: string
}

/** The state as the screen works with it, without the files that are gone; null when it is no state at all. */
export async function resolveIssueState(
  stored: unknown,
  projectFolder: string,
): Promise<{ readonly state: IssueState; readonly dropped: readonly DroppedFile[] } | null> {
  // Refused before any look at the disk; the finer checks are left to the normalizing at the end.
  if (!isRecord(stored) || !isRecord(stored.material) || !isRecord(stored.lastExport)) return null
  const { material, lastExport } = stored
  const dropped: DroppedFile[] = []
  // One resolver for the whole call looks at each place once. It must not outlive the call, as its
  // remembered answers would hide files that vanish or return later.
  const resolve = makeFileRefResolver(projectFolder)
  // Gives up `wouldBe`, so it suits only those parts whose losses are not reported by name.
  const toPath = async (ref: unknown) => (await resolve(ref)).path

  const photos = await resolveItems(material.photos, 'material.photos', resolve)
  const materials = await resolveItems(material.materials, 'material.materials', resolve)
  dropped.push(...photos.dropped, ...materials.dropped)
  const photoOff = (await Promise.all(listOf(material.photoOff).map(toPath))).filter((path) => path !== null)
  const candPath = await convertValues(recordOf(material.candPath), toPath)

  const result = isRecord(lastExport.result) ? await resolveExportResult(lastExport.result, toPath) : null
  // Reported only if a result had been stored; a project that never exported loses nothing.
  if (result === null && isRecord(lastExport.result)) dropped.push({ field: 'lastExport.result', name: '' })
  const style = isRecord(lastExport.style) ? await resolveExportStyle(lastExport.style, toPath) : null

  const state = {
    ...stored,
    material: { ...material, photos: photos.items, materials: materials.items, photoOff, candPath },
    lastExport: { ...lastExport, result, style },
  }
  // `kind`, `stage` and `title` only complete the frame that the check demands; just the state is
  // taken from the answer.
  const document = normalizeIssueDocument({ kind: 'issue', stage: 'analyzed', title: '', state })
  if (document === null) return null
  // The user is asked before a draft of another version is given up; until then it stays as it is stored.
  const board = { ...document.state.board, compose: recordIf(recordOf(stored.board).compose) }
  return { state: { ...document.state, board }, dropped }
}

/**
 * Resolves items in order and keeps their other keys. Entries that are no records vanish
 * unreported. A lost file is named by the last part of the place where it would be; a reference of
 * bad form has no such place and gets the fixed label.
 */
async function resolveItems(
  value: unknown,
  field: DroppedFile['field'],
  resolve: FileRefResolver,
): Promise<{ readonly items: readonly JsonRecord[] | null; readonly dropped: readonly DroppedFile[] }> {
  if (!Array.isArray(value)) return { items: null, dropped: [] }
  const records = listOf(value).filter(isRecord)
  const places = await Promise.all(records.map((item) => resolve(item.path)))
  // `places` runs parallel to `records`, so both must come from the same filtered list for the
  // index to fit.
  return {
    items: records.flatMap((item, at) => (places[at]?.path ? [{ ...item, path: places[at].path }] : [])),
    dropped: places
      .filter(({ path }) => path === null)
      .map(({ wouldBe }) => ({ field, name: pathLastPart(wouldBe) ?? '(알 수 없는 파일)' })),
  }
}

/** Null when nothing that the export made is there any more. */
async function resolveExportResult(
  result: JsonRecord,
  toPath: (ref: unknown) => Promise<string | null>,
): Promise<JsonRecord | null> {
  const pathFields: ReadonlySet<string> = new Set(exportPathFields)
  const entries = Object.entries(result)
  const paths = await convertValues(Object.fromEntries(entries.filter(([field]) => pathFields.has(field))), toPath)
  // One surviving path is enough to keep the result. With `draft_path` there and `zip_path` gone,
  // the result stays without `zip_path` and nothing is reported.
  if (Object.keys(paths).length === 0) return null
  return { ...Object.fromEntries(entries.filter(([field]) => !pathFields.has(field))), ...paths }
}

async function resolveExportStyle(
  style: JsonRecord,
  toPath: (ref: unknown) => Promise<string | null>,
): Promise<JsonRecord> {
  // Left as stored; the normalizing afterwards turns anything that is no list into null.
  if (!Array.isArray(style.sfx)) return style
  const sfx = await Promise.all(
    listOf(style.sfx).map(async (effect) => {
      const ref = recordOf(recordOf(effect).ref)
      // Built-in and malformed effects both pass here; `normalizeSoundEffect` later sorts out the
      // malformed ones. Only an effect whose file is gone is removed at this point.
      if (ref.file === undefined) return [effect]
      const file = await toPath(ref.file)
      return file === null ? [] : [{ ...recordOf(effect), ref: { file } }]
    }),
  )
  return { ...style, sfx: sfx.flat() }
}

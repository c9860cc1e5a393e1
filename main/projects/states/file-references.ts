import { realpath, stat } from 'node:fs/promises'
import { join, relative, resolve, sep } from 'node:path'
import { isRecord } from '../../../common/json-fields.ts'
import type { WithPath } from '../../../common/projects/issue-state.ts'
import { exists } from '../../files/file-presence.ts'
import { hostSystem, isPathInside, isPlainAbsolutePath } from '../../files/local-paths.ts'

/**
 * How a project remembers a file. Inside its folder by the way from there, so that the folder can move; elsewhere by the
 * full path, with the size and time that tell whether it is still the same file.
 */
export type FileRef =
  { readonly rel: string } | { readonly ext: string; readonly size: number | null; readonly mtime: number | null }

export type FileRefConverter = (path: string) => Promise<FileRef | null>

/** Turns a screen's paths into references; null for what may not be remembered. Looks at each file once. */
export function makeFileRefConverter(projectFolder: string): FileRefConverter {
  return rememberingAnswers((path) => toFileRef(path, projectFolder))
}

async function toFileRef(path: string, projectFolder: string): Promise<FileRef | null> {
  if (!isPlainAbsolutePath(path)) return null
  const real = await realpath(path).catch(() => resolve(path))
  const fold = (text: string) => (hostSystem === 'win32' ? text.toLowerCase() : text)
  if (fold(real) !== fold(projectFolder) && isPathInside(fold(projectFolder), fold(real))) {
    return { rel: relative(projectFolder, real).split(sep).join('/') }
  }
  try {
    const file = await stat(real)
    // The real path of a drive that stands for a folder in the network could not be read back.
    return {
      ext: isPlainAbsolutePath(real) ? real : path,
      size: file.isFile() ? file.size : null,
      mtime: Math.round(file.mtimeMs),
    }
  } catch {
    // Its drive may come back.
    return { ext: path, size: null, mtime: null }
  }
}

export interface ResolvedRef {
  /** Null when there is nothing at that place any more. */
  readonly path: string | null
  /** Where the file would be; null for a reference that leads nowhere by its form. */
  readonly wouldBe: string | null
}

export type FileRefResolver = (ref: unknown) => Promise<ResolvedRef>

/** Turns references back into paths that exist. Looks at each place once. */
export function makeFileRefResolver(projectFolder: string): FileRefResolver {
  const isThere = rememberingAnswers(exists)
  return async (ref) => {
    const wouldBe = resolveFileRef(ref, projectFolder)
    return { wouldBe, path: wouldBe !== null && (await isThere(wouldBe)) ? wouldBe : null }
  }
}

/** The place a reference names. A manifest may come from anywhere: a relative reference never leaves the folder. */
export function resolveFileRef(ref: unknown, projectFolder: string): string | null {
  if (!isRecord(ref)) return null
  const { rel, ext } = ref
  if (typeof rel === 'string') return isPlainRelative(rel) ? join(projectFolder, ...rel.split('/')) : null
  return typeof ext === 'string' && isPlainAbsolutePath(ext) ? ext : null
}

function isPlainRelative(rel: string): boolean {
  if (/[\0\\]/.test(rel) || /^[A-Za-z]:/.test(rel)) return false
  return rel.split('/').every((segment) => segment !== '' && segment !== '.' && segment !== '..')
}

function rememberingAnswers<Answer>(ask: (path: string) => Promise<Answer>): (path: string) => Promise<Answer> {
  const answers = new Map<string, Promise<Answer>>()
  return (path) => {
    const answer = answers.get(path) ?? ask(path)
    answers.set(path, answer)
    return answer
  }
}

/** The items whose path converts, in their order, with the converted path. */
export async function convertPaths<From, To>(
  items: readonly WithPath<From>[],
  convert: (path: From) => Promise<To | null>,
): Promise<readonly WithPath<To>[]> {
  const paths = await Promise.all(items.map((item) => convert(item.path)))
  return items.flatMap((item, at) => {
    const path = paths[at]
    return path === null || path === undefined ? [] : [{ ...item, path }]
  })
}

/** The record's values that convert. */
export async function convertValues<From, To>(
  record: Readonly<Record<string, From>>,
  convert: (value: From) => Promise<To | null>,
): Promise<Readonly<Record<string, To>>> {
  const converted = await Promise.all(
    Object.entries(record).map(async ([key, value]): Promise<readonly [string, To][]> => {
      const result = await convert(value)
      return result === null ? [] : [[key, result]]
    }),
  )
  return Object.fromEntries(converted.flat())
}

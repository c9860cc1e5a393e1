import { randomBytes } from 'node:crypto'
import { copyFile, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isRecord, listOf, parseJson, recordOf, textsOf } from '../../common/json-fields.ts'
import { atomicWrite, nodeFileCalls } from './atomic-write.ts'
import { errorCode, patiently } from './patience.ts'

/** A file of a set, by its bare name in the folder, and what it is to hold. */
export interface SetFile {
  readonly name: string
  readonly content: { readonly copyOf: string } | { readonly bytes: Uint8Array }
}

interface SetMark {
  readonly files: readonly { readonly name: string; readonly ready: string }[]
  readonly removed: readonly string[]
}

/**
 * Replaces files that belong together as one. Everything new is on the disk before the first old file goes, and a mark
 * says so: whoever dies in between leaves a set that `finishFileSet` makes whole.
 */
export async function replaceFileSet(
  folder: string,
  markName: string,
  files: readonly SetFile[],
  removed: readonly string[] = [],
): Promise<void> {
  await finishFileSet(folder, markName)
  const ending = `.${randomBytes(3).toString('hex')}.tmp`
  const mark: SetMark = { files: files.map(({ name }) => ({ name, ready: name + ending })), removed }
  try {
    for (const { name, content } of files) {
      if (!isBareName(name)) throw new Error(`not the name of a file in a set: ${name}`)
      const ready = join(folder, name + ending)
      if ('bytes' in content) await nodeFileCalls.writeNew(ready, content.bytes, 0o666)
      else await patiently(() => copyFile(content.copyOf, ready))
    }
    await atomicWrite(join(folder, markName), JSON.stringify(mark))
  } catch (error) {
    await Promise.allSettled(mark.files.map(({ ready }) => rm(join(folder, ready), { force: true })))
    throw error
  }
  await finishFileSet(folder, markName)
}

/** To be called before a set is read or replaced: completes what was cut off. Nothing happens to a whole set. */
export async function finishFileSet(folder: string, markName: string): Promise<void> {
  const markFile = join(folder, markName)
  const text = await patiently(() => readFile(markFile, 'utf8')).catch((error: unknown) => {
    if (['ENOENT', 'ENOTDIR'].includes(errorCode(error))) return null
    throw error
  })
  if (text === null) return
  const { files, removed } = readMark(text)
  for (const { name, ready } of files) {
    await patiently(() => rename(join(folder, ready), join(folder, name))).catch((error: unknown) => {
      // It has its name already.
      if (errorCode(error) !== 'ENOENT') throw error
    })
  }
  for (const name of removed) await patiently(() => rm(join(folder, name), { force: true }))
  await patiently(() => rm(markFile, { force: true }))
}

function readMark(text: string): SetMark {
  const mark = recordOf(parseJson(text))
  return {
    files: listOf(mark.files).flatMap((file) => {
      if (!isRecord(file)) return []
      const [name = '', ready = ''] = textsOf([file.name, file.ready])
      return isBareName(name) && isBareName(ready) ? [{ name, ready }] : []
    }),
    removed: textsOf(mark.removed).filter(isBareName),
  }
}

/**
 * The mark lies where others can write, and its names must not reach beyond the folder. Any folder in a name could be a
 * link that leads out.
 */
function isBareName(name: string): boolean {
  return name !== '' && name !== '.' && name !== '..' && !/[\\/:\0]/.test(name)
}

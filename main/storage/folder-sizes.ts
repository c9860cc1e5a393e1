import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** Few enough that other work with files never waits long behind a measurement. */
const foldersAtOnce = 4
const filesAtOnce = 32

/**
 * Bytes of the files below each folder, all folders measured together. Links are neither followed nor counted; what can't
 * be read counts nothing.
 */
export async function folderSizes(folders: readonly string[]): Promise<readonly number[]> {
  const sizes = folders.map(() => 0)
  const open = folders.map((folder, index) => ({ folder, index }))
  while (open.length > 0) {
    const visits = open.splice(-foldersAtOnce).map(async ({ folder, index }) => {
      const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
      const files: string[] = []
      for (const entry of entries) {
        const path = join(folder, entry.name)
        if (entry.isDirectory()) open.push({ folder: path, index })
        else if (entry.isFile()) files.push(path)
      }
      const bytes = await sizeOfFiles(files)
      sizes[index] = (sizes[index] ?? 0) + bytes
    })
    await Promise.all(visits)
  }
  return sizes
}

export async function folderBytes(folder: string): Promise<number> {
  const [bytes = 0] = await folderSizes([folder])
  return bytes
}

async function sizeOfFiles(files: readonly string[]): Promise<number> {
  let bytes = 0
  for (let at = 0; at < files.length; at += filesAtOnce) {
    const sizes = files.slice(at, at + filesAtOnce).map((file) =>
      lstat(file).then(
        ({ size }) => size,
        () => 0,
      ),
    )
    bytes += sum(await Promise.all(sizes))
  }
  return bytes
}

export function sum(numbers: Iterable<number>): number {
  let total = 0
  for (const number of numbers) total += number
  return total
}

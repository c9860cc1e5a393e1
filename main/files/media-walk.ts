import type { Dirent } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { extname, join } from 'node:path'

/** What the source library takes, without the dot. */
export const mediaExtensions = ['mp4', 'mov', 'mkv', 'webm', 'm4v', 'wav', 'mp3', 'm4a', 'aac', 'flac'] as const

const deepestLevel = 8
const mostFiles = 2_000

/** The media files in a folder and below it. Folders that can't be read are passed over, links are not followed. */
export async function walkMediaFiles(folder: string): Promise<readonly string[]> {
  const found: string[] = []
  const walk = async (path: string, level: number): Promise<void> => {
    const entries: readonly Dirent[] = await readdir(path, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      if (found.length >= mostFiles) return
      const inner = join(path, entry.name)
      if (entry.isFile() && isMediaFile(inner)) found.push(inner)
      else if (entry.isDirectory() && level < deepestLevel) await walk(inner, level + 1)
    }
  }
  await walk(folder, 0)
  return found
}

/** The media files among dropped files and inside dropped folders, each once, in plain text order. */
export async function expandMediaPaths(paths: readonly unknown[]): Promise<readonly string[]> {
  const found = new Set<string>()
  for (const path of paths) {
    if (typeof path !== 'string' || path === '') continue
    const facts = await stat(path).catch(() => null)
    if (facts?.isDirectory()) for (const file of await walkMediaFiles(path)) found.add(file)
    else if (facts?.isFile() && isMediaFile(path)) found.add(path)
  }
  return [...found].sort()
}

function isMediaFile(path: string): boolean {
  const extension = extname(path).slice(1).toLowerCase()
  return mediaExtensions.some((known) => known === extension)
}

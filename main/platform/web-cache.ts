/*
 * Measures and empties a fixed list of cache folders inside a browser profile. Both work on all
 * folders at once, and what can't be read or deleted is passed over instead of failing the call.
 */
import { readdir, rm, stat } from 'node:fs/promises'
import path from 'node:path'
import type { WebCache } from './platform.ts'

const cacheFolders = ['Default/Cache', 'Default/Code Cache', 'Default/GPUCache', 'GrShaderCache', 'ShaderCache']

/** The caches inside the browser's profile. Files that the running browser holds simply stay. */
export function createWebCache(profileFolder: string): WebCache {
  const folders = cacheFolders.map((name) => path.join(profileFolder, name))
  return {
    size: async () => {
      const sizes = await Promise.all(folders.map(folderSize))
      return sizes.reduce((sum, size) => sum + size, 0)
    },
    clear: async () => {
      // Each removal has its own catch, so one folder in use doesn't make the call fail before the
      // others are done.
      await Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true }).catch(() => undefined)))
    },
  }
}

async function folderSize(folder: string): Promise<number> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true }).catch(() => [])
  // A file may vanish between the listing and its stat; it then counts as 0 bytes.
  const sizes = await Promise.all(
    entries
      .filter((entry) => entry.isFile())
      .map((entry) =>
        stat(path.join(entry.parentPath, entry.name)).then(
          (facts) => facts.size,
          () => 0,
        ),
      ),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}

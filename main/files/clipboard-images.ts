import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { localTimeStamp } from '../../common/local-time-stamps.ts'
import { errorCode } from './atomic-write.ts'

const mostNames = 100

/** Saves a pasted logo under a name of its own. Null when nothing was pasted, or every name of this second is taken. */
export async function saveClipboardLogo(png: Uint8Array | null, folder: string, now: Date): Promise<string | null> {
  if (!png?.length) return null
  await mkdir(folder, { recursive: true })
  for (let count = 0; count < mostNames; count += 1) {
    const path = join(folder, logoFileName(now, count))
    try {
      await writeFile(path, png, { flag: 'wx' })
      return path
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error
    }
  }
  return null
}

function logoFileName(now: Date, count: number): string {
  return `logo_${localTimeStamp(now, 'YYYYMMDD_HHMMSS')}${count === 0 ? '' : `_${count}`}.png`
}

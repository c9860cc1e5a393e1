import { createHash } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { basename, dirname, join, parse } from 'node:path'
import { isRecord, type JsonRecord } from '../../common/json-fields.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { atomicWrite } from './atomic-write.ts'
import { isFile } from './file-presence.ts'
import { samePath } from './local-paths.ts'
import { readPatiently } from './patience.ts'

type System = Pick<SystemFacts, 'id' | 'folders'>

/** Logos stay in use for years, so pasted and prepared pictures lie with the user's data, where nobody clears up. */
export function pastedImagesFolder({ folders }: Pick<SystemFacts, 'folders'>): string {
  return join(folders.userData, 'pasted-images')
}

/** Named by what it shows, too, so that a logo which is pasted for every video is kept once. */
export async function keepPicture(picture: Uint8Array, system: System, name = 'paste.png'): Promise<string> {
  const folder = pastedImagesFolder(system)
  const { name: stem, ext } = parse(name)
  const mark = createHash('sha256').update(picture).digest('hex').slice(0, 20)
  // By whole characters, and short enough for every file system.
  const shown = [...stem.replace(keptMark, '')].slice(0, 50).join('')
  const path = join(folder, `${shown}_${mark}${ext}`)
  if (await isFile(path)) return path
  await mkdir(folder, { recursive: true })
  await atomicWrite(path, picture)
  return path
}

/** Stands in the name of a picture that was kept before. */
const keptMark = /_[\da-f]{20}/

/** The runner leaves what it has prepared among its temporary files. The user knows their logo by its name. */
export async function keepPrepared(path: string, system: System): Promise<string> {
  return keepPicture(await readPatiently(path), system, basename(path))
}

/**
 * Where the logo of a style lies from now on that an earlier version left among the temporary files. Null when it can stay
 * where it is.
 */
export async function movedLogo({ logoPath }: JsonRecord, system: System): Promise<string | null> {
  if (typeof logoPath !== 'string' || logoPath === '') return null
  if (!samePath(dirname(logoPath), join(runnerDataDir(system), 'cutouts'), system.id)) return null
  // It was cleared away already, or can't be read now; then the next start tries again.
  return keepPrepared(logoPath, system).catch(() => null)
}

/** The styles whose logo has moved, as JSON by their names. Takes all remembered texts. */
export async function stylesWithMovedLogos(
  texts: JsonRecord,
  system: System,
): Promise<Readonly<Record<string, string>>> {
  const changed: Record<string, string> = {}
  for (const [name, text] of Object.entries(texts)) {
    if (typeof text !== 'string' || !text.includes('"logoPath"') || !text.includes('cutouts')) continue
    const style = parseOrNull(text)
    const logoPath = isRecord(style) ? await movedLogo(style, system) : null
    if (isRecord(style) && logoPath) changed[name] = JSON.stringify({ ...style, logoPath })
  }
  return changed
}

function parseOrNull(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

import { copyFileSync, existsSync, linkSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { listOf, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'

/**
 * A draft in CapCut plays files of its own folder, so that it outlives the work folder that it was made from. `madeIn` is
 * the folder that it was copied from.
 */
export function keepMediaInDraft(draft: string, madeIn = draft): void {
  const contentFile = path.join(draft, 'draft_content.json')
  const content = recordOf(parseJson(readFileSync(contentFile, 'utf8')))
  const materials = recordOf(content.materials)
  const kept = (list: unknown) =>
    listOf(list).map((material) => {
      const file = textOrNull(recordOf(material).path)
      return file ? { ...recordOf(material), path: ownFile(file, draft, madeIn) } : material
    })
  const own = { ...materials, videos: kept(materials.videos), audios: kept(materials.audios) }
  writeFileSync(contentFile, JSON.stringify({ ...content, materials: own }, null, 2))
}

function ownFile(file: string, draft: string, madeIn: string): string {
  const place = path.relative(madeIn, file)
  if (!place.startsWith('..') && !path.isAbsolute(place)) return path.join(draft, place)
  const media = path.join(draft, 'media')
  const copy = path.join(media, path.basename(file))
  if (existsSync(copy) || !existsSync(file)) return existsSync(copy) ? copy : file
  mkdirSync(media, { recursive: true })
  try {
    linkSync(file, copy)
  } catch {
    // Another drive takes no second name for the file.
    copyFileSync(file, copy)
  }
  return copy
}

import { existsSync, mkdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, textOrNull } from '../../common/json-fields.ts'
import { folderInData } from './data-folder.ts'

const forbidden = /[\\/:*?"<>|\p{Cc}]/gu

export function fileNameOf(text: string, fallback = '영상'): string {
  const name = text
    .replaceAll(forbidden, '_')
    .trim()
    .slice(0, 60)
    .replace(/[. ]+$/, '')
  return name || fallback
}

/** A new folder of that name: "…", "… (2)" and so on. Existing ones are never touched. */
export function newFolder(parent: string, name: string): string {
  mkdirSync(parent, { recursive: true })
  for (let number = 1; ; number += 1) {
    const folder = path.join(parent, number === 1 ? name : `${name} (${number})`)
    if (existsSync(folder)) continue
    mkdirSync(folder)
    return folder
  }
}

/** A cancelled or failed job leaves nothing behind. */
export async function keepOnSuccess<T>(folder: string, write: () => Promise<T>): Promise<T> {
  try {
    return await write()
  } catch (error) {
    rmSync(folder, { recursive: true, force: true })
    throw error
  }
}

/** Where the caller wants exports, else its fallback, else this program's own folder. */
export function newExportFolder(params: JsonRecord, editor: 'capcut' | 'premiere', name: string): string {
  const wanted = [textOrNull(params[`export_dir_${editor}`]), textOrNull(params.fallback_dir)]
  for (const parent of wanted) {
    if (!parent) continue
    try {
      return newFolder(parent, fileNameOf(name))
    } catch (error) {
      console.error(`cannot write into ${parent}:`, error)
    }
  }
  return newFolder(folderInData('exports', editor), fileNameOf(name))
}

/** The folder that stands for CapCut's own drafts; this computer may not have the program. */
export const capcutDrafts = () => process.env.TALLOWIN_CAPCUT_DRAFTS || folderInData('capcut-drafts')

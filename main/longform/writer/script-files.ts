import { isAbsolute, join } from 'node:path'
import { isRecord, parseJson } from '../../../common/json-fields.ts'
import { ensureDir } from '../../files/atomic-write.ts'
import { replaceFileSet } from '../../files/file-set.ts'
import { readPatiently } from '../../files/patience.ts'
import { projectDataFolder } from '../../projects/manifest/manifest-file.ts'
import { scriptSetMark } from '../../projects/records/script-backup.ts'

/** The four files that a writer hands over. An assembly takes nothing else from it. */
export const scriptFileNames = ['나레이션_자막.txt', 'plan.json', 'packaging.json', 'thumbs.json'] as const
export type ScriptFileName = (typeof scriptFileNames)[number]
export const [narrationFile, planFile] = scriptFileNames

export type ScriptFiles = ReadonlyMap<ScriptFileName, string>

export interface ParsedAnswer {
  readonly files: ScriptFiles
  readonly rejected: readonly { readonly name: string; readonly reason: string }[]
}

const blockStart = /===FILE:(.+?)===/g
const blockEnd = '===END==='
const longestName = 120

/** Reads an answer that holds whole files, each as a block. Text outside the blocks means nothing. */
export function parseFileBlocks(answer: string): ParsedAnswer {
  const files = new Map<ScriptFileName, string>()
  const rejected: { name: string; reason: string }[] = []
  const starts = [...answer.matchAll(blockStart)]
  for (const [index, start] of starts.entries()) {
    const name = (start[1] ?? '').trim()
    const [content = ''] = answer.slice(start.index + start[0].length, starts[index + 1]?.index).split(blockEnd)
    const accepted = scriptFileNames.find((known) => known === name)
    if (accepted) files.set(accepted, `${content.trim()}\n`)
    else rejected.push({ name: name.slice(0, 80), reason: rejectionOf(name) })
  }
  return { files, rejected }
}

const nameFaults: readonly (readonly [reason: string, hasFault: (name: string) => boolean])[] = [
  ['빈 이름', (name) => name === ''],
  ['너무 긴 이름', (name) => name.length > longestName],
  ['제어문자', (name) => /\p{Cc}/u.test(name)],
  ['경로 구분자', (name) => /[\\/]/.test(name)],
  ['콜론', (name) => name.includes(':')],
  ['..', (name) => name.includes('..')],
  ['절대경로', isAbsolute],
  ['앞뒤 공백·점', (name) => /^[\s.]|[\s.]$/.test(name)],
  ['Windows 예약어', (name) => /^(?:con|prn|aux|nul|(?:com|lpt)[0-9¹²³]|conin\$|conout\$)(?:\.|$)/i.test(name)],
]

function rejectionOf(name: string): string {
  return nameFaults.find(([, hasFault]) => hasFault(name))?.[0] ?? '허용 목록 밖'
}

/** Narration and plan name each other's lines, so that neither may lie beside an older one. */
export async function writeScriptFiles(dir: string, files: Iterable<readonly [ScriptFileName, string]>): Promise<void> {
  const set = [...files].map(([name, content]) => ({ name, content: { bytes: Buffer.from(content) } }))
  if (set.length === 0) return
  await ensureDir(join(dir, projectDataFolder))
  await replaceFileSet(dir, scriptSetMark, set)
}

/** All four are there, and none is half written. */
export async function isWholeScript(dir: string): Promise<boolean> {
  const texts = await Promise.all(scriptFileNames.map(async (name) => ({ name, text: await readTextOf(dir, name) })))
  return texts.every(({ name, text }) => (name === narrationFile ? text.trim() !== '' : isRecord(parseJson(text))))
}

/** Empty for a file that has no name or can't be read. */
export async function readTextOf(dir: string, name: string): Promise<string> {
  if (name === '') return ''
  return readPatiently(join(dir, name), 'utf8').then(withoutByteOrderMark, () => '')
}

const withoutByteOrderMark = (text: string) => text.replace(/^\uFEFF/, '')

import { randomBytes } from 'node:crypto'
import { readdir, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isRecord, parseJson } from '../../common/json-fields.ts'
import type { RemakeTemplate, RemakeTemplateDraft } from '../../common/production/remake-template.ts'
import { SerialQueue } from '../../common/races.ts'
import { atomicWrite, ensureDir, nodeFileCalls } from '../files/atomic-write.ts'
import { type DecodedImage, decodeImageDataUrl, imageDataUrl } from '../files/image-data-url.ts'
import type { Call } from '../operations.ts'
import type { SystemFacts } from '../platform/platform.ts'

const skinName = /^skin_(\d+)\.(png|jpe?g|webp)$/i
const unfinishedEnding = '.new'

/** The user's layouts for remade shorts: each in a folder of its own, with its skins as picture files. */
export function remakeTemplateOperations({ folders }: Pick<SystemFacts, 'folders'>) {
  const root = join(folders.userData, 'remake_templates')
  const queue = new SerialQueue()

  return {
    remakeTemplatesList: async (_call: Call): Promise<readonly RemakeTemplate[]> => {
      const entries = await readdir(root, { withFileTypes: true }).catch(() => [])
      const ids = entries.filter((entry) => entry.isDirectory()).map(({ name }) => name)
      const templates = await Promise.all(ids.map((id) => readRemakeTemplate(root, id)))
      const byName = new Intl.Collator().compare
      return templates.filter((template) => template !== null).sort((one, other) => byName(one.name, other.name))
    },

    remakeTemplateSave: async (_call: Call, draft: RemakeTemplateDraft): Promise<RemakeTemplate> => {
      const id = draft.id ? assertTemplateId(draft.id) : `utpl_${randomBytes(8).toString('hex')}`
      return queue.run(async () => {
        const folder = join(root, id)
        await ensureDir(folder)
        const { name, layout, skins } = draft
        // Everything that can fail for want of space comes before the first of the old skins goes.
        const files = skins ? await writeBesideSkins(folder, skins.map(decodeImageDataUrl)) : null
        const content = JSON.stringify({ name, layout }, null, 2)
        await atomicWrite(join(folder, 'template.json'), content, { temporaryName: 'template.json.tmp' })
        if (files) await replaceSkins(folder, files)
        const saved = await readRemakeTemplate(root, id)
        if (!saved) throw new Error('failed to read back saved template')
        return saved
      })
    },

    /** False when something of the template could not be removed. */
    remakeTemplateDelete: async (_call: Call, id: string): Promise<boolean> => {
      const folder = join(root, assertTemplateId(id))
      return queue.run(() =>
        rm(folder, { recursive: true, force: true }).then(
          () => true,
          () => false,
        ),
      )
    },
  }
}

/** An id is the name of a folder. */
function assertTemplateId(id: unknown): string {
  if (typeof id !== 'string' || !/^[\w-]+$/.test(id)) throw new Error('invalid template id')
  return id
}

async function readRemakeTemplate(root: string, id: string): Promise<RemakeTemplate | null> {
  const folder = join(root, id)
  const record = await readFile(join(folder, 'template.json'), 'utf8').then(parseJson, () => null)
  if (!isRecord(record)) return null
  const skins = await Promise.all(
    (await skinFiles(folder)).map((file) => {
      // A skin that can't be read is left out.
      return readFile(join(folder, file)).then(
        (bytes) => [imageDataUrl(file, bytes)],
        () => [],
      )
    }),
  )
  const { name, layout } = record
  return { id, name: typeof name === 'string' ? name : id, layout: layout ?? {}, skins: skins.flat() }
}

async function skinFiles(folder: string): Promise<readonly string[]> {
  const names = await readdir(folder).catch(() => [])
  const numberOf = (name: string) => Number(skinName.exec(name)?.[1])
  return names.filter((name) => skinName.test(name)).sort((one, other) => numberOf(one) - numberOf(other))
}

/** Writes the new skins next to the present ones and gives their future names. */
async function writeBesideSkins(folder: string, images: readonly (DecodedImage | null)[]): Promise<readonly string[]> {
  const files: string[] = []
  try {
    for (const image of images) {
      if (!image) continue
      const file = `skin_${files.length}.${image.extension}`
      files.push(file)
      const unfinished = join(folder, file + unfinishedEnding)
      await rm(unfinished, { force: true })
      await nodeFileCalls.writeNew(unfinished, image.bytes, 0o666)
    }
    return files
  } catch (error) {
    await Promise.allSettled(files.map((file) => rm(join(folder, file + unfinishedEnding), { force: true })))
    throw error
  }
}

async function replaceSkins(folder: string, files: readonly string[]): Promise<void> {
  for (const file of files) await rename(join(folder, file + unfinishedEnding), join(folder, file))
  const surplus = (await skinFiles(folder)).filter((file) => !files.includes(file))
  await Promise.allSettled(surplus.map((file) => rm(join(folder, file), { force: true })))
}

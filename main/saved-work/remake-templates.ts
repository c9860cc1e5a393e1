/*
 * Stores remake templates as folders under `remake_templates`, each with a template.json and
 * numbered skin pictures. Listing, saving and deleting share one queue, so they run one after
 * another. A save replaces the files as a set under a mark file and then reads the template back
 * through the same function that the list uses, so the caller gets what is really on disk.
 */
import { randomBytes } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isRecord, parseJson } from '../../common/json-fields.ts'
import type { RemakeTemplate, RemakeTemplateDraft } from '../../common/production/remake-template.ts'
import { SerialQueue } from '../../common/races.ts'
import { ensureDir } from '../files/atomic-write.ts'
import { finishFileSet, replaceFileSet, type SetFile } from '../files/file-set.ts'
import { decodeImageDataUrl, imageDataUrl } from '../files/image-data-url.ts'
import { errorCode, readPatiently, removePatiently } from '../files/patience.ts'
import type { Call } from '../operations.ts'
import type { SystemFacts } from '../platform/platform.ts'

/**
 * The captured number is the skin's place in the template.
 */
const skinName = /^skin_(\d+)\.(png|jpe?g|webp)$/i
const setMark = 'template-set.json'

/** The user's layouts for remade shorts: each in a folder of its own, with its skins as picture files. */
export function remakeTemplateOperations({ folders }: Pick<SystemFacts, 'folders'>) {
  const root = join(folders.userData, 'remake_templates')
  const queue = new SerialQueue()

  return {
    /** Waits for a save under way, so that it never sees half of one. */
    remakeTemplatesList: (_call: Call): Promise<readonly RemakeTemplate[]> =>
      queue.run(async () => {
        const entries = await readdir(root, { withFileTypes: true }).catch((error) => {
          // Before the first save there is no root folder, which means no templates; other errors
          // reach the caller.
          if (errorCode(error) === 'ENOENT') return []
          throw error
        })
        const ids = entries.filter((entry) => entry.isDirectory()).map(({ name }) => name)
        // Reading a template may finish an interrupted save and so change files, which is another
        // reason to run inside the queue.
        const templates = await Promise.all(ids.map((id) => readRemakeTemplate(root, id)))
        const byName = new Intl.Collator().compare
        return templates.filter((template) => template !== null).sort((one, other) => byName(one.name, other.name))
      }),

    remakeTemplateSave: async (_call: Call, draft: RemakeTemplateDraft): Promise<RemakeTemplate> => {
      // An empty or absent id makes a new template; a given one is checked before it becomes part
      // of a path.
      const id = draft.id ? assertTemplateId(draft.id) : `utpl_${randomBytes(8).toString('hex')}`
      return queue.run(async () => {
        const folder = join(root, id)
        await ensureDir(folder)
        const { name, layout, skins } = draft
        const template = {
          name: 'template.json',
          content: { bytes: Buffer.from(JSON.stringify({ name, layout }, null, 2)) },
        }
        // Without `skins` the pictures on disk stay untouched, as for a rename. An empty array is
        // different: it removes them all.
        if (skins) {
          const files = skinsOf(skins)
          // Old pictures that the new set doesn't overwrite. If skin_0.png and skin_1.png lie
          // there and the new set is skin_0.png alone, skin_1.png is surplus.
          const surplus = (await skinFiles(folder)).filter((old) => !files.some((file) => file.name === old))
          await replaceFileSet(folder, setMark, [template, ...files], surplus)
        } else {
          await replaceFileSet(folder, setMark, [template])
        }
        const saved = await readRemakeTemplate(root, id)
        if (!saved) throw new Error('failed to read back saved template')
        return saved
      })
    },

    /** False when something of the template could not be removed. */
    remakeTemplateDelete: async (_call: Call, id: string): Promise<boolean> => {
      const folder = join(root, assertTemplateId(id))
      return queue.run(() =>
        removePatiently(folder).then(
          () => true,
          () => false,
        ),
      )
    },
  }
}

/** An id is the name of a folder. */
function assertTemplateId(id: unknown): string {
  // Letters, digits, underscore and hyphen only: without dots and slashes, joining the id to the
  // root can't lead out of it. The empty string fails too.
  if (typeof id !== 'string' || !/^[\w-]+$/.test(id)) throw new Error('invalid template id')
  return id
}

async function readRemakeTemplate(root: string, id: string): Promise<RemakeTemplate | null> {
  const folder = join(root, id)
  // A save that was cut off is completed; a template that can't be is shown as it lies there.
  await finishFileSet(folder, setMark).catch(() => undefined)
  const record = await readPatiently(join(folder, 'template.json'), 'utf8').then(parseJson, () => null)
  // A folder without a readable template.json is no template, and the list leaves it out.
  if (!isRecord(record)) return null
  const skins = await Promise.all(
    (await skinFiles(folder)).map((file) => {
      // A skin that can't be read is left out.
      return readPatiently(join(folder, file)).then(
        (bytes) => [imageDataUrl(file, bytes)],
        () => [],
      )
    }),
  )
  const { name, layout } = record
  // A record without a text name is shown under its id, and one without a layout gets an empty
  // one.
  return { id, name: typeof name === 'string' ? name : id, layout: layout ?? {}, skins: skins.flat() }
}

async function skinFiles(folder: string): Promise<readonly string[]> {
  const names = await readdir(folder).catch(() => [])
  // Sorted by number, since as text skin_10 would come before skin_2.
  const numberOf = (name: string) => Number(skinName.exec(name)?.[1])
  return names.filter((name) => skinName.test(name)).sort((one, other) => numberOf(one) - numberOf(other))
}

function skinsOf(dataUrls: readonly string[]): readonly SetFile[] {
  // Numbers are given after undecodable entries have dropped out, so there are no gaps: picture,
  // other text, picture become skin_0 and skin_1.
  const images = dataUrls.flatMap((url) => decodeImageDataUrl(url) ?? [])
  return images.map(({ extension, bytes }, at) => ({ name: `skin_${at}.${extension}`, content: { bytes } }))
}
